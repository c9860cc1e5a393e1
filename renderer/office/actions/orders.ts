import { newRunToken, type OrderToken } from '../../../common/app/run-token.ts'
import type { LeftOrder, Order, OrderKind } from '../../../common/orders/orders.ts'
import { accountScope } from '../../kit/account/account-resets.ts'
import { ignoreFailure } from '../../kit/service/desktop-context.ts'
import { isMainOrder, type OrderPlace } from '../../kit/service/runner-runs.ts'
import { deskOf } from '../desk/desk-kind.ts'
import type { DeskContext } from './desk-context.ts'
import { type MemberTask, memberTask } from './member-task.ts'

/** An order while a page carries it out. */
export type OrderTask<Kind extends OrderKind> = MemberTask<OrderToken> &
  Pick<Order<Kind>, 'id' | 'facts' | 'startedAt'> & {
    /**
     * Ends the order. To be called before the user can change its result: the next page would make that anew, and lose
     * the change.
     */
    readonly over: () => void
    /**
     * Ends the order, but for something that it has begun: that becomes an order of its own kind, which the next page
     * goes on with.
     */
    readonly goesOnAs: <Next extends OrderKind>(ways: OrderWays<Next>, facts: Order<Next>['facts']) => void
  }

/** How a kind of order is carried out, and what is said when the application has ended meanwhile. */
export interface OrderWays<Kind extends OrderKind> extends OrderPlace {
  readonly kind: Kind
  /**
   * Does it from its beginning, for the user who gives it as for the page that finds it. What an earlier page has had done under a
   * run token isn't done again, but answered. It is known by its job and its number among the calls of that job, so they come
   * in the same sequence each time; calls that run beside each other have jobs of different names.
   */
  readonly carryOut: (context: DeskContext, task: OrderTask<Kind>) => Promise<void>
  /** The application ended in the middle: says so on the desk, and puts back what the order was made of. */
  readonly cutOff: (context: DeskContext, order: Order<Kind>) => void
}

/** For the page that finds an order whose desk isn't loaded. */
export type OrderTable = { readonly [Kind in OrderKind]: () => Promise<OrderWays<Kind>> }

const partOfMain = { over: () => undefined, goesOnAs: () => undefined }

/** Has the member carry out an order, which outlives this page. */
export async function giveOrder<Kind extends OrderKind>(
  context: DeskContext,
  ways: OrderWays<Kind>,
  member: string,
  facts: Order<Kind>['facts'],
): Promise<void> {
  const { runs, now } = context
  const { kind, isInProject } = ways
  const mainOrder = () => (isInProject && runs.mainOrder(member)) || null
  if (runs.asked && !mainOrder()) {
    await runs.asked
    // The order of an earlier page was found, which does the same: the desk shows it by now.
    if (runs.hasOrder(member, kind) || (isMainOrder(ways) && runs.mainOrder(member))) return
  }
  const startedAt = now()
  const main = mainOrder()
  // It is a part of the main order. Whoever carries that out anew comes here again.
  if (main) return ways.carryOut(context, { ...taskOf(context, member, main.id), facts, startedAt, ...partOfMain })
  const projectId = isInProject && projectOn(context, member)
  const id = newRunToken(startedAt, Math.random)
  await carryOut(context, ways, { id, kind, member, startedAt, facts, ...(projectId && { projectId }) })
}

async function carryOut<Kind extends OrderKind>(
  context: DeskContext,
  ways: OrderWays<Kind>,
  order: Order<Kind>,
): Promise<void> {
  const { runs } = context
  const { id, member, facts, startedAt } = order
  if (isMainOrder(ways)) context.beginMemberRequest(member)
  runs.begin(order, ways)
  const over = () => runs.end(id)
  const goesOnAs: OrderTask<Kind>['goesOnAs'] = (rest, restFacts) => {
    const projectId = rest.isInProject && projectOn(context, member)
    runs.note(id, { kind: rest.kind, facts: restFacts, ...(projectId && { projectId }) }, rest)
  }
  try {
    await ways.carryOut(context, { ...taskOf(context, member, id), facts, startedAt, over, goesOnAs })
  } finally {
    over()
  }
}

function taskOf(context: DeskContext, member: string, id: string) {
  return { id, ...memberTask(context, member, context.latestRequest(member), id) }
}

const projectOn = (context: DeskContext, member: string): string | null =>
  deskOf(context, member).projectOn?.(context, member) ?? null

/** Puts a stored project on its member's desk, without taking the user there. */
type OpenProject = (context: DeskContext, projectId: string, member: string) => Promise<void>

/**
 * Goes on with what earlier pages have left, and says what the application's end has cut off. Returns the function that ends
 * it.
 */
export function followOrders(context: DeskContext, openProject: OpenProject): () => void {
  const { bridge, runs } = context
  const asked = takeUpOrders(context)
  // Where nobody answers, the next office asks again.
  runs.ask(asked)
  const openProjects = async () => {
    for (const { order } of await asked) {
      const { projectId, member } = order
      // One after the other, for each opening takes the place of the one before.
      if (projectId && projectOn(context, member) !== projectId) await openProject(context, projectId, member)
    }
  }
  ignoreFailure(openProjects())
  return bridge.onOrderLeft((left) => ignoreFailure(takeUp(context, left)))
}

/** Goes on with every order that no page carries out, but for work on projects that lie on no desk. */
export async function takeUpOrders(context: DeskContext): Promise<readonly LeftOrder[]> {
  const account = accountScope()
  const left = await context.bridge.ordersLeft()
  const isOpen = (id: string) => account === accountScope() && !context.runs.hasEnded(id)
  await Promise.all(left.map((order) => takeUp(context, order, isOpen).catch(() => undefined)))
  return left
}

/**
 * Settles once the order has begun. The list may be a moment old, and name orders that have ended since, or of an
 * account that has left: `isOpen` tells.
 */
async function takeUp<Kind extends OrderKind>(
  context: DeskContext,
  left: LeftOrder<Kind>,
  isOpen: (id: string) => boolean = () => true,
): Promise<void> {
  const { runs, orders, bridge } = context
  const { order, isCutOff } = left
  const { id, member, projectId } = order
  const ways: OrderWays<Kind> = await orders[order.kind]()
  if (!isOpen(id) || runs.isCarryingOut(id) || (projectId && projectOn(context, member) !== projectId)) return
  // The user was faster, and has given the member something else to do.
  const isVoid = isMainOrder(ways) && runs.mainOrder(member) !== undefined
  if (!isCutOff && !isVoid) {
    ignoreFailure(carryOut(context, ways, order))
    return
  }
  if (!isVoid) ways.cutOff(context, order)
  await bridge.orderEnd(id)
}
