import type { RunnerProgress } from '../../common/app/progress-event.ts'
import { newRunToken } from '../../common/app/run-token.ts'
import type { Timers } from '../../common/races.ts'
import { type Desktop, ignoreFailure } from './desktop-context.ts'

/** A long call of the runner. */
export interface LongCall<T> {
  /** Whose work it is; whoever gives that up stops all of it. */
  readonly owner: string
  /** What the runner's news call this kind of work. */
  readonly job: string
  /** Sends the request with the token under which it runs. */
  readonly send: (run_token: string) => Promise<T>
  readonly onNews?: ((news: RunnerProgress) => void) | undefined
  /** The run goes on from before the page was loaded. */
  readonly run_token?: string
  /** The order that it belongs to; the owner's main one unless it is named. */
  readonly order?: string | undefined
}

/** An order that this page carries out. */
interface CarriedOrder {
  readonly id: string
  readonly owner: string
  /** Goes on beside the owner's main order, and its calls name it. */
  readonly isBeside: boolean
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

const runsOfPages = new WeakMap<object, RunnerRuns>()

/** The long calls of a page. An office that closes, as behind the classic screens, finds them there when it opens again. */
export function runsOfPage(
  bridge: Pick<Desktop, 'runnerCancel' | 'orderEnd'>,
  timers: Pick<Timers, 'now'>,
): RunnerRuns {
  const runs = runsOfPages.get(bridge) ?? new RunnerRuns(bridge, timers)
  runsOfPages.set(bridge, runs)
  return runs
}

/**
 * The long calls under way. Each goes by a token of its own from its start to its real end: its news reaches whoever began
 * it and nobody else, and stopping it leaves all others alone.
 */
export class RunnerRuns {
  readonly #bridge: Pick<Desktop, 'runnerCancel' | 'orderEnd'>
  readonly #timers: Pick<Timers, 'now'>
  readonly #runs = new Map<string, Run>()
  readonly #orders = new Map<string, CarriedOrder>()

  constructor(bridge: Pick<Desktop, 'runnerCancel' | 'orderEnd'>, timers: Pick<Timers, 'now'>) {
    this.#bridge = bridge
    this.#timers = timers
  }

  async call<T>({ send, run_token, order: id, ...call }: LongCall<T>): Promise<T> {
    const order = id === undefined ? this.#mainOrder(call.owner) : this.#orders.get(id)
    const token = run_token ?? (order ? nextToken(order, call.job) : newRunToken(this.#timers.now(), Math.random))
    this.#runs.set(token, { ...call, order, dropped: false })
    try {
      return await send(token)
    } finally {
      // Its account has left meanwhile, and hears of it on coming back.
      if (!this.#runs.delete(token)) await new Promise(() => {})
    }
  }

  /** From now on this page carries out the order. */
  begin(order: Omit<CarriedOrder, 'calls'>): void {
    this.#orders.set(order.id, { ...order, calls: new Map() })
  }

  isCarryingOut(id: string): boolean {
    return this.#orders.has(id)
  }

  /** The member is at an order that nothing else may take the place of unasked. */
  hasOrder(owner: string): boolean {
    return this.#mainOrder(owner) !== undefined
  }

  /** Done, or stopped by the user: no later page has to hear of it. */
  end(id: string): void {
    if (this.#orders.delete(id)) ignoreFailure(this.#bridge.orderEnd(id))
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
    const order = this.#mainOrder(owner)
    if (order && job === undefined) this.end(order.id)
    for (const [token, run] of this.#of(owner)) {
      if (!run.dropped && (job === undefined || run.job === job)) this.#cancel(token, run)
      // What the owner begins next has nothing to do with it, however long it still takes to end.
      if (job === undefined) run.owner = null
    }
  }

  /** What other owners have begun ends by itself: whoever begins anew in their name doesn't stop it. */
  keepOnly(isKept: (owner: string) => boolean): void {
    for (const run of this.#runs.values()) if (run.owner !== null && !isKept(run.owner)) run.owner = null
  }

  /** Stops everything. */
  dropAll(): void {
    for (const [token, run] of this.#runs) if (!run.dropped) this.#cancel(token, run)
  }

  /** Another account comes. Orders wait for their own, which finds them as after a reload; everything else stops. */
  leave(): void {
    this.#orders.clear()
    for (const [token, run] of this.#runs) {
      if (run.order) this.#runs.delete(token)
      else if (!run.dropped) this.#cancel(token, run)
    }
  }

  #mainOrder(owner: string): CarriedOrder | undefined {
    return [...this.#orders.values()].find((order) => order.owner === owner && !order.isBeside)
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
    if (run.order) this.end(run.order.id)
    ignoreFailure(this.#bridge.runnerCancel(token))
  }
}

/** The same for whichever page carries the order out, so that the service knows the call again. */
function nextToken({ id, calls }: CarriedOrder, job: string): string {
  const number = (calls.get(job) ?? 0) + 1
  calls.set(job, number)
  return `${id}-${job.replaceAll('_', '-')}-${number}`
}
