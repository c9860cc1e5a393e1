import type { WriterResult } from '../../../../common/longform/job-records.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { LeftOrders, LongformUnderWay } from '../../../../common/longform/work-under-way.ts'
import { KeyedSingleFlight } from '../../../../common/races.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { hasLostConnection } from '../../../kit/error-text.ts'

type Bridge = Pick<Desktop, 'longformTakeUp' | 'longformScriptOutcome' | 'longformVideoOutcome'>

/**
 * What comes of a paid order, also when the page's connection breaks meanwhile: the work goes on without it, and would
 * otherwise be ordered again and missing from the ledger.
 */
export function scriptAfterAll(bridge: Bridge, member: string, order: Promise<WriterResult>): Promise<WriterResult> {
  return order.catch(async (failure: unknown) => {
    const run_token = await leftOrder(bridge, member, failure, ({ kind }) => kind === 'script')
    return scriptAfterAll(bridge, member, bridge.longformScriptOutcome({ run_token }))
  })
}

export function videoAfterAll(
  bridge: Bridge,
  member: string,
  run_token: string,
  order: Promise<LongformResult>,
): Promise<LongformResult> {
  return order.catch(async (failure: unknown) => {
    // One that was stopped may still be ending beside the next.
    await leftOrder(bridge, member, failure, (work) => work.run_token === run_token)
    return videoAfterAll(bridge, member, run_token, bridge.longformVideoOutcome({ run_token }))
  })
}

/** Whoever asks takes up all that is left of a member. Orders that fail together share the answer. */
const questions = new KeyedSingleFlight<LeftOrders | null>()

/** The question waits until there is a connection again. Fails as the order did where nothing of it is left. */
async function leftOrder(
  bridge: Bridge,
  member: string,
  failure: unknown,
  isIt: (work: LongformUnderWay) => boolean,
): Promise<string> {
  if (!hasLostConnection(failure)) throw failure
  const left = await questions.run(member, () => bridge.longformTakeUp({ member }).catch(() => null))
  const work = left?.works.find(isIt)
  if (!work) throw failure
  return work.run_token
}
