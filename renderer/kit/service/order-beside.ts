import { newRunToken } from '../../../common/app/run-token.ts'
import type { Order, OrderKind } from '../../../common/orders/orders.ts'
import { pageTimers } from '../page-timers.ts'
import type { Desktop } from './desktop-context.ts'
import { type RunnerRuns, runsOfPage } from './runner-runs.ts'

/** What orders are carried out with where no desk's record changes. */
export interface OrderRoom {
  readonly bridge: Desktop
  readonly runs: RunnerRuns
}

export type GivenOrder<Kind extends OrderKind> = Pick<Order<Kind>, 'id' | 'member' | 'startedAt' | 'facts'>

/**
 * The ways of an order that goes on whatever its member does: a plot, a recording, films for the library. It needs no office,
 * so the classic screens can give it too, and nothing in the office shows the member at work.
 */
export interface WaysBeside<Kind extends OrderKind> {
  readonly kind: Kind
  readonly isBeside: true
  /** Does the order from its beginning, for the user who gives it as for the page that finds it. */
  readonly carryOut: (room: OrderRoom, order: GivenOrder<Kind>) => Promise<void>
  readonly cutOff: (room: OrderRoom, order: GivenOrder<Kind>) => void
}

/**
 * What earlier pages have ordered shows in the stores once this has settled; null when it does already. Ask before looking
 * whether somebody is at work.
 */
export const earlierOrders = (bridge: Desktop): Promise<unknown> | null => runsOfPage(bridge, pageTimers).asked

/**
 * Gives an order whose caller waits for the outcome itself: only a later page that finds it carries it out as its ways
 * say. Settles with the order's end.
 */
export async function giveScreenOrder<Kind extends OrderKind>(
  runs: RunnerRuns,
  order: Omit<Order<Kind>, 'id'>,
  carryOut: (id: string) => Promise<void>,
): Promise<void> {
  const id = newRunToken(order.startedAt, Math.random)
  runs.begin({ ...order, id }, { isBeside: true })
  try {
    await carryOut(id)
  } finally {
    runs.end(id)
  }
}

export function giveOrderBeside<Kind extends OrderKind>(
  bridge: Desktop,
  { kind, carryOut }: WaysBeside<Kind>,
  member: string,
  facts: Order<Kind>['facts'],
): Promise<void> {
  const runs = runsOfPage(bridge, pageTimers)
  const order = { kind, member, startedAt: pageTimers.now(), facts }
  return giveScreenOrder<Kind>(runs, order, (id) => carryOut({ bridge, runs }, { ...order, id }))
}
