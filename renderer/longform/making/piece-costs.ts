import { type LongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import type { AssemblyUnderWay } from '../../../common/longform/work-under-way.ts'
import { registerAccountReset } from '../../kit/account-resets.ts'
import type { LedgerBook } from '../../production/ledger/ledger-book.ts'
import { bookLostScript, noteBookedScript } from '../../production/ledger/lost-script.ts'
import type { PdLedger } from '../../production/ledger/pd-ledger.ts'

/** What it costs to make long pieces, on its way into their members' ledgers. No desk enters any of it. */

/** A script that was written before its piece lay on the desk. */
export type PaidWrite = AssemblyUnderWay['script'] & {
  /** The application ended before the script did, so that nobody could enter its cost. */
  readonly isUnbooked?: boolean
}

export interface PieceBill {
  readonly projectId?: string | null
  /** What the piece's script has cost. Null where the ledger has added up the whole piece. */
  readonly script: Pick<PaidWrite, 'usd' | 'isUnbooked'> | null
  /** However often the video of this folder is made, it counts as one work. */
  readonly countedAs?: string
  /** The service process has what the video costs entered. */
  readonly isEntered?: true
}

export function enterScript(book: LedgerBook, member: string, projectId: string | null, usd: number): void {
  book.addPieceUsd(member, usd)
  noteBookedScript(projectId, usd)
}

/** An assembly closes the script's record: from then on nobody could tell that its cost is missing. */
export function enterLostScript(member: string, { projectId = null, script }: PieceBill): void {
  if (script?.isUnbooked) bookLostScript(member, projectId, script.usd ?? 0)
}

/** Folders whose finished video stands in a ledger already. */
const counted = new Set<string>()
registerAccountReset('counted-pieces', () => counted.clear())

/**
 * Enters what a video has cost, and counts it among the member's works with what the whole piece has cost. Without a bill
 * it is nobody's work: its desk had moved on.
 */
export function enterVideo(
  book: LedgerBook,
  member: string,
  bill: PieceBill | null,
  { titles, draftName, durationSec, draftPath, invoice, scriptUsd }: LongformResult,
  at: number,
): PdLedger {
  const spokenUsd = voiceUsd(invoice)
  const isEntered = bill?.isEntered === true
  book.addPieceUsd(member, isEntered ? 0 : (scriptUsd ?? 0))
  const ledger = book.addPieceTtsUsd(member, isEntered ? 0 : spokenUsd)
  if (!bill || (bill.countedAs && counted.has(bill.countedAs))) return ledger
  const { script, countedAs } = bill
  if (countedAs) counted.add(countedAs)
  const usd = script ? (script.usd ?? 0) + (scriptUsd ?? 0) + spokenUsd : ledger.pieceUsd + ledger.pieceTtsUsd
  return book.recordFinishedWork(member, { title: titles[0]?.trim() || draftName, durationSec, draftPath, at, usd })
}
