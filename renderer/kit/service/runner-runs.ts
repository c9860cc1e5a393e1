import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import { newRunToken, type OrderToken, orderToken } from '../../../common/app/run-token.ts'
import type { Order, OrderKind } from '../../../common/orders/orders.ts'
import type { Timers } from '../../../common/races.ts'
import { createStore, type Store } from '../../../common/store.ts'
import { saveEverything } from '../saving/saver.ts'
import { type Desktop, ignoreFailure } from './desktop-context.ts'

/** A long call of the runner. */
export interface LongCall<T, Token = string> {
  /** Whose work it is; whoever gives that up stops all of it. */
  readonly owner: string
  /** What the runner's news call this kind of work. */
  readonly job: string
  /** Sends the request with the token under which it runs. */
  readonly send: (run_token: Token) => Promise<T>
  readonly onNews?: ((news: RunnerProgress) => void) | undefined
  /** The order that it belongs to; the owner's main one unless it is named. */
  readonly order?: string | undefined
}

/** How an order stands to what its member does besides. */
export interface OrderPlace {
  /** It goes on beside the member's main order. The next main order makes both void. */
  readonly isBeside?: true
  /**
   * It is work on the project that lies on the desk, beside whatever else is done there. While the member's main order makes
   * that project, it is a part of that order.
   */
  readonly isInProject?: true
}

/** It takes the place of all that its member does. */
export const isMainOrder = ({ isBeside, isInProject }: OrderPlace): boolean => !isBeside && !isInProject

/** An order that this page carries out. */
interface CarriedOrder {
  readonly order: Order
  readonly place: OrderPlace
  /** How many calls of each kind it has made. */
  readonly calls: Map<string, number>
}

interface Run extends Pick<LongCall<unknown>, 'job' | 'onNews'> {
  /** Null once nobody knows of the work any more. */
  owner: string | null
  readonly order: CarriedOrder | undefined
  /** Given up, but the runner may still be at it. */
  dropped: boolean
}

type Service = Pick<Desktop, 'runnerCancel' | 'orderOpen' | 'orderEnd'>

const runsOfPages = new WeakMap<object, RunnerRuns>()

/** The long calls of a page, whichever of its screens has begun them. */
export function runsOfPage(bridge: Service, timers: Pick<Timers, 'now'>): RunnerRuns {
  const runs = runsOfPages.get(bridge) ?? new RunnerRuns(bridge, timers)
  runsOfPages.set(bridge, runs)
  return runs
}

/**
 * The long calls under way. Each goes by a token of its own from its start to its real end: its news reaches whoever began
 * it and nobody else, and stopping it leaves all others alone.
 */
export class RunnerRuns {
  readonly #bridge: Service
  readonly #timers: Pick<Timers, 'now'>
  readonly #runs = new Map<string, Run>()
  readonly #orders = new Map<string, CarriedOrder>()
  readonly #ended = new Set<string>()
  readonly #atWork = createStore<ReadonlySet<string>>(new Set())
  #asked: Promise<unknown> | null = null

  constructor(bridge: Service, timers: Pick<Timers, 'now'>) {
    this.#bridge = bridge
    this.#timers = timers
  }

  /** The members who are at an order. */
  get atWork(): Pick<Store<ReadonlySet<string>>, 'get' | 'subscribe'> {
    return this.#atWork
  }

