import { isRunToken, newRunToken } from '../../../../common/app/run-token.ts'
import { recordOf } from '../../../../common/json-fields.ts'
import { type HistorySession, readHistoryEntry } from '../../../../common/production/edit-history.ts'
import { SerialQueue, type Timers } from '../../../../common/races.ts'
import { accountScope, registerAccountReset } from '../../../kit/account/account-resets.ts'
import { appEvents, fireAppEvent } from '../../../kit/app-events.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { type SaveOutcome, Saver } from '../../../kit/saving/saver.ts'
import { forgetUnsent, unsentSince } from '../../../kit/saving/unsent-work.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'

type HistoryDesktop = Pick<Desktop, 'historyCreate' | 'historySaveEdits' | 'historyMarkCompleted' | 'historyDelete'>
type NewEntry = Parameters<Desktop['historyCreate']>[0]

export interface Completion {
  readonly draft_paths: readonly string[]
  readonly zip_paths: readonly string[]
  readonly cut_count?: number
}

/** An entry that is written to, or none yet. Only one that this work made itself may be deleted with it. */
export interface KeptEntry {
  readonly id: string
  readonly isOwn: boolean
}

/** How a kind of work stands in the history. */
export interface HistoryForm<Edits> {
  /** Called when there is no entry yet, or somebody has deleted it. */
  entryOf(edits: Edits): NewEntry
  /** With the number of cuts where the edits change it. */
  cutsOf?(edits: Edits): number
}

export interface RecordParts {
  readonly bridge: HistoryDesktop
  readonly timers: Timers
  /** The order that it comes of: a page that carries that out again gets the same entry. */
  readonly order?: string
}

interface Opened<Edits> {
  readonly entry: KeptEntry | null
  /** As they are stored; null for new work. */
  readonly edits: Edits | null
}

interface HistoryWork<Edits> {
  readonly edits: Edits
  /** What was made of them. */
  readonly completion: Completion | null
  /** To look at work is no change of it, and what the user has deleted stays deleted. */
  readonly isWanted: boolean
}

/**
 * The page remembers what the disk has refused, for it may be loaded anew before there is room: the edits of an entry by its
 * id, and work that has none yet by its own name.
 */
const refusedEdits = 'kestrelby:wizard-refused:'
const refusedNew = () => `kestrelby:wizard-refused-new:${accountScope()}:`

const unsentEdits = (entry: string) => `history ${entry}`

/** What an earlier page could not store, or had not sent yet as the service process ended by force, is newer. */
export function newestEdits(entry: string, session: Pick<HistorySession, 'entry' | 'edits'> | null): unknown {
  const storedAt = Date.parse(session?.entry.updated_at ?? '')
  const { edits } = recordOf(unsentSince(unsentEdits(entry), storedAt))
  // Whoever opens the entry stores it.
  if (edits !== undefined) preferences.writeJson(refusedEdits + entry, edits)
  return preferences.readJson(refusedEdits + entry) ?? session?.edits
}

/** By their entries, and by their own names as long as the disk refuses one. */
const openRecords = new Map<string, WeakRef<HistoryRecord<unknown>>>()
registerAccountReset('wizard-history', () => openRecords.clear())

/**
 * A piece of work in the history. Whoever opens its entry again while something is still made of it goes on with the same
 * record, so that what comes late never takes the place of what is newer.
 */
export class HistoryRecord<Edits> {
  readonly #parts: RecordParts
  readonly #form: HistoryForm<Edits>
  /** An entry must be there before it is changed. */
  readonly #writes = new SerialQueue()
  readonly #name: string
  readonly #place: string
  #entry: KeptEntry | null = null
  /** As it is now, stored or not. */
  #work: HistoryWork<Edits> | null
  /** What its entry holds, the edits as text. */
  #stored: { readonly edits: string | null; readonly completion: Completion | null }
  #isThrownAway = false
  #isRefused = false
  /** For the next attempt to make an entry: a page that makes the same again gets the same entry. */
  #token: string
  /** As long as a screen shows it. */
  #saver: Saver<unknown> | null = null

