import type { SourceIndexStatus } from './index-batch.ts'
import { batchNotesText, type LibraryWords } from './library-words.ts'
import styles from './taking-notice.module.css'

interface TakingNoticeProps extends Pick<SourceIndexStatus, 'notes'> {
  /** What went wrong before the batch began. */
  readonly message: string | null
  readonly words: LibraryWords
  /** What a failure begins with. */
  readonly mark?: string
}

/** What went wrong as films were handed in, or which ones were there already: nothing is wrong with those. */
export function TakingNotice({ message, notes, words, mark = '' }: TakingNoticeProps) {
  const text = message ?? (notes && batchNotesText(notes, words))
  if (!text) return null
  const isProblem =
    message !== null || notes?.kind === 'failed' || (notes?.kind === 'some-left' && notes.failures.length > 0)
  if (!isProblem)
    return (
      <p className={styles.note} role="status">
        {text}
      </p>
    )
  return <p className={styles.problem} role="alert">{`${mark}${text}`}</p>
}
