import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { Call } from '../operations.ts'
import { LastingOrders } from '../runner/lasting-orders.ts'
import type { RunTokens } from '../runner/run-tokens.ts'

type DeskRequest = UnderRunToken & { readonly agent_id?: string }

/** What differs each time although the same is asked for. */
const incidental: ReadonlySet<string> = new Set(['run_token', 'job_id', 'work_dir', 'gemini_api_key'])

/**
 * For long and paid work whose result suits whoever asks for the same: a page that was loaded anew gets what the one before
 * it had ordered, in place of having it done and paid for again. Work that the user has stopped is begun anew.
 * The shorts wizard names no desk: its orders end in the history, and what it orders after that is new work.
 */
export function sharedWork<Result>(runs: Pick<RunTokens, 'wasCancelled'>) {
  const orders = new LastingOrders<Result>()
  return ({ window }: Call, request: DeskRequest, work: () => Promise<Result>): Promise<Result> => {
    if (!request.agent_id) return work()
    const key = JSON.stringify(Object.entries(request).filter(([name]) => !incidental.has(name)))
    return orders.run(window, key, work, () => runs.wasCancelled(request.run_token ?? ''))
  }
}
