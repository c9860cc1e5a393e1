import type { Timer, Timers } from '../../../common/races.ts'
import { createStore, when } from '../../../common/store.ts'
import { onAccountDeparture } from '../account/account-resets.ts'
import { onLastMoment } from './last-moments.ts'
import { noteSaved, noteUnsaved, type SaveState } from './unsaved-work.tsx'
import { forgetUnsent, keepUnsent } from './unsent-work.ts'

/**
 * `later`: the saver names the work as unsaved and sends it again. `never`: that would help nobody, and whoever sends
 * says so. Null: nothing was to be stored.
 */
export type SaveOutcome = 'stored' | 'later' | 'never' | null

export interface SaverParts<Work> {
  readonly timers: Pick<Timers, 'after' | 'now'>
  /** As the user calls it. */
  readonly what: string
  /** The work as it is now; null when there is none to save. */
  readonly work: () => Work | null
  readonly send: (work: Work) => Promise<SaveOutcome>
  /** The work as it is stored already. */
  readonly stored?: Work | null
  /** It belongs to the computer, whoever is signed in. */
  readonly outlivesAccount?: true
  /** The name under which the next page finds work that wasn't stored when the service process ended by force. */
  readonly unsentAs?: () => string | null
  /** From the first change to its save. */
  readonly delayMs?: number
}

const usualDelayMs = 1_000
/** A long script takes some milliseconds each time: fast typing must not wait for it. */
const keepingPauseMs = 100
/** A disk that takes longer may not store it at all. */
const answerLimitMs = 3_000

const savers = new Set<Pick<Saver<unknown>, 'save'>>()

/** Sends now whatever has changed anywhere: what comes next may not leave it a second. */
export function saveEverything(): void {
  for (const saver of [...savers]) void saver.save()
}

/**
 * Saves a piece of work by itself: a moment after a change, as it is then. What is refused is named until it is stored. It
 * goes out again every few seconds, with the next change, and at the last moment of the page or of its account.
 */
export class Saver<Work> {
  /** Null before the first save, and once there is nothing to save any more. */
  readonly state = createStore<SaveState | null>(null)
  readonly #parts: SaverParts<Work>
  readonly #leaves: readonly (() => void)[]
  #work: () => Work | null
  /** What is stored or on its way. */
  #sent: string | null
  #sendings = 0
  #isUnderWay = false
  /** What nobody has taken yet: it goes out again, also when there is nothing else to save any more. */
  #refused: Work | null = null
  #answer = Promise.resolve(true)
  #timer: Timer | null = null
  #keeping: Timer | null = null
  #keptAt = 0

  constructor(parts: SaverParts<Work>) {
    const { work, stored = null, outlivesAccount } = parts
    this.#parts = parts
    this.#work = work
    this.#sent = stored && JSON.stringify(stored)
    if (stored) this.state.set('saved')
    const putAway = () => {
      // Its save may come too late: nobody may take it any more.
      if (this.#keeping) this.#keep()
      void this.save()
    }
    const depart = () => {
      putAway()
      if (!outlivesAccount) this.drop()
    }
    savers.add(this)
    this.#leaves = [() => savers.delete(this), onLastMoment(putAway), onAccountDeparture(depart)]
  }

  /** To be called after each change; those of one second become one save. */
  changed(): void {
    const { timers, unsentAs, delayMs = usualDelayMs } = this.#parts
    if (unsentAs) {
      const pauseMs = this.#keptAt + keepingPauseMs - timers.now()
      this.#keeping ??= timers.after(Math.max(0, pauseMs), () => this.#keep())
    }
    this.#timer ??= timers.after(delayMs, () => void this.save())
  }

  /** Sends now what has changed. Tells whether nothing waits any more. */
  save(): Promise<boolean> {
    this.#timer?.cancel()
    this.#timer = null
    const work = this.#work() ?? this.#refused
    const text = work && JSON.stringify(work)
    if (work === null || text === this.#sent) {
      if (!this.#isUnderWay) this.#forget()
      return this.#answer
    }
    this.#sent = text
    this.#answer = this.#send(work)
    return this.#answer
  }

  /** The work leaves its place: as it is now it is sent until it is stored, whatever comes there next. */
  async letGo(): Promise<void> {
    const last = this.#work() ?? this.#refused
    this.#work = () => last
    if (!(await this.save())) await when(this.state, (state) => state !== 'refused')
    this.drop()
  }

  /** Nothing more is sent. */
  drop(): void {
    for (const leave of this.#leaves) leave()
    this.#timer?.cancel()
    this.#keeping?.cancel()
    this.#work = () => null
    this.#sent = null
    this.#sendings += 1
    this.#refused = null
    this.#answer = Promise.resolve(true)
    this.#tell(null)
  }

  async #send(work: Work): Promise<boolean> {
    const { timers, send } = this.#parts
    this.#sendings += 1
    const sending = this.#sendings
    this.#isUnderWay = true
    this.#refused = null
    const overdue = timers.after(answerLimitMs, () => {
      if (this.#sendings === sending) this.#tell('refused')
    })
    const outcome = await send(work).catch(() => 'later' as const)
    overdue.cancel()
    // Only the answer to the newest tells how the work stands.
    if (this.#sendings !== sending) return this.#answer
    this.#isUnderWay = false
    if (outcome === 'later') {
      // The next save sends it again.
      this.#refused = work
      this.#sent = null
    } else if (this.#timer === null) this.#forget()
    this.#tell(outcome && (outcome === 'stored' ? 'saved' : 'refused'), outcome === 'later')
    return outcome !== 'later'
  }

  #keep(): void {
    this.#keeping?.cancel()
    this.#keeping = null
    this.#keptAt = this.#parts.timers.now()
    const name = this.#parts.unsentAs?.()
    const work = this.#work()
    if (name && work !== null) keepUnsent(name, JSON.stringify(work), this.#keptAt)
  }

  #forget(): void {
    this.#keeping?.cancel()
    this.#keeping = null
    const name = this.#parts.unsentAs?.()
    if (name) forgetUnsent(name)
  }

  #tell(state: SaveState | null, isNamed = state === 'refused'): void {
    const { what, outlivesAccount } = this.#parts
    if (isNamed) noteUnsaved(this, { what, ...(outlivesAccount && { outlivesAccount }), retry: () => void this.save() })
    else noteSaved(this)
    this.state.set(state)
  }
}
