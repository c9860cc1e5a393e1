/*
 * Draws one slot of the final script and turns clicks, drags and keys into edits of it. The index
 * is both the slot's address in those edits and the row name by which the columns are aligned. A
 * drag leaves its source in scriptDragPayload, where the row under the pointer looks for it; the
 * drop itself is left to dropOnSlot. Typing goes through draft.type, while the buttons use
 * draft.edit, and keys that reach over the edge of a line go to the split and join actions.
 */
import { type DragEvent, type KeyboardEvent, memo, useState } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { AutoGrowTextarea } from '../../../kit/fields/auto-grow-textarea.tsx'
import type { DraftSlot } from '../../../production/draft/working-draft.ts'
import type { LineKind } from '../../../production/script-lines.ts'
import { lineStamp } from '../../../production/timecodes.ts'
import { RowButton, ScriptRow } from '../../columns/script-columns.tsx'
import { clearSlot, editSlotText, toggleSlotKind } from '../../draft/slot-edits.ts'
import { dropOnSlot, joinWithPrevious, splitAtCaret, toggleArmed } from '../../script-actions.ts'
import { scriptDragPayload } from '../../script-drag.ts'
import { type ScriptSession, useScriptSession } from '../../script-session.ts'
import parts from '../line-parts.module.css'
import { KindToggle } from '../line-parts.tsx'
import styles from './final-slot-row.module.css'

interface FinalSlotRowProps {
  readonly index: number
  readonly slot: DraftSlot
  /** Takes the next line that is clicked. */
  readonly isArmed: boolean
  /**
   * Shows only while the slot holds a line; an emptied slot isn't marked.
   */
  readonly hasLanded: boolean
}

/**
 * Keyed by the kind that the line has now, while the text describes the other kind, to which a
 * click switches.
 */
const kindHints: Readonly<Record<LineKind, string>> = {
  na: '클릭하면 자막(원본 소리)으로 바꿔요',
  subtitle: '클릭하면 NA(내 나레이션)로 바꿔요 — 내보낼 때 음성이 깔려요',
}

export const FinalSlotRow = memo(function FinalSlotRow({ index, slot, isArmed, hasLanded }: FinalSlotRowProps) {
  const session = useScriptSession()
  const { draft, rules } = session
  // Kept in the row, as only the row under the pointer has to redraw during a drag.
  const [isOver, setOver] = useState(false)
  const { line } = slot
  const stamp = lineStamp(slot.sec, index)
  return (
    <ScriptRow
      row={index}
      className={classNames(
        !line && styles.empty,
        hasLanded && line && parts.landed,
        (isArmed || isOver) && styles.target,
      )}
      onDragOver={(event) => {
        // A browser allows a drop only where dragover is cancelled. Returning early leaves files
        // and other foreign drags to their default handling, without a highlight.
        if (!scriptDragPayload.get()) return
        event.preventDefault()
        setOver(true)
      }}
      onDragLeave={(event) => {
        // dragleave also bubbles up when the pointer merely passes between the parts of the row;
        // without this test the highlight would flicker.
        if (isOutside(event)) setOver(false)
      }}
      onDrop={(event) => {
        event.preventDefault()
        // No dragleave follows a drop, so the highlight has to be cleared here too.
        setOver(false)
        dropOnSlot(session, index)
      }}
    >
      <div className={styles.parts}>
        {line && (
          // biome-ignore lint/a11y/noStaticElementInteractions: for the mouse; a slot can be armed and filled by keyboard
          <span
            className={styles.handle}
            draggable
            title="드래그해서 다른 자리로 이동(찬 자리와는 서로 교환)"
            onDragStart={() => scriptDragPayload.set({ source: 'slot', index })}
            onDragEnd={() => scriptDragPayload.set(null)}
          >
            ⠿
          </span>
        )}
        <RowButton
          row={index}
          className={styles.stamp}
          aria-pressed={isArmed}
          title="타임코드를 누르면 이 자리가 '교체 대상'이 돼요 — 소스에서 줄을 클릭하면 여기에 담겨요"
          onClick={() => toggleArmed(session, index)}
        >
          {stamp}
        </RowButton>
        {line && (
          <>
            <AutoGrowTextarea
              className={styles.text}
              label={`${stamp} 최종 대본`}
              value={line.text}
              onChange={(text) => draft.type(editSlotText(index, text))}
              onKeyDown={(event) => editByKey(session, index, event)}
            />
            {!rules.narrationOnly && (
              <KindToggle
                row={index}
                kind={line.kind}
                title={kindHints[line.kind]}
                onClick={() => draft.edit(toggleSlotKind(index))}
              />
            )}
            <RowButton
              row={index}
              className={parts.remove}
              title="이 자리 비우기"
              onClick={() => draft.edit(clearSlot(index))}
            >
              ✕
            </RowButton>
          </>
        )}
      </div>
    </ScriptRow>
  )
})

function isOutside({ currentTarget, relatedTarget }: DragEvent): boolean {
  // relatedTarget is the element being entered. It is null when the drag leaves the window, which
  // counts as outside.
  return !(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))
}

/** Enter splits the line at the caret; deleting over its edge joins it with its neighbour. */
function editByKey(session: ScriptSession, index: number, event: KeyboardEvent<HTMLTextAreaElement>): void {
  const { selectionStart, selectionEnd, value } = event.currentTarget
  // Null while text is selected, so that Backspace and Delete then remove the selection as usual,
  // even if it begins or ends at an edge.
  const caret = selectionStart === selectionEnd ? selectionStart : null
  // A key that ends a Korean syllable belongs to the syllable.
  if (event.nativeEvent.isComposing) return
  // Both joins name the later of the two slots: in slot 4, Backspace at the start passes 4, and
  // Delete at the end passes 5, which draws the next line into this one. Shift+Enter falls through
  // and keeps its normal effect in the text box.
  if (event.key === 'Enter' && !event.shiftKey) splitAtCaret(session, index, selectionStart)
  else if (event.key === 'Backspace' && caret === 0) joinWithPrevious(session, index)
  else if (event.key === 'Delete' && caret === value.length) joinWithPrevious(session, index + 1)
  else return
  // Reached only after a split or a join; otherwise the browser would apply the same key to the
  // text once more.
  event.preventDefault()
}
