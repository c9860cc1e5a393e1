/*
 * Lets the user hand over originals by dropping them, picking files or picking a folder. Those
 * ways lead to the one batch that the window runs at a time, and this component draws its state
 * from the shared status. While that is busy, dropping is off and the buttons are not drawn, since
 * a second batch would be refused with an error. What `act` reports and the notes of the last
 * batch both end in the notice below the zone.
 */
import { Button } from '../kit/button.tsx'
import { DropZone } from '../kit/fields/drop-zone.tsx'
import { useDesktop } from '../kit/service/desktop-context.ts'
import { useStore } from '../kit/use-store.ts'
import { type SourceIndexStatus, sourceIndexStatus } from './index-batch.ts'
import styles from './library-drop-zone.module.css'
import { officeWords } from './library-words.ts'
import { takeDropped, takePickedFiles, takePickedFolder } from './take-in-films.ts'
import { TakingNotice } from './taking-notice.tsx'
import { useTaking } from './use-taking.ts'

/** Where the user hands in their originals. */
export function LibraryDropZone() {
  const desktop = useDesktop()
  // `done` outlives the batch and goes back to null when the next one begins, so the finished view
  // stays until then. A batch in which no film succeeded leaves it null, and the invitation is
  // shown again.
  const status = useStore(sourceIndexStatus)
  const [message, act] = useTaking()
  return (
    <div className={styles.place}>
      <DropZone
        className={styles.zone}
        disabled={status.busy}
        onPaths={(paths) => void act(takeDropped(desktop, paths), '끌어 놓은 것에서 넣을 영상을 찾지 못했어요.')}
      >
        {status.busy ? (
          <>
            <p className={styles.title} role="status">
              {`받은 원본을 정리하는 중이에요${placeInBatch(status)}`}
            </p>
            <p className={styles.note}>다른 일 하셔도 돼요</p>
          </>
        ) : (
          <>
            <span className={styles.icon} aria-hidden="true">
              {status.done ? '✅' : '📥'}
            </span>
            {status.done ? (
              <>
                <p className={styles.title}>{`분석 완료 — ${doneText(status.done)}`}</p>
                <p className={styles.note}>이제 PD들이 이 안에서 장면을 찾아 써요</p>
              </>
            ) : (
              <p className={styles.title}>여기로 끌어다 놓으면 자막·음성을 분석해 둘게요</p>
            )}
            <div className={styles.buttons}>
              <Button look="panel" onClick={() => void act(takePickedFiles(desktop))}>
                {status.done ? '더 맡기기' : '파일 맡기기'}
              </Button>
              <Button
                look="panel"
                onClick={() => void act(takePickedFolder(desktop), '선택한 폴더에서 넣을 영상을 찾지 못했어요.')}
              >
                폴더째 맡기기
              </Button>
            </div>
          </>
        )}
      </DropZone>
      <TakingNotice message={message} notes={status.notes} words={officeWords} />
    </div>
  )
}

/**
 * `done` counts the films before the one in work: the first of five reads " — 0/5편". Nothing is
 * added while the batch is still being put together.
 */
const placeInBatch = ({ batch }: SourceIndexStatus) => (batch ? ` — ${batch.done}/${batch.total}편` : '')

/**
 * `name` is the film taken in last, so it can speak for the batch only when it was the sole one;
 * three films read "3편".
 */
const doneText = ({ total, name }: NonNullable<SourceIndexStatus['done']>) => (total === 1 ? name : `${total}편`)
