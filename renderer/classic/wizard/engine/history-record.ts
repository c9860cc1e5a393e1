import { SerialQueue, type Timer, type Timers } from '../../../../common/races.ts'
import { createStore } from '../../../../common/store.ts'
import { accountScope } from '../../../kit/account-resets.ts'
import { appEvents, fireAppEvent } from '../../../kit/app-events.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { noteSaved, noteUnsaved, type SaveState } from '../../../kit/unsaved-work.tsx'
import { forgetUnwritten, keepUnwritten } from './unwritten-work.ts'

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

interface RecordParts {
  readonly bridge: HistoryDesktop
  readonly timers: Timers
  /** Who has begun the work, where that may no longer be whoever is signed in. */
  readonly account?: string
}

interface Opened<Edits> {
  readonly entry: KeptEntry | null
  /** As they are stored; null for new work. */
  readonly edits: Edits | null
}

type OpenRecords = Map<string, WeakRef<HistoryRecord<unknown>>>
const openRecords = new WeakMap<object, OpenRecords>()

const quietMs = 800

/**
 * The one writer of a piece of work in the history. It always writes the newest state there is, and goes on for as long as
 * the disk refuses. A write that is late still goes to the work that it belongs to, and none at all once that was given up.
 * Whoever opens the entry again meanwhile goes on with the same writer, so that what comes late never takes the place of
 * what is newer.
 */
export class HistoryRecord<Edits> {
  /** How the work stands; null as long as there is nothing to save. */
  readonly saving = createStore<SaveState | null>(null)
  readonly #parts: RecordParts
  readonly #form: HistoryForm<Edits>
  readonly #writes = new SerialQueue()
  readonly #name = `history ${crypto.randomUUID()}`
  #account: string
  #entry: KeptEntry | null = null
  /** The last edits there were, written or not. */
  #latest: Edits | null
  /** The last written edits, as text. */
  #written: string | null
  /** What was made of the work and isn't noted in its entry yet. */
  #completion: Completion | null = null
  #isCompleted = false
  #isClosed = false
  #pause: Timer | null = null

  constructor(parts: RecordParts, form: HistoryForm<Edits>, { entry, edits }: Opened<Edits>) {
    this.#parts = parts
    this.#account = parts.account ?? accountScope()
    this.#form = form
    this.#latest = edits
    this.#written = edits && JSON.stringify(edits)
    if (!entry) return
    this.#keepIn(entry)
    this.saving.set('saved')
  }

  /** The work as it is now, written or not. */
  get latest(): Edits | null {
    return this.#latest
  }

  get entryId(): string | null {
    return this.#entry?.id ?? null
  }

  get isClosed(): boolean {
    return this.#isClosed
  }

