/*
 * Saves new videos in two ways that share one dialog, one message line and one state of work.
 * Pasted chat text becomes rows through usePastedChat and goes out in a single bulk call; the form
 * below holds one entry, which can also be filled from the first row. Both the chat and the entry
 * are kept as unfinished texts outside the dialog, so closing it with ✕ loses neither, and each is
 * let go only after its save or when the user gives up. Both saves run through attempt, which sets
 * and clears the state of work and turns a failure into a message.
 */
import { type FormEvent, useId, useMemo, useState } from 'react'
import { isReferenceFormValid, toReferenceItemPayload } from '../../../common/archive/chat-export.ts'
import { linkVideoId } from '../../../common/archive/reference-link.ts'
import type { ReferencesSaved, TaxonomyEntry } from '../../../common/references/reference-records.ts'
import { accountScope } from '../../kit/account/account-resets.ts'
import { CloseButton } from '../../kit/dialogs/close-button.tsx'
import { useConfirm } from '../../kit/dialogs/confirm.tsx'
import { ModalLayer } from '../../kit/dialogs/modal-layer.tsx'
import { showToast } from '../../kit/notices/toast.tsx'
import { useUnfinishedText } from '../../kit/saving/unfinished-texts.ts'
import { useDesktop } from '../../kit/service/desktop-context.ts'
import styles from './archive-dialogs.module.css'
import { useFailureMessage } from './failure-message.ts'
import {
  addedToStored,
  entryOfText,
  entryText,
  type NewReference,
  newReferenceItem,
  newReferenceProblem,
  referenceFromRow,
} from './new-reference-form.ts'
import { PasteCard } from './paste-card.tsx'
import { usePastedChat } from './pasted-chat.ts'
import { SingleReference } from './single-reference.tsx'

interface NewReferenceDialogProps {
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly onClose: () => void
  readonly onSaved: () => void
}

const noLinksText = '붙여넣은 내용에서 유튜브 링크를 찾지 못했습니다.'

