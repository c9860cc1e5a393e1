import { classNames } from '../../kit/class-names.ts'
import { clamp } from '../span.ts'
import styles from './range.module.css'

export interface RangeMark {
  readonly value: number
  /** Shown under the track as a button that sets the value. */
  readonly label?: string | undefined
  readonly title?: string
  /** Name for assistive technology, where the label says too little. */
  readonly name?: string
  readonly onPress?: (() => void) | undefined
}

interface RangeProps {
  readonly label: string
  readonly min: number
  readonly max: number
  readonly value: number
  readonly onChange: (value: number) => void
  readonly tone: string
  readonly mark?: RangeMark | undefined
  readonly disabled?: boolean
}

/**
 * The bare slider of the style editor: whole steps, with a tick at a value worth finding again. What was a fraction is
 * shown as one until it is moved.
 */
export function Range({ label, min, max, value, onChange, tone, mark, disabled }: RangeProps) {
  const place = (at: number) => clamp((at - min) / (max - min), [0, 1])
  return (
    <span className={classNames(styles.range, mark?.label && styles.labelled)} style={{ '--tone': tone }}>
      <input
        type="range"
        className={styles.input}
        aria-label={label}
        min={min}
        max={max}
        step={Number.isInteger(value) ? 1 : 'any'}
        value={value}
        disabled={disabled}
        style={{ '--at': place(value) }}
        onChange={(event) => onChange(Math.round(event.target.valueAsNumber))}
      />
      {mark && (
        <span className={styles.mark} style={{ '--at': place(mark.value) }}>
          <span className={styles.tick} />
          {mark.label && (
            <button
              type="button"
              className={classNames(styles.markLabel, value === mark.value && styles.reached)}
              title={mark.title}
              aria-label={mark.name}
              onClick={mark.onPress}
            >
              {mark.label}
            </button>
          )}
        </span>
      )}
    </span>
  )
}
