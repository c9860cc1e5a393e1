import type { ThumbnailSave } from '../../../common/projects/thumbnail-state.ts'
import type { Timer, Timers } from '../../../common/races.ts'

type Refusal = Extract<ThumbnailSave, { readonly ok: false }>['reason']

/** After these nothing more can be saved under the same right. */
export const thumbSaveStopReasons = [
  'bad_token',
  'read_only',
  'bad_kind',
  'clearing',
  'bad_shape',
  'failed',
  'newer',
  'no_folder',
] as const satisfies readonly Refusal[]

export const isTerminalThumbSave = (result: ThumbnailSave): boolean =>
  !result.ok && thumbSaveStopReasons.some((reason) => reason === result.reason)

export interface ThumbSaverParts<State> {
  readonly send: (state: State) => Promise<ThumbnailSave>
  readonly onResult: (result: ThumbnailSave) => void
  readonly timers: Pick<Timers, 'after'>
  readonly delayMs?: number
}

/** Sends the newest state, at most once in a while, and never two at a time but at the end. */
export class ThumbSaver<State> {
  readonly #parts: ThumbSaverParts<State>
  #pending: { readonly state: State } | null = null
  #timer: Timer | null = null
  #isSending = false
  #stopped = false

  constructor(parts: ThumbSaverParts<State>) {
    this.#parts = parts
  }

  get stopped(): boolean {
    return this.#stopped
  }

  /** A burst of changes is saved that long after its first one. */
  push(state: State): void {
    if (this.#stopped) return
    this.#pending = { state }
    this.#schedule(this.#parts.delayMs ?? 300)
  }

  /** Sends what is left, also beside a save under way: the service keeps them in order, and the page may be gone next. */
  flush(): void {
    this.#timer?.cancel()
    this.#timer = null
    this.#send()
  }

  stop(): void {
    this.#stopped = true
    this.#pending = null
    this.#timer?.cancel()
    this.#timer = null
  }

  #schedule(delayMs: number): void {
    this.#timer ??= this.#parts.timers.after(delayMs, () => {
      this.#timer = null
      if (!this.#isSending) this.#send()
    })
  }

  #send(): void {
    const pending = this.#pending
    if (this.#stopped || !pending) return
    this.#pending = null
    this.#isSending = true
    this.#parts
      .send(pending.state)
      .catch((): ThumbnailSave => ({ ok: false, reason: 'failed' }))
      .then((result) => {
        this.#isSending = false
        if (isTerminalThumbSave(result)) this.stop()
        this.#parts.onResult(result)
        if (this.#pending && !this.#stopped) this.#schedule(0)
      })
  }
}
