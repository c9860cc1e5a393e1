/*
 * Opens the login window and then watches for its outcome by asking the program for a fresh
 * status, at intervals and once more when the window's process ends. The first of success, exit or
 * time limit ends the watch and sends one event. The timer array doubles as the watch's identity,
 * so late callbacks of an ended watch do nothing.
 */
import { agentErrorCodes } from '../../../common/assistant/agent-account.ts'
import { messageOf } from '../../../common/error-message.ts'
import type { Timer } from '../../../common/races.ts'
import { type AgentProgram, setupRequired } from './agent-program.ts'
import { AgentRpcError, type BridgeOptions } from './bridge-options.ts'

const pollMs = 6_000
const limitMs = 15 * 60_000

/** The user signs in to the agent program in a window of its own; how that ended, only the program can tell. */
export class SignInWatch {
  readonly #options: BridgeOptions
  readonly #program: AgentProgram
  #timers: readonly Timer[] | null = null
  /**
   * Covers the time while the window is being opened, when there are no timers yet.
   */
  #opening = false

  constructor(options: BridgeOptions, program: AgentProgram) {
    this.#options = options
    this.#program = program
  }

  async open(): Promise<{ readonly terminal: true; readonly alreadyOpen?: true }> {
    const { engine, env, root, timers, log } = this.#options
    const location = await this.#program.locate()
    if (!location) throw setupRequired()
    // No wait lies between this test and setting the flag, so two calls at once can't both open a
    // window.
    if (this.#timers || this.#opening) return { terminal: true, alreadyOpen: true }
    this.#opening = true
    try {
      const { exited } = await engine.openLogin(location, { env, cwd: root })
      const watch = [
        timers.every(pollMs, () => void this.#check(watch)),
        timers.after(limitMs, () => this.#end(watch, false)),
      ]
      this.#timers = watch
      // The last check comes first, since the sign-in may have succeeded just before the exit. If
      // it did, the watch is already over and the second step has no effect.
      void exited
        .catch(() => undefined)
        .then(() => this.#check(watch))
        .then(() => this.#end(watch, false))
      return { terminal: true }
    } catch (error) {
      log('login_window_failed', messageOf(error).slice(0, 200))
      throw new AgentRpcError(agentErrorCodes.unavailable, 'claude_unavailable')
    } finally {
      this.#opening = false
    }
  }

  /**
   * Ends the watch silently; the event is sent by `#end` alone.
   */
  stop(): void {
    for (const timer of this.#timers ?? []) timer.cancel()
    this.#timers = null
  }

  async #check(watch: readonly Timer[]): Promise<void> {
    if (this.#timers !== watch) return
    // A failed read is passed over, and the next poll asks again.
    const status = await this.#program.readStatus({ fresh: true }).catch(() => null)
    if (status?.signedIn === true) this.#end(watch, true)
  }

  #end(watch: readonly Timer[], signedIn: boolean): void {
    if (this.#timers !== watch) return
    this.stop()
    if (signedIn) this.#program.forgetModelAge()
    this.#options.emit('claude/login/completed', { signedIn })
  }
}
