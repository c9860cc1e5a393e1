import {
  canonicalTasteDoc,
  isEmptyDoc,
  localTasteDoc,
  mergeTasteDocs,
  type ServerTasteDoc,
  type TasteMemoryDoc,
  tasteDocHash,
} from './taste-document.ts'
import {
  applyTasteEdit,
  deleteSyncMark,
  lastTasteChange,
  readSyncMark,
  readTasteMemory,
  type SyncMark,
  type TasteMemoryEdit,
  writeSyncMark,
  writeTasteDoc,
} from './taste-files.ts'

export type SyncStep = 'agreed' | 'rest' | 'adopt' | 'merge' | 'upload' | 'note'

/** Which way the notes go, from both sides and from what was last in step. */
export function nextSyncStep(facts: {
  readonly local: { readonly hash: string; readonly isEmpty: boolean; readonly isNewer: boolean }
  readonly mark: SyncMark | null
  readonly server: { readonly hash: string; readonly updatedAt: string } | null
}): SyncStep {
  const { local, mark, server } = facts
  if (server?.hash === local.hash) return 'agreed'
  const localChanged = mark ? local.hash !== mark.hash : !local.isEmpty
  const serverChanged = mark ? (server?.updatedAt ?? null) !== mark.serverUpdatedAt : server !== null
  if (!localChanged && !serverChanged) return 'rest'
  if (server && serverChanged) {
    if (!localChanged || (mark && !local.isNewer)) return 'adopt'
    return mark ? 'upload' : 'merge'
  }
  return !server && local.isEmpty ? 'note' : 'upload'
}

/** The notes as they lay here at a moment. */
export interface NotesHere {
  readonly doc: TasteMemoryDoc
  /** In milliseconds since the epoch. */
  readonly changedAt: number
}

export const localDoc = async (dir: string): Promise<TasteMemoryDoc> => localTasteDoc(await readTasteMemory(dir))
export const notesHere = async (dir: string): Promise<NotesHere> => ({
  doc: await localDoc(dir),
  changedAt: await lastTasteChange(dir),
})

/** Changes that are in the files here and not yet in the account's copy, with the notes from before them. */
export interface UnsentEdits {
  readonly before: NotesHere
  readonly edits: readonly TasteMemoryEdit[]
  /** The notes as the newest of these changes left them. Null when the files may be half written. */
  readonly after: TasteMemoryDoc | null
}

/** What has been written into the files by hand, as changes like any other. */
export function editsBetween(before: TasteMemoryDoc, now: TasteMemoryDoc): readonly TasteMemoryEdit[] {
  const skillOf = ({ skills, activeSkills }: TasteMemoryDoc, wanted: string) => {
    const skill = skills.find(({ name }) => name === wanted)
    return skill && { body: skill.body, active: activeSkills.includes(wanted) }
  }
  const changed = now.skills.flatMap(({ name }) => {
    const [old, skill] = [skillOf(before, name), skillOf(now, name)]
    const isSame = old?.body === skill?.body && old?.active === skill?.active
    return skill && !isSame ? ({ kind: 'saveSkill', name, ...skill } as const) : []
  })
  return [
    ...before.rules
      .filter((rule) => !now.rules.includes(rule))
      .map((text) => ({ kind: 'removeRuleText', text }) as const),
    ...now.rules.filter((rule) => !before.rules.includes(rule)).map((text) => ({ kind: 'addRule', text }) as const),
    ...before.skills.flatMap(({ name }) => (skillOf(now, name) ? [] : ({ kind: 'removeSkill', name } as const))),
    ...changed,
    ...(before.targetMinutes === now.targetMinutes
      ? []
      : [{ kind: 'setTargetMinutes', minutes: now.targetMinutes } as const]),
  ]
}

interface TakenOver {
  readonly before: NotesHere
  /** Null when the account's copy needs nothing from here. */
  readonly send: { readonly doc: TasteMemoryDoc; readonly base: string | null } | null
}

/**
 * Brings what the account's copy has into the files. Which side counts is decided by the notes from before the newest
 * changes; those are then made once more on top, so that no computer loses what was said at another.
 */
export async function takeOver(
  dir: string,
  theirs: ServerTasteDoc | null,
  { before, edits }: Omit<UnsentEdits, 'after'>,
): Promise<TakenOver> {
  const hash = tasteDocHash(before.doc)
  const mark = await readSyncMark(dir)
  const theirsAt = theirs ? Date.parse(theirs.updatedAt) : 0
  const theirHash = theirs && tasteDocHash(canonicalTasteDoc(theirs))
  const isNewer = theirs !== null && before.changedAt > theirsAt
  const step = nextSyncStep({
    local: { hash, isEmpty: isEmptyDoc(before.doc), isNewer },
    mark,
    server: theirs && theirHash ? { hash: theirHash, updatedAt: theirs.updatedAt } : null,
  })
  const base = theirs?.updatedAt ?? null
  let from = before
  if (theirs && (step === 'adopt' || step === 'merge')) {
    // Whoever is cut off here leaves no mark, and so counts as a first meeting the next time.
    await deleteSyncMark(dir)
    const merged = isNewer ? mergeTasteDocs(before.doc, theirs) : mergeTasteDocs(theirs, before.doc)
    await writeTasteDoc(dir, step === 'adopt' ? theirs : merged)
    from = { doc: await localDoc(dir), changedAt: theirsAt }
    if (step === 'adopt') await writeSyncMark(dir, { serverUpdatedAt: base, hash: tasteDocHash(from.doc) })
    for (const edit of edits) await applyTasteEdit(dir, edit)
  } else if ((step === 'agreed' || step === 'note') && (mark?.hash !== hash || mark.serverUpdatedAt !== base)) {
    await writeSyncMark(dir, { serverUpdatedAt: base, hash })
  }
  if (edits.length === 0 && step !== 'merge' && step !== 'upload') return { before: from, send: null }
  const doc = await localDoc(dir)
  if (tasteDocHash(doc) !== theirHash) return { before: from, send: { doc, base } }
  await writeSyncMark(dir, { serverUpdatedAt: base, hash: theirHash })
  return { before: from, send: null }
}
