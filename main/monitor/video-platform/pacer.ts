import { SerialQueue, sleep, type Timers } from '../../../common/races.ts'

export interface PacedRequest<T> {
  /** Asked when the request's turn comes and again before it starts; without it the request gives its fallback. */
  readonly isWanted: () => boolean
  readonly fallback: T
}

/**
 * Spaces the starts of requests, in the order in which they came. Requests may still overlap; one that isn't wanted any
 * more holds up nobody.
 */
export class Pacer {
  readonly #queue = new SerialQueue()
  readonly #timers: Timers
  readonly #intervalMs: () => number
  #nextStart = 0
  #interval = 0

  constructor(timers: Timers, intervalMs: () => number) {
    this.#timers = timers
    this.#intervalMs = intervalMs
  }

  async run<T>(request: () => Promise<T>, { isWanted, fallback }: PacedRequest<T>): Promise<T> {
    const started = await this.#queue.run(async () => {
      if (!isWanted()) return null
      // Never longer than one interval, for the clock may have been set back.
      const waitMs = Math.min(this.#nextStart - this.#timers.now(), this.#interval)
      if (waitMs > 0) await sleep(waitMs, this.#timers)
      if (!isWanted()) return null
      this.#interval = this.#intervalMs()
      this.#nextStart = this.#timers.now() + this.#interval
      // In a record, so that the queue doesn't wait for the answer.
      const answer = request()
      answer.catch(() => undefined)
      return { answer }
    })
    return started ? started.answer : fallback
  }
}

/** 8 to 12 seconds, never evenly. */
export const pageIntervalMs = (random: () => number): number => 10_000 * (0.8 + 0.4 * random())
