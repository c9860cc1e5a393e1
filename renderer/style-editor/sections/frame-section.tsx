import { LedDot } from '../../kit/led-dot.tsx'
import { ToggleRow } from '../controls/on-off-dial.tsx'
import { Range } from '../controls/range.tsx'
import { Readout } from '../controls/readout.tsx'
import { partTones, zoomGainLabel } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import { maxZoomPct, minZoomPct } from '../style-profile.ts'
import styles from './frame-section.module.css'
import { PartNote } from './panel-part.tsx'

const recommendedZoomPct = 150

/** How the original's picture is turned and enlarged. */
export function FrameSection({ desk: { style, change } }: { readonly desk: StyleDesk }) {
  const recommended = zoomGainLabel(recommendedZoomPct)
  return (
    <>
      <ToggleRow
        on={style.flipHorizontal}
        set={(flipHorizontal) => change({ flipHorizontal })}
        label="좌우반전"
        led={true}
      />
      <PartNote>기본 끔 — 켜면 원본에 박힌 자막·워터마크를 밀어내고 구도를 바꿔요</PartNote>
      <div className={styles.zoom}>
        <LedDot on={style.zoomPct > 100} color={partTones.frame} />
        <span className={styles.label}>줌인</span>
        <Readout wide={true}>{zoomGainLabel(style.zoomPct)}</Readout>
      </div>
      <Range
        label="줌인 비율"
        min={minZoomPct}
        max={maxZoomPct}
        value={style.zoomPct}
        onChange={(zoomPct) => change({ zoomPct })}
        tone={partTones.frame}
        mark={{
          value: recommendedZoomPct,
          label: '추천배율',
          title: `추천배율 ${recommended} — 누르면 이 값으로`,
          name: `추천배율 ${recommended}로 맞추기`,
          onPress: () => change({ zoomPct: recommendedZoomPct }),
        }}
      />
      <PartNote>
        0% = 원본 크기 그대로, 추천배율은 +50% · 캡컷·프리미어 둘 다 같은 값으로 나가요 · 다음 제작부터
      </PartNote>
    </>
  )
}
