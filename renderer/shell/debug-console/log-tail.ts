import type { LogEntry } from '../../../common/app/log-entry.ts'

const debugConsoleLimit = 1_000

/**
 * The newest log entries. Thousands may arrive while nobody looks, so they are only kept; a reader is told once per
 * frame, however many came.
 */
export class LogTail {
  readonly #nextFrame: (run: () => void) => void
  readonly #listeners = new Set<() => void>()
  #entries: LogEntry[] = []
  #shown: readonly LogEntry[] = []
  #changed = false
  #announced = false
  paused = false

  constructor(nextFrame: (run: () => void) => void) {
    this.#nextFrame = nextFrame
  }

  push(entry: LogEntry): void {
    if (this.paused || entry.seq <= this.#newestSeq()) return
    this.#entries.push(entry)
    // Cut seldom and by a lot, since each cut moves the whole list.
    if (this.#entries.length >= debugConsoleLimit * 2) this.#entries = this.#entries.slice(-debugConsoleLimit)
    this.#announce()
  }

  /** What was logged before the console listened. Entries that were pushed in the meantime stay. */
  adopt(recent: readonly LogEntry[]): void {
    const newest = recent.at(-1)?.seq ?? 0
    this.#entries = [...recent, ...this.#entries.filter((entry) => entry.seq > newest)]
    this.#announce()
  }

  clear(): void {
    this.#entries = []
    this.#announce()
  }

  /** The same list until the next frame, oldest first. */
  readonly read = (): readonly LogEntry[] => {
    if (this.#listeners.size === 0) this.#refresh()
    return this.#shown
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#refresh()
    this.#listeners.add(listener)
    return () => {
      this.#listeners.delete(listener)
    }
  }

  #newestSeq(): number {
    return this.#entries.at(-1)?.seq ?? Number.NEGATIVE_INFINITY
  }

  #refresh(): void {
    if (!this.#changed) return
    this.#changed = false
    this.#shown = this.#entries.slice(-debugConsoleLimit)
  }

  #announce(): void {
    this.#changed = true
    if (this.#announced || this.#listeners.size === 0) return
    this.#announced = true
    this.#nextFrame(() => {
      this.#announced = false
      this.#refresh()
      for (const listener of [...this.#listeners]) listener()
    })
  }
}
