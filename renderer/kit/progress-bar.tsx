import styles from './progress-bar.module.css'
import { wholePercent } from './texts/whole-percent.ts'

interface ProgressBarProps {
  /** What is going on. */
  readonly label: string
  /** Null while nobody can say. */
  readonly percent: number | null
}

/** A bar in the accents of the element around it. */
export function ProgressBar({ label, percent }: ProgressBarProps) {
  const shown = percent === null ? null : wholePercent(percent)
  return (
    <div
      className={styles.track}
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      {...(shown !== null && { 'aria-valuenow': shown })}
    >
      <div
        className={shown === null ? styles.unknown : styles.known}
        style={shown === null ? {} : { width: `${shown}%` }}
      />
    </div>
  )
}
