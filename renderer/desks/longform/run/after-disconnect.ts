import type { WriterResult } from '../../../../common/longform/job-records.ts'
import type { LongformResult } from '../../../../common/longform/longform-result.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { hasLostConnection } from '../../../kit/error-text.ts'

type Bridge = Pick<Desktop, 'longformTakeUp' | 'longformScriptOutcome' | 'longformVideoOutcome'>

/**
 * What comes of a paid order, also when the page's connection breaks meanwhile: the work goes on without it, and would
 * otherwise be ordered again and missing from the ledger.
 */
export function scriptAfterAll(bridge: Bridge, member: string, order: Promise<WriterResult>): Promise<WriterResult> {
  return order.catch(async (failure: unknown) => {
    const run_token = await leftOrder(bridge, member, failure, true)
    return scriptAfterAll(bridge, member, bridge.longformScriptOutcome({ run_token }))
  })
}

export function videoAfterAll(bridge: Bridge, member: string, order: Promise<LongformResult>): Promise<LongformResult> {
  return order.catch(async (failure: unknown) => {
    const run_token = await leftOrder(bridge, member, failure, false)
    return videoAfterAll(bridge, member, bridge.longformVideoOutcome({ run_token }))
  })
}

/** The question waits until there is a connection again. Fails as the order did where nothing of it is left. */
async function leftOrder(bridge: Bridge, member: string, failure: unknown, isScript: boolean): Promise<string> {
  const left = hasLostConnection(failure) ? await bridge.longformTakeUp({ member }).catch(() => null) : null
  const work = left?.works.find(({ kind }) => (kind === 'script') === isScript)
  if (!work) throw failure
  return work.run_token
}
