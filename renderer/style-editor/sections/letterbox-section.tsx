import { classNames } from '../../kit/class-names.ts'
import { ColorField } from '../controls/color-field.tsx'
import { LinkedSliderPair } from '../controls/linked-slider-pair.tsx'
import { OnOffDial, ToggleRow } from '../controls/on-off-dial.tsx'
import { PhotoAreaReadout } from '../controls/photo-area-readout.tsx'
import { partTones } from '../layers.ts'
import type { StyleDesk } from '../style-desk.ts'
import styles from './letterbox-section.module.css'
import { OverlayBlock } from './overlay-block.tsx'
import { PartHead } from './panel-part.tsx'

const defaultCornerPct = 6

/** The bands around the picture, and a screenshot to copy them from. */
export function LetterboxSection({ desk }: { readonly desk: StyleDesk }) {
  const { style, change, photos, article } = desk
  const { letterboxTop, letterboxBottom, letterboxLeft, letterboxRight } = style
  return (
    <>
      <PartHead title="레터박스">
        <OnOffDial
          on={style.letterbox}
          set={(letterbox) => change({ letterbox })}
          tone={partTones.screen}
          label="레터박스"
        />
      </PartHead>
      {/* Keeps its room while the bands are off, so that nothing jumps. */}
      <div className={classNames(styles.bands, !style.letterbox && !photos && styles.off)}>
        <ToggleRow
          on={style.cornerPct > 0}
          set={(rounded) => change({ cornerPct: rounded ? defaultCornerPct : 0 })}
          label="모서리 둥글게"
          led={true}
        />
        <LinkedSliderPair
          linked={style.letterboxLinkV}
          onToggle={() => change({ letterboxLinkV: !style.letterboxLinkV })}
          sliders={[
            {
              label: '위',
              value: letterboxTop,
              onChange: (top) => change({ letterboxTop: top, ...(style.letterboxLinkV && { letterboxBottom: top }) }),
            },
            {
              label: '아래',
              value: letterboxBottom,
              onChange: (bottom) =>
                change({ letterboxBottom: bottom, ...(style.letterboxLinkV && { letterboxTop: bottom }) }),
            },
          ]}
        />
        <LinkedSliderPair
          linked={style.letterboxLinkH}
          onToggle={() => change({ letterboxLinkH: !style.letterboxLinkH })}
          sliders={[
            {
              label: '왼쪽',
              value: letterboxLeft,
              onChange: (left) =>
                change({ letterboxLeft: left, ...(style.letterboxLinkH && { letterboxRight: left }) }),
            },
            {
              label: '오른쪽',
              value: letterboxRight,
              onChange: (right) =>
                change({ letterboxRight: right, ...(style.letterboxLinkH && { letterboxLeft: right }) }),
            },
          ]}
        />
        {photos && (
          <PhotoAreaReadout
            top={letterboxTop}
            bottom={letterboxBottom}
            left={article ? 0 : letterboxLeft}
            right={article ? 0 : letterboxRight}
          />
        )}
        <ColorField label="띠 색" value={style.bandColor} onChange={(bandColor) => change({ bandColor })} />
      </div>
      <OverlayBlock overlay={desk.overlay} />
    </>
  )
}
