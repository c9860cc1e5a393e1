import { automaticBox, bottomBoxHeightRange, bottomBoxWidthRange, bottomPlaceRange, resizeBox } from '../bottom-box.ts'
import { ColorField } from '../controls/color-field.tsx'
import { LinkedSliderPair } from '../controls/linked-slider-pair.tsx'
import { OnOffDial, ToggleRow } from '../controls/on-off-dial.tsx'
import { StyleSlider } from '../controls/style-slider.tsx'
import { TextRow } from '../controls/text-row.tsx'
import { partTones } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './caption-section.module.css'
import { PartHead, PartNote } from './panel-part.tsx'

/** One fixed line that stays in the picture from the first second to the last. */
export function CaptionSection({ desk: { style, change } }: { readonly desk: StyleDesk }) {
  return (
    <>
      <PartHead title="하단문구">
        <OnOffDial
          on={style.bottomOn}
          set={(bottomOn) => change({ bottomOn })}
          tone={partTones.bottom}
          textColor="#FFE9B0"
          label="하단문구"
        />
      </PartHead>
      {style.bottomOn && <CaptionControls style={style} change={change} />}
      <PartNote>내가 적어 두는 고정 한 줄이에요 — 영상 내내 같은 자리에 떠요. 글을 안 적으면 안 나가요.</PartNote>
    </>
  )
}

function CaptionControls({ style, change }: Pick<StyleDesk, 'style' | 'change'>) {
  const blank = style.bottomText.trim() === ''
  return (
    <>
      <TextRow
        label="글"
        value={style.bottomText}
        placeholder="예) 구독 좋아요"
        onChange={(bottomText) => change({ bottomText })}
        warning={blank}
      />
      {blank && <p className={styles.warning}>글을 적어야 나가요 — 지금은 영상에 안 들어갑니다.</p>}
      <StyleSlider
        label="크기"
        readout={`${style.bottomSizePct}%`}
        min={2}
        max={10}
        value={style.bottomSizePct}
        onChange={(bottomSizePct) => change({ bottomSizePct })}
      />
      <ColorField label="글자 색" value={style.bottomColor} onChange={(bottomColor) => change({ bottomColor })} />
      <hr className={styles.rule} />
      <ToggleRow
        on={style.bottomBox}
        set={(bottomBox) => change({ bottomBox })}
        label="박스"
        hint="글자 뒤에 색 박스"
        led={true}
      />
      {style.bottomBox && (
        <>
          <ToggleRow
            on={style.bottomBoxManual}
            set={(manual) => change({ bottomBoxManual: manual, ...(manual && automaticBox(style)) })}
            label="박스 직접"
            led={true}
          />
          {style.bottomBoxManual && <BoxSize style={style} change={change} />}
          <ColorField
            label="박스 색"
            value={style.bottomBoxColor}
            onChange={(bottomBoxColor) => change({ bottomBoxColor })}
          />
        </>
      )}
    </>
  )
}

function BoxSize({ style, change }: Pick<StyleDesk, 'style' | 'change'>) {
  return (
    <>
      <LinkedSliderPair
        linked={style.bottomBoxLink}
        onToggle={() => change({ bottomBoxLink: !style.bottomBoxLink })}
        sliders={[
          {
            label: '박스 폭',
            value: style.bottomBoxWPct,
            onChange: (width) => change(resizeBox(style, 'bottomBoxWPct', width)),
            span: bottomBoxWidthRange,
          },
          {
            label: '박스 높이',
            value: style.bottomBoxHPct,
            onChange: (height) => change(resizeBox(style, 'bottomBoxHPct', height)),
            span: bottomBoxHeightRange,
          },
        ]}
      />
      <StyleSlider
        label="박스 위치"
        readout={`${style.bottomBoxPosPct}%`}
        min={bottomPlaceRange[0]}
        max={bottomPlaceRange[1]}
        value={style.bottomBoxPosPct}
        onChange={(bottomBoxPosPct) => change({ bottomBoxPosPct })}
      />
    </>
  )
}
