import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { LedgerBook } from '../../../production/ledger/ledger-book.ts'
import { voiceUsd } from '../completion/cost-notes.ts'

/** Notes a finished video in its member's ledger, with what it has cost altogether. */
export function recordFinishedPiece(
  ledger: LedgerBook,
  member: string,
  result: LongformResult,
  scriptUsd: number,
  at: number,
): void {
  const { titles, draftName, durationSec, draftPath, invoice } = result
  ledger.recordFinishedWork(member, {
    title: titles[0]?.trim() || draftName,
    durationSec,
    draftPath,
    at,
    usd: scriptUsd + voiceUsd(invoice),
  })
}
