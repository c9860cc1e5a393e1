import { isRecord, listOf, textOrNull } from '../json-fields.ts'

/** What a production preset remembers: passages of the guideline that the user had changed in a conversation. */
export interface PresetEdit {
  readonly id: string
  /** Milliseconds since the epoch. */
  readonly at: number
  /** What the user said. */
  readonly why: string
  readonly changes: readonly PassageChange[]
}

export interface PassageChange {
  readonly old: string
  readonly new: string
  /** File name of the document that the passage was taken from. */
  readonly piece?: string
}

/** A guideline as a conversation would get it, and what became of each edit. */
export interface GuidelineCheck {
  readonly text: string
  readonly results: readonly EditResult[]
}

export interface EditResult {
  readonly id: string
  /** applied: every change was made. partial: some. stale: none. other: the edit is for another edition. */
  readonly status: 'applied' | 'partial' | 'stale' | 'other'
  /** Korean, one for each change that could not be made. */
  readonly problems: readonly string[]
  /** The document that each change was made in. */
  readonly pieces: readonly string[]
}

export const guidelineEditLimits = { changes: 20, text: 6_000, why: 500 } as const
const mostEdits = 300
const mostNameChars = 80

/** Reads stored edits. What is too long is cut, so whoever takes new ones has to refuse those beyond the limits. */
export function sanitizeGuidelineEdits(value: unknown): readonly PresetEdit[] {
  const edits: PresetEdit[] = []
  for (const edit of listOf(value).slice(-mostEdits)) {
    if (!isRecord(edit)) continue
    const changes = listOf(edit.changes).flatMap(readChange).slice(0, guidelineEditLimits.changes)
    if (changes.length === 0) continue
    edits.push({
      id: (textOrNull(edit.id) ?? '').slice(0, mostNameChars) || `e${edits.length}`,
      at: typeof edit.at === 'number' && Number.isFinite(edit.at) ? edit.at : 0,
      why: (textOrNull(edit.why) ?? '').slice(0, guidelineEditLimits.why),
      changes,
    })
  }
  return edits
}

function readChange(change: unknown): readonly PassageChange[] {
  if (!isRecord(change)) return []
  const old = (textOrNull(change.old) ?? '').slice(0, guidelineEditLimits.text)
  if (old.trim() === '') return []
  const piece = (textOrNull(change.piece) ?? '').slice(0, mostNameChars)
  return [{ old, new: (textOrNull(change.new) ?? '').slice(0, guidelineEditLimits.text), ...(piece && { piece }) }]
}

/** Whether an edit would be kept whole. One that is cut would leave half of a passage standing in the guideline. */
export function fitsEditLimits(changes: readonly Pick<PassageChange, 'old' | 'new'>[]): boolean {
  const { changes: most, text } = guidelineEditLimits
  return changes.length <= most && changes.every((change) => change.old.length <= text && change.new.length <= text)
}
