import type { Timers } from '../../common/races.ts'

export const pageTimers: Timers = {
  now: () => Date.now(),
  after: (delayMs, run) => {
    const id = window.setTimeout(run, delayMs)
    return { cancel: () => window.clearTimeout(id) }
  },
  every: (periodMs, run) => {
    const id = window.setInterval(run, periodMs)
    return { cancel: () => window.clearInterval(id) }
  },
}
