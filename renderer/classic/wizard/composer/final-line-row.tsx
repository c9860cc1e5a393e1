import { type KeyboardEvent, memo } from 'react'
import { classNames } from '../../../kit/class-names.ts'
import { AutoGrowTextarea } from '../../../kit/fields/auto-grow-textarea.tsx'
import { lineKindNames } from '../../../production/script-lines.ts'
import { indexTimecode } from '../../../production/timecodes.ts'
import { type ComposedLine, changeLine, otherKind } from './composed-script.ts'
import { arm, type Composition, dropLine, edit, putElsewhere } from './composition.ts'
import styles from './final-line-row.module.css'
import type { LineLift } from './line-lift.ts'
import parts from './line-parts.module.css'

interface FinalLineRowProps {
  readonly composition: Composition
  readonly line: ComposedLine
  readonly index: number
  /** The next line that is clicked takes its place. */
  readonly isArmed: boolean
  readonly isNew: boolean
  /** What is held over it would take its place. */
  readonly isReplaced: boolean
  readonly isLifted: boolean
  /** Pixels by which it makes room for a lifted line. */
  readonly shift: number
  readonly hasDropBefore: boolean
  readonly hasDropAfter: boolean
  readonly lift: LineLift
}

/** A line with its place in time, which is only its place in the list. */
export const FinalLineRow = memo(function FinalLineRow(props: FinalLineRowProps) {
  const { composition, line, index, isArmed, isNew, shift, lift } = props
  const { id, text, kind } = line
  const stamp = indexTimecode(index)
  const moveByKey = (event: KeyboardEvent) => {
    const place = event.key === 'ArrowUp' ? index - 1 : event.key === 'ArrowDown' ? index + 2 : -1
    if (place < 0) return
    event.preventDefault()
    putElsewhere(composition, index, place)
  }
  return (
    <li
      ref={isNew ? bringIntoView : null}
      className={classNames(
        styles.row,
        isNew && styles.fresh,
        (isArmed || props.isReplaced) && styles.target,
        props.isLifted && styles.lifted,
        props.hasDropBefore && styles.before,
        props.hasDropAfter && styles.after,
      )}
      style={shift === 0 ? undefined : { transform: `translateY(${shift}px)` }}
    >
      <button
        type="button"
        className={parts.handle}
        title="드래그해서 순서 변경"
        aria-label={`${stamp} 순서 변경`}
        onKeyDown={moveByKey}
        onPointerDown={(event) => lift.take(event, { from: index, text, stamp })}
        onPointerMove={lift.move}
        onPointerUp={lift.end}
        onPointerCancel={lift.end}
      >
        ⠿
      </button>
      <button
        type="button"
        className={styles.stamp}
        aria-pressed={isArmed}
        onClick={() => arm(composition, isArmed ? null : id)}
      >
        {stamp}
      </button>
      <AutoGrowTextarea
        className={styles.text}
        label={`${stamp} 최종 대본`}
        value={text}
        onChange={(typed) =>
          edit(
            composition,
            changeLine(id, () => ({ text: typed })),
          )
        }
      />
      <button
        type="button"
        className={parts.kind}
        data-kind={kind}
        title="클릭하면 자막 ↔ 나레이션(NA) 전환"
        onClick={() =>
          edit(
            composition,
            changeLine(id, () => ({ kind: otherKind(kind) })),
          )
        }
      >
        {lineKindNames[kind]}
      </button>
      <button type="button" className={parts.remove} title="삭제" onClick={() => dropLine(composition, id)}>
        ×
      </button>
    </li>
  )
})

function bringIntoView(row: HTMLElement | null): void {
  row?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}
