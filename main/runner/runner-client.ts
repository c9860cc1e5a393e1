/*
 * Offers the work of a helper process as promises. A call waits for its guard and for a running
 * process, then RunnerCalls writes it as a line; output lines come back through the reader made in
 * #spawn to #dispatch, which hands answers to RunnerCalls and progress to the listeners. #child is
 * the process in use, and calls that come during a start or restart wait for that same one. A
 * restart that needs a quiet moment is kept as a reason in #restartWhenIdle and carried out by
 * #afterSettle. Calls that were given up count as busy until the runner is done with them.
 */
import { randomUUID } from 'node:crypto'
import path from 'node:path'
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import { messageOf } from '../../common/error-message.ts'
import { SingleFlight, sleep, type Timers } from '../../common/races.ts'
import type { Logger, Runner, RunnerCallOptions, RunnerParams } from '../app-core/core.ts'
import { maskProductTokens } from '../logging/token-forms.ts'
import { guarded } from '../platform/guarded.ts'
import { type BundleHealth, damagedBundleMessage, damagedBundlePhase, readBundleHealth } from './bundle-damage.ts'
import type { HeavyJobs } from './heavy-jobs.ts'
import { LineReader } from './line-reader.ts'
import type { RunTokens } from './run-tokens.ts'
import { RunnerCalls } from './runner-calls.ts'
import type { RunnerChild, StartRunnerChild } from './runner-child.ts'
import type { RunnerCommand } from './runner-command.ts'
import {
  cancelledByUserError,
  damagedBundleCode,
  OverdueError,
  RunnerError,
  RunnerFailure,
  RunnerUnavailableError,
  StallError,
} from './runner-errors.ts'
import { hexPreview, maskRunnerParams } from './runner-log.ts'
import { type RunnerDebugNote, readRunnerMessage } from './runner-message.ts'
import { bootstrapMessage, isHeavyRunnerMethod, isQuietCall } from './runner-methods.ts'

const minute = 60_000
const bootstrapLimitMs = minute
const runnerRecycleAgeMs = 48 * 60 * minute
const bundleRestartWaitMs = 20_000
const damagedAtStart = '번들 손상(첫머리 검사)'

export interface RunnerClientOptions {
  readonly log: Logger
  readonly timers: Timers
  readonly heavyJobs: HeavyJobs
  readonly runs: RunTokens
  /** Null when this build has no runner program. */
  readonly resolveCommand: () => RunnerCommand | null
  readonly environment: () => Readonly<Record<string, string | undefined>>
  readonly startChild: StartRunnerChild
  /** The system's clean-up of temporary files eats away a packaged runner that has run for days (macOS). */
  readonly recyclesOldRunner: boolean
  /** Awaited before every call; its failure is the call's. */
  readonly callGuard?: (method: string) => void | Promise<void>
  /** Told of every call that the runner answered with an error. */
  readonly callErrorObserver?: (method: string, params: RunnerParams) => void
  readonly onDebugNote?: (note: RunnerDebugNote) => void
}

export type MaintainResult = 'off' | 'busy' | 'ok' | 'restarted'

/**
 * The one runner process: started with the first call that needs it, spoken to by lines of JSON, and restarted when its
 * program files went missing. Nothing restarts it after a plain exit but the next call.
 */
export class RunnerClient implements Runner {
  readonly #options: RunnerClientOptions
  readonly #log: Logger
  readonly #calls: RunnerCalls
  readonly #progressListeners = new Set<(progress: RunnerProgress) => void>()
  readonly #starting = new SingleFlight<void>()
  readonly #restarting = new SingleFlight<void>()
  #child: RunnerChild | null = null
  #spawnedAt = 0
  /**
   * Rises with each start. #restartForBundle compares it to see whether the runner was replaced
   * while it waited.
   */
  #runnerGeneration = 0
  /** Why the runner is to be restarted as soon as no call is outstanding. */
  #restartWhenIdle: string | null = null
  #closed = false