/** Adds videos to the archive: one by its link, or many from a pasted chat. */
export function NewReferenceDialog({ taxonomy, onClose, onSaved }: NewReferenceDialogProps) {
  const desktop = useDesktop()
  const confirm = useConfirm()
  const titleId = useId()
  const chat = usePastedChat()
  const { rows } = chat
  // The result of the last bulk save, dropped on a new paste or a new attempt. While it is there,
  // the button in the foot simply closes the dialog instead of giving up what was entered.
  const [saved, setSaved] = useState<ReferencesSaved | null>(null)
  const { text: kept, type, taken } = useUnfinishedText('archive', 'new reference')
  // The entry has no state of its own: it is read from the kept text, and an empty text stands for
  // the blank form.
  const entry = useMemo(() => entryOfText(kept), [kept])
  const [atWork, setAtWork] = useState<'bulk' | 'single' | null>(null)
  const [note, setNote] = useState<string | null>(null)
  const { message, setMessage, say, isShown } = useFailureMessage('레퍼런스 등록')
  // Writes the entry as text; the change comes back through kept.
  const setEntry = (next: NewReference) => type(entryText(next))

  const paste = (text: string) => {
    chat.paste(text)
    // The result speaks of rows by their number, which would point at the wrong ones after a new
    // paste.
    setSaved(null)
  }
  // Takes over only the first row and replaces the whole entry. With three rows found, the form
  // holds the first, and all three still wait in the pasted chat.
  const fillIn = () => {
    const [first] = rows
    setMessage(first ? null : noLinksText)
    if (first) setEntry(referenceFromRow(first))
  }
  // Catches whatever save throws, so the callers need no handling of their own. The steps inside
  // save that follow a failed call are skipped, which is what keeps the user's text.
  const attempt = async (work: 'bulk' | 'single', save: () => Promise<void>, failureText: string) => {
    setAtWork(work)
    setMessage(null)
    setNote(null)
    try {
      await save()
    } catch (failure) {
      say(failure, failureText)
    } finally {
      setAtWork(null)
    }
  }
  const saveAll = async () => {
    setSaved(null)
    // Row numbers as the user counts them: if the first and third of three rows are invalid, this
    // is [1, 3]. A single wrong row holds back the whole save.
    const wrong = rows.flatMap((row, at) => (isReferenceFormValid(row) ? [] : [at + 1]))
    if (rows.length === 0) setMessage(noLinksText)
    else if (wrong.length > 0) {
      setMessage(`저장 전 확인 필요: ${wrong.join(', ')}행이 비어 있거나 링크 형식이 올바르지 않습니다.`)
    } else {
      await attempt(
        'bulk',
        async () => {
          // The rows go out in the order shown, which lets the idx of a failed one be traced back
          // to its row.
          const result = await desktop.referenceUserItemBulk(rows.map(toReferenceItemPayload))
          setSaved(result)
          // Called even if some rows failed, since others may have been stored.
          onSaved()
          // With any error the pasted text stays, so that the failed rows can be put right.
          // Skipped duplicates don't count as errors.
          if (result.errors === 0) chat.taken()
          if (!isShown())
            showToast({ kind: result.errors > 0 ? 'error' : 'success', text: summaryOf(result), hold: true })
        },
        '대량 저장에 실패했습니다.',
      )
    }
  }
  const saveOne = async (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    if (atWork === 'single') return
    // A null here also means that the link has a video id. The search below needs that: without an
    // id, the new item could match a stored one that has none either.
    const problem = newReferenceProblem(entry)
    if (problem) {
      setMessage(problem)
      return
    }
    await attempt(
      'single',
      async () => {
        const added = newReferenceItem(entry)
        // Noted before the wait, to be compared once the list is there.
        const whose = accountScope()
        // Only the user's own items count. One stored without a video_id is recognised by the id
        // in its link.
        const stored = (await desktop.referenceListV2()).find(
          ({ origin, video_id, url }) => origin === 'mine' && (video_id || linkVideoId(url)) === added.video_id,
        )
        // It would be saved in the archive of whoever is signed in by now.
        if (accountScope() !== whose) return
        // A video that is already stored keeps what the form leaves unfilled; sending the new item
        // instead would overwrite it.
        await desktop.referenceUserItemSave(stored ? addedToStored(entry, stored) : added)
        taken(kept)
        onSaved()
        // The page's onClose closes whichever dialog is open, so calling it after this one has
        // gone could shut another.
        if (!isShown()) return
        // What was pasted has yet to be saved.
        if (rows.length === 0) onClose()
        else setNote(`‘${added.title}’ 저장됨 ✓ — 붙여넣은 ${rows.length}개는 ‘대량 저장’을 눌러야 저장돼요.`)
      },
      '저장에 실패했습니다.',
    )
  }
  const giveUp = async () => {
    // Only rows put right by hand call for a question. The single entry is cleared without one.
    const agreed =
      !chat.isPutRight ||
      (await confirm({
        title: '고쳐 적은 것까지 지우고 닫을까요?',
        description: '✕ 를 누르면 남겨 둔 채로 닫혀요.',
        confirmLabel: '지우고 닫기',
        tone: 'light',
      }))
    if (!agreed) return
    // Both kept texts are emptied before closing; otherwise they would be back the next time the
    // dialog opens.
    type('')
    chat.paste('')
    onClose()
  }

  return (
    <ModalLayer tone="light" labelledBy={titleId} className={styles.wide} onClose={onClose}>
      <form className={styles.form} onSubmit={(event) => void saveOne(event)}>
        <header className={styles.head}>
          <div>
            <h2 id={titleId}>신규 레퍼런스 등록</h2>
            <p className={styles.help}>카톡 붙여넣기로 대량 등록 · 또는 링크 입력 시 썸네일 미리보기</p>
          </div>
          <CloseButton onClick={onClose} />
        </header>
        <div className={styles.scroll}>
          {message && (
            <p className={styles.message} role="alert">
              {message}
            </p>
          )}
          {note && (
            <p className={styles.note} role="status">
              {note}
            </p>
          )}
          {saved && <SavedCard saved={saved} />}
          <PasteCard
            pasted={chat.text}
            onPaste={paste}
            rows={rows}
            onRow={chat.changeRow}
            isSaving={atWork === 'bulk'}
            onFillIn={fillIn}
            onSaveAll={() => void saveAll()}
          />
          <SingleReference entry={entry} onChange={setEntry} taxonomy={taxonomy} />
        </div>
        <footer className={styles.foot}>
          <button type="button" className={styles.quiet} onClick={saved ? onClose : () => void giveUp()}>
            {saved ? '닫기' : '취소'}
          </button>
          <button type="submit" className={styles.main} disabled={atWork === 'single'}>
            {atWork === 'single' ? '저장 중...' : '저장'}
          </button>
        </footer>
      </form>
    </ModalLayer>
  )
}

/**
 * Three saved, one skipped and no errors give '3개 저장, 1개 건너뜀(중복)'; two errors would add ' · 2개
 * 실패'. The toast and the result card share it.
 */
const summaryOf = ({ inserted, skipped, errors }: ReferencesSaved): string =>
  `${inserted}개 저장, ${skipped}개 건너뜀(중복)${errors > 0 ? ` · ${errors}개 실패` : ''}`

function SavedCard({ saved }: { readonly saved: ReferencesSaved }) {
  // The service counts rows from zero, so an idx of 0 is shown as row 1, matching the numbers in
  // the preview. The list is left out when errors are counted but none is described.
  const { errors, failed } = saved
  return (
    <section className={styles.card} role="status">
      <h3>대량 저장 결과</h3>
      <p>{summaryOf(saved)}</p>
      {errors > 0 && failed.length > 0 && (
        <>
          <h4>실패 항목</h4>
          <ul className={styles.plain}>
            {failed.map(({ idx, video_id, error }) => (
              <li key={idx}>{`${idx + 1}행 · ${video_id || '(id 없음)'} — ${error}`}</li>
            ))}
          </ul>
        </>
      )}
    </section>
  )
}
