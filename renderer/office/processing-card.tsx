import { Spinner } from '../kit/progress.tsx'
import { TeamButton } from '../kit/team-button.tsx'
import { FacePicture } from './face-picture.tsx'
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
  const shownPercent = Math.round(Math.min(100, Math.max(0, percent)))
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
        <span className={styles.percent}>{`${shownPercent}%`}</span>
      </div>
      <p className={styles.detail}>
        <Spinner small />
        <span aria-live="polite">{detail}</span>
      </p>
      <div
        className={styles.track}
        role="progressbar"
        aria-label={title}
        aria-valuenow={shownPercent}
        aria-valuemin={0}
        aria-valuemax={100}
      >
        <div className={styles.bar} style={{ width: `${shownPercent}%` }} />
      </div>
      <div className={styles.actions}>
        <TeamButton look="quiet" onClick={onCancel}>
          취소
        </TeamButton>
      </div>
    </section>
  )
}
