import { KeyedSingleFlight, SerialQueue, type Timers, withinLimit } from '../../common/races.ts'
import { lookForFile } from '../files/file-presence.ts'

const waitMs = 800

/**
 * Which of the user's films are where the library has them. Films often lie on slow drives: a list waits only a moment,
 * and shows what was known of the rest; a film counts as missing only when its drive says so.
 */
export class FilmPresence {
  readonly #timers: Timers
  readonly #missing = new Set<string>()
  readonly #looks = new KeyedSingleFlight<void>()
  /** Node looks at files on four threads, which every save needs too: films get two of them. */
  readonly #turns = [new SerialQueue(), new SerialQueue()] as const

  constructor(timers: Timers) {
    this.#timers = timers
  }

  async findMissing(paths: readonly string[]): Promise<ReadonlySet<string>> {
    const looks = Promise.all(paths.map((path) => this.#looks.run(path, () => this.#look(path))))
    await withinLimit(looks, waitMs, undefined, this.#timers)
    return this.#missing
  }

  #look(path: string): Promise<void> {
    const [one, other] = this.#turns
    return (one.size <= other.size ? one : other).run(async () => {
      if ((await lookForFile(path)) === 'missing') this.#missing.add(path)
      else this.#missing.delete(path)
    })
  }
}