  constructor(parts: RecordParts, form: HistoryForm<Edits>, { entry, edits }: Opened<Edits>) {
    this.#parts = parts
    this.#form = form
    this.#name = parts.order ?? crypto.randomUUID()
    this.#place = refusedNew() + this.#name
    const { run_token } = recordOf(preferences.readJson(this.#place))
    this.#token = isRunToken(run_token) ? run_token : parts.order ? `${parts.order}-history` : newToken(parts)
    this.#work = edits && { edits, completion: null, isWanted: entry !== null }
    this.#isRefused = preferences.read(entry ? refusedEdits + entry.id : this.#place) !== null
    this.#stored = { edits: entry && !this.#isRefused ? JSON.stringify(edits) : null, completion: null }
    openRecords.set(this.#name, new WeakRef(this))
    if (entry) this.#keepIn(entry)
  }

  get latest(): Edits | null {
    return this.#work?.edits ?? null
  }

  /** How it stands, for the screen that shows it. */
  get saving() {
    return this.#saver?.state ?? null
  }

  /** The disk has not taken all of it. */
  get isRefused(): boolean {
    return this.#isRefused
  }

  get isThrownAway(): boolean {
    return this.#isThrownAway
  }

  /** A screen shows it from now on, and saves its changes. */
  open(): this {
    this.#saver ??= this.#newSaver()
    if (this.#isRefused) void this.#saver.save()
    return this
  }

  /** The work was opened from the history again: its entry now stays, whatever is thrown away. */
  reopen(): this {
    if (this.#entry) this.#entry = { ...this.#entry, isOwn: false }
    return this.open()
  }

  /** No screen shows it any more. */
  letGo(): void {
    const saver = this.#saver
    this.#saver = null
    void saver?.letGo()
  }

  /** Written once the user pauses. */
  saveSoon(edits: Edits): void {
    this.#change(edits)
    this.#saver?.changed()
  }

  save(edits: Edits): Promise<void> {
    this.#change(edits)
    return this.#save()
  }

  /** Whatever the user has changed since then is kept. */
  complete(completion: Completion): Promise<void> {
    this.#change(this.latest, completion)
    return this.#save()
  }

  /** For an order whose outcome belongs here: the name by which `openRecordOf` finds it, its entry's where there is one. */
  async ensureEntry(): Promise<string> {
    this.#change(this.latest)
    if (!this.#entry) await this.#save()
    return this.#entry?.id ?? this.#name
  }

  /** Settles once the history has all of it, however long the disk refuses, or never will. */
  written(): Promise<void> {
    return this.#newSaver().letGo()
  }

  /** The work is thrown away, and its entry with it; one with a finished draft is only let go of. */
  discard(): void {
    this.#isThrownAway = true
    this.#saver?.drop()
    this.#forget()
    if (this.#entry) forgetUnsent(unsentEdits(this.#entry.id))
    void this.#writes.run(async () => {
      const entry = this.#entry
      if (entry?.isOwn && !this.#stored.completion) await this.#parts.bridge.historyDelete(entry.id).catch(() => false)
    })
  }

  /** Only whoever goes on with the work gets another entry. */
  entryDeleted(): void {
    this.#forget()
    this.#entry = null
    this.#stored = { edits: null, completion: null }
    if (this.#work) this.#work = { ...this.#work, completion: null, isWanted: false }
    void this.#saver?.save()
  }

  #change(edits: Edits | null, completion = this.#work?.completion ?? null): void {
    this.#work = edits === null ? null : { edits, completion, isWanted: true }
  }

  /** Settles with the first attempt; the others go on. */
  async #save(): Promise<void> {
    const saver = this.#saver ?? this.#newSaver()
    const answer = saver.save()
    if (saver !== this.#saver) void saver.letGo()
    await answer
  }

  #newSaver(): Saver<unknown> {
    const work = this.#work
    const { edits, completion } = this.#stored
    const isStored = this.#entry && work?.completion === completion && JSON.stringify(work.edits) === edits
    /** With the edits as the history keeps them. */
    const kept = () => this.#work && { ...this.#work, edits: this.#form.entryOf(this.#work.edits).edits }
    return new Saver<unknown>({
      timers: this.#parts.timers,
      delayMs: 800,
      what: '쇼츠 작업',
      stored: isStored ? kept() : null,
      unsentAs: () => this.#entry && unsentEdits(this.#entry.id),
      work: kept,
      // Reads the work when it is sent, however late that is.
      send: () => {
        // This may be the last moment of the page.
        if (this.#isRefused) this.#remember()
        return this.#writes.run(() => this.#send())
      },
    })
  }

  #remember(): void {
    if (!this.#work?.isWanted || this.#isThrownAway) return
    const work = this.#form.entryOf(this.#work.edits)
    if (this.#entry) preferences.writeJson(refusedEdits + this.#entry.id, work.edits)
    else preferences.writeJson(this.#place, { ...work, run_token: this.#token })
  }

  #forget(): void {
    this.#isRefused = false
    preferences.remove(this.#place)
    if (this.#entry) preferences.remove(refusedEdits + this.#entry.id)
  }

  async #send(): Promise<SaveOutcome> {
    const work = this.#work
    if (this.#isThrownAway || !work?.isWanted) return null
    try {
      await this.#write(work)
      this.#forget()
      return 'stored'
    } catch (failure) {
      console.warn('[history] write failed:', failure)
      this.#isRefused = true
      this.#remember()
      return 'later'
    }
  }

  async #write({ edits, completion }: HistoryWork<Edits>): Promise<void> {
    const { bridge } = this.#parts
    const text = JSON.stringify(edits)
    const entry = this.#entry
    const isKept =
      entry &&
      (text === this.#stored.edits ||
        (await bridge.historySaveEdits(entry.id, this.#form.entryOf(edits).edits, this.#form.cutsOf?.(edits))))
    let id = isKept ? entry.id : await this.#newEntry(edits)
    this.#stored = { ...this.#stored, edits: text }
    if (!completion || completion === this.#stored.completion) return
    if (!(await bridge.historyMarkCompleted(id, completion))) {
      // Somebody has deleted it meanwhile.
      id = await this.#newEntry(edits)
      await bridge.historyMarkCompleted(id, completion)
    }
    this.#stored = { edits: text, completion }
    fireAppEvent(appEvents.editHistoryChanged)
  }

  async #newEntry(edits: Edits): Promise<string> {
    try {
      const { id } = await this.#parts.bridge.historyCreate({ ...this.#form.entryOf(edits), run_token: this.#token })
      this.#keepIn({ id, isOwn: true })
      fireAppEvent(appEvents.editHistoryChanged)
      return id
    } finally {
      // Another attempt under the same token would get the same answer.
      this.#token = newToken(this.#parts)
    }
  }

  #keepIn(entry: KeptEntry): void {
    this.#entry = entry
    openRecords.set(entry.id, new WeakRef(this))
  }
}

const newToken = ({ timers }: RecordParts) => newRunToken(timers.now(), Math.random)

/** The record of an entry as long as anybody may still write to it. */
export function openRecordOf(id: string): HistoryRecord<unknown> | null {
  const record = openRecords.get(id)?.deref()
  return record && !record.isThrownAway ? record : null
}

/** Stores what an order of an earlier page had brought and the disk refused; null where there is none. */
export function refusedRecord(parts: RecordParts): HistoryRecord<unknown> | null {
  const { analysis, edits, ...facts } = recordOf(preferences.readJson(refusedNew() + parts.order))
  const entry = edits === undefined ? null : readHistoryEntry({ ...facts, id: 'new' })
  if (!entry) return null
  const entryOf = (newest: unknown) => ({ ...entry, analysis, edits: newest })
  const record = new HistoryRecord<unknown>(parts, { entryOf }, { entry: null, edits: null })
  void record.save(edits)
  return record
}

/** Stores work that the disk had refused and that no order brings any more. */
export function storeRefused({ bridge, timers }: RecordParts): void {
  const place = refusedNew()
  for (const key of preferences.keys()) {
    const order = key.slice(place.length)
    if (key.startsWith(place) && !openRecordOf(order)) refusedRecord({ bridge, timers, order })
  }
}

/** The user has deleted entries in the list of results: what the disk still refused of them must not bring them back. */
export function entriesDeleted(ids: readonly string[]): void {
  for (const id of ids) {
    preferences.remove(refusedEdits + id)
    openRecordOf(id)?.entryDeleted()
  }
}
