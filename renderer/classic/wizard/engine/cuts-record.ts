import { SerialQueue, type Timer, type Timers } from '../../../../common/races.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import type { CutEdits } from './wizard-record.ts'

type HistoryDesktop = Pick<Desktop, 'historyCreate' | 'historySaveEdits' | 'historyMarkCompleted'>
type NewEntry = Parameters<Desktop['historyCreate']>[0]
type Completion = Parameters<Desktop['historyMarkCompleted']>[1]

const quietMs = 800

/**
 * The one writer of an analysis's entry in the history. A late write still goes to the work that it belongs to, whatever is
 * on screen by then.
 */
export class CutsRecord {
  readonly #bridge: HistoryDesktop
  readonly #timers: Timers
  readonly #newEntry: (edits: CutEdits) => NewEntry
  readonly #writes = new SerialQueue()
  #id: string | null
  #pending: { readonly edits: CutEdits; readonly timer: Timer } | null = null
  /** What the disk has refused; it goes with the next write. */
  #refused: CutEdits | null = null

  /** Without an entry, or when somebody has deleted it, the next write makes a new one. */
  constructor(
    { bridge, timers }: { readonly bridge: HistoryDesktop; readonly timers: Timers },
    id: string | null,
    newEntry: (edits: CutEdits) => NewEntry,
  ) {
    this.#bridge = bridge
    this.#timers = timers
    this.#id = id
    this.#newEntry = newEntry
  }

  /** Written once the user pauses. */
  saveSoon(edits: CutEdits): void {
    this.#pending?.timer.cancel()
    this.#pending = { edits, timer: this.#timers.after(quietMs, () => void this.flush()) }
  }

  /** Writes now what waits for a pause, or could not be written before. */
  async flush(): Promise<void> {
    const edits = this.#pending?.edits ?? this.#refused
    if (edits) await this.save(edits)
  }

  save(edits: CutEdits): Promise<void> {
    this.#pending?.timer.cancel()
    this.#pending = null
    return this.#write('saveEdits', async () => {
      this.#refused = null
      try {
        if (this.#id && !(await this.#bridge.historySaveEdits(this.#id, edits))) this.#id = null
        this.#id ??= (await this.#bridge.historyCreate(this.#newEntry(edits))).id
      } catch (failure) {
        this.#refused = edits
        throw failure
      }
    })
  }

  complete(completion: Completion): Promise<void> {
    return this.#write('markCompleted', async () => {
      if (this.#id) await this.#bridge.historyMarkCompleted(this.#id, completion)
    })
  }

  /** What can't be written never holds up the work itself. */
  #write(name: string, write: () => Promise<void>): Promise<void> {
    return this.#writes.run(async () => {
      try {
        await write()
      } catch (failure) {
        console.warn(`[history] ${name} failed:`, failure)
      }
    })
  }
}
