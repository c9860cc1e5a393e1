/**
 * The tools against races that the whole application uses. Everything awaited may come back late; these say in which
 * order work runs, who shares a running piece of work, and whether an answer is still wanted.
 */

/** Runs tasks one after the other, in the order they were added. A failed task does not stop the next. */
export class SerialQueue {
  #tail: Promise<unknown> = Promise.resolve()
  #waiting = 0

  /** Tasks that run or wait. */
  get size(): number {
    return this.#waiting
  }

  run<T>(task: () => T | Promise<T>): Promise<T> {
    this.#waiting += 1
    const result = this.#tail.then(task)
    this.#tail = result.then(
      () => this.#done(),
      () => this.#done(),
    )
    return result
  }

  /** Resolves once everything added so far has ended. */
  async settled(): Promise<void> {
    await this.#tail
  }

  #done(): void {
    this.#waiting -= 1
  }
}

/** One serial queue for each key; a queue is forgotten once it is empty. */
export class KeyedQueue<Key = string> {
  readonly #queues = new Map<Key, SerialQueue>()

  run<T>(key: Key, task: () => T | Promise<T>): Promise<T> {
    const queue = this.#queues.get(key) ?? new SerialQueue()
    this.#queues.set(key, queue)
    const forget = () => {
      if (queue.size === 0 && this.#queues.get(key) === queue) this.#queues.delete(key)
    }
    const result = queue.run(task)
    queue.settled().then(forget)
    return result
  }

  isBusy(key: Key): boolean {
    return this.#queues.has(key)
  }

  async settled(): Promise<void> {
    await Promise.all([...this.#queues.values()].map((queue) => queue.settled()))
  }
}

/** Callers that come while the work runs share its promise; the next call after it has settled starts anew. */
export class SingleFlight<T> {
  #running: Promise<T> | null = null

  get running(): Promise<T> | null {
    return this.#running
  }

  run(work: () => Promise<T>): Promise<T> {
    if (this.#running) return this.#running
    const flight = Promise.resolve()
      .then(work)
      .finally(() => {
        if (this.#running === flight) this.#running = null
      })
    this.#running = flight
    return flight
  }
}

/** One single flight for each key; forgotten once it has settled. */
export class KeyedSingleFlight<T, Key = string> {
  readonly #running = new Map<Key, Promise<T>>()

  run(key: Key, work: () => Promise<T>): Promise<T> {
    const running = this.#running.get(key)
    if (running) return running
    const flight = Promise.resolve()
      .then(work)
      .finally(() => this.#running.delete(key))
    this.#running.set(key, flight)
    return flight
  }
}

/** Tells whether a continuation still belongs to the newest run: take a number before the await, compare after it. */
export class Generation {
  #current = 0

  get current(): number {
    return this.#current
  }

  /** Starts a new run and makes every older one stale. */
  begin(): number {
    this.#current += 1
    return this.#current
  }

  isStale(run: number): boolean {
    return run !== this.#current
  }
}

/** Resolves with the fallback when the work takes longer than the limit. The work itself goes on. */
export function withinLimit<T, F>(work: Promise<T>, limitMs: number, fallback: F, timers: Timers): Promise<T | F> {
  return new Promise((resolve, reject) => {
    const timer = timers.after(limitMs, () => resolve(fallback))
    work.then(resolve, reject).finally(() => timer.cancel())
  })
}

export function sleep(delayMs: number, timers: Timers): Promise<void> {
  return new Promise((resolve) => {
    timers.after(delayMs, resolve)
  })
}

/** Timers handed in, so that nothing in a test has to wait for real. */
export interface Timers {
  now(): number
  /** Runs once after the delay. Never keeps the process alive by itself. */
  after(delayMs: number, run: () => void): Timer
  every(periodMs: number, run: () => void): Timer
}

export interface Timer {
  cancel(): void
}
