/*
 * Lists the things a desk needs, each with its state and, where it takes a key, a form to enter
 * one. Whether an item is fulfilled comes from the caller through its ok flag; saving here doesn't
 * set it, so a row changes once the caller passes new items. Unsaved keys are kept by label in
 * this component, and one flash text in the header reports the outcome for whichever row was saved
 * last.
 */
import { useState } from 'react'
import { StepDot } from '../../kit/desk-steps.tsx'
import { useFlashText } from '../../kit/flash-text.ts'
import { KeyForm } from './key-form.tsx'
import styles from './setup-checklist.module.css'

export interface SetupItem {
  /** Names the row; no two of one list are alike. */
  readonly label: string
  readonly why: string
  /** Counts as required unless it says no. */
  readonly required?: boolean
  readonly ok: boolean
  /** Without it the row takes no key. */
  readonly onSave?: (key: string) => unknown
  readonly placeholder?: string
  readonly issueUrl?: string
}

interface SetupChecklistProps {
  readonly title: string
  readonly items: readonly SetupItem[]
  readonly doneText: string
  readonly doneHint: string
}

const flashMs = 1_800

/** What a desk needs before it can work. Opens by itself only at first, and only while something is missing. */
export function SetupChecklist({ title, items, doneText, doneHint }: SetupChecklistProps) {
  // Optional items don't hold this back: a required one that is ok and an optional one that isn't
  // make true. An empty list is done as well.
  const done = items.every((item) => item.required === false || item.ok)
  // The initial value counts on the first render alone. When the last missing key arrives later,
  // the panel stays open and merely gains its fold button.
  const [open, setOpen] = useState(!done)
  const [drafts, setDrafts] = useState<Readonly<Record<string, string>>>({})
  const [flash, flashText] = useFlashText()
  // Builds on the latest drafts, so a save that ends late clears its own row without undoing what
  // was typed in another. The label is the key, which is why labels must differ.
  const setDraft = (label: string, key: string) => setDrafts((all) => ({ ...all, [label]: key }))

  const save = async ({ label, onSave }: SetupItem, key: string) => {
    try {
      // Awaiting takes a plain return value as well as a promise. The draft is emptied only after
      // success, so a key that couldn't be saved stays in its field for another try.
      await onSave?.(key)
      setDraft(label, '')
      flashText.flash('저장됐어요', flashMs)
    } catch {
      flashText.flash('저장에 실패했어요. 다시 시도해 주세요.', flashMs)
    }
  }

  // Folding unmounts the forms but not this component, so drafts survive it.
  if (!open) {
    return (
      <button type="button" className={styles.closed} aria-expanded={false} onClick={() => setOpen(true)}>
        <span className={styles.done}>{`✓ ${doneText}`}</span>
        <span className={styles.doneHint}>{doneHint}</span>
        <span className={styles.fold}>할 일 보기 ⌄</span>
      </button>
    )
  }
  return (
    <section className={styles.panel}>
      <header className={styles.header}>
        <h4>{`📋 ${title}`}</h4>
        <span className={styles.flash} role="status">
          {flash}
        </span>
        {done && (
          <button type="button" className={styles.fold} aria-expanded={true} onClick={() => setOpen(false)}>
            접기 ⌃
          </button>
        )}
      </header>
      <ol className={styles.rows}>
        {items.map((item, index) => (
          <li key={item.label} className={styles.row}>
            <StepDot number={index + 1} state={item.ok ? 'passed' : 'ahead'} />
            <span className={styles.label}>{item.label}</span>
            <span className={styles.why}>{item.required === false ? `${item.why} · 선택` : item.why}</span>
            {item.ok && <span className={styles.saved}>등록됨 ✓</span>}
            {!item.ok && item.onSave && (
              <KeyForm
                label={item.label}
                draft={drafts[item.label] ?? ''}
                onDraft={(key) => setDraft(item.label, key)}
                save={(key) => void save(item, key)}
                placeholder={item.placeholder}
                issueUrl={item.issueUrl}
              />
            )}
          </li>
        ))}
      </ol>
      <p className={styles.foot}>
        {done ? (
          doneHint
        ) : (
          <>
            🔑 <b>API 키가 뭔지 모르시겠으면 「Hadric 개발자」에게 문의하세요</b> — 발급부터 등록까지 안내해 드려요.
          </>
        )}
      </p>
    </section>
  )
}
