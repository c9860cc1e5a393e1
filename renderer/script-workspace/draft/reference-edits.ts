import type { DraftSlot, RefLine } from '../../production/draft/working-draft.ts'
import { insertionTiming, originalInsertSec, shiftLineSecs } from '../../production/script-lines.ts'
import type { DraftEdit } from './open-draft.ts'

/**
 * Changes of the reference's lines. Each line stands beside the slot of the same place, so what pushes or pulls the one
 * does the same to the other.
 */

/** An empty line of the user's. It takes over the time of the line it is put before, which moves on with all after it. */
export const insertRefLine =
  (index: number): DraftEdit =>
  (draft, { freeSlots }) => {
    const { sec, delta } = insertionTiming(draft.refLines, index)
    const origSec = originalInsertSec(draft.refLines, index)
    const line: RefLine = { text: '', sec, origSec, origin: 'user', delta }
    const slot: DraftSlot = { sec, origSec, line: null }
    return {
      ...draft,
      refLines: shiftLineSecs(draft.refLines, index, delta).toSpliced(index, 0, line),
      slots: freeSlots ? draft.slots : shiftLineSecs(draft.slots, index, delta).toSpliced(index, 0, slot),
      refKinds: draft.refKinds.toSpliced(index, 0, 'subtitle'),
      refDirty: true,
    }
  }

/** The times that the line had pushed on come back. */
export const removeRefLine =
  (index: number): DraftEdit =>
  (draft, { freeSlots }) => {
    const line = draft.refLines[index]
    if (!line) return draft
    return {
      ...draft,
      refLines: shiftLineSecs(draft.refLines.toSpliced(index, 1), index, -line.delta),
      slots: freeSlots ? draft.slots : shiftLineSecs(draft.slots.toSpliced(index, 1), index, -line.delta),
      refKinds: draft.refKinds.toSpliced(index, 1),
      refDirty: true,
    }
  }

export const editRefLine =
  (index: number, text: string): DraftEdit =>
  (draft) => {
    const line = draft.refLines[index]
    return line ? { ...draft, refLines: draft.refLines.with(index, { ...line, text }) } : draft
  }

export const toggleRefKind =
  (index: number): DraftEdit =>
  (draft) => {
    const kind = draft.refKinds[index]
    return kind ? { ...draft, refKinds: draft.refKinds.with(index, kind === 'na' ? 'subtitle' : 'na') } : draft
  }
