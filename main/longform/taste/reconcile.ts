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
  deleteSyncMark,
  lastTasteChange,
  readSyncMark,
  readTasteMemory,
  type SyncMark,
  writeSyncMark,
  writeTasteDoc,
} from './taste-files.ts'
import type { TasteServer } from './taste-server.ts'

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

export const localDoc = async (dir: string): Promise<TasteMemoryDoc> => localTasteDoc(await readTasteMemory(dir))

/** Brings this computer's notes and the account's into step. */
export async function reconcileTasteMemory(
  dir: string,
  server: TasteServer,
  theirs: ServerTasteDoc | null,
  retries = 2,
): Promise<void> {
  const ours = await localDoc(dir)
  const hash = tasteDocHash(ours)
  const mark = await readSyncMark(dir)
  const isNewer = theirs !== null && (await lastTasteChange(dir)) > Date.parse(theirs.updatedAt)
  const step = nextSyncStep({
    local: { hash, isEmpty: isEmptyDoc(ours), isNewer },
    mark,
    server: theirs && { hash: tasteDocHash(canonicalTasteDoc(theirs)), updatedAt: theirs.updatedAt },
  })
  const inStep = { serverUpdatedAt: theirs?.updatedAt ?? null, hash }
  if (step === 'rest') return
  if (step === 'agreed' || step === 'note') {
    if (mark?.hash !== hash || mark.serverUpdatedAt !== inStep.serverUpdatedAt) await writeSyncMark(dir, inStep)
    return
  }
  if (step === 'adopt' && theirs) return adoptServerDoc(dir, theirs)
  if (step === 'merge' && theirs) {
    await writeTasteDoc(dir, isNewer ? mergeTasteDocs(ours, theirs) : mergeTasteDocs(theirs, ours))
  }
  const sent = await localDoc(dir)
  const put = await server.put(sent, theirs?.updatedAt ?? null)
  if (put.ok) return writeSyncMark(dir, { serverUpdatedAt: put.updatedAt, hash: tasteDocHash(sent) })
  if (retries > 0) await reconcileTasteMemory(dir, server, put.current, retries - 1)
}

/** An adoption that is cut short leaves no mark, and so counts as a first meeting the next time. */
export async function adoptServerDoc(dir: string, theirs: ServerTasteDoc): Promise<void> {
  await deleteSyncMark(dir)
  await writeTasteDoc(dir, theirs)
  await writeSyncMark(dir, { serverUpdatedAt: theirs.updatedAt, hash: tasteDocHash(await localDoc(dir)) })
}
