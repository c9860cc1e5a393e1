/*
 * Pairs each request written to a runner process with the answer that comes back under the same
 * id. A call waits in one map until an answer, a failed write, a limit or the end of its process
 * takes it out, and whoever takes it out settles its promise. A call given up while the runner may
 * still work on it moves to a second map, and stays there until its answer comes or its process is
 * gone. The client reads both sizes to tell whether the runner is busy.
 */
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import type { Timers } from '../../common/races.ts'
import type { IdleSpec, Logger, RunnerParams } from '../app-core/core.ts'
import { IdleWatch } from './idle-watch.ts'
import type { RunnerChild } from './runner-child.ts'
import { cancelledByUserError, OverdueError, RunnerError, StallError, type StallInfo } from './runner-errors.ts'
import type { RunnerMessage } from './runner-message.ts'
import { runnerTimeoutFor } from './runner-methods.ts'

/** The runner stops after the step that it is at; nobody waits longer than this for a step to end. */
const stopGraceMs = 60_000

export interface OutgoingCall {
  readonly id: string
  readonly method: string
  readonly params: RunnerParams
  /** The runner looks after its own files first. */
  readonly bundleCheck: boolean
  /**
   * Used only when there is no `idle`; without either, the method's own limit applies.
   */
  readonly timeoutMs?: number | undefined
  readonly idle?: IdleSpec | undefined
  /** A call that was given up is over only now: the runner answered after all, or is gone. */
  readonly onLateEnd: () => void
}

interface PendingCall {
  readonly call: OutgoingCall
  readonly owner: RunnerChild
  readonly startedAt: number
  /**
   * Cancels the timer or the idle watch. #take calls it, so no way out of the map leaves a limit
   * running.
   */
  readonly endLimit: () => void
  readonly resolve: (result: unknown) => void
  readonly reject: (error: Error) => void
}

/**
 * The promise was already rejected when a call comes here, so `resolve` and `reject` are left out.
 */
type LateCall = Pick<PendingCall, 'call' | 'owner' | 'startedAt'>

/** The calls in flight: writes their lines, matches the answers, and ends those that take too long. */
export class RunnerCalls {
  readonly #log: Logger
  readonly #timers: Timers
  readonly #cancelRun: (runToken: string) => void
  readonly #idleWatch: IdleWatch
  readonly #pending = new Map<string, PendingCall>()
  readonly #late = new Map<string, LateCall>()

  constructor(options: {
    readonly log: Logger
    readonly timers: Timers
    readonly cancelRun: (runToken: string) => void
  }) {
    this.#log = options.log
    this.#timers = options.timers
    this.#cancelRun = options.cancelRun
    this.#idleWatch = new IdleWatch(options.timers)
  }

  get pendingCount(): number {
    return this.#pending.size
  }

  /** Given up, but the runner may still be working on them. */
  get lateCount(): number {
    return this.#late.size
  }

