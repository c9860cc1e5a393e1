import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { Call } from '../operations.ts'
import { LastingOrders } from '../runner/lasting-orders.ts'
import type { RunTokens } from '../runner/run-tokens.ts'

/** What differs each time although the same is asked for. */
const incidental: ReadonlySet<string> = new Set(['run_token', 'job_id', 'work_dir', 'gemini_api_key'])

/**
 * For long and paid work whose result suits whoever asks for the same: a page that was loaded anew gets what the one before
 * it had ordered, in place of having it done and paid for again. Work that the user has stopped is begun anew.
 */
export function sharedWork<Result>(runs: Pick<RunTokens, 'wasCancelled'>) {
  const orders = new LastingOrders<Result>()
  return ({ window }: Call, request: UnderRunToken, work: () => Promise<Result>): Promise<Result> => {
    const key = JSON.stringify(Object.entries(request).filter(([name]) => !incidental.has(name)))
    return orders.run(window, key, work, () => runs.wasCancelled(request.run_token ?? ''))
  }
}
