import { registerAccountReset } from '../../../kit/account-resets.ts'

/** What the office keeps of a member's piece beside the desk's own record, because the next step needs it. */
export interface PieceNotes {
  /** The user has stopped the script that is being written. */
  stopAsked: boolean
  /** Null when nobody knows: an earlier start of the application wrote the script, and was cut off. */
  writeMs: number | null
  writeUsd: number
  /** The application ended before the script did, so that nobody could enter its cost. */
  isWriteUnbooked: boolean
  /** The folder whose finished video stands in the ledger already. */
  recordedDir: string | null
}

const pieces = new Map<string, PieceNotes>()
registerAccountReset('longform-pieces', () => pieces.clear())

export const pieceNotes = {
  of(member: string): PieceNotes {
    const known = pieces.get(member)
    if (known) return known
    const piece = { stopAsked: false, writeMs: 0, writeUsd: 0, isWriteUnbooked: false, recordedDir: null }
    pieces.set(member, piece)
    return piece
  },
}
