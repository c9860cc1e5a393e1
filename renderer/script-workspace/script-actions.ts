import type { ScreenText, ScriptSegment, ScriptVariant } from '../../common/production/remake-script.ts'
import { patchStore } from '../../common/store.ts'
import { type LineKind, parseLineKindTag } from '../production/script-lines.ts'
import { timecodeToSeconds } from '../production/timecodes.ts'
import { insertRefLine } from './draft/reference-edits.ts'
import {
  appendLine,
  firstFreeSlot,
  joinTexts,
  mergeIntoPrevious,
  placeLine,
  slotForTime,
  slotForVariantLine,
  splitSlot,
  swapSlots,
  takeVariant,
} from './draft/slot-edits.ts'
import { addScreenTexts, takeTopText } from './draft/text-edits.ts'
import { scriptDragPayload } from './script-drag.ts'
import { type ScriptSession, showLanded } from './script-session.ts'

/** What the user does with lines, beyond the change itself: where it shows, and where they go on. */

const inSlot = (line: number) => ({ column: 'final', row: { line } }) as const

function placeInSlot(session: ScriptSession, slot: number, text: string, kind: LineKind): void {
  if (slot < 0 || slot >= session.draft.get().slots.length) return
  session.draft.edit(placeLine(slot, text, kind))
  showLanded(session, { slot }, { ...inSlot(slot), solo: true })
}

/** A clicked line goes into the slot that waits for one, else to the end of a free script, else to its own place. */
function placeClicked(
  session: ScriptSession,
  line: { readonly text: string; readonly kind: LineKind; readonly sec: number | null; readonly ownSlot: number },
): void {
  const { armedSlot } = session.view.get()
  if (armedSlot === null && session.rules.freeSlots) {
    const slot = firstFreeSlot(session.draft.get().slots)
    session.draft.edit(appendLine(line.sec, line.text))
    showLanded(session, { slot }, { ...inSlot(slot), solo: true })
  } else {
    placeInSlot(session, armedSlot ?? line.ownSlot, line.text, line.kind)
  }
}

function referenceLine({ draft, rules }: ScriptSession, index: number) {
  const { refLines, refKinds } = draft.get()
  const { text = '', sec = null } = refLines[index] ?? {}
  const kind: LineKind = (rules.marksLines && refKinds[index]) || 'subtitle'
  return { text, sec, kind }
}

export function clickReferenceLine(session: ScriptSession, index: number): void {
  const line = referenceLine(session, index)
  if (line.text.trim()) placeClicked(session, { ...line, ownSlot: index })
}

export function dragReferenceLine(session: ScriptSession, index: number): void {
  const { text, kind } = referenceLine(session, index)
  scriptDragPayload.set({ source: 'line', text, kind })
}

function variantKind({ rules }: ScriptSession, text: string): LineKind {
  return (rules.marksLines && parseLineKindTag(text).kind) || 'subtitle'
}

export function clickVariantLine(session: ScriptSession, { timecode, text }: ScriptSegment, index: number): void {
  const sec = timecodeToSeconds(timecode)
  const draft = session.draft.get()
  const ownSlot = session.rules.freeSlots ? slotForTime(draft.slots, sec, index) : slotForVariantLine(draft, sec, index)
  placeClicked(session, { text, kind: variantKind(session, text), sec, ownSlot })
}

export function dragVariantLine(session: ScriptSession, text: string): void {
  scriptDragPayload.set({ source: 'line', text, kind: variantKind(session, text) })
}

export function dropOnSlot(session: ScriptSession, slot: number): void {
  const payload = scriptDragPayload.get()
  scriptDragPayload.set(null)
  if (payload?.source === 'line') placeInSlot(session, slot, payload.text, payload.kind)
  if (payload?.source !== 'slot' || !session.draft.edit(swapSlots(payload.index, slot))) return
  showLanded(session, { slot }, inSlot(slot))
}

export function splitAtCaret(session: ScriptSession, slot: number, caret: number): void {
  if (!session.draft.edit(splitSlot(slot, caret))) return
  showLanded(session, { slot: slot + 1 }, { ...inSlot(slot + 1), caret: 0 })
}

/** The caret stays between the two texts. */
export function joinWithPrevious(session: ScriptSession, slot: number): void {
  const { slots } = session.draft.get()
  const own = slots[slot]?.line?.text ?? ''
  const joined = joinTexts(slots[slot - 1]?.line?.text ?? '', own)
  if (!session.draft.edit(mergeIntoPrevious(slot))) return
  const caret = joined.length - own.trimStart().length
  showLanded(session, { slot: slot - 1 }, { ...inSlot(slot - 1), caret })
}

export function takeWholeVariant(session: ScriptSession, variant: ScriptVariant): void {
  session.draft.edit(takeVariant(variant))
  disarm(session)
  const screenTexts = variant.screen_texts.map(({ timecode }) => timecode)
  showLanded(session, { screenTexts, ...(variant.top_text.trim() && { topText: true }) }, null)
}

export function takeProposedTopText(session: ScriptSession, text: string): void {
  session.draft.edit(takeTopText(text))
  showLanded(session, { topText: true }, null)
}

export function takeScreenText(session: ScriptSession, text: ScreenText): void {
  const { timecode } = text
  session.draft.edit(addScreenTexts([text]))
  showLanded(session, { screenTexts: [timecode] }, { column: 'final', row: { screenText: timecode }, solo: true })
}

export function insertLine(session: ScriptSession, index: number): void {
  session.draft.edit(insertRefLine(index))
  const request = { column: 'reference', row: { line: index }, caret: 0 } as const
  patchStore(session.view, { request })
}

/** The slot takes the next line that is clicked; asked again, it no longer does. */
export function toggleArmed({ view }: ScriptSession, slot: number): void {
  view.update((current) => ({ ...current, armedSlot: current.armedSlot === slot ? null : slot }))
}

export function disarm({ view }: ScriptSession): void {
  patchStore(view, { armedSlot: null })
}
