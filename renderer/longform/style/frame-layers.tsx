import {
  longformMaxZoomPct,
  longformMinZoomPct,
  longformRecommendedZoomPct,
} from '../../../common/longform/logo-place.ts'
import { pathBaseName } from '../../../common/path-parts.ts'
import { classNames } from '../../kit/class-names.ts'
import { CameraIcon } from '../../kit/icon.tsx'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import { Range } from '../../style-editor/controls/range.tsx'
import { Choices, DialButton, DialRow } from './dial-row.tsx'
import styles from './longform-style-dialog.module.css'
import type { StyleDials } from './style-dials.ts'
import { isFlipped, toneOf, zoomOf } from './style-layers.ts'

export function FrameLayer({ dials: { profile, save } }: { readonly dials: StyleDials }) {
  const zoom = zoomOf(profile)
  const recommended = longformRecommendedZoomPct
  return (
    <>
      <DialRow label="좌우반전" hint="기본 켬 — 원본에 박힌 자막·워터마크를 밀어내고 구도를 바꿔요">
        <Choices
          options={[
            ['on', '켬'],
            ['off', '끔'],
          ]}
          current={isFlipped(profile) ? 'on' : 'off'}
          onChoose={(choice) =>
            choice === 'on'
              ? save({ flipHorizontal: true }, '원본 장면을 좌우로 뒤집어 넣어요')
              : save({ flipHorizontal: false }, '원본 장면을 그대로 넣어요(반전 없음)')
          }
        />
      </DialRow>
      <DialRow label="줌인" hint="100% = 원본 크기 그대로 · 캡컷·프리미어 둘 다 같은 값으로 나가요 · 다음 제작부터">
        <Range
          label="줌인 비율"
          min={longformMinZoomPct}
          max={longformMaxZoomPct}
          value={zoom}
          tone={toneOf('frame')}
          mark={{
            value: recommended,
            label: '추천배율',
            title: `추천배율 ${recommended}% — 누르면 이 값으로`,
            name: `추천배율 ${recommended}%로 맞추기`,
            onPress: () => save({ zoomPct: recommended }),
          }}
          onChange={(zoomPct) => save({ zoomPct })}
        />
        <output>{`${zoom}%`}</output>
        <DialButton disabled={zoom === longformMinZoomPct} onClick={() => save({ zoomPct: longformMinZoomPct })}>
          {`줌 없음(${longformMinZoomPct}%)`}
        </DialButton>
        <DialButton onClick={() => save({ flipHorizontal: null, zoomPct: null })}>
          {`기본으로(반전 켬 · 추천배율 ${recommended}%)`}
        </DialButton>
      </DialRow>
    </>
  )
}

export function BridgeLayer({ dials: { profile, save } }: { readonly dials: StyleDials }) {
  const desktop = useDesktop()
  const { bumperPath } = profile
  const pick = async () => {
    const path = await desktop.searchPickMediaFile().catch(() => null)
    if (path) save({ bumperPath: path }, '브릿지 영상을 골랐어요')
  }
  return (
    <DialRow
      label="브릿지 영상"
      hint="채널 로고나 구독 안내 영상 · 대본이 자리를 찍고 조립기가 끼워요 · 8초 넘으면 앞 8초만 · 비우면 그 자리는 그냥 넘어가요"
    >
      <span className={classNames(styles.clip, bumperPath && styles.hasClip)}>
        <CameraIcon />
        {bumperPath ? pathBaseName(bumperPath) : '아직 없어요'}
      </span>
      <DialButton onClick={() => void pick()}>영상 고르기</DialButton>
      <DialButton disabled={!bumperPath} onClick={() => save({ bumperPath: null })}>
        빼기
      </DialButton>
    </DialRow>
  )
}
