/*
 * Draws the waiting view around a task that runs elsewhere, with a way to cancel it. It has no
 * timer or state of its own: the caller passes a new percent and detail as the task moves on.
 */
import { Spinner } from '../../kit/progress.tsx'
import { TeamButton } from '../../kit/team-button.tsx'
import { WorkingFigure } from '../../staff-pictures/working-figure.tsx'
import styles from './work-progress.module.css'

interface WorkProgressProps {
  /** Pictures of the member at work, which take turns. */
  readonly frames: readonly string[]
  readonly frameWidth?: number
  readonly title: string
  /** Whole percent; null while nobody can say. */
  readonly percent: number | null
  /**
   * Stands in a polite live region, so screen readers announce each change once they are idle.
   */
  readonly detail: string
  readonly onCancel: () => void
}

/** The member at work on what the user waits for. */
export function WorkProgress({ frames, frameWidth = 118, title, percent, detail, onCancel }: WorkProgressProps) {
  // A null percent drops the number and aria-valuenow, which marks the bar as indeterminate, and
  // gives it a fixed width of 30% in the running style. Zero is a real value: it shows "0%" and an
  // empty bar. Nothing is clamped here, so the caller keeps to 0 to 100.
  return (
    <div className={styles.work}>
      <WorkingFigure frames={frames} width={frameWidth} />
      <div className={styles.words}>
        <h2 className={styles.title}>{title}</h2>
        {percent !== null && <p className={styles.percent}>{`${percent}%`}</p>}
      </div>
      <p className={styles.detail}>
        <Spinner small />
        <span aria-live="polite">{detail}</span>
      </p>
      <div
        className={styles.track}
        role="progressbar"
        aria-label={title}
        aria-valuemin={0}
        aria-valuemax={100}
        {...(percent !== null && { 'aria-valuenow': percent })}
      >
        <div className={percent === null ? styles.running : styles.bar} style={{ width: `${percent ?? 30}%` }} />
      </div>
      <TeamButton look="quiet" onClick={onCancel}>
        취소
      </TeamButton>
    </div>
  )
}
