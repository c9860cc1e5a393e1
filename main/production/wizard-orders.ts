import type { UnderRunToken } from '../../common/app/run-token.ts'
import type { Call } from '../operations.ts'
import { orderContent } from '../runner/order-content.ts'
import type { RunTokens } from '../runner/run-tokens.ts'
import { soleOrders } from '../runner/sole-orders.ts'

const alreadyOrdered = '이미 하고 있는 작업이에요 — 끝나면 ‘내 결과물’에 넣어 드려요.'

/**
 * For paid work whose outcome the shorts wizard puts into its history: the same isn't done twice at a time. The office's desks
 * name themselves in their requests, and look after theirs.
 */
export function soleWizardOrders(runs: Pick<RunTokens, 'wasCancelled'>) {
  const alone = soleOrders(alreadyOrdered)
  return <Request extends UnderRunToken, Answer>(
    name: string,
    carryOut: (call: Call, request: Request) => Promise<Answer>,
  ) =>
    async (call: Call, request: Request): Promise<Answer> => {
      const work = () => carryOut(call, request)
      if ('agent_id' in request && request.agent_id) return work()
      return alone(`${name} ${orderContent(request)}`, work, () => runs.wasCancelled(request.run_token ?? ''))
    }
}