  /**
   * Out of the history once more, which the computer's accounts share: from now on it is the work of whoever is signed in,
   * and its entry outlives whatever is thrown away.
   */
  reopen(): void {
    this.#account = accountScope()
    if (this.#entry) this.#entry = { ...this.#entry, isOwn: false }
  }

  /** Written once the user pauses. */
  saveSoon(edits: Edits): void {
    this.#latest = edits
    this.#markSaving()
    if (this.saving.get() === 'refused') this.#keepUnwritten(edits)
    this.#pause?.cancel()
    this.#pause = this.#parts.timers.after(quietMs, () => void this.flush())
  }

  /** Writes now what waits for a pause, or could not be written before. */
  async flush(): Promise<void> {
    if (this.#pause || this.saving.get() === 'refused') await this.#save()
    else await this.#writes.settled()
  }

  save(edits: Edits): Promise<void> {
    this.#latest = edits
    return this.#save()
  }

  /** An editor is about to get these edits. They are written once it has. */
  hold(edits: Edits): void {
    this.#latest = edits
  }

  /** Whatever the user has changed since then is kept. */
  complete(completion: Completion): Promise<void> {
    this.#completion = completion
    return this.#save()
  }

  /** For an order whose outcome is found through the entry: it is made now where there is none yet. */
  async ensureEntry(): Promise<string | null> {
    if (!this.#entry && this.#latest !== null) await this.#save()
    return this.entryId
  }

  /** Resolves once everything is in the history, however long the disk refuses. */
  written(): Promise<void> {
    const { saving } = this
    if (saving.get() === 'saved') return Promise.resolve()
    return new Promise((resolve) => {
      const end = saving.subscribe(() => {
        if (saving.get() !== 'saved') return
        end()
        resolve()
      })
    })
  }

  /** The work is thrown away, and its entry with it; one with a finished draft is only let go of. */
  discard(): void {
    this.#pause?.cancel()
    this.#pause = null
    this.#isClosed = true
    this.#noteWritten()
    void this.#writes.run(async () => {
      const entry = this.#entry
      if (entry?.isOwn && !this.#isCompleted) await this.#parts.bridge.historyDelete(entry.id).catch(() => false)
    })
  }

  /** Nothing is left to write; only whoever goes on with the work gets another entry. */
  entryDeleted(): void {
    this.#pause?.cancel()
    this.#pause = null
    this.#entry = null
    this.#noteWritten()
    this.saving.set(null)
  }

  /** What can't be written never holds up the work itself. */
  #save(): Promise<void> {
    this.#pause?.cancel()
    this.#pause = null
    this.#markSaving()
    return this.#writes.run(async () => {
      if (this.#isClosed || this.#latest === null) return
      try {
        await this.#write(this.#latest, this.#completion)
        this.#noteWritten()
        if (!this.#pause) this.saving.set('saved')
      } catch (failure) {
        console.warn('[history] write failed:', failure)
        if (this.#isClosed) return
        this.#keepUnwritten(this.#latest)
        // Its account finds it again; the next one has nothing to do with it.
        if (this.#account === accountScope())
          noteUnsaved(this.#name, { what: '쇼츠 작업', retry: () => void this.flush() })
        this.saving.set('refused')
      }
    })
  }

  /** The page may be loaded anew before the disk takes anything. */
  #keepUnwritten(edits: Edits): void {
    const at = new Date(this.#parts.timers.now()).toISOString()
    const work = this.#form.entryOf(edits)
    keepUnwritten(this.#name, { account: this.#account, at, entry: this.entryId, work, completion: this.#completion })
  }

  #noteWritten(): void {
    forgetUnwritten(this.#name)
    noteSaved(this.#name)
  }

  /** What the disk has refused stays marked until it is written. */
  #markSaving(): void {
    if (this.saving.get() !== 'refused') this.saving.set('saving')
  }

  async #write(edits: Edits, completion: Completion | null): Promise<void> {
    const { bridge } = this.#parts
    const text = JSON.stringify(edits)
    const entry = this.#entry
    const isKept =
      entry &&
      (text === this.#written ||
        (await bridge.historySaveEdits(entry.id, this.#form.entryOf(edits).edits, this.#form.cutsOf?.(edits))))
    let id = isKept ? entry.id : await this.#newEntry(edits)
    this.#written = text
    if (!completion) return
    if (!(await bridge.historyMarkCompleted(id, completion))) {
      // Somebody has deleted it meanwhile.
      id = await this.#newEntry(edits)
      await bridge.historyMarkCompleted(id, completion)
    }
    this.#isCompleted = true
    fireAppEvent(appEvents.editHistoryChanged)
    if (this.#completion === completion) this.#completion = null
  }

  async #newEntry(edits: Edits): Promise<string> {
    const { id } = await this.#parts.bridge.historyCreate(this.#form.entryOf(edits))
    this.#keepIn({ id, isOwn: true })
    fireAppEvent(appEvents.editHistoryChanged)
    return id
  }

  #keepIn(entry: KeptEntry): void {
    this.#entry = entry
    const { bridge } = this.#parts
    const records: OpenRecords = openRecords.get(bridge) ?? new Map()
    openRecords.set(bridge, records.set(entry.id, new WeakRef(this)))
  }
}

/** The writer of an entry as long as anybody may still write with it. */
export function openRecordOf(bridge: HistoryDesktop, id: string): HistoryRecord<unknown> | null {
  const record = openRecords.get(bridge)?.get(id)?.deref()
  return record && !record.isClosed && record.entryId === id ? record : null
}

/** The user has deleted entries in the list of results: what the disk still refused of them must not bring them back. */
export function entriesDeleted(bridge: HistoryDesktop, ids: readonly string[]): void {
  for (const id of ids) openRecordOf(bridge, id)?.entryDeleted()
}
