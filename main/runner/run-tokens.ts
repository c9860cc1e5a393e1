import { isRunToken, type UnderRunToken } from '../../common/app/run-token.ts'
import { endAll } from '../../common/end-all.ts'
import { recordOf } from '../../common/json-fields.ts'

/** A request of the page may say whose work it is, and under which token it runs. */
interface RunRequest extends UnderRunToken {
  readonly agent_id?: string
}

interface LiveRun {
  readonly member: string
  readonly stop: AbortController
  readonly end: PromiseWithResolvers<void>
  /** What still needs the token: the page's request, and the runner's work for it. */
  holders: number
}

/** The long calls that are under way, each by its token, so that one can be stopped without the others. */
export class RunTokens {
  readonly #now: () => number
  readonly #live = new Map<string, LiveRun>()
  #count = 0

  constructor(now: () => number) {
    this.#now = now
  }

  /** Keeps the token alive until the function it gives is called. */
  hold(token: string, member = ''): () => void {
    const run = this.#live.get(token) ?? {
      member,
      stop: new AbortController(),
      end: Promise.withResolvers(),
      holders: 0,
    }
    run.holders += 1
    this.#live.set(token, run)
    let held = true
    return () => {
      if (!held) return
      held = false
      run.holders -= 1
      if (run.holders > 0) return
      this.#live.delete(token)
      run.end.resolve()
    }
  }

  /** Holds the runs that a page's request names; a cancel may come before any of them has reached the runner. */
  holdRequested(args: readonly unknown[]): () => void {
    const holds = args
      .map(recordOf)
      .flatMap(({ run_token, agent_id }) =>
        isRunToken(run_token) ? [this.hold(run_token, typeof agent_id === 'string' ? agent_id : '')] : [],
      )
    return () => endAll(holds)
  }

  /** Does a request's work under the token that it brings, or under a new one. */
  async run<T>(
    { agent_id, run_token }: RunRequest,
    job: (token: string, wasCancelled: () => boolean) => Promise<T>,
  ): Promise<T> {
    this.#count += 1
    const token = isRunToken(run_token) ? run_token : `rmx-${this.#now()}-${this.#count}`
    const letGo = this.hold(token, agent_id)
    const run = this.#live.get(token)
    try {
      return await job(token, () => run?.stop.signal.aborted === true)
    } finally {
      letGo()
    }
  }

  /** Settles once all that is under way now has ended. */
  async ended(): Promise<void> {
    await Promise.all([...this.#live.values()].map(({ end }) => end.promise))
  }

  wasCancelled(token: string): boolean {
    return this.stopOf(token)?.aborted === true
  }

  /** For work that has to hear of its stop at once. */
  stopOf(token: string): AbortSignal | undefined {
    return this.#live.get(token)?.stop.signal
  }

  /** Marks the run as cancelled, which alone stops what has not reached the runner yet. False when there is none. */
  cancel(token: string): boolean {
    const run = this.#live.get(token)
    run?.stop.abort()
    return run !== undefined
  }

  /** Marks every run of the member as cancelled and returns their tokens. */
  cancelMember(member: string): readonly string[] {
    const own = [...this.#live].filter(([, run]) => run.member === member)
    for (const [, run] of own) run.stop.abort()
    return own.map(([token]) => token)
  }
}
