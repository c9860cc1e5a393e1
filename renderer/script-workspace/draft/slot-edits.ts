import type { ScriptSegment, ScriptVariant } from '../../../common/production/remake-script.ts'
import type { DraftSlot } from '../../production/draft/working-draft.ts'
import { type LineKind, parseLineKindTag } from '../../production/script-lines.ts'
import { timecodeToSeconds } from '../../production/timecodes.ts'
import type { ScriptRules } from '../script-rules.ts'
import type { DraftEdit, OpenDraft } from './open-draft.ts'
import { insertRefLine, removeRefLine } from './reference-edits.ts'
import { addScreenTexts, takeTopText } from './text-edits.ts'

/** Changes of the final script. Slots are named by their place, counted from 0. */

type SlotLine = DraftSlot['line']

function withLine(draft: OpenDraft, index: number, line: SlotLine): OpenDraft {
  const slot = draft.slots[index]
  return slot ? { ...draft, slots: draft.slots.with(index, { ...slot, line }) } : draft
}

const placedLine = (text: string, kind: LineKind, rules: ScriptRules): SlotLine => ({
  text: parseLineKindTag(text).text,
  kind: rules.narrationOnly ? 'na' : kind,
})

export const placeLine =
  (index: number, text: string, kind: LineKind): DraftEdit =>
  (draft, rules) =>
    withLine(draft, index, placedLine(text, kind, rules))

/** The first empty slot; the place after the last one when there is none. */
export function firstFreeSlot(slots: readonly DraftSlot[]): number {
  const free = slots.findIndex(({ line }) => !line)
  return free < 0 ? slots.length : free
}

export const appendLine =
  (sec: number | null, text: string): DraftEdit =>
  (draft) => {
    const line = { text: parseLineKindTag(text).text, kind: 'na' } as const
    const index = firstFreeSlot(draft.slots)
    if (index < draft.slots.length) return withLine(draft, index, line)
    return { ...draft, slots: [...draft.slots, { sec, origSec: null, line }] }
  }

/** Where a line of that second belongs: its own place if the time is the same, else the slot nearest in time. */
export function slotForTime(slots: readonly DraftSlot[], sec: number | null, index: number): number {
  const own = Math.min(index, slots.length - 1)
  if (sec === null || slots[own]?.sec === sec) return own
  const sameTime = slots.flatMap((slot, place) => (slot.sec === sec ? [place] : []))
  const free = sameTime.find((place) => !slots[place]?.line)
  return free ?? sameTime[0] ?? nearestSlot(slots, sec) ?? own
}

function nearestSlot(slots: readonly DraftSlot[], sec: number): number | null {
  let nearest: { readonly place: number; readonly distance: number } | null = null
  for (const [place, slot] of slots.entries()) {
    if (slot.sec === null) continue
    const distance = Math.abs(slot.sec - sec)
    if (!nearest || distance < nearest.distance) nearest = { place, distance }
  }
  return nearest?.place ?? null
}

/**
 * Where a variant's line goes. Until a script is written anew, the variants are for the reference as it was: the
 * lines that the user put in have no part in them, and moved none of their times.
 */
export function slotForVariantLine(draft: OpenDraft, sec: number | null, index: number): number {
  if (!draft.refDirty) return slotForTime(draft.slots, sec, index)
  const written = draft.slots.flatMap((slot, place) =>
    draft.refLines[place]?.origin === 'user' ? [] : [{ place, slot: { ...slot, sec: slot.origSec } }],
  )
  const found = slotForTime(
    written.map(({ slot }) => slot),
    sec,
    index,
  )
  return written[found]?.place ?? slotForTime(draft.slots, sec, index)
}

export const clearSlot =
  (index: number): DraftEdit =>
  (draft) =>
    draft.slots[index]?.line ? withLine(draft, index, null) : draft

/** The slots keep their times; a move when the other one is empty. */
export const swapSlots =
  (from: number, to: number): DraftEdit =>
  (draft) => {
    const moved = draft.slots[from]?.line
    const target = draft.slots[to]
    if (from === to || !moved || !target) return draft
    return withLine(withLine(draft, from, target.line), to, moved)
  }

