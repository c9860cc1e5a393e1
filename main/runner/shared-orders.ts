import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { RunTokens } from './run-tokens.ts'

/** What differs each time although the same is asked for. */
const incidental: ReadonlySet<string> = new Set(['run_token', 'job_id', 'work_dir', 'gemini_api_key'])

/**
 * For long and paid work whose result suits whoever asks for the same: a page that was loaded anew takes part in what it
 * had ordered before, in place of having it done and paid for again. Work that the user has stopped is begun anew.
 */
export function sharedOrders<Result>(runs: Pick<RunTokens, 'wasCancelled'>) {
  const underWay = new Map<string, { readonly token: string; readonly result: Promise<Result> }>()
  return async (request: UnderRunToken, work: () => Promise<Result>): Promise<Result> => {
    const key = JSON.stringify(Object.entries(request).filter(([name]) => !incidental.has(name)))
    const known = underWay.get(key)
    if (known && !runs.wasCancelled(known.token)) return known.result
    const order = { token: request.run_token ?? '', result: work() }
    underWay.set(key, order)
    try {
      return await order.result
    } finally {
      if (underWay.get(key) === order) underWay.delete(key)
    }
  }
}
