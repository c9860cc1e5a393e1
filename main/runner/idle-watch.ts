/*
 * Watches jobs by id and reports those that went quiet or ran past their cap. One repeating timer
 * serves all entries: the first add starts it, and it is cancelled once the map is empty. Progress
 * only renews an entry's activity time; the sweep alone compares times with limits, so an expiry
 * may be noticed up to one period late.
 */
import type { RunnerProgress } from '../../common/app/progress-event.ts'
import type { Timer, Timers } from '../../common/races.ts'
import type { IdleSpec } from '../app-core/core.ts'
import type { StallInfo } from './runner-errors.ts'

const idleSweepPeriodMs = 15_000
/** A longer pause between two sweeps means that the computer slept. */
const gapMs = 60_000

interface Entry {
  readonly spec: IdleSpec
  readonly onExpire: (stall: StallInfo) => void
  startedAt: number
  lastActivityAt: number
}

/**
 * Long jobs have no fixed time limit; they are given up when they stop reporting progress, or at a hard cap. Time that
 * the computer slept counts for neither.
 */
export class IdleWatch {
  readonly #timers: Timers
  readonly #entries = new Map<string, Entry>()
  #idleTimer: Timer | null = null
  #lastSweepAt = 0

  constructor(timers: Timers) {
    this.#timers = timers
  }

  add(id: string, spec: IdleSpec, onExpire: (stall: StallInfo) => void): void {
    const now = this.#timers.now()
    this.#entries.set(id, { spec, onExpire, startedAt: now, lastActivityAt: now })
    if (this.#idleTimer) return
    // Without this, the first sweep after an empty spell would take that whole spell for sleep.
    this.#lastSweepAt = now
    this.#idleTimer = this.#timers.every(idleSweepPeriodMs, () => this.#sweep())
  }

  remove(id: string): void {
    this.#entries.delete(id)
    this.#restWhenEmpty()
  }

  noteProgress(progress: RunnerProgress): void {
    const now = this.#timers.now()
    for (const entry of this.#entries.values()) {
      if (isProgressOf(entry.spec, progress)) entry.lastActivityAt = now
    }
  }

  #sweep(): void {
    const now = this.#timers.now()
    const gap = now - this.#lastSweepAt
    this.#lastSweepAt = now
    if (gap > gapMs) {
      for (const entry of this.#entries.values()) {
        // Both times move on by the whole gap, but not past now, which keeps durations from
        // turning negative. After a gap of 600 s, a job last active 20 s before the previous sweep
        // counts as idle for 20 s.
        entry.startedAt = Math.min(now, entry.startedAt + gap)
        entry.lastActivityAt = Math.min(now, entry.lastActivityAt + gap)
      }
    }
    // Going over a copy leaves an entry that onExpire adds to the next sweep.
    for (const [id, entry] of [...this.#entries]) {
      const idleMs = now - entry.lastActivityAt
      const elapsedMs = now - entry.startedAt
      // When both limits are reached, the stall is reported as idle.
      const kind = idleMs >= entry.spec.idleMs ? 'idle' : elapsedMs >= entry.spec.maxMs ? 'max' : null
      if (!kind) continue
      // Deleted before the callback, so that an entry expires once.
      this.#entries.delete(id)
      entry.onExpire({ kind, idleMs, elapsedMs })
    }
    this.#restWhenEmpty()
  }

  #restWhenEmpty(): void {
    if (this.#entries.size > 0) return
    this.#idleTimer?.cancel()
    this.#idleTimer = null
  }
}

function isProgressOf(spec: IdleSpec, progress: RunnerProgress): boolean {
  // With a run token in the spec, job ids no longer count.
  if (spec.runToken !== undefined) return progress.run_token === spec.runToken
  return progress.job_id !== '' && spec.jobIds.includes(progress.job_id)
}