  constructor(options: RunnerClientOptions) {
    this.#options = options
    this.#log = options.log
    this.#calls = new RunnerCalls({
      log: options.log,
      timers: options.timers,
      cancelRun: (runToken) => {
        // The call has failed already; that the runner stops its work is only wished for.
        this.call('runner.cancel', { target_run_token: runToken }).catch(() => {})
      },
    })
  }

  get busy(): boolean {
    return this.#calls.pendingCount + this.#calls.lateCount > 0
  }

  onProgress(listener: (progress: RunnerProgress) => void): () => void {
    this.#progressListeners.add(listener)
    return () => {
      this.#progressListeners.delete(listener)
    }
  }

  async call(method: string, params: RunnerParams, options: RunnerCallOptions = {}): Promise<unknown> {
    const { runs } = this.#options
    const { run_token: token, target_run_token: stopped } = params
    // The time allowed for the step to end begins here, before the cancel is sent, and so runs
    // even when the cancel can't be delivered.
    if (method === 'runner.cancel' && typeof stopped === 'string') this.#calls.noteStop(stopped)
    // Held before the guard and before the process is started, so that a stop can also reach a
    // call that isn't sent yet.
    const letGo = typeof token === 'string' ? runs.hold(token) : null
    const wasCancelled = () =>
      options.wasCancelled?.() === true || (typeof token === 'string' && runs.wasCancelled(token))
    // A call can be reported as over from here and from onLateEnd; the flag lets only the first
    // report count. The token is released before the caller is told.
    let over = false
    const settle = () => {
      if (over) return
      over = true
      letGo?.()
      try {
        options.onSettled?.()
      } catch (error) {
        this.#log.warn('py-rpc', `onSettled of ${method} failed`, { error: messageOf(error) })
      }
    }
    try {
      const result = await this.#callWith(method, params, { ...options, wasCancelled, onSettled: settle }, false)
      settle()
      return result
    } catch (error) {
      // The runner may still be at a call that was given up.
      if (!(error instanceof StallError || error instanceof OverdueError)) settle()
      throw error
    } finally {
      this.#afterSettle()
    }
  }

  /** Resolves when the runner has answered its first ping. A runner that is late with it stays in use. */
  start(): Promise<void> {
    return this.#starting.run(async () => {
      if (this.#child) return
      if (this.#closed) throw new RunnerUnavailableError('The runner is not available: the application is closing.')
      this.#runnerGeneration += 1
      await this.#spawn()
    })
  }

  /** Ends the runner for good. */
  dispose(): void {
    this.#closed = true
    this.#restartWhenIdle = null
    this.#stop()
  }

  restart(reason: string): Promise<void> {
    if (this.#restarting.running) return this.#restarting.running
    this.#log.warn('py-exit', `러너 다시 띄우기 — ${reason}`, {
      ageMinutes: this.#child ? Math.floor(this.#runnerAgeMs() / minute) : null,
      pending: this.#calls.pendingCount,
      late: this.#calls.lateCount,
    })
    this.#restartWhenIdle = null
    return this.#restarting.run(async () => {
      // A start under way may finish first. Otherwise the `start` below would join it and wait for
      // a process that has just been stopped.
      await this.#starting.running?.catch(() => {})
      this.#stop()
      if (!this.#closed) await this.start()
    })
  }

  /** Looks whether the runner's program is still whole, and restarts it when it isn't or has grown old. */
  async maintain(trigger: string): Promise<MaintainResult> {
    try {
      if (this.#closed || !this.#child || this.#starting.running || this.#restarting.running) return 'off'
      if (this.busy) return 'busy'
      const health = await this.#bundleHealth(15_000)
      // Other calls may have come during the check, so `busy` is asked again. The check itself has
      // no run token, so it isn't kept as late when it times out.
      if ((health?.background ?? 0) > 0 || this.busy) return 'busy'
      // Age comes before health: an old runner is replaced even when its files are whole or the
      // check got no answer.
      if (this.#shouldRecycleRunner()) {
        await this.restart(`오래된 러너(${Math.floor(this.#runnerAgeMs() / (60 * minute))}시간) · ${trigger}`)
        return 'restarted'
      }
      if (!health) return 'off'
      if (health.ok) return 'ok'
      this.#log.warn('py-exit', '번들 파일이 사라졌다', { trigger, missing: health.missing })
      await this.restart(`번들 손상 · ${trigger}`)
      return 'restarted'
    } catch (error) {
      this.#log.warn('py-exit', '러너 점검 실패', { trigger, error: messageOf(error) })
      return 'off'
    }
  }

  async #callWith(
    method: string,
    params: RunnerParams,
    options: RunnerCallOptions,
    isResend: boolean,
  ): Promise<unknown> {
    await this.#options.callGuard?.(method)
    if (!isResend && isHeavyRunnerMethod(method)) await this.#renewOldRunner(method)
    const child = await this.#readyChild()
    // Asked after the last wait. From here to the write nothing is awaited, so a cancel can't slip
    // in between.
    if (options.wasCancelled?.()) throw cancelledByUserError()
    const id = randomUUID()
    const sentAt = this.#options.timers.now()
    const timing = () => ({ id, elapsedMs: this.#options.timers.now() - sentAt })
    const quiet = isQuietCall(method, params)
    if (!quiet) this.#log.info('py-rpc', `→ ${method}`, { id, params: maskRunnerParams(params) })
    try {
      const result = await this.#send(child, id, method, params, options)
      if (!quiet) this.#log.info('py-rpc', `← ${method} ok`, timing())
      return result
    } catch (error) {
      // Below, only an error answer of the runner is handled, or an answer too long to read. An
      // exit, for one, passes on to `call` as it is, and the observer isn't told.
      if (!(error instanceof RunnerFailure)) throw error
      let failure: RunnerError = error
      const damage = damagedBundlePhase(error)
      if (damage === 'precheck' && !isResend) {
        const message = `↻ ${method} 번들 손상(첫머리 검사) — 러너를 새로 띄워 다시 보냄`
        this.#log.warn('py-rpc', message, { id, data: error.data })
        // The resend is marked as such, so damage that shows again brings no third attempt, only a
        // restart in the next quiet moment.
        if (await this.#restartForBundle()) return this.#callWith(method, params, options, true)
        failure = new RunnerError(damagedBundleMessage, damagedBundleCode, error.data)
      } else if (damage) {
        this.#restartWhenIdle = damage === 'precheck' ? '번들 손상(다시 보낸 판)' : '번들 손상(작업 도중)'
      }
      const text = maskProductTokens(failure.message)
      this.#log.error('py-rpc', `← ${method} error`, { ...timing(), code: failure.code, error: text })
      this.#tellObserver(method, params)
      throw failure
    }
  }

  async #send(child: RunnerChild, id: string, method: string, params: RunnerParams, options: RunnerCallOptions) {
    const heavy = isHeavyRunnerMethod(method)
    // Counted for as long as the caller waits, not for as long as the work lasts: a call that was
    // given up is no longer a heavy job, though the runner still counts as busy with it.
    if (heavy) this.#options.heavyJobs.heavyJobStarted(method)
    try {
      return await this.#calls.send(child, {
        id,
        method,
        params,
        bundleCheck: heavy,
        timeoutMs: options.timeoutMs,
        idle: options.idle,
        // Comes after `call` has already failed, so the settling and the look at a postponed
        // restart are made up for here.
        onLateEnd: () => {
          options.onSettled?.()
          this.#afterSettle()
        },
      })
    } finally {
      if (heavy) this.#options.heavyJobs.heavyJobEnded(method)
    }
  }

  /** A call waits for a start or a restart that is under way, and starts the runner when there is none. */
  async #readyChild(): Promise<RunnerChild> {
    await this.#restarting.running?.catch(() => {})
    // #child is set before the first ping is answered, so its presence alone doesn't mean that the
    // start is over.
    if (!this.#child || this.#starting.running) await this.start()
    // A restart may have begun during that wait, or the process may have ended; hence a second
    // look at both.
    await this.#restarting.running?.catch(() => {})
    if (!this.#child) throw new RunnerUnavailableError('The runner is not available.')
    return this.#child
  }

  async #spawn(): Promise<void> {
    const command = this.#options.resolveCommand()
    if (!command) {
      throw new RunnerError('The runner program was not found. Run the build script, or set KESTRELBY_PYTHON.')
    }
    const output = new LineReader(
      guarded((line: string) => this.#dispatch(line)),
      (beginning) => this.#failOverlong(beginning),
    )
    const errorOutput = new LineReader((line) => this.#log.info('py-stderr', maskProductTokens(line)))
    let exitCode: number | null = null
    // The exit and end callbacks use `child`, so startChild must not report either before it has
    // returned.
    const child = this.#options.startChild(command, this.#options.environment(), {
      onOutput: (chunk) => output.push(chunk),
      onErrorOutput: (chunk) => errorOutput.push(chunk),
      onError: (error) => this.#log.error('py-exit', 'runner process error', { error: error.message }),
      onExit: (code, signal) => {
        exitCode = code
        // An old process may report its exit when its successor is already in use. Only the exit
        // of the process in use may clear the fields.
        const current = this.#child === child
        this.#log.warn('py-exit', 'runner exited', { code, signal, current })
        if (!current) return
        this.#child = null
        this.#restartWhenIdle = null
      },
      // Open calls fail here and not at the exit, because answers that were already written may
      // still be read in between.
      onEnd: () => {
        errorOutput.end()
        this.#calls.ownerGone(child, exitCode)
      },
    })
    this.#child = child
    this.#spawnedAt = this.#options.timers.now()
    this.#log.info('py-exit', 'runner spawned', {
      program: path.basename(command.program),
      args: command.args.length,
      folder: path.basename(command.folder),
      pid: child.pid,
    })
    // Sent past `call`, which would wait in #readyChild for the very start that this ping is part
    // of. After 60_000 ms the start fails, but the process stays in #child and serves the next
    // call.
    await this.#send(child, randomUUID(), 'ping', { message: bootstrapMessage }, { timeoutMs: bootstrapLimitMs })
  }

  /** The answer is too long for any text, so its call fails instead of waiting for its time limit. */
  #failOverlong(beginning: string): void {
    this.#log.error('py-rpc', 'a line of the runner was too long to read', { beginning: beginning.slice(0, 80) })
    // From a beginning like {"id": "abc", "result": this takes abc. When no id is found, only the
    // log line remains and the call runs into its limit.
    const id = /"id":\s*"([^"]+)"/.exec(beginning)?.[1]
    if (id) this.#calls.answer({ kind: 'failure', id, error: new RunnerFailure('The answer was too long to read.') })
  }

  #dispatch(line: string): void {
    const message = readRunnerMessage(line)
    switch (message.kind) {
      case 'result':
      case 'failure':
        this.#calls.answer(message)
        return
      case 'progress':
        this.#onProgress(message.progress)
        return
      case 'debug': {
        const { level, source, message: text, data } = message.note
        this.#log[level]('py-debug', `[${source ?? '?'}] ${text}`, data)
        this.#options.onDebugNote?.(message.note)
        return
      }
      case 'unknown':
        this.#log.warn('py-rpc', `unknown notification ${message.method}`)
        return
      case 'unreadable': {
        // Masked before the preview is made, so that the hex doesn't carry a product token either.
        // `length` is that of the line as it came.
        const masked = maskProductTokens(line)
        this.#log.warn('py-stdout', 'non-JSON stdout line', {
          line: masked,
          hex: hexPreview(masked),
          length: line.length,
        })
      }
    }
  }

  #onProgress(progress: RunnerProgress): void {
    // The idle watch hears of it before the listeners do, so a listener that throws can't cost a
    // call its sign of life.
    this.#calls.noteProgress(progress)
    const { stage, percent, job_id, detail } = progress
    this.#log.debug('py-progress', `${stage} ${percent.toFixed(1)}%`, {
      job_id,
      detail,
      ...(typeof detail === 'string' && { hex: hexPreview(detail) }),
    })
    for (const listener of [...this.#progressListeners]) listener(progress)
  }

  #stop(): void {
    const child = this.#child
    // Let go first: an exit reported from within stop() then belongs to a process that is no
    // longer in use.
    this.#child = null
    child?.stop()
  }

  #afterSettle(): void {
    const reason = this.#restartWhenIdle
    // The reason stays when this returns early because of other calls, so the next one that ends
    // tries again.
    if (!reason || this.#closed || this.busy || !this.#child) return
    if (this.#starting.running || this.#restarting.running) return
    this.restart(`${reason} · 쉬는 틈`).catch((error: unknown) => {
      this.#log.error('py-exit', '미뤄 둔 러너 다시 띄우기 실패', { error: messageOf(error) })
    })
  }

  /** True when the call that met the damage can be sent anew: the runner is another one now. */
  async #restartForBundle(): Promise<boolean> {
    const { timers } = this.#options
    const generation = this.#runnerGeneration
    // Set before the wait, so that a call ending meanwhile can set off the restart, and so that
    // the runner is still replaced after its last call when the 20 s run out here.
    this.#restartWhenIdle = damagedAtStart
    const deadline = timers.now() + bundleRestartWaitMs
    while (this.busy && this.#runnerGeneration === generation) {
      if (timers.now() >= deadline) return false
      await sleep(250, timers)
    }
    try {
      // A changed generation means that the runner has already been replaced; then only a restart
      // that is still running is waited for.
      if (this.#runnerGeneration === generation) await this.restart(damagedAtStart)
      else await this.#restarting.running
      return !this.#closed
    } catch (error) {
      this.#log.error('py-exit', '번들 손상 뒤 러너를 다시 띄우지 못했다', { error: messageOf(error) })
      return false
    }
  }

  async #renewOldRunner(method: string): Promise<void> {
    if (!this.#child || this.busy || !this.#shouldRecycleRunner()) return
    const health = await this.#bundleHealth(5000)
    // A check without an answer within 5 s gives null, which counts as no background work, so the
    // old runner is replaced all the same.
    if ((health?.background ?? 0) > 0 || this.busy) return
    await this.restart(`오래된 러너 · ${method} 직전`)
  }

  async #bundleHealth(timeoutMs: number): Promise<BundleHealth | null> {
    try {
      return readBundleHealth(await this.call('runner.bundle_health', {}, { timeoutMs }))
    } catch (error) {
      this.#log.warn('py-exit', '러너 번들 점검을 못 받았다', { error: messageOf(error) })
      return null
    }
  }

  #runnerAgeMs(): number {
    return this.#options.timers.now() - this.#spawnedAt
  }

  #shouldRecycleRunner(): boolean {
    return this.#options.recyclesOldRunner && this.#runnerAgeMs() >= runnerRecycleAgeMs
  }

  /**
   * An observer that throws must not take the place of the runner's error, which the caller is
   * about to get.
   */
  #tellObserver(method: string, params: RunnerParams): void {
    try {
      this.#options.callErrorObserver?.(method, params)
    } catch (error) {
      this.#log.warn('py-rpc', `observer of ${method} failed`, { error: messageOf(error) })
    }
  }
}