  send(owner: RunnerChild, call: OutgoingCall): Promise<unknown> {
    const { id, method, params } = call
    return new Promise((resolve, reject) => {
      // Registered before the write, so that an answer finds its call however soon it comes.
      this.#pending.set(id, {
        call,
        owner,
        startedAt: this.#timers.now(),
        endLimit: this.#startLimit(call),
        resolve,
        reject,
      })
      const request = { jsonrpc: '2.0', id, method, params, ...(call.bundleCheck && { bundle_check: true }) }
      owner.write(`${JSON.stringify(request)}\n`).catch((error: Error) => {
        // A limit or an exit may have ended the call before the write failed; its promise is
        // settled then and nothing is left to report.
        const pending = this.#take(id)
        if (!pending) return
        this.#log.error('py-rpc', `stdin write failed for ${method}`, { id, error: error.message })
        pending.reject(error)
      })
    })
  }

  answer(answer: Extract<RunnerMessage, { kind: 'result' | 'failure' }>): void {
    const { id } = answer
    const pending = this.#take(id)
    if (pending) {
      if (answer.kind === 'result') pending.resolve(answer.result)
      else pending.reject(answer.error)
      return
    }
    const late = this.#late.get(id)
    // Neither waiting nor late, such as a call without a run token that has timed out: its answer
    // is dropped.
    if (!late) return
    // Removed before onLateEnd, because the client then asks whether it is still busy, and carries
    // out a postponed restart if not.
    this.#late.delete(id)
    const elapsedMs = this.#timers.now() - late.startedAt
    this.#log.warn('py-rpc', `↩ ${late.call.method} 늦은 답(무진행으로 끊은 뒤)`, {
      id,
      ok: answer.kind === 'result',
      elapsedMs,
    })
    late.call.onLateEnd()
  }

  /** The user has stopped the run: what the runner doesn't end soon is given up, so that other work can begin. */
  noteStop(runToken: string): void {
    // The list is fixed at the moment of the stop, so a later call with the same token isn't
    // touched. A watched call may carry its token only in `idle`, hence both places are compared.
    const stopped = [...this.#pending.values()].filter(
      ({ call }) => call.params.run_token === runToken || call.idle?.runToken === runToken,
    )
    if (stopped.length === 0) return
    this.#timers.after(stopGraceMs, () => {
      for (const { call } of stopped) {
        const pending = this.#take(call.id)
        if (!pending) continue
        this.#log.warn('py-rpc', `⏱ ${call.method} still runs after its stop`, { id: call.id })
        this.#late.set(call.id, pending)
        const { message, code } = cancelledByUserError()
        pending.reject(new OverdueError(message, code))
      }
    })
  }

  noteProgress(progress: RunnerProgress): void {
    this.#idleWatch.noteProgress(progress)
  }

  /** Nothing more will come from this process. */
  ownerGone(owner: RunnerChild, exitCode: number | null): void {
    for (const [id, pending] of [...this.#pending]) {
      if (pending.owner !== owner) continue
      this.#take(id)
      pending.reject(new RunnerError(`The runner exited before it answered (exit code ${exitCode ?? 'none'}).`))
    }
    for (const [id, late] of [...this.#late]) {
      if (late.owner !== owner) continue
      this.#late.delete(id)
      late.call.onLateEnd()
    }
  }

  /**
   * The only way out of #pending. Of two events that end the same call, the second gets undefined
   * and has to leave it alone.
   */
  #take(id: string): PendingCall | undefined {
    const pending = this.#pending.get(id)
    this.#pending.delete(id)
    pending?.endLimit()
    return pending
  }

  #startLimit(call: OutgoingCall): () => void {
    const { id, idle } = call
    if (idle) {
      this.#idleWatch.add(id, idle, (stall) => this.#giveUp(id, idle, stall))
      return () => this.#idleWatch.remove(id)
    }
    const limitMs = call.timeoutMs ?? runnerTimeoutFor(call.method)
    const timer = this.#timers.after(limitMs, () => this.#timeOut(id, limitMs))
    return () => timer.cancel()
  }

  #timeOut(id: string, limitMs: number): void {
    const pending = this.#take(id)
    if (!pending) return
    const { method } = pending.call
    const elapsedMs = this.#timers.now() - pending.startedAt
    this.#log.error('py-rpc', `⏱ ${method} timed out`, { id, limitMs, elapsedMs })
    const message = `${method} timed out after ${Math.round(limitMs / 1000)} s`
    const { run_token: token } = pending.call.params
    // Without a token there is nothing to name in a cancel, so the call is over at once and not
    // kept as late.
    if (typeof token !== 'string') {
      pending.reject(new RunnerError(message))
      return
    }
    // Long work doesn't end because nobody waits any more: it is told to, and counts until it has.
    this.#late.set(id, pending)
    this.#cancelRun(token)
    // The late entry has to exist before the rejection reaches the client, which would otherwise
    // find the runner idle and might restart it.
    pending.reject(new OverdueError(message))
  }

  #giveUp(id: string, spec: IdleSpec, stall: StallInfo): void {
    const pending = this.#take(id)
    if (!pending) return
    this.#late.set(id, pending)
    // 3_600_000 ms gives 60; 90_000 ms is 1.5 minutes and gives 2.
    const minutes = (ms: number) => Math.round(ms / 60_000)
    this.#log.error('py-rpc', `⏱ ${pending.call.method} 무진행으로 끊음`, {
      id,
      kind: stall.kind,
      idleMinutes: minutes(stall.idleMs),
      elapsedMinutes: minutes(stall.elapsedMs),
    })
    if (spec.runToken !== undefined) this.#cancelRun(spec.runToken)
    pending.reject(new StallError(stall, spec))
  }
}
