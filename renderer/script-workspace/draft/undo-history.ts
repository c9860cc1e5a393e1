import { type UndoHistory, undoHistoryCap, type WorkspaceSnapshot } from '../../production/draft/working-draft.ts'

export const emptyHistory: UndoHistory = { past: [], future: [] }

/** The five values alone; what else a draft holds is no matter of undoing. */
function snapshotOf(draft: WorkspaceSnapshot): WorkspaceSnapshot {
  const { slots, refKinds, screenTexts, topText, refLines } = draft
  return { slots, refKinds, screenTexts, topText, refLines }
}

/** To be called with what the draft is before an edit. */
export function recordUndoStep({ past }: UndoHistory, before: WorkspaceSnapshot): UndoHistory {
  return { past: [...past, snapshotOf(before)].slice(-undoHistoryCap), future: [] }
}

interface Step {
  readonly history: UndoHistory
  /** What the draft becomes. */
  readonly snapshot: WorkspaceSnapshot
}

/** Null when there is nothing to undo. */
export function stepBack({ past, future }: UndoHistory, current: WorkspaceSnapshot): Step | null {
  const snapshot = past.at(-1)
  return snapshot ? { snapshot, history: { past: past.slice(0, -1), future: [...future, snapshotOf(current)] } } : null
}

export function stepForward({ past, future }: UndoHistory, current: WorkspaceSnapshot): Step | null {
  const snapshot = future.at(-1)
  return snapshot ? { snapshot, history: { past: [...past, snapshotOf(current)], future: future.slice(0, -1) } } : null
}
