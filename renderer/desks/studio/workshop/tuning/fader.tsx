import { classNames } from '../../../../kit/class-names.ts'
import styles from './fader.module.css'
import type { DialRange } from './option-values.ts'

interface FaderProps {
  readonly label: string
  readonly range: DialRange
  readonly value: number
  readonly readout: string
  readonly title?: string | undefined
  /** The engine does not use it at the moment. */
  readonly isOff?: boolean
  readonly onChange: (value: number) => void
}

/** A channel strip: up is more. */
export function Fader({ label, range, value, readout, title, isOff = false, onChange }: FaderProps) {
  return (
    <label className={classNames(styles.strip, isOff && styles.off)} title={title}>
      <span className={styles.label}>{label}</span>
      <span className={styles.slot}>
        <input
          type="range"
          className={styles.fader}
          aria-label={label}
          aria-valuetext={readout}
          aria-orientation="vertical"
          {...range}
          value={value}
          disabled={isOff}
          onChange={(event) => onChange(event.target.valueAsNumber)}
        />
      </span>
      <output className={styles.led}>{readout}</output>
    </label>
  )
}
