import { newRunToken } from '../../../common/app/run-token.ts'
import type { LeftOrder, Order, OrderKind } from '../../../common/orders/orders.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import type { DeskContext } from './desk-context.ts'
import { type MemberTask, memberTask } from './member-task.ts'

/** An order while a page carries it out. */
export type OrderTask<Kind extends OrderKind> = MemberTask &
  Pick<Order<Kind>, 'id' | 'facts' | 'startedAt'> & {
    /** Before the user can change what came of it: the next page would make it anew and lose that. */
    readonly over: () => void
  }

/** What becomes of a kind of order. */
export interface OrderWays<Kind extends OrderKind> {
  readonly kind: Kind
  /** It goes on beside what the member is doing; any other order makes that void. */
  readonly isBeside?: true
  /**
   * Does it from its beginning, for the user who gives it as for the page that finds it. What an earlier page has had done under a
   * run token isn't done again, but answered.
   */
  readonly carryOut: (context: DeskContext, task: OrderTask<Kind>) => Promise<void>
  /** The application ended in the middle: says so on the desk, and puts back what the order was made of. */
  readonly cutOff: (context: DeskContext, order: Order<Kind>) => void
}

/** For the page that finds an order whose desk isn't loaded. */
export type OrderTable = { readonly [Kind in OrderKind]: () => Promise<OrderWays<Kind>> }

/** Has the member carry out an order, which outlives this page. */
export function giveOrder<Kind extends OrderKind>(
  context: DeskContext,
  ways: OrderWays<Kind>,
  member: string,
  facts: Order<Kind>['facts'],
): Promise<void> {
  const startedAt = context.now()
  const order = { id: newRunToken(startedAt, Math.random), kind: ways.kind, member, startedAt, facts }
  ignoreFailure(context.bridge.orderOpen(order))
  return carryOut(context, ways, order)
}

async function carryOut<Kind extends OrderKind>(
  context: DeskContext,
  ways: OrderWays<Kind>,
  order: Order<Kind>,
): Promise<void> {
  const { runs, beginMemberRequest, latestRequest } = context
  const { id, member } = order
  const isBeside = ways.isBeside === true
  const request = (isBeside ? latestRequest : beginMemberRequest)(member)
  runs.begin({ id, owner: member, isBeside })
  try {
    await ways.carryOut(context, { ...order, ...memberTask(context, member, request, id), over: () => runs.end(id) })
  } finally {
    runs.end(id)
  }
}

/** Goes on with what earlier pages have left, and says what the application's end has cut off. Returns the function that ends it. */
export function takeUpOrders(context: DeskContext): () => void {
  const { bridge, runs, orders } = context
  const takeUp = async <Kind extends OrderKind>({ order, isCutOff }: LeftOrder<Kind>) => {
    const ways: OrderWays<Kind> = await orders[order.kind]()
    if (runs.isCarryingOut(order.id)) return
    // The user was faster, and has given the member something else to do.
    const isVoid = !ways.isBeside && runs.hasOrder(order.member)
    if (!isCutOff && !isVoid) return carryOut(context, ways, order)
    if (!isVoid) ways.cutOff(context, order)
    await bridge.orderEnd(order.id)
  }
  const takeUpAll = async () => {
    for (const left of await bridge.ordersLeft()) ignoreFailure(takeUp(left))
  }
  // Where nobody answers, the next office asks again.
  ignoreFailure(takeUpAll())
  return bridge.onOrderLeft((left) => ignoreFailure(takeUp(left)))
}
