/*
 * Shows two percentage sliders beside a button that links or unlinks them. It holds no state and
 * does no coupling: each slider reports only its own value, and the caller works out the other
 * side.
 */
import type { Span } from '../span.ts'
import styles from './linked-slider-pair.module.css'
import { usePanelTone } from './panel-tone.ts'
import { StyleSlider } from './style-slider.tsx'

interface PairedSlider {
  readonly label: string
  readonly value: number
  readonly onChange: (value: number) => void
  /**
   * Lowest and highest value; 0 to 45 when left out.
   */
  readonly span?: Span
}

interface LinkedSliderPairProps {
  readonly linked: boolean
  readonly onToggle: () => void
  /**
   * The labels must differ, as they serve as React keys and together name the link button.
   */
  readonly sliders: readonly [PairedSlider, PairedSlider]
}

/** Two sliders that the caller moves together while they are linked. */
export function LinkedSliderPair({ linked, onToggle, sliders }: LinkedSliderPairProps) {
  const tone = usePanelTone()
  const [a, b] = sliders
  return (
    <div className={styles.pair} style={{ '--tone': tone }}>
      <button
        type="button"
        className={styles.link}
        aria-pressed={linked}
        aria-label={`${a.label}·${b.label} 같이 움직이기`}
        title={linked ? '같이 움직여요 — 누르면 따로' : '따로 움직여요 — 누르면 같이'}
        onClick={onToggle}
      >
        {linked ? '🔗' : '⛓'}
      </button>
      <div className={styles.sliders}>
        {sliders.map(({ span: [min, max] = [0, 45], ...slider }) => (
          <StyleSlider key={slider.label} {...slider} readout={`${slider.value}%`} min={min} max={max} />
        ))}
      </div>
    </div>
  )
}
