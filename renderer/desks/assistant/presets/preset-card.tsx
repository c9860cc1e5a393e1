/*
 * Shows one preset as a list entry that can be chosen, renamed in place, dragged, opened and
 * deleted. Choosing and renaming call the preset actions directly, while opening, deleting and the
 * steps of a drag are passed to the parent. The parent knows what is being dragged and says
 * through isTarget whether it may land here; the card itself only remembers whether a drag is over
 * it and whether its name is being edited.
 */
import { type DragEvent, useState } from 'react'
import { editorLabel } from '../../../../common/longform/longform-profile.ts'
import { classNames } from '../../../kit/class-names.ts'
import { renamePreset, selectPreset } from './preset-actions.ts'
import styles from './preset-card.module.css'
import type { PresetsContext } from './preset-sync.ts'
import { formatPresetTime } from './preset-texts.ts'
import type { ProductionPreset } from './production-preset.ts'

interface PresetCardProps {
  readonly context: PresetsContext
  readonly preset: ProductionPreset
  /** New conversations open with it. */
  readonly isActive: boolean
  /** Another card is being dragged, and could be put here. */
  readonly isTarget: boolean
  readonly onOpen: () => void
  readonly onDelete: () => void
  readonly onDragStart: () => void
  readonly onDragEnd: () => void
  readonly onDrop: () => void
}

export function PresetCard(props: PresetCardProps) {
  const { context, preset, isActive, isTarget } = props
  const { id, name, editor, edits, updatedAt } = preset
  // Set by F2 or a double click, whose first click also chooses the preset. Meanwhile the card
  // can't be dragged, which leaves the mouse free to select text, and the delete button is gone.
  const [isRenaming, setRenaming] = useState(false)
  // Highlights the card only together with isTarget, so a value left over from a drag has no
  // effect once the drag has ended.
  const [isUnder, setUnder] = useState(false)
  const rename = (text: string) => {
    // The field closes whatever the text is. A blank one is ignored by renamePreset, so the old
    // name stays.
    setRenaming(false)
    renamePreset(context, id, text)
  }
  return (
    <li
      className={classNames(styles.card, isActive && styles.active, isTarget && isUnder && styles.target)}
      title="눌러서 고르기 · 더블클릭 이름 수정 · 드래그 순서 · 🗑 삭제"
      draggable={!isRenaming}
      onDragStart={props.onDragStart}
      onDragEnd={props.onDragEnd}
      onDragOver={(event: DragEvent) => {
        if (!isTarget) return
        // Browsers refuse a drop unless dragover is cancelled. Returning before this line is what
        // keeps other cards from taking one.
        event.preventDefault()
        setUnder(true)
      }}
      onDragLeave={() => setUnder(false)}
      onDrop={(event) => {
        event.preventDefault()
        setUnder(false)
        props.onDrop()
      }}
    >
      {isRenaming ? (
        <NameField name={name} onRename={rename} onLeave={() => setRenaming(false)} />
      ) : (
        <button
          type="button"
          className={styles.name}
          aria-pressed={isActive}
          onClick={() => selectPreset(id)}
          onDoubleClick={() => setRenaming(true)}
          onKeyDown={(event) => event.key === 'F2' && setRenaming(true)}
        >
          <span>{name}</span>
        </button>
      )}
      <span className={styles.editor} data-editor={editor}>
        {editorLabel(editor)}
      </span>
      <span className={styles.changed}>{formatPresetTime(updatedAt).slice(5, 10)}</span>
      <button
        type="button"
        className={classNames(styles.memory, edits.length > 0 && styles.taught)}
        title="이 프리셋의 기억 — 고친 대본 디테일 보기"
        onClick={props.onOpen}
      >
        {`기억 ${edits.length}`}
      </button>
      {!isRenaming && (
        <button
          type="button"
          className={styles.delete}
          title="삭제(휴지통으로)"
          aria-label={`${name} 삭제`}
          onClick={props.onDelete}
        >
          🗑
        </button>
      )}
    </li>
  )
}

interface NameFieldProps {
  readonly name: string
  readonly onRename: (text: string) => void
  readonly onLeave: () => void
}

/**
 * The input keeps its own text, which is read only when the editing ends, so typing doesn't render
 * the card again.
 */
function NameField({ name, onRename, onLeave }: NameFieldProps) {
  return (
    <input
      ref={(field) => field?.select()}
      className={styles.field}
      defaultValue={name}
      aria-label="프리셋 이름"
      spellCheck={false}
      onBlur={(event) => onRename(event.target.value)}
      onKeyDown={(event) => {
        // The Enter that ends a Korean syllable is no answer.
        if (event.nativeEvent.isComposing) return
        // Enter and leaving the field both hand in the text. Should both happen, the second finds
        // the name unchanged and stores nothing.
        if (event.key === 'Enter') onRename(event.currentTarget.value)
        if (event.key === 'Escape') onLeave()
      }}
    />
  )
}
