import type { ThumbnailSave, ThumbnailSaveRefusal } from '../../../common/projects/thumbnail-state.ts'
import { Generation, type Timer, type Timers } from '../../../common/races.ts'

/** After these nothing more can be saved under the same right. */
const stopReasons = ['bad_token', 'read_only', 'bad_kind', 'bad_shape', 'failed', 'newer', 'deleted'] as const
type StopReason = (typeof stopReasons)[number]

/** What became of a save. */
export type ThumbSaveOutcome =
  /** It waits for room on the disk, or for the folder: the same state may be taken later. */
  { readonly kind: 'saved' | 'waits' | 'too_large' } | { readonly kind: 'stopped'; readonly reason: StopReason }

export function outcomeOf(result: ThumbnailSave): ThumbSaveOutcome {
  if (result.ok) return { kind: result.willRetry ? 'waits' : 'saved' }
  const { reason } = result
  if (reason === 'too_large') return { kind: reason }
  return isStopReason(reason) ? { kind: 'stopped', reason } : { kind: 'waits' }
}

const isStopReason = (reason: ThumbnailSaveRefusal): reason is StopReason =>
  stopReasons.some((known) => known === reason)

export interface ThumbSaverParts<State> {
  readonly send: (state: State) => Promise<ThumbnailSave>
  /** Told of the newest state that was sent. */
  readonly onOutcome: (outcome: ThumbSaveOutcome) => void
  readonly timers: Pick<Timers, 'after'>
  readonly delayMs?: number
}

/** Sends the newest state, at most once in a while, and never two at a time but at the end. */
export class ThumbSaver<State> {
  readonly #parts: ThumbSaverParts<State>
  readonly #sends = new Generation()
  #pending: { readonly state: State } | null = null
  /** What the disk has not taken yet. */
  #waiting: { readonly state: State } | null = null
  #timer: Timer | null = null
  #isSending = false
  #stopped = false

  constructor(parts: ThumbSaverParts<State>) {
    this.#parts = parts
  }

  /** Everything has been saved, as far as it can be. */
  get isDone(): boolean {
    return !this.#pending && !this.#isSending && !this.#waiting
  }

  /** A burst of changes is saved that long after its first one. False when nothing can be saved any more. */
  push(state: State): boolean {
    if (this.#stopped) return false
    this.#pending = { state }
    this.#schedule(this.#parts.delayMs ?? 300)
    return true
  }

  /** Sends what is left, also beside a save under way: the service keeps them in order, and the page may be gone next. */
  flush(): void {
    this.#timer?.cancel()
    this.#timer = null
    this.#send()
  }

  /** Sends what the disk has not taken once more. */
  retry(): void {
    if (this.#isSending) return
    this.#pending ??= this.#waiting
    this.flush()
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
    const send = this.#sends.begin()
    this.#parts
      .send(pending.state)
      .then(outcomeOf, (): ThumbSaveOutcome => ({ kind: 'waits' }))
      .then((outcome) => {
        if (this.#sends.isStale(send)) return
        this.#isSending = false
        this.#waiting = outcome.kind === 'waits' ? pending : null
        if (outcome.kind === 'stopped') {
          this.#stopped = true
          this.#pending = null
        }
        this.#parts.onOutcome(outcome)
        if (this.#pending) this.#schedule(0)
      })
  }
}
