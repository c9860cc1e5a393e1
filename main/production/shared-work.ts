import type { UnderRunToken } from '../../common/app/run-token.ts'
import { recordOf } from '../../common/json-fields.ts'
import type { Call } from '../operations.ts'
import { LastingOrders } from '../runner/lasting-orders.ts'
import { orderContent } from '../runner/order-content.ts'
import type { RunTokens } from '../runner/run-tokens.ts'

type DeskRequest = UnderRunToken & { readonly agent_id?: string }

/** Whose work it is, and for which of their projects. */
export interface WorkOfJob {
  readonly agent_id: string
  readonly job_id: string
}

function jobOf(request: object): string {
  const { agent_id, job_id } = recordOf(request)
  return JSON.stringify([agent_id, job_id])
}

/**
 * For long and paid work whose result suits whoever asks for the same: a page that was loaded anew gets what the one before
 * it had ordered, in place of having it done and paid for again. Work that the user has stopped is begun anew.
 * The shorts wizard names no desk: its orders end in the history, and what it orders after that is new work.
 */
export function sharedWork<Result>(runs: Pick<RunTokens, 'ordered'>) {
  const orders = new LastingOrders<Result>()
  /** What each job has ordered last. */
  const ordered = new Map<string, { readonly key: string; readonly run: UnderRunToken }>()
  return {
    order: ({ window }: Call, request: DeskRequest, work: () => Promise<Result>): Promise<Result> => {
      if (!request.agent_id) return work()
      const key = orderContent(request)
      const { run_token } = request
      ordered.set(jobOf(request), { key, run: run_token === undefined ? {} : { run_token } })
      return orders.run(window, key, work, runs.ordered(request))
    },
    /** Whether a page that asked for the same was gone before it was there. */
    isAskedFor: (request: object): boolean => orders.isLeft(orderContent(request)),
    /** The run of whatever the job has ordered last, if its page was gone before it was there; else null. */
    leftRun: (job: WorkOfJob): UnderRunToken | null => {
      const last = ordered.get(jobOf(job))
      return last && orders.isLeft(last.key) ? last.run : null
    },
    takeLeft: ({ window }: Call, job: WorkOfJob): Promise<Result> | null =>
      orders.takeLeft(window, ordered.get(jobOf(job))?.key ?? ''),
  }
}
