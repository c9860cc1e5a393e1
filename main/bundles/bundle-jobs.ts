import { recordOf } from '../../common/json-fields.ts'
import { type Timers, withinLimit } from '../../common/races.ts'
import type { Runner, RunnerParams } from '../app-core/core.ts'
import { cancelledErrorCode, RunnerError, RunnerUnavailableError, runnerErrorCode } from '../runner/runner-errors.ts'
import type { RunnerMethod } from '../runner/runner-methods.ts'

const minute = 60_000
/** A large film may take hours, but its packing never goes quiet for long. */
const idleLimits = { jobIds: ['project_bundle'], idleMs: 7 * minute, maxMs: 360 * minute }
const settleLimitMs = minute
const notReadyMessage = '러너가 아직 준비되지 않았어요 — 잠시 뒤 다시 눌러 주세요.'
const notReadyCode = -32000

export interface BundleJobParts {
  readonly runner: Pick<Runner, 'call'>
  readonly timers: Timers
}

/** The exports and imports that run now. The page names each by a token of its own and can stop it by that. */
export class BundleJobs {
  readonly #parts: BundleJobParts
  readonly #running = new Map<string, BundleJob>()
  #jobsMade = 0

  constructor(parts: BundleJobParts) {
    this.#parts = parts
  }

  isRunning(ioToken: string): boolean {
    return this.#running.has(ioToken)
  }

  async run<T>(ioToken: string, work: (job: BundleJob) => Promise<T>): Promise<T> {
    const job = this.#newJob()
    this.#running.set(ioToken, job)
    try {
      return await work(job)
    } finally {
      this.#running.delete(ioToken)
    }
  }

  /** True when there is such a job and it is going to end. */
  async cancel(ioToken: string): Promise<boolean> {
    return (await this.#running.get(ioToken)?.cancel()) ?? false
  }

  /** A look at a project or an archive, which changes nothing. */
  look(method: RunnerMethod, params: RunnerParams): Promise<unknown> {
    return this.#newJob().call(method, params)
  }

  #newJob(): BundleJob {
    this.#jobsMade += 1
    return new BundleJob(`pbn-${this.#parts.timers.now()}-${this.#jobsMade}`, this.#parts)
  }
}

/** One export or import, with at most one call of the runner. */
export class BundleJob {
  readonly runToken: string
  readonly #parts: BundleJobParts
  #isCancelled = false
  #isWithRunner = false
  #settled: Promise<void> = Promise.resolve()

  constructor(runToken: string, parts: BundleJobParts) {
    this.runToken = runToken
    this.#parts = parts
  }

  get isCancelled(): boolean {
    return this.#isCancelled
  }

  /** Resolves when the runner is truly done with the job, which can be after its call was given up. */
  get settled(): Promise<void> {
    return this.#settled
  }

  /** Only then may what the runner wrote be touched. False when it is still at it after a minute. */
  hasSettled(): Promise<boolean> {
    const done = this.#settled.then(() => true)
    return withinLimit(done, settleLimitMs, false, this.#parts.timers)
  }

  call(method: RunnerMethod, params: RunnerParams): Promise<unknown> {
    const { runToken } = this
    const { promise, resolve: onSettled } = Promise.withResolvers<void>()
    this.#settled = promise
    this.#isWithRunner = true
    const options = { idle: { ...idleLimits, runToken }, wasCancelled: () => this.#isCancelled, onSettled }
    return this.#parts.runner.call(method, { ...params, run_token: runToken }, options).catch((error: unknown) => {
      throw error instanceof RunnerUnavailableError ? new RunnerError(notReadyMessage, notReadyCode) : error
    })
  }

  async cancel(): Promise<boolean> {
    this.#isCancelled = true
    // What has not reached the runner ends by its mark alone.
    if (!this.#isWithRunner) return true
    try {
      const answer = await this.#parts.runner.call('runner.cancel', { target_run_token: this.runToken })
      return recordOf(answer).requested === true
    } catch {
      return false
    }
  }

  /** Has this failure come from the user's cancel? */
  wasStoppedBy(error: unknown): boolean {
    return this.#isCancelled || runnerErrorCode(error) === cancelledErrorCode
  }
}
