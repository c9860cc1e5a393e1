import type { Timers } from '../../common/races.ts'

export const pageTimers: Timers = {
  now: () => Date.now(),
  after: (delayMs, run) => {
    const id = setTimeout(run, delayMs)
    return { cancel: () => clearTimeout(id) }
  },
  every: (periodMs, run) => {
    const id = setInterval(run, periodMs)
    return { cancel: () => clearInterval(id) }
  },
}
