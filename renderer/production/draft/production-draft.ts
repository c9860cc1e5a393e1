import { type ReferenceExtract, readScriptVariants } from '../../../common/production/remake-script.ts'
import type { LineKind } from '../script-lines.ts'
import { timecodeToSeconds } from '../timecodes.ts'
import { draftCache } from './production-stores.ts'
import { isStoredDraft } from './stored-draft.ts'
import type { DraftSlot, RefLine, WorkspaceDraft } from './working-draft.ts'

/** A working draft as projects store it. */
export interface ProductionDraft extends WorkspaceDraft {
  readonly v: 1
}

/** What the workspace begins with, and whether the user's stored work had to be dropped for it. */
export interface ReconciledDraft {
  readonly refLines: readonly RefLine[]
  readonly slots: readonly DraftSlot[]
  /** Null: to be worked out from the reference. */
  readonly refKinds: readonly LineKind[] | null
  readonly kept: { readonly refLines: boolean; readonly slots: boolean; readonly refKinds: boolean }
  readonly degraded: boolean
}

/** Issue and shopping scripts are written freely; all others line by line along a reference. */
export function hasFreeSlots(extract: Pick<ReferenceExtract, 'style_id'>): boolean {
  return extract.style_id === 'issue' || extract.style_id === 'shopping'
}

export function serializeDraft(extract: ReferenceExtract): ProductionDraft | null {
  const draft = draftCache.get(extract)
  return draft ? copyDraft(draft) : null
}

/** Null for anything but a whole draft: half of one would overwrite the rest with the next save. */
export function parseDraft(value: unknown): ProductionDraft | null {
  return isStoredDraft(value)
    ? copyDraft({ ...value, scripts: value.scripts && readScriptVariants(value.scripts) })
    : null
}

/** Makes the stored draft the extract's working draft. */
export function restoreDraft(extract: ReferenceExtract, { v: _, ...draft }: ProductionDraft): ReconciledDraft {
  draftCache.set(extract, draft)
  return reconcileDraft(extract, draft)
}

export function reconcileDraft(extract: ReferenceExtract, draft: WorkspaceDraft | null): ReconciledDraft {
  const storedLines = draft?.refLines ?? null
  const keptLines = storedLines && storedLines.length >= extract.segments.length ? storedLines : null
  const refLines = keptLines ?? initialRefLines(extract)
  const keptSlots = draft && (hasFreeSlots(extract) || draft.slots.length === refLines.length) ? draft.slots : null
  const storedKinds = draft?.refKinds ?? null
  const keptKinds = storedKinds?.length === refLines.length ? storedKinds : null
  return {
    refLines,
    slots: keptSlots ?? initialSlots(extract),
    refKinds: keptKinds,
    kept: { refLines: keptLines !== null, slots: keptSlots !== null, refKinds: keptKinds !== null },
    degraded:
      storedLines !== keptLines ||
      storedKinds !== keptKinds ||
      (!keptSlots && Boolean(draft?.slots.some((slot) => slot.line))),
  }
}

/** Whether opening a stored project would lose some of its script. */
export function composeDegraded(state: {
  readonly extract: ReferenceExtract | null
  readonly compose: unknown
}): boolean {
  if (!state.extract || !state.compose) return false
  const draft = parseDraft(state.compose)
  return !draft || reconcileDraft(state.extract, draft).degraded
}

export function initialSlots(extract: ReferenceExtract): readonly DraftSlot[] {
  if (hasFreeSlots(extract)) return []
  return extract.segments.map(({ timecode }) => {
    const sec = timecodeToSeconds(timecode)
    return { sec, origSec: sec, line: null }
  })
}

export function initialRefLines(extract: ReferenceExtract): readonly RefLine[] {
  return extract.segments.map(({ timecode, text }) => {
    const sec = timecodeToSeconds(timecode)
    return { text, sec, origSec: sec, origin: 'extract', delta: 0, tcRaw: timecode }
  })
}

/** Field by field in a fixed order, so that equal drafts are equal texts. */
function copyDraft({
  scripts,
  slots,
  refKinds,
  screenTexts,
  topText,
  refLines,
  refDirty,
}: WorkspaceDraft): ProductionDraft {
  return {
    v: 1,
    scripts,
    slots: slots.map(({ sec, origSec, line }) => ({
      sec,
      origSec,
      line: line && { text: line.text, kind: line.kind },
    })),
    refKinds: refKinds && [...refKinds],
    screenTexts: screenTexts.map(({ timecode, kind, text }) => ({ timecode, kind, text })),
    topText,
    refLines: refLines?.map(copyRefLine) ?? null,
    refDirty,
  }
}

function copyRefLine({ text, sec, origSec, origin, delta, tcRaw }: RefLine): RefLine {
  const line = { text, sec, origSec, origin, delta }
  return tcRaw === undefined ? line : { ...line, tcRaw }
}
