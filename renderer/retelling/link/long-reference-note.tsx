import { Button } from '../../kit/button.tsx'
import { bringIntoSight } from '../../production/start/start-cards.tsx'
import type { LaneId } from '../short-board.ts'
import type { LongReferenceNotice } from '../short-kind.ts'
import styles from './long-reference-note.module.css'

interface LongReferenceNoteProps {
  /** Of the video. */
  readonly title: string
  readonly notice: LongReferenceNotice
  readonly canGoOn: boolean
  readonly onGoOn: (lane: LaneId) => void
  readonly onOtherLink: () => void
}

/** The video is too long to be retold as it is. */
export function LongReferenceNote({ title, notice, canGoOn, onGoOn, onOtherLink }: LongReferenceNoteProps) {
  const { head, body, goOn } = notice
  return (
    <div ref={bringIntoSight} className={styles.note} role="status">
      <span aria-hidden="true">⏱</span>
      <div className={styles.words}>
        <p className={styles.head}>{head}</p>
        {title && <p className={styles.title} title={title}>{`「${title}」`}</p>}
        <p>{body}</p>
        <div className={styles.ways}>
          <Button look="panel" onClick={onOtherLink}>
            쇼츠 링크로 바꾸기
          </Button>
          {goOn && (
            <Button look="quiet" disabled={!canGoOn} onClick={() => onGoOn(goOn.lane)}>
              {goOn.label}
            </Button>
          )}
        </div>
      </div>
    </div>
  )
}
