import { Button } from '../../kit/button.tsx'
import { classNames } from '../../kit/class-names.ts'
import { LedDot } from '../../kit/led-dot.tsx'
import { usePanelTone } from '../controls/panel-tone.ts'
import { StyleSlider } from '../controls/style-slider.tsx'
import type { StyleDesk } from '../style-desk.ts'
import styles from './overlay-block.module.css'
import { PartError, PartNote } from './panel-part.tsx'

/** Takes a screenshot to lay over the preview. */
export function OverlayBlock({ overlay }: Pick<StyleDesk, 'overlay'>) {
  const tone = usePanelTone()
  const chosen = overlay.path !== null
  return (
    <section className={styles.block}>
      <div className={styles.line}>
        <LedDot on={chosen} color={tone} />
        <b>비교 템플릿 이미지</b>
      </div>
      <div className={styles.line}>
        <Button look="tiny" onClick={overlay.paste}>
          📋 붙여넣기 (Ctrl+V)
        </Button>
        <Button look="quiet" onClick={overlay.pick}>
          파일
        </Button>
        {chosen && (
          <Button look="quiet" onClick={() => overlay.change({ path: null })}>
            빼기
          </Button>
        )}
      </div>
      <PartNote>
        따라 하고 싶은 화면을 캡처해 붙이면 미리보기 위에 반투명으로 겹쳐요 — 보면서 레터박스·글자 자리를 맞추세요.
        결과물엔 안 들어가요.
      </PartNote>
      <PartError>{overlay.error}</PartError>
      <div className={classNames(!chosen && styles.idle)}>
        <StyleSlider
          label="투명도"
          name="비교 템플릿 이미지 투명도"
          readout={`${overlay.opacity}%`}
          wideReadout={true}
          min={0}
          max={100}
          value={overlay.opacity}
          onChange={(opacity) => overlay.change({ opacity })}
          disabled={!chosen}
        />
      </div>
    </section>
  )
}
