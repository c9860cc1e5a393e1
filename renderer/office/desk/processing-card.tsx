import { Button } from '../../kit/button.tsx'
import { LiveLine } from '../../kit/live-line.tsx'
import { ProgressBar } from '../../kit/progress-bar.tsx'
import { FacePicture } from '../../staff-pictures/face-picture.tsx'
import styles from './processing-card.module.css'

interface ProcessingCardProps {
  readonly face: string
  readonly title: string
  readonly coachLine: string
  readonly detail: string
  readonly percent: number
  /** Gives the work up. */
  readonly onCancel: () => void
}

/** Shown by a desk while it works. */
export function ProcessingCard({ face, title, coachLine, detail, percent, onCancel }: ProcessingCardProps) {
  return (
    <section className={styles.card}>
      <div className={styles.head}>
        <span className={styles.face}>
          <FacePicture src={face} accent />
          <span className={styles.sweat} aria-hidden="true">
            💦
          </span>
        </span>
        <div className={styles.words}>
          <h2 className={styles.title}>{title}</h2>
          <p className={styles.coach}>{coachLine}</p>
        </div>
        <span className={styles.percent}>{`${Math.round(percent)}%`}</span>
      </div>
      <LiveLine>{detail}</LiveLine>
      <ProgressBar label={title} percent={percent} />
      <div className={styles.actions}>
        <Button look="quiet" onClick={onCancel}>
          취소
        </Button>
      </div>
    </section>
  )
}
