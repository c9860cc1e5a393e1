import { createStore, type Store } from '../../common/store.ts'

/** Runs once before the next picture is drawn; returns the function that calls it off. */
export type NextFrame = (run: () => void) => () => void

export const nextPageFrame: NextFrame = (run) => {
  const frame = requestAnimationFrame(run)
  return () => cancelAnimationFrame(frame)
}

/**
 * State with news that may come faster than pictures are drawn. Actions read the latest at any time; screens follow
 * `shown`, which keeps pace with the user's own actions at once and with the stream of progress once per picture.
 */
export class FrameStore<T> {
  readonly #shown: Store<T>
  readonly #nextFrame: NextFrame
  #latest: T
  #cancelFrame: (() => void) | null = null

  constructor(nextFrame: NextFrame, initial: T) {
    this.#nextFrame = nextFrame
    this.#latest = initial
    this.#shown = createStore(initial)
  }

  get shown(): Pick<Store<T>, 'get' | 'subscribe'> {
    return this.#shown
  }

  readonly get = (): T => this.#latest

  /** For what the user does, and what follows from it. */
  readonly change = (change: (state: T) => T): void => {
    this.#latest = change(this.#latest)
    this.#show()
  }

  /** For news that may come faster than pictures are drawn. */
  readonly fold = (change: (state: T) => T): void => {
    const next = change(this.#latest)
    if (next === this.#latest) return
    this.#latest = next
    this.#cancelFrame ??= this.#nextFrame(() => {
      this.#cancelFrame = null
      this.#show()
    })
  }

  #show(): void {
    this.#cancelFrame?.()
    this.#cancelFrame = null
    this.#shown.set(this.#latest)
  }
}
