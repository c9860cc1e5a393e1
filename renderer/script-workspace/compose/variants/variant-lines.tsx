/*
 * Draws a proposed script as rows: top text, one row for each segment, then the screen texts.
 * Clicking or dragging a row hands its line to the script actions. The same rows serve finished
 * scripts and those being written, where live turns off clicks, dragging and hints. LinesToCome
 * supplies the placeholder rows that VariantColumn adds.
 */
import { memo } from 'react'
import type { ScriptSegment, ScriptVariant } from '../../../../common/production/remake-script.ts'
import { parseLineKindTag } from '../../../production/script-lines.ts'
import { trimZeroHour } from '../../../production/timecodes.ts'
import { RowButton, ScriptRow } from '../../columns/script-columns.tsx'
import { clickVariantLine, dragVariantLine } from '../../script-actions.ts'
import { scriptDragPayload } from '../../script-drag.ts'
import { useScriptSession } from '../../script-session.ts'
import parts from '../line-parts.module.css'
import { KindBadge, TopTextRow } from '../line-parts.tsx'
import { placeHint } from '../place-hint.ts'
import { ProposedScreenTexts } from '../proposed-screen-texts.tsx'
import styles from './variant-lines.module.css'

interface VariantLinesProps {
  readonly variant: ScriptVariant
  /** Still being written: to be read, not to be taken. */
  readonly live?: boolean
}

export function VariantLines({ variant, live = false }: VariantLinesProps) {
  return (
    <>
      <TopTextRow text={variant.top_text} live={live} />
      {variant.segments.map((segment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a row is its place in the table
        <VariantLine key={index} index={index} timecode={segment.timecode} text={segment.text} live={live} />
      ))}
      <ProposedScreenTexts texts={variant.screen_texts} live={live} />
    </>
  )
}

interface VariantLineProps extends ScriptSegment {
  readonly index: number
  readonly live: boolean
}

/**
 * Timecode and text come in as separate strings, not as a segment object, so memo can skip a line
 * whose words are unchanged even if the segment around it was built anew.
 */
const VariantLine = memo(function VariantLine({ index, timecode, text, live }: VariantLineProps) {
  const session = useScriptSession()
  const { marksLines, freeSlots } = session.rules
  // The parsed words are only for display. Click and drag hand on the text as it came, so that its
  // kind tag isn't lost on the way.
  const { kind, text: words } = parseLineKindTag(text)
  return (
    <ScriptRow
      row={index}
      draggable={!live}
      onDragStart={() => dragVariantLine(session, text)}
      onDragEnd={() => scriptDragPayload.set(null)}
    >
      <RowButton
        row={index}
        className={parts.line}
        disabled={live}
        title={live ? undefined : placeHint(freeSlots)}
        onClick={() => clickVariantLine(session, { timecode, text }, index)}
      >
        <span className={parts.stamp}>{trimZeroHour(timecode)}</span>
        <span className={parts.text}>{words}</span>
        {marksLines && kind && <KindBadge kind={kind} />}
      </RowButton>
    </ScriptRow>
  )
})

/** Grey lines that fade away downwards, in place of those still to be written. */
export function LinesToCome({ count }: { readonly count: number }) {
  // Each line is 0.09 fainter than the one above: 1, 0.91, 0.82 and so on. The ninth has 0.28, and
  // from the tenth on the floor of 0.25 holds, so that long lists don't vanish.
  return (
    <div className={styles.toCome} aria-hidden="true">
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <span key={index} style={{ opacity: Math.max(0.25, 1 - 0.09 * index) }} />
      ))}
    </div>
  )
}
