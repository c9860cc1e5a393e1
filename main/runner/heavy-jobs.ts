import type { Logger } from '../app-core/core.ts'

/**
 * Counts the heavy runner calls in flight. The display stays awake, and background work holds back, while there are any.
 */
export interface HeavyJobs {
  /** Heavy calls in flight. */
  readonly pendingHeavyJobs: number
  /** Milliseconds since the epoch; 0 before the first end. */
  readonly lastHeavyJobEndAt: number
  heavyJobStarted(method: string): void
  heavyJobEnded(method: string): void
  onHeavyJobStart(listener: () => void): () => void
  onHeavyJobEnd(listener: () => void): () => void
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
    get pendingHeavyJobs() {
      return pending
    },
    get lastHeavyJobEndAt() {
      return lastEndAt
    },
    heavyJobStarted: (method) => {
      pending += 1
      log.debug('prod-activity', `heavy start: ${method}`, { pending })
      for (const listener of [...startListeners]) listener()
    },
    heavyJobEnded: (method) => {
      pending = Math.max(0, pending - 1)
      lastEndAt = now()
      log.debug('prod-activity', `heavy end: ${method}`, { pending })
      for (const listener of [...endListeners]) listener()
    },
    onHeavyJobStart: subscribe(startListeners),
    onHeavyJobEnd: subscribe(endListeners),
  }
}
