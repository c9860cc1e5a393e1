/*
 * Lists the memos of one video, newest first, with a field to add another. The text being typed is
 * kept by useUnfinishedText under the video's id, while the list is read through useNewestLoad.
 * Adding sends the trimmed text, then reports it as taken, then reads the list again, so a new
 * memo appears only as the service returns it.
 */
import { useState } from 'react'
import type { ReferenceMemo } from '../../../common/references/reference-records.ts'
import { Button } from '../../kit/button.tsx'
import { TextField } from '../../kit/fields/text-field.tsx'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import styles from './detail-drawer.module.css'
import { useFailureMessage } from './failure-message.ts'
import { useNewestLoad } from './use-newest-load.ts'

/**
 * The times are compared as texts, so the order is right only if they are written in a form that
 * sorts by time. Equal ones keep the order in which they were listed.
 */
const newestFirst = (one: ReferenceMemo, other: ReferenceMemo): number =>
  one.created_at === other.created_at ? 0 : one.created_at < other.created_at ? 1 : -1

/** What the user has noted on a video over time. */
export function MemoHistory({ item }: { readonly item: string }) {
  const desktop = useDesktop()
  // Null until they have been read for the first time.
  const [memos, setMemos] = useState<readonly ReferenceMemo[] | null>(null)
  // The id is part of the key, so that a memo begun on one video doesn't turn up on another.
  const { text, type, taken } = useUnfinishedText('archive', `memo of ${item}`)
  const [isAdding, setIsAdding] = useState(false)
  const { message, setMessage, say, place } = useFailureMessage('메모')
  const { load } = useNewestLoad({
    read: () => desktop.referenceUserMemoList(item),
    loaded: (listed) => setMemos(listed.toSorted(newestFirst)),
    failed: (failure) => say(failure, '메모를 불러오지 못했습니다.'),
  })
  // Blank text can't be sent, nor a second memo while one is under way.
  const canAdd = text.trim() !== '' && !isAdding
  const add = async () => {
    // Enter in the field calls this too, and the button's disabled state doesn't stop that.
    if (!canAdd) return
    setIsAdding(true)
    setMessage(null)
    try {
      await desktop.referenceUserMemoAppend(item, text.trim())
      // Comes after the append, so that a failed one leaves the text to be tried again. It is
      // handed the untrimmed text that was sent, not what may have been typed during the wait.
      taken(text)
      // Awaited, so adding stays blocked until the list has been read again.
      await load()
    } catch (failure) {
      say(failure, '메모 추가에 실패했습니다.')
    } finally {
      setIsAdding(false)
    }
  }
  return (
    <section ref={place} className={styles.box}>
      <h3 className={styles.boxTitle}>메모 히스토리</h3>
      <div className={styles.memoEntry}>
        <TextField value={text} onChange={type} onEnter={() => void add()} label="메모 추가" placeholder="메모 추가" />
        <Button look="panel" disabled={!canAdd} onClick={() => void add()}>
          추가
        </Button>
      </div>
      {message && (
        <p className={styles.message} role="alert">
          {message}
        </p>
      )}
      {memos?.length === 0 && <p className={styles.note}>메모 없음</p>}
      <ul className={styles.memos}>
        {memos?.map((memo) => (
          <li key={memo.id}>
            <span className={styles.note}>{memo.created_at}</span>
            <p className={styles.memo}>{memo.text}</p>
          </li>
        ))}
      </ul>
    </section>
  )
}
