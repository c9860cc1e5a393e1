import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { FrameLayout } from '../../../../common/production/remake-export.ts'
import type { ScriptVariants } from '../../../../common/production/remake-script.ts'
import { SerialQueue, type Timer, type Timers } from '../../../../common/races.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { createStore } from '../../../../common/store.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { thumbnailUrlFromLink } from './history-texts.ts'
import type { ComposeSnapshot, ExtractedRemake } from './wizard-record.ts'

/** A remake as the history keeps it. The voice service's key is never among it. */
export type RemakeEdits = ExtractedRemake &
  Omit<ComposeSnapshot, 'tts'> & {
    readonly tts: { readonly provider: string; readonly voice: string; readonly speed: number } | null
    readonly original: SearchResult | null
    readonly layout: FrameLayout | null
  }

export interface RemakeCompletion {
  readonly draft_paths: readonly string[]
  readonly zip_paths: readonly string[]
  readonly cut_count: number
}

type HistoryDesktop = Pick<Desktop, 'historyCreate' | 'historySaveEdits' | 'historyMarkCompleted' | 'historyDelete'>

const quietMs = 800

/** An entry that is written to, or none yet. Only one that this remake made itself may be deleted with it. */
export interface KeptEntry {
  readonly id: string
  readonly isOwn: boolean
}

type OpenRecords = Map<string, WeakRef<RemakeRecord>>
const openRecords = new WeakMap<object, OpenRecords>()

/** Scripts that are being written for a remake, or why there are none. */
interface Proposals {
  readonly isWriting: boolean
  readonly error: string | null
}

/**
 * The one writer of a remake's entry in the history. A write that is late still goes to the remake that it belongs to, and
 * none at all once that was given up. Whoever opens the entry again meanwhile goes on with the same writer, so that what
 * comes late never takes the place of what is newer.
 */
export class RemakeRecord {
  readonly proposals = createStore<Proposals>({ isWriting: false, error: null })
  /** For whoever shows the remake: scripts that came when it was out of sight. */
  onLateScripts: (scripts: ScriptVariants) => void = () => {}
  readonly #bridge: HistoryDesktop
  readonly #timers: Timers
  readonly #writes = new SerialQueue()
  #entry: KeptEntry | null = null
  #isCompleted = false
  #isClosed = false
  /** The last written edits, as text. */
  #written: string | null
  /** The last edits there were, written or not. */
  #latest: RemakeEdits | null
  #pending: { readonly edits: RemakeEdits; readonly timer: Timer } | null = null

  constructor(
    bridge: HistoryDesktop,
    timers: Timers,
    entry: KeptEntry | null = null,
    opened: RemakeEdits | null = null,
  ) {
    this.#bridge = bridge
    this.#timers = timers
    this.#written = opened && JSON.stringify(opened)
    this.#latest = opened
    if (entry) this.#keepIn(entry)
  }

  /** The writer of an entry as long as anybody may still write with it. */
  static ofEntry(bridge: HistoryDesktop, id: string): RemakeRecord | null {
    const record = openRecords.get(bridge)?.get(id)?.deref()
    return record && !record.#isClosed && record.#entry?.id === id ? record : null
  }

  /** The remake as it is now, written or not. */
  get latest(): RemakeEdits | null {
    return this.#latest
  }

  /** Out of the history once more: from now on its entry outlives whatever is thrown away. */
  reopen(): void {
    if (this.#entry) this.#entry = { ...this.#entry, isOwn: false }
  }

  /** Written once the user pauses. */
  saveSoon(edits: RemakeEdits): void {
    this.#latest = edits
    this.#pending?.timer.cancel()
    this.#pending = { edits, timer: this.#timers.after(quietMs, () => void this.flush()) }
  }

  /** Writes now what waits for a pause. */
  async flush(): Promise<void> {
    const { edits } = this.#pending ?? {}
    this.#pending?.timer.cancel()
    this.#pending = null
    if (edits) await this.save(edits)
    else await this.#writes.settled()
  }

  save(edits: RemakeEdits, completion?: RemakeCompletion): Promise<void> {
    this.#latest = edits
    this.#pending?.timer.cancel()
    this.#pending = null
    return this.#writes.run(async () => {
      try {
        if (!this.#isClosed) await this.#write(edits, completion)
      } catch (failure) {
        console.warn('[history] remake draft write failed:', failure)
      }
    })
  }

  /** An editor is about to get these edits. They are written once it has. */
  hold(edits: RemakeEdits): void {
    this.#latest = edits
  }

  /** Whatever the user has changed since then is kept. */
  async complete(completion: RemakeCompletion): Promise<void> {
    if (this.#latest) await this.save(this.#latest, completion)
  }

  /** The remake was out of sight when they came. */
  async addLateScripts(scripts: ScriptVariants): Promise<void> {
    if (this.#latest) await this.save({ ...this.#latest, scripts })
    this.onLateScripts(scripts)
  }

  /** The remake is thrown away, and its entry with it; one with a finished draft is only let go of. */
  discard(): void {
    this.#pending?.timer.cancel()
    this.#pending = null
    this.#isClosed = true
    void this.#writes.run(async () => {
      const entry = this.#entry
      if (entry?.isOwn && !this.#isCompleted) await this.#bridge.historyDelete(entry.id).catch(() => false)
    })
  }

  #keepIn(entry: KeptEntry): void {
    this.#entry = entry
    const records: OpenRecords = openRecords.get(this.#bridge) ?? new Map()
    openRecords.set(this.#bridge, records.set(entry.id, new WeakRef(this)))
  }

  async #write(edits: RemakeEdits, completion?: RemakeCompletion): Promise<void> {
    const text = JSON.stringify(edits)
    if (this.#entry && !completion && text === this.#written) return
    const stored = { shorts: [], remake: edits }
    const cut_count = edits.lines.length
    if (this.#entry && !(await this.#bridge.historySaveEdits(this.#entry.id, stored, cut_count))) this.#entry = null
    let entry = this.#entry
    if (!entry) {
      const thumb_url = thumbnailUrlFromLink(edits.url)
      const { id } = await this.#bridge.historyCreate({
        mode: 'C',
        title: edits.extract.title || edits.url,
        source_url: edits.url,
        ...(thumb_url && { thumb_url }),
        short_count: 1,
        cut_count,
        analysis: placeholderAnalysis(new Date(this.#timers.now())),
        edits: stored,
      })
      entry = { id, isOwn: true }
      this.#keepIn(entry)
    }
    this.#written = text
    if (!completion) return
    await this.#bridge.historyMarkCompleted(entry.id, completion)
    this.#isCompleted = true
  }
}

/** Entries of remakes have no analysis; readers of the history expect one all the same. */
const placeholderAnalysis = (now: Date) => ({
  analysis_id: stampedName('remake', now),
  mode: 'C',
  variants: [],
  shorts: [],
  input_tokens: 0,
  output_tokens: 0,
  failed_axes: [],
  source_video_path: '',
})
