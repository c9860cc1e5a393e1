/*
 * Frames the three script columns with a strip above them and a status line below. Composer itself
 * subscribes to no store; the title, the undo buttons and the status each follow just the part of
 * the session that they show, so a keystroke in the draft doesn't redraw the frame. The title
 * doubles as the notice that a slot is armed, and it also ends that mode: by its button, by
 * Escape, or when the number of slots changes.
 */
import { useEffect } from 'react'
import { Button } from '../../kit/button.tsx'
import { SaveMark } from '../../kit/saving/unsaved-work.tsx'
import { useStore } from '../../kit/use-store.ts'
import { useSaveState } from '../../production/saving/project-saving.ts'
import { ScriptColumns } from '../columns/script-columns.tsx'
import { finalLines, lengthLabel } from '../final-script.ts'
import { disarm } from '../script-actions.ts'
import { useScriptSession } from '../script-session.ts'
import styles from './composer.module.css'
import { FinalColumn } from './final/final-column.tsx'
import { ReferenceColumn } from './reference/reference-column.tsx'
import { VariantColumn } from './variants/variant-column.tsx'

/** Three columns in which the final script is put together: the reference, the proposals, the result. */
export function Composer() {
  return (
    <div className={styles.composer}>
      <div className={styles.strip}>
        <ComposerTitle />
        <UndoButtons />
      </div>
      <div className={styles.columns}>
        <ScriptColumns>
          <ReferenceColumn />
          <VariantColumn />
          <FinalColumn />
        </ScriptColumns>
      </div>
      <ComposerStatus />
    </div>
  )
}

function ComposerTitle() {
  const session = useScriptSession()
  // Slot 0 can be armed too, so the test is against null and not for a truthy number.
  const isArmed = useStore(session.view, ({ armedSlot }) => armedSlot !== null)
  // Only the count is followed: an edit that leaves it the same keeps the armed slot. The effect
  // that depends on it also runs on mount, so the composer starts with nothing armed.
  const slotCount = useStore(session.draft, ({ slots }) => slots.length)
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another count the slot has another place
  useEffect(() => disarm(session), [session, slotCount])
  // The key listener exists only while a slot is armed. It sits on the window, so Escape works
  // wherever the focus is, and the cleanup takes it away on disarming as well as on unmount.
  useEffect(() => {
    if (!isArmed) return
    const leave = ({ key }: KeyboardEvent) => {
      if (key === 'Escape') disarm(session)
    }
    window.addEventListener('keydown', leave)
    return () => window.removeEventListener('keydown', leave)
  }, [isArmed, session])
  const { title } = session.extract
  if (isArmed) {
    return (
      <p className={styles.armed}>
        <span>🔁 교체 모드 — 레퍼런스·추천 대본에서 줄을 클릭하면 선택한 자리에 담겨요.</span>
        <Button look="quiet" onClick={() => disarm(session)}>
          취소 (Esc)
        </Button>
      </p>
    )
  }
  return (
    <p className={styles.title} title={title}>
      {title.trim() && (
        <>
          <span className={styles.label}>제목 </span>
          {title}
        </>
      )}
    </p>
  )
}

function UndoButtons() {
  const { draft } = useScriptSession()
  // Each flag is read as a small store of its own that borrows the draft's subscribe. These
  // functions, like undoStep and redoStep below, are passed without their object, so they must not
  // rely on being called on draft.
  const canUndo = useStore({ get: draft.canUndo, subscribe: draft.subscribe })
  const canRedo = useStore({ get: draft.canRedo, subscribe: draft.subscribe })
  return (
    <>
      <Button look="quiet" title="되돌리기 (Ctrl+Z)" label="되돌리기" disabled={!canUndo} onClick={draft.undoStep}>
        ↩
      </Button>
      <Button
        look="quiet"
        title="다시 실행 (Ctrl+Shift+Z)"
        label="다시 실행"
        disabled={!canRedo}
        onClick={draft.redoStep}
      >
        ↪
      </Button>
    </>
  )
}

function ComposerStatus() {
  const { draft, member } = useScriptSession()
  const slots = useStore(draft, (current) => current.slots)
  return (
    <div className={styles.status}>
      <SaveMark state={useSaveState(member)} />
      <span className={styles.bar} aria-hidden="true" />
      <span>{lengthLabel(finalLines(slots))}</span>
    </div>
  )
}
