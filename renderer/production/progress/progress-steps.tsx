import { classNames } from '../../kit/class-names.ts'
import styles from './progress-steps.module.css'

interface ProgressStepsProps {
  readonly labels: readonly string[]
  /** Counted from 1. */
  readonly current: number
  /** How far the current step is. */
  readonly percent: number
  readonly done: boolean
  /** Which steps say the percent: all of them in place of their names. */
  readonly percentOn: 'all' | 'current' | 'none'
}

/** A bar for each step of a production. */
export function ProgressSteps({ labels, current, percent, done, percentOn }: ProgressStepsProps) {
  const percentText = `${Math.round(percent)}%`
  return (
    <ol className={styles.steps}>
      {labels.map((label, index) => {
        const complete = index + 1 < current || (done && index + 1 === current)
        const isCurrent = !complete && index + 1 === current
        const width = complete ? 100 : isCurrent ? barWidth(percent) : 0
        return (
          <li
            key={label}
            className={classNames(styles.step, complete && styles.complete, isCurrent && styles.current)}
            aria-current={isCurrent ? 'step' : undefined}
          >
            <span className={styles.track}>
              <span className={styles.bar} style={{ width: `${width}%` }} />
            </span>
            <span className={styles.label}>
              {percentOn === 'all' ? percentText : label}
              {percentOn === 'current' && isCurrent && ` ${percentText}`}
            </span>
          </li>
        )
      })}
    </ol>
  )
}

/** A bar that has begun can be seen. */
const barWidth = (percent: number) => (percent > 0 ? Math.max(4, percent) : 0)
