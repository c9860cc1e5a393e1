import type { UnderRunToken } from '../../../common/app/run-token.ts'
import type { WriterResult } from '../../../common/longform/job-records.ts'
import type { LongformResult } from '../../../common/longform/longform-result.ts'
import type { LeftOrders, LongformUnderWay } from '../../../common/longform/work-under-way.ts'
import { KeyedSingleFlight } from '../../../common/races.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { hasLostConnection } from '../../kit/error-text.ts'
import { ledgerBook } from '../../production/ledger/ledger-book.ts'

/** Paid orders outlive the page that gave them, and its connection. Nobody else asks what became of them. */

type Bridge = Pick<Desktop, 'longformTakeUp' | 'longformScriptOutcome' | 'longformVideoOutcome'>

/** Asks once what became of what the member was ordered before the page was loaded. */
export async function takeUpOrders(
  bridge: Bridge,
  member: string,
  desk: { readonly cutOff: () => void; readonly goOn: (work: LongformUnderWay) => void },
): Promise<void> {
  const left = await bridge.longformTakeUp({ member }).catch(() => null)
  if (left?.isCutOff) desk.cutOff()
  const book = ledgerBook.ofThisAccount()
  for (const work of left?.works ?? []) {
    if (work.kind === 'script' && work.isStopped) {
      // The user had stopped it: its desk stays free, and only what it has cost is of interest.
      const written = bridge.longformScriptOutcome({ run_token: work.run_token })
      written.then(({ costUsd = 0 }) => book.addPieceUsd(member, costUsd)).catch(() => undefined)
    } else desk.goOn(work)
  }
}

/**
 * What comes of a paid order, also when the page's connection breaks meanwhile: the work goes on without it, and would
 * otherwise be ordered again and missing from the ledger.
 */
export const scriptAfterAll = (bridge: Bridge, member: string, order: Promise<WriterResult>): Promise<WriterResult> =>
  afterAll(bridge, member, order, ({ kind }) => kind === 'script', bridge.longformScriptOutcome)

export const videoAfterAll = (bridge: Bridge, member: string, run_token: string, order: Promise<LongformResult>) =>
  // One that was stopped may still be ending beside the next.
  afterAll(bridge, member, order, (work) => work.run_token === run_token, bridge.longformVideoOutcome)

/** Whoever asks takes up all that is left of a member. Orders that fail together share the answer. */
const questions = new KeyedSingleFlight<LeftOrders | null>()

/** The question waits until there is a connection again. Fails as the order did where nothing of it is left. */
function afterAll<Answer>(
  bridge: Bridge,
  member: string,
  order: Promise<Answer>,
  isIt: (work: LongformUnderWay) => boolean,
  outcome: (run: Required<UnderRunToken>) => Promise<Answer>,
): Promise<Answer> {
  return order.catch(async (failure: unknown) => {
    if (!hasLostConnection(failure)) throw failure
    const left = await questions.run(member, () => bridge.longformTakeUp({ member }).catch(() => null))
    const work = left?.works.find(isIt)
    if (!work) throw failure
    return afterAll(bridge, member, outcome({ run_token: work.run_token }), isIt, outcome)
  })
}
