import { recordOf } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import { keepNewest } from '../../../common/keep-newest.ts'
import type { Order } from '../../../common/orders/orders.ts'
import { AccountPreference } from '../../kit/account/account-preference.ts'
import type { OrderWays } from '../../office/actions/orders.ts'
import { ledgerBook } from './ledger-book.ts'

/** How much of each cost the ledgers have. */
const entered = new AccountPreference('kestrelby:entered-costs')
const mostKept = 200

/** A cost may grow, and be told again: only what the ledger has not got is added. */
function enter({ id, member, facts }: Pick<Order<'cost'>, 'id' | 'member' | 'facts'>): void {
  const { usd, of } = facts
  const costs = new Map(Object.entries(recordOf(entered.readJson())))
  const missing = usd - number(costs.get(id))
  // Sums of dollars differ by a hair.
  if (!(missing > 0.000_001)) return
  costs.delete(id)
  costs.set(id, usd)
  keepNewest(costs, mostKept)
  entered.writeJson(Object.fromEntries(costs))
  if (of === 'script') ledgerBook.addPieceUsd(member, missing)
  else ledgerBook.addPieceTtsUsd(member, missing)
}

/** What the service process knows to have been spent goes into the ledger of the member who had it spent. */
export const costOrder: OrderWays<'cost'> = {
  kind: 'cost',
  isBeside: true,
  carryOut: async (_context, task) => enter(task),
  cutOff: (_context, order) => enter(order),
}
