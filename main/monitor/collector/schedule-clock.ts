import { messageOf } from '../../../common/error-message.ts'
import type { Timer, Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import { nextScheduledTime } from './collect-times.ts'

const leadMs = 30_000
/** Timers stand still while the computer sleeps, so the time of day is looked at again and again. */
const lookAgainMs = 60_000

/** Rings at the times of day that the user set; once when the computer slept through one. */
export class ScheduleClock {
  readonly #store: Pick<MonitorStore, 'state'>
  readonly #timers: Timers
  readonly #log: Logger
  readonly #ring: () => void
  #pending: { readonly scheduled: number; readonly timer: Timer } | null = null

  constructor(store: Pick<MonitorStore, 'state'>, timers: Timers, log: Logger, ring: () => void) {
    this.#store = store
    this.#timers = timers
    this.#log = log
    this.#ring = ring
  }

  /** Looks at the schedules anew. A ring whose time has come still comes. */
  arm(): void {
    const now = this.#timers.now()
    if (this.#pending && this.#pending.scheduled <= now) return
    this.stop()
    const scheduled = nextScheduledTime(this.#store.state.schedules, now)
    if (scheduled !== null) this.#waitFor(scheduled, Math.max(scheduled, now + leadMs))
  }

  stop(): void {
    this.#pending?.timer.cancel()
    this.#pending = null
  }

  #waitFor(scheduled: number, due: number): void {
    const waitMs = Math.min(due - this.#timers.now(), lookAgainMs)
    const timer = this.#timers.after(waitMs, () => {
      if (this.#timers.now() < due) {
        this.#waitFor(scheduled, due)
        return
      }
      this.#pending = null
      try {
        this.#ring()
      } catch (error) {
        this.#log.error('monitor', 'scheduled nudge failed', { message: messageOf(error) })
      }
      this.arm()
    })
    this.#pending = { scheduled, timer }
  }
}
