import { Button } from '../../kit/button.tsx'
import { LiveLine } from '../../kit/live-line.tsx'
import { ProgressBar } from '../../kit/progress-bar.tsx'
import { WorkingFigure } from '../../staff-pictures/working-figure.tsx'
import styles from './work-progress.module.css'

interface WorkProgressProps {
  /** Pictures of the member at work, which take turns. */
  readonly frames: readonly string[]
  readonly frameWidth?: number
  readonly title: string
  /** Whole percent; null while nobody can say. */
  readonly percent: number | null
  readonly detail: string
  readonly onCancel: () => void
}

/** The member at work on what the user waits for. */
export function WorkProgress({ frames, frameWidth = 118, title, percent, detail, onCancel }: WorkProgressProps) {
  return (
    <div className={styles.work}>
      <WorkingFigure frames={frames} width={frameWidth} />
      <div className={styles.words}>
        <h2 className={styles.title}>{title}</h2>
        {percent !== null && <p className={styles.percent}>{`${percent}%`}</p>}
      </div>
      <LiveLine>{detail}</LiveLine>
      <ProgressBar label={title} percent={percent} />
      <Button look="quiet" onClick={onCancel}>
        취소
      </Button>
    </div>
  )
}
