const baseTickMs = 10_000
const baseConcurrency = 6
const slowestLevel = 3
const successesPerLevel = 10

/** Halves the pace each time the platform complains, and takes it up again after a while without complaints. */
export class CollectorSlowdown {
  #level = 0
  #successes = 0

  get tickMs(): number {
    return baseTickMs * 2 ** this.#level
  }

  get concurrency(): number {
    return Math.max(1, Math.floor(baseConcurrency / 2 ** this.#level))
  }

  throttled(): void {
    this.#level = Math.min(slowestLevel, this.#level + 1)
  }

  succeeded(): void {
    if (this.#level === 0) return
    this.#successes += 1
    if (this.#successes < successesPerLevel) return
    this.#successes = 0
    this.#level -= 1
  }
}
