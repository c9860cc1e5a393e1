/*
 * Shows the slots of the draft as the third column, between the top text and the screen texts. The
 * column reads the armed and the landed slot from the view once and gives each row plain flags, so
 * that a memoized row is redrawn only when its own props change. The buttons in the head appear as
 * soon as one slot is filled, and they work on the draft as it stands at the click.
 */
import { memo } from 'react'
import { Button } from '../../../kit/button.tsx'
import { copyText } from '../../../kit/clipboard.ts'
import { useFlashText } from '../../../kit/notices/flash-text.ts'
import { useStore } from '../../../kit/use-store.ts'
import { ScriptColumn } from '../../columns/script-columns.tsx'
import { clearAllSlots } from '../../draft/slot-edits.ts'
import { finalLines } from '../../final-script.ts'
import { useScriptSession } from '../../script-session.ts'
import styles from './final-column.module.css'
import { FinalScreenTexts } from './final-screen-texts.tsx'
import { FinalSlotRow } from './final-slot-row.tsx'
import { FinalTopText } from './final-top-text.tsx'

/** The script that the video will have. */
export const FinalColumn = memo(function FinalColumn() {
  const { draft, view } = useScriptSession()
  const slots = useStore(draft, (current) => current.slots)
  const armed = useStore(view, ({ armedSlot }) => armedSlot)
  // Undefined when no slot has landed, just as armed is null when none is armed; neither equals an
  // index, so no row is marked then.
  const landed = useStore(view, (current) => current.landed?.slot)
  // Empty slots keep their rows and count towards the total: with 3 of 8 slots holding a line the
  // head reads 3/8.
  const filled = slots.filter(({ line }) => line).length
  return (
    <ScriptColumn
      name="final"
      number={3}
      title={
        <>
          최종 대본 <span className={styles.count}>{`${filled}/${slots.length}줄`}</span>
        </>
      }
      actions={filled > 0 && <FinalScriptActions />}
    >
      <FinalTopText />
      {slots.map((slot, index) => (
        <FinalSlotRow
          // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the table
          key={index}
          index={index}
          slot={slot}
          isArmed={armed === index}
          hasLanded={landed === index}
        />
      ))}
      <FinalScreenTexts />
    </ScriptColumn>
  )
})

function FinalScriptActions() {
  const { draft } = useScriptSession()
  const [copied, flash] = useFlashText()
  const copyFinalScript = async () => {
    const texts = finalLines(draft.get().slots).map(({ text }) => text)
    // The label changes only once copyText has reported success; otherwise the button goes on
    // showing its usual text.
    if (await copyText(texts.join('\n'))) flash.flash('복사됨 ✓', 1_500)
  }
  return (
    <>
      <Button
        look="quiet"
        title="최종 대본을 복사해요 — 타임코드는 빼고 채워진 줄 텍스트만"
        onClick={() => void copyFinalScript()}
      >
        {copied ?? '복사'}
      </Button>
      <Button
        look="quiet"
        title="모든 슬롯을 비워요 (Ctrl+Z로 되돌릴 수 있어요)"
        onClick={() => draft.edit(clearAllSlots)}
      >
        비우기
      </Button>
    </>
  )
}
