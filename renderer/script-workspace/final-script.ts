import type { DraftSlot } from '../production/draft/working-draft.ts'
import type { LineKind } from '../production/script-lines.ts'

/** A filled slot of the final script. */
export interface FinalLine {
  /** Place of its slot. */
  readonly slot: number
  readonly text: string
  readonly kind: LineKind
  /** Its second in the reference, as it is now and as it was. */
  readonly refSec: number | null
  readonly origSec: number | null
}

export function finalLines(slots: readonly DraftSlot[]): readonly FinalLine[] {
  return slots.flatMap(({ sec, origSec, line }, slot) =>
    line ? [{ slot, text: line.text, kind: line.kind, refSec: sec, origSec: origSec ?? sec }] : [],
  )
}

/** Places of the narration among the lines. */
export function narrationIndices(lines: readonly FinalLine[]): readonly number[] {
  return lines.flatMap(({ kind }, index) => (kind === 'na' ? [index] : []))
}

export function hasText({ text }: { readonly text: string }): boolean {
  return text.trim() !== ''
}

/** Somebody has begun to put the final script together. */
export function hasFinalText(slots: readonly DraftSlot[]): boolean {
  return finalLines(slots).some(hasText)
}

const secondsPerLine = 3

function estimatedSeconds(lines: readonly FinalLine[]): number {
  const known = lines.flatMap(({ refSec }) => (refSec !== null && refSec >= 0 ? [refSec] : []))
  const byCount = lines.length * secondsPerLine
  return known.length === 0 ? byCount : Math.max(Math.ceil(Math.max(...known)) + secondsPerLine, byCount)
}

export function lengthLabel(lines: readonly FinalLine[]): string {
  return `${lines.length}줄 · 예상 ${estimatedSeconds(lines)}초`
}
