import type { Logger } from '../app-core/core.ts'

/**
 * Counts the heavy runner calls in flight. The display stays awake, and background work holds back, while there are any.
 */
export interface HeavyJobs {
  /** Heavy calls in flight. */
  readonly pending: number
  /** Milliseconds since the epoch; 0 before the first end. */
  readonly lastEndAt: number
  started(method: string): void
  ended(method: string): void
  onStart(listener: () => void): () => void
  onEnd(listener: () => void): () => void
}

export function createHeavyJobs(log: Logger, now: () => number): HeavyJobs {
  let pending = 0
  let lastEndAt = 0
  const startListeners = new Set<() => void>()
  const endListeners = new Set<() => void>()
  const subscribe = (listeners: Set<() => void>) => (listener: () => void) => {
    listeners.add(listener)
    return () => {
      listeners.delete(listener)
    }
  }
  return {
    get pending() {
      return pending
    },
    get lastEndAt() {
      return lastEndAt
    },
    started: (method) => {
      pending += 1
      log.debug('prod-activity', `heavy start: ${method}`, { pending })
      for (const listener of [...startListeners]) listener()
    },
    ended: (method) => {
      pending = Math.max(0, pending - 1)
      lastEndAt = now()
      log.debug('prod-activity', `heavy end: ${method}`, { pending })
      for (const listener of [...endListeners]) listener()
    },
    onStart: subscribe(startListeners),
    onEnd: subscribe(endListeners),
  }
}
