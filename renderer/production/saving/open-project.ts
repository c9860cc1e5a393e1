import type { JsonRecord } from '../../../common/json-fields.ts'
import type { Timer, Timers } from '../../../common/races.ts'

const saveDelayMs = 1_000
/** A disk that takes longer may not store it at all. */
const answerLimitMs = 3_000

export interface OpenProjectParts {
  readonly timers: Timers
  /** The work as it is now; null when there is none to save. */
  readonly record: () => JsonRecord | null
  /** Tells whether the record was stored. */
  readonly send: (record: JsonRecord) => Promise<boolean>
  /** Hears whether the work is stored, as far as that is known. */
  readonly onAnswer: (stored: boolean) => void
}

/**
 * A project that a desk may save into. It is open from its creation or its return until it is closed; closing sends the
 * last change, and whoever gives the project back waits for that. Afterwards nothing is sent any more.
 */
export class OpenProject {
  readonly #parts: OpenProjectParts
  /** What the service process has stored or is being sent. */
  #sent: string | null
  #timer: Timer | null = null
  #sending: Promise<unknown> = Promise.resolve()
  #closed = false

  /** `stored` is the record as the service process has it. */
  constructor(parts: OpenProjectParts, stored: JsonRecord | null) {
    this.#parts = parts
    this.#sent = stored && JSON.stringify(stored)
  }

  /** Saves within a second, together with whatever else changes until then. */
  changed(): void {
    if (this.#closed) return
    this.#timer ??= this.#parts.timers.after(saveDelayMs, () => this.save())
  }

  /** Sends the work now, unless nothing has changed since the last time. */
  save(): void {
    this.#timer?.cancel()
    this.#timer = null
    const record = this.#closed ? null : this.#parts.record()
    if (!record) return
    const text = JSON.stringify(record)
    if (text === this.#sent) return
    this.#sent = text
    this.#sending = Promise.all([this.#sending, this.#send(record, text)])
  }

  /** Settles once the last change has been answered. Gives the work when it is not stored. */
  async close(): Promise<JsonRecord | null> {
    const last = this.#closed ? null : this.#parts.record()
    this.save()
    this.#closed = true
    await this.#sending
    return this.#sent === null ? last : null
  }

  /** Nothing more is sent, not even the last change. */
  drop(): void {
    this.#timer?.cancel()
    this.#closed = true
  }

  async #send(record: JsonRecord, text: string): Promise<void> {
    const { send, timers, onAnswer } = this.#parts
    const overdue = timers.after(answerLimitMs, () => onAnswer(false))
    const stored = await send(record).catch(() => false)
    overdue.cancel()
    // Only the answer to the last save tells how the work stands.
    if (this.#sent !== text) return
    // The next save sends it again.
    if (!stored) this.#sent = null
    onAnswer(stored)
  }
}