  /** Within an order: the page that carries it out after this one gets the same answer. */
  call<T>(call: LongCall<T, OrderToken> & { readonly order: string }): Promise<T>
  call<T>(call: LongCall<T>): Promise<T>
  async call<T>({ send, order: id, ...call }: LongCall<T, OrderToken>): Promise<T> {
    const order = id === undefined ? this.#mainOrder(call.owner) : this.#orders.get(id)
    const token = orderToken(order ? nextToken(order, call.job) : newRunToken(this.#timers.now(), Math.random))
    const run = { ...call, order, dropped: false }
    this.#runs.set(token, run)
    try {
      return await send(token)
    } finally {
      // The account has left meanwhile. When it is back, its next page asks under the same token and gets the answer.
      // Whoever waits here gets none.
      if (this.#runs.get(token) !== run) await new Promise(() => {})
      this.#runs.delete(token)
    }
  }

  /** From now on this page carries out the order, which the service process notes for the next one. */
  begin(order: Order, place: OrderPlace = {}): void {
    this.#orders.set(order.id, { order, place, calls: new Map() })
    this.#atWork.set(this.#membersAtWork())
    ignoreFailure(this.#bridge.orderOpen(order))
  }

  /** Changes what the next page will know of the order, as when only a part of it is left. Its calls go on. */
  note(id: string, changes: Partial<Pick<Order, 'kind' | 'facts' | 'projectId'>>, place?: OrderPlace): void {
    const carried = this.#orders.get(id)
    if (!carried) return
    const order = { ...carried.order, ...changes }
    this.#orders.set(id, { ...carried, order, ...(place && { place }) })
    ignoreFailure(this.#bridge.orderOpen(order))
  }

  /** What the member does on the desk has a project now, or another one than before. */
  noteProject(member: string, projectId: string): void {
    for (const { order, place } of this.#orders.values()) {
      const isPartOfIt = place.isInProject && order.member === member
      if (isPartOfIt && order.projectId !== projectId) this.note(order.id, { projectId })
    }
  }

  isCarryingOut(id: string): boolean {
    return this.#orders.has(id)
  }

  /** This page has brought the order to its end. */
  hasEnded(id: string): boolean {
    return this.#ended.has(id)
  }

  /** The member's order that makes all their other work void. */
  mainOrder(member: string): Order | undefined {
    return this.#mainOrder(member)?.order
  }

  /** The member is at an order of that kind. */
  hasOrder(member: string, kind: OrderKind): boolean {
    return [...this.#orders.values()].some(({ order }) => order.member === member && order.kind === kind)
  }

  /** Somebody is finding out what earlier pages have ordered. */
  ask(answer: Promise<unknown> | null): void {
    const known = () => {
      if (this.#asked === asked) this.#asked = null
    }
    const asked = answer?.then(known, known) ?? null
    this.#asked = asked
  }

  /** Until this has settled nobody can tell whether a member is at work already; null once that is known. */
  get asked(): Promise<unknown> | null {
    return this.#asked
  }

  /** Done, or stopped by the user: no later page has to hear of it. */
  end(id: string): void {
    if (!this.#orders.delete(id)) return
    this.#atWork.set(this.#membersAtWork())
    this.#ended.add(id)
    // From now on only the disk has what was paid for: a power cut within the usual second would take it.
    saveEverything()
    ignoreFailure(this.#bridge.orderEnd(id))
  }

  /** Hands the runner's news to whoever began the work. */
  tell(news: RunnerProgress): void {
    const run = news.run_token ? this.#runs.get(news.run_token) : this.#latestOf(news.job_id)
    if (run && !run.dropped) run.onNews?.(news)
  }

  isRunning(owner: string, job?: string): boolean {
    return this.#of(owner).some(([, run]) => !run.dropped && (job === undefined || run.job === job))
  }

  /** Work of that kind was stopped and has not ended yet, and nothing of the kind has been begun since. */
  isStopping(owner: string, job: string): boolean {
    const runs = this.#of(owner).filter(([, run]) => run.job === job)
    return runs.length > 0 && runs.every(([, run]) => run.dropped)
  }

  /** Stops what the owner still has the runner do: all of it, or one kind of work. */
  drop(owner: string, job?: string): void {
    const own = [...this.#orders.values()].filter(({ order }) => order.member === owner)
    if (job === undefined) for (const { order } of own) this.end(order.id)
    for (const [token, run] of this.#of(owner)) {
      if (!run.dropped && (job === undefined || run.job === job)) this.#cancel(token, run)
      // What the owner begins next has nothing to do with it, however long it still takes to end.
      if (job === undefined) run.owner = null
    }
  }

  /** Stops everything. */
  dropAll(): void {
    for (const [token, run] of this.#runs) if (!run.dropped) this.#cancel(token, run)
  }

  /**
   * Another account comes. Orders wait for their own, which finds them as after a reload; everything else stops. Returns whose
   * orders wait.
   */
  leave(): ReadonlySet<string> {
    const members = this.#atWork.get()
    this.#orders.clear()
    this.#atWork.reset()
    for (const [token, run] of this.#runs) {
      if (run.order) this.#runs.delete(token)
      else if (!run.dropped) this.#cancel(token, run)
    }
    return members
  }

  #membersAtWork(): ReadonlySet<string> {
    return new Set([...this.#orders.values()].map(({ order }) => order.member))
  }

  #mainOrder(owner: string): CarriedOrder | undefined {
    return [...this.#orders.values()].find(({ order, place }) => order.member === owner && isMainOrder(place))
  }

  #of(owner: string) {
    return [...this.#runs].filter(([, run]) => run.owner === owner)
  }

  /** Some of the runner's news name no run. */
  #latestOf(job: string): Run | undefined {
    return [...this.#runs.values()].findLast((run) => run.job === job)
  }

  #cancel(token: string, run: Run): void {
    run.dropped = true
    if (run.order) this.end(run.order.order.id)
    ignoreFailure(this.#bridge.runnerCancel(token))
  }
}

/**
 * The token of the order's next call of that kind. Every page that carries the order out counts alike, so the service
 * knows a call again.
 */
function nextToken({ order, calls }: CarriedOrder, job: string): string {
  const number = (calls.get(job) ?? 0) + 1
  calls.set(job, number)
  return `${order.id}-${job.replaceAll('_', '-')}-${number}`
}
