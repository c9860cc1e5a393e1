import { createStore, type Store } from '../../../common/store.ts'
import { initialWorkspaceState, type TeamWorkspaceState } from './workspace-state.ts'

type Change = (state: TeamWorkspaceState) => TeamWorkspaceState

/** Runs once before the next picture is drawn; gives the function that calls it off. */
export type NextFrame = (run: () => void) => () => void

/**
 * The office's one state. Actions read the latest at any time; screens follow `shown`, which keeps pace with the user's
 * own actions at once and with the stream of progress once per picture.
 */
export class WorkspaceStore {
  readonly #shown: Store<TeamWorkspaceState>
  readonly #nextFrame: NextFrame
  #latest: TeamWorkspaceState
  #cancelFrame: (() => void) | null = null

  constructor(nextFrame: NextFrame, initial = initialWorkspaceState()) {
    this.#nextFrame = nextFrame
    this.#latest = initial
    this.#shown = createStore(initial)
  }

  get shown(): Pick<Store<TeamWorkspaceState>, 'get' | 'subscribe'> {
    return this.#shown
  }

  readonly get = (): TeamWorkspaceState => this.#latest

  /** For what the user does, and what follows from it. */
  readonly change = (change: Change): void => {
    this.#latest = change(this.#latest)
    this.#show()
  }

  /** For news that may come faster than pictures are drawn. */
  readonly fold = (change: Change): void => {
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
