import type { Timers } from './races.ts'

/** A clock for tests: time stands still until the test moves it. */
export interface HandDrivenTimers extends Timers {
  /** Moves the clock and runs what becomes due, in order; promises settle before the next timer runs. */
  advance(ms: number): Promise<void>
  /** When the waiting timers are due, counted from now in milliseconds, soonest first. */
  readonly waiting: readonly number[]
}

interface WaitingTimer {
  due: number
  readonly order: number
  readonly periodMs: number | null
  readonly run: () => void
}

export function createHandDrivenTimers(start: number = Date.UTC(2026, 0, 5, 1, 0, 0)): HandDrivenTimers {
  let now = start
  let order = 0
  const timers = new Set<WaitingTimer>()
  const add = (delayMs: number, periodMs: number | null, run: () => void) => {
    order += 1
    const timer = { due: now + Math.max(0, delayMs), order, periodMs, run }
    timers.add(timer)
    return {
      cancel: () => {
        timers.delete(timer)
      },
    }
  }
  const inOrder = () => [...timers].sort((a, b) => a.due - b.due || a.order - b.order)
  return {
    now: () => now,
    after: (delayMs, run) => add(delayMs, null, run),
    every: (periodMs, run) => add(periodMs, Math.max(1, periodMs), run),
    get waiting() {
      return inOrder().map((timer) => timer.due - now)
    },
    advance: async (ms) => {
      const end = now + ms
      await settlePromises()
      for (let next = inOrder()[0]; next && next.due <= end; next = inOrder()[0]) {
        now = next.due
        if (next.periodMs === null) timers.delete(next)
        else next.due += next.periodMs
        next.run()
        await settlePromises()
      }
      now = end
    },
  }
}

/** Longer than any chain of awaits between two timers. */
async function settlePromises(): Promise<void> {
  for (let turn = 0; turn < 50; turn += 1) await null
}
