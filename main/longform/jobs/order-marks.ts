import { unlink } from 'node:fs/promises'
import { join } from 'node:path'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { patiently } from '../../files/patience.ts'

/**
 * An empty file for each order whose end somebody waits for, by a name that can stand in a file's. One that an earlier start
 * has left behind tells that the application's end cut the work off: nothing else would be known of a script that had not
 * come yet.
 */
export class OrderMarks {
  readonly #folder: string
  readonly #isQuitting: () => boolean
  /** Those of this start, with how many orders run under each: a stopped one may end when the next has long begun. */
  readonly #own = new Map<string, number>()

  constructor(folder: string, isQuitting: () => boolean) {
    this.#folder = folder
    this.#isQuitting = isQuitting
  }

  /** What the user has stopped was cut off by nobody, though it may still be ending when the application does. */
  async during<Outcome>(
    owner: string | null,
    order: string,
    work: Promise<Outcome>,
    isStopped: () => boolean = () => false,
  ): Promise<Outcome> {
    if (owner === null) return work
    const name = `${owner}-${order}`
    this.#count(name, 1)
    const marked = ensureDir(this.#folder)
      .then(() => atomicWrite(join(this.#folder, name), ''))
      .catch(() => {
        // The work goes on; only the next start has nothing to say of it.
      })
    try {
      return await work
    } finally {
      // One that was cut off counts for good, so that no other takes the mark away.
      if (!this.#isQuitting() || isStopped()) this.#count(name, -1)
      void marked.then(() => this.#own.get(name) === 0 && this.#remove(name))
    }
  }

  /** Whether it was cut off. It is told once. */
  async takeCutOff(owner: string | null, order: string): Promise<boolean> {
    const name = `${owner}-${order}`
    return owner !== null && !this.#own.has(name) && this.#remove(name)
  }

  #count(name: string, change: number): void {
    this.#own.set(name, (this.#own.get(name) ?? 0) + change)
  }

  #remove(name: string): Promise<boolean> {
    return patiently(() => unlink(join(this.#folder, name))).then(
      () => true,
      () => false,
    )
  }
}