export const editSlotText =
  (index: number, text: string): DraftEdit =>
  (draft) => {
    const line = draft.slots[index]?.line
    return line ? withLine(draft, index, { ...line, text }) : draft
  }

export const toggleSlotKind =
  (index: number): DraftEdit =>
  (draft) => {
    const line = draft.slots[index]?.line
    return line ? withLine(draft, index, { ...line, kind: line.kind === 'na' ? 'subtitle' : 'na' }) : draft
  }

/** Puts what stands after the caret into a slot of its own. */
export const splitSlot =
  (index: number, caret: number): DraftEdit =>
  (draft, rules) => {
    const slot = draft.slots[index]
    if (!slot?.line) return draft
    const { kind, text } = slot.line
    const head = { kind, text: text.slice(0, caret) }
    const tail = { kind, text: text.slice(caret).trimStart() }
    if (!rules.freeSlots) {
      return withLine(withLine(insertRefLine(index + 1)(draft, rules), index, head), index + 1, tail)
    }
    const added = { sec: slot.sec, origSec: null, line: tail }
    return withLine({ ...draft, slots: draft.slots.toSpliced(index + 1, 0, added) }, index, head)
  }

export const mergeIntoPrevious =
  (index: number): DraftEdit =>
  (draft, rules) => {
    const own = draft.slots[index]?.line
    const previous = draft.slots[index - 1]
    if (!own || !previous) return draft
    const merged = withLine(draft, index - 1, {
      text: joinTexts(previous.line?.text ?? '', own.text),
      kind: previous.line?.kind ?? own.kind,
    })
    if (rules.freeSlots) return { ...merged, slots: merged.slots.toSpliced(index, 1) }
    const lineGoesToo = rules.narrationOnly || draft.refLines[index]?.origin === 'user'
    return lineGoesToo ? removeRefLine(index)(merged, rules) : withLine(merged, index, null)
  }

export function joinTexts(before: string, after: string): string {
  const parts = [before.trimEnd(), after.trimStart()]
  return parts.filter(Boolean).join(' ')
}

export const clearAllSlots: DraftEdit = (draft, { freeSlots }) => ({
  ...draft,
  slots: freeSlots ? [] : draft.slots.map((slot) => (slot.line ? { ...slot, line: null } : slot)),
})

/** The whole variant: its lines, its texts in the picture and its top text. */
export const takeVariant =
  (variant: ScriptVariant): DraftEdit =>
  (draft, rules) => {
    const slots = rules.freeSlots ? slotsOf(variant.segments) : placeVariant(draft, variant.segments, rules)
    const withTexts = addScreenTexts(variant.screen_texts)({ ...draft, slots })
    return takeTopText(variant.top_text)(withTexts)
  }

const slotsOf = (segments: readonly ScriptSegment[]): readonly DraftSlot[] =>
  segments.map(({ timecode, text }) => ({
    sec: timecodeToSeconds(timecode),
    origSec: null,
    line: { text: parseLineKindTag(text).text, kind: 'na' },
  }))

function placeVariant(draft: OpenDraft, segments: readonly ScriptSegment[], rules: ScriptRules): readonly DraftSlot[] {
  const placed = [...draft.slots]
  const kinds = draft.refKinds.filter((_kind, place) => !draft.refDirty || draft.refLines[place]?.origin !== 'user')
  for (const [index, { timecode, text }] of segments.entries()) {
    // Places are chosen as the script was before, so that lines of the variant don't push each other away.
    const place = slotForVariantLine(draft, timecodeToSeconds(timecode), index)
    const slot = placed[place]
    const marked = parseLineKindTag(text).kind ?? kinds[index] ?? 'subtitle'
    if (slot) placed[place] = { ...slot, line: placedLine(text, rules.marksLines ? marked : 'subtitle', rules) }
  }
  return placed
}
