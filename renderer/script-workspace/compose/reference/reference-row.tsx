/*
 * Draws one line of the reference, either as extracted or as added by the user, and turns clicks
 * into actions on the session. ReferenceRow works out the time stamp, picks the matching component
 * and passes the kind toggle in as children. Extracted lines can be dragged and clicked but not
 * rewritten; added ones have a text field and a delete button. Between lines lie gap buttons that
 * insert a new one.
 */
import { memo, type ReactNode } from 'react'
import { AutoGrowTextarea } from '../../../kit/fields/auto-grow-textarea.tsx'
import type { RefLine } from '../../../production/draft/working-draft.ts'
import type { LineKind } from '../../../production/script-lines.ts'
import { lineStamp, trimZeroHour } from '../../../production/timecodes.ts'
import { RowButton, ScriptRow } from '../../columns/script-columns.tsx'
import { editRefLine, removeRefLine, toggleRefKind } from '../../draft/reference-edits.ts'
import { clickReferenceLine, dragReferenceLine, insertLine } from '../../script-actions.ts'
import { scriptDragPayload } from '../../script-drag.ts'
import { useScriptSession } from '../../script-session.ts'
import parts from '../line-parts.module.css'
import { KindToggle } from '../line-parts.tsx'
import { placeHint } from '../place-hint.ts'
import styles from './reference-row.module.css'

interface ReferenceRowProps {
  /**
   * Place in the draft's refLines, which the edits and actions take to find the line, so it has to
   * match the current order.
   */
  readonly index: number
  readonly line: RefLine
  readonly kind: LineKind
}

export const ReferenceRow = memo(function ReferenceRow({ index, line, kind }: ReferenceRowProps) {
  const { rules } = useScriptSession()
  // The raw timecode is shown only where no seconds are known. Any other line, including one at
  // second 0, gets its stamp from lineStamp, which also receives the index. The test is for null,
  // since a plain falsy test would treat 0 as unknown.
  const stamp = line.sec === null && line.tcRaw ? trimZeroHour(line.tcRaw) : lineStamp(line.sec, index)
  const Line = line.origin === 'user' ? UserLine : ExtractedLine
  return (
    <Line index={index} text={line.text} stamp={stamp}>
      {/* Where everything becomes narration, marks would say nothing. */}
      {rules.usesOriginal && <ReferenceKind index={index} kind={kind} />}
    </Line>
  )
})

interface StampedLineProps {
  readonly index: number
  readonly text: string
  readonly stamp: string
  readonly children: ReactNode
}

/** A line as the reference has it. */
function ExtractedLine({ index, text, stamp, children }: StampedLineProps) {
  const session = useScriptSession()
  const { marksLines, freeSlots } = session.rules
  return (
    <ScriptRow
      row={index}
      draggable
      onDragStart={() => dragReferenceLine(session, index)}
      onDragEnd={() => scriptDragPayload.set(null)}
    >
      {marksLines && <ReferenceGapButton index={index} />}
      <div className={styles.parts}>
        <RowButton
          row={index}
          className={parts.line}
          title={placeHint(freeSlots)}
          onClick={() => clickReferenceLine(session, index)}
        >
          <span className={parts.stamp}>{stamp}</span>
          <span className={parts.text}>{text}</span>
        </RowButton>
        {children}
      </div>
    </ScriptRow>
  )
}

/** A line that the user put in. */
function UserLine({ index, text, stamp, children }: StampedLineProps) {
  const session = useScriptSession()
  const { draft } = session
  // Shared by the stamp button and the empty space of the row, so both place the line in the same
  // way.
  const place = () => clickReferenceLine(session, index)
  return (
    <ScriptRow
      row={index}
      className={styles.added}
      title="내가 추가한 줄 — 내용을 쓰고, 타임코드나 여백을 클릭하면 ③ 같은 자리에 담겨요"
      onClick={({ target }) => {
        // Clicks inside the row bubble up to here. Those from the text field or a button are left
        // out: otherwise focusing the field or deleting the line would also place it, and a click
        // on the stamp would place it twice.
        if (target instanceof Element && !target.closest('textarea, button')) place()
      }}
    >
      <ReferenceGapButton index={index} />
      <div className={styles.parts}>
        <RowButton row={index} className={styles.stamp} onClick={place}>
          {stamp}
        </RowButton>
        <AutoGrowTextarea
          className={styles.text}
          label={`${stamp}에 추가한 줄`}
          value={text}
          onChange={(typed) => draft.type(editRefLine(index, typed))}
        />
        <RowButton
          row={index}
          className={parts.remove}
          title="이 줄 삭제 — 밀렸던 뒤 타임코드가 다시 돌아와요"
          onClick={() => draft.edit(removeRefLine(index))}
        >
          ✕
        </RowButton>
        {children}
      </div>
    </ScriptRow>
  )
}

/**
 * Keyed by the present kind, so each hint tells what the click will change it to.
 */
const kindHints: Readonly<Record<LineKind, string>> = {
  na: '클릭하면 자막(원본 소리)으로 — 대본 생성과 담기에 반영',
  subtitle: '클릭하면 NA(내 나레이션)로 — 대본 생성과 담기에 반영',
}

/**
 * Toggling flips the kind in the draft at this index, from 'na' to 'subtitle' or back, and leaves
 * the line itself alone.
 */
function ReferenceKind({ index, kind }: Pick<ReferenceRowProps, 'index' | 'kind'>) {
  const { draft } = useScriptSession()
  return <KindToggle row={index} kind={kind} title={kindHints[kind]} onClick={() => draft.edit(toggleRefKind(index))} />
}

/** Lies over the edge between two lines and shows only under the pointer or with the focus. */
function ReferenceGapButton({ index }: { readonly index: number }) {
  const session = useScriptSession()
  return (
    <div className={styles.gap}>
      <RowButton
        row={index}
        className={styles.insert}
        title="이 사이에 줄 추가"
        aria-label="이 사이에 줄 추가"
        onClick={() => insertLine(session, index)}
      >
        ＋
      </RowButton>
    </div>
  )
}

/**
 * The gap after the last row. Gaps within rows carry that row's index, so with three lines they
 * are 0 to 2 and this one gets 3, the place of an appended line.
 */
export function LastReferenceGap({ index }: { readonly index: number }) {
  return (
    <div className={styles.end}>
      <ReferenceGapButton index={index} />
    </div>
  )
}
