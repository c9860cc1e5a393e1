import { useEffect, useRef, useState } from 'react'
import type { AssistantEdition } from '../../../../common/assistant/editions.ts'
import { Button } from '../../../kit/button.tsx'
import { focusableIn } from '../../../kit/fields/focusable.ts'
import { useStore } from '../../../kit/use-store.ts'
import { railPreset, reorderPresets, restorePreset, trashPreset } from './preset-actions.ts'
import { PresetCard } from './preset-card.tsx'
import { PresetGuidelineDialog } from './preset-guideline-dialog.tsx'
import styles from './preset-rail.module.css'
import { type PresetSyncStatus, presetsStore } from './preset-store.ts'
import type { PresetsContext } from './preset-sync.ts'
import { trashDaysLeft } from './production-preset.ts'

const presetSyncLabels: Readonly<Record<PresetSyncStatus, { readonly label: string; readonly title: string }>> = {
  synced: { label: '☁ 계정에 저장됨', title: '이 계정으로 로그인한 다른 PC 에서도 같은 프리셋이 보여요' },
  syncing: { label: '저장 중…', title: '계정에 올리는 중이에요' },
  local: {
    label: '이 PC 에만',
    title: '아직 계정에 못 올렸어요 — 계정 저장소에 닿으면 올려요(고칠 때·앱을 다시 열 때)',
  },
}

interface PresetRailProps {
  readonly context: PresetsContext
  /** Whose guideline the presets' changes are shown in. */
  readonly edition: AssistantEdition
  /** Has something to say that belongs under the conversation. */
  readonly onNote: (text: string) => void
}

/** The production presets, and which of them new conversations open with. */
export function PresetRail({ context, edition, onNote }: PresetRailProps) {
  const { presets, presetSync } = useStore(presetsStore)
  const [deleting, setDeleting] = useState<string | null>(null)
  const [dragged, setDragged] = useState<string | null>(null)
  const [opened, setOpened] = useState<string | null>(null)
  const active = railPreset()
  const openedPreset = presets.find(({ id }) => id === opened)
  const sync = presetSyncLabels[presetSync]
  const trash = (id: string) => {
    setDeleting(null)
    const problem = trashPreset(context, id)
    if (problem) onNote(problem)
  }
  return (
    <section className={styles.rail} aria-label="제작 프리셋">
      <header className={styles.head}>
        <h3>제작 프리셋</h3>
        <span className={styles.sync} data-status={presetSync} title={sync.title}>
          {sync.label}
        </span>
      </header>
      {deleting !== null && (
        <DeleteQuestion
          // Another preset is asked about from the beginning.
          key={deleting}
          name={presets.find(({ id }) => id === deleting)?.name ?? ''}
          onDelete={() => trash(deleting)}
          onCancel={() => setDeleting(null)}
        />
      )}
      <ul className={styles.cards}>
        {presets.map((preset) => (
          <PresetCard
            key={preset.id}
            context={context}
            preset={preset}
            isActive={preset.id === active?.id}
            isTarget={dragged !== null && dragged !== preset.id}
            onOpen={() => setOpened(preset.id)}
            onDelete={() => setDeleting(preset.id)}
            onDragStart={() => setDragged(preset.id)}
            onDragEnd={() => setDragged(null)}
            onDrop={() => {
              if (dragged !== null) reorderPresets(context, dragged, preset.id)
              setDragged(null)
            }}
          />
        ))}
        {presets.length === 0 && <li className={styles.reading}>프리셋을 읽는 중…</li>}
      </ul>
      <PresetTrash context={context} />
      {openedPreset && (
        <PresetGuidelineDialog
          context={context}
          preset={openedPreset}
          edition={edition}
          onClose={() => setOpened(null)}
        />
      )}
    </section>
  )
}

interface DeleteQuestionProps {
  readonly name: string
  readonly onDelete: () => void
  readonly onCancel: () => void
}

/** Asks twice. */
function DeleteQuestion({ name, onDelete, onCancel }: DeleteQuestionProps) {
  const [isSure, setSure] = useState(false)
  const box = useKeyboardUntilClosed<HTMLDivElement>()
  const cancel = useRef<HTMLButtonElement>(null)
  const ask = () => {
    setSure(true)
    // The second half of a double press, by whichever means, must not answer the second question.
    cancel.current?.focus()
  }
  return (
    <div ref={box} className={styles.question} role="alert">
      <p>{isSure ? '5일 뒤 영구삭제돼요. 정말요?' : `「${name}」 휴지통으로 보낼까요?`}</p>
      <div className={styles.answers}>
        <Button key={isSure ? 'sure' : 'first'} look="tiny" onClick={isSure ? onDelete : ask}>
          {isSure ? '확실히 삭제' : '네'}
        </Button>
        <Button ref={cancel} look="quiet" onClick={onCancel}>
          취소
        </Button>
      </div>
    </div>
  )
}

/** Takes the focus to the element's first button, and gives it back to where it was, or near to it. */
function useKeyboardUntilClosed<E extends HTMLElement>() {
  const ref = useRef<E>(null)
  useEffect(() => {
    const before = document.activeElement
    const around = ref.current?.parentElement
    if (ref.current) focusableIn(ref.current)[0]?.focus()
    return () => {
      // Whoever has gone elsewhere stays there.
      if (document.activeElement !== document.body) return
      if (before instanceof HTMLElement && before.isConnected) before.focus()
      else if (around) focusableIn(around)[0]?.focus()
    }
  }, [])
  return ref
}

function PresetTrash({ context }: { readonly context: PresetsContext }) {
  const trash = useStore(presetsStore, (state) => state.trash)
  const [isOpen, setOpen] = useState(false)
  if (trash.length === 0) return null
  const now = context.timers.now()
  return (
    <div className={styles.trash}>
      <button type="button" className={styles.trashHead} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {`🗑 휴지통 ${trash.length} ${isOpen ? '▲' : '▼'}`}
      </button>
      {isOpen && (
        <ul className={styles.trashed}>
          {trash.map(({ preset, deletedAt }) => (
            <li key={preset.id}>
              <span className={styles.trashedName}>{preset.name}</span>
              <span title="이 날 뒤 영구삭제">{`${trashDaysLeft(deletedAt, now)}일`}</span>
              <button type="button" onClick={() => restorePreset(context, preset.id)}>
                복원
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
