import { type FormEvent, useId, useState } from 'react'
import {
  isReferenceFormValid,
  parseChatExport,
  type ReferenceFormRow,
  toReferenceForms,
  toReferenceItemPayload,
} from '../../../common/archive/chat-export.ts'
import type { ReferencesSaved, TaxonomyEntry } from '../../../common/references/reference-records.ts'
import { CloseButton } from '../../kit/close-button.tsx'
import { useDesktop } from '../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../kit/error-text.ts'
import { ModalLayer } from '../../kit/modal-layer.tsx'
import styles from './archive-dialogs.module.css'
import { emptyReference, newReferenceItem, newReferenceProblem, referenceFromRow } from './new-reference-form.ts'
import { PasteCard } from './paste-card.tsx'
import { SingleReference } from './single-reference.tsx'

interface NewReferenceDialogProps {
  readonly taxonomy: readonly TaxonomyEntry[]
  readonly onClose: () => void
  readonly onSaved: () => void
}

interface PastedChat {
  readonly text: string
  /** The videos found in it, as the user has put them right. */
  readonly rows: readonly ReferenceFormRow[]
}

const nothingPasted: PastedChat = { text: '', rows: [] }
const noLinksText = '붙여넣은 내용에서 유튜브 링크를 찾지 못했습니다.'

/** Adds videos to the archive: one by its link, or many from a pasted chat. */
export function NewReferenceDialog({ taxonomy, onClose, onSaved }: NewReferenceDialogProps) {
  const desktop = useDesktop()
  const titleId = useId()
  const [{ text: pasted, rows }, setPasted] = useState(nothingPasted)
  const [saved, setSaved] = useState<ReferencesSaved | null>(null)
  const [entry, setEntry] = useState(emptyReference)
  const [atWork, setAtWork] = useState<'bulk' | 'single' | null>(null)
  const [message, setMessage] = useState<string | null>(null)

  const paste = (text: string) => {
    setPasted({ text, rows: toReferenceForms(parseChatExport(text)) })
    setSaved(null)
  }
  const fillIn = () => {
    const [first] = rows
    setMessage(first ? null : noLinksText)
    if (first) setEntry(referenceFromRow(first))
  }
  const attempt = async (work: 'bulk' | 'single', save: () => Promise<void>, failureText: string) => {
    setAtWork(work)
    setMessage(null)
    try {
      await save()
    } catch (failure) {
      setMessage(cleanInvokeError(failure) || failureText)
    } finally {
      setAtWork(null)
    }
  }
  const saveAll = async () => {
    setSaved(null)
    const wrong = rows.flatMap((row, at) => (isReferenceFormValid(row) ? [] : [at + 1]))
    if (rows.length === 0) setMessage(noLinksText)
    else if (wrong.length > 0) {
      setMessage(`저장 전 확인 필요: ${wrong.join(', ')}행이 비어 있거나 링크 형식이 올바르지 않습니다.`)
    } else {
      await attempt(
        'bulk',
        async () => {
          const result = await desktop.referenceUserItemBulk(rows.map(toReferenceItemPayload))
          setSaved(result)
          onSaved()
          // What was pasted or put right in the meantime has yet to be saved.
          if (result.errors === 0) setPasted((now) => (now.rows === rows ? nothingPasted : now))
        },
        '대량 저장에 실패했습니다.',
      )
    }
  }
  const saveOne = async (event: FormEvent) => {
    event.preventDefault()
    if (atWork === 'single') return
    const problem = newReferenceProblem(entry)
    if (problem) {
      setMessage(problem)
      return
    }
    await attempt(
      'single',
      async () => {
        await desktop.referenceUserItemSave(newReferenceItem(entry))
        onSaved()
        onClose()
      },
      '저장에 실패했습니다.',
    )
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
          {saved && <SavedCard saved={saved} />}
          <PasteCard
            pasted={pasted}
            onPaste={paste}
            rows={rows}
            onRows={(changed) => setPasted({ text: pasted, rows: changed })}
            isSaving={atWork === 'bulk'}
            onFillIn={fillIn}
            onSaveAll={() => void saveAll()}
          />
          <SingleReference entry={entry} onChange={setEntry} taxonomy={taxonomy} />
        </div>
        <footer className={styles.foot}>
          <button type="button" className={styles.quiet} onClick={onClose}>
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

function SavedCard({ saved: { inserted, skipped, errors, failed } }: { readonly saved: ReferencesSaved }) {
  return (
    <section className={styles.card} role="status">
      <h3>대량 저장 결과</h3>
      <p>{`${inserted}개 저장, ${skipped}개 건너뜀(중복)${errors > 0 ? ` · ${errors}개 실패` : ''}`}</p>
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
