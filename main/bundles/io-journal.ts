import { join } from 'node:path'
import { isRecord, type JsonRecord, listOf } from '../../common/json-fields.ts'
import { SerialQueue } from '../../common/races.ts'
import { ensureDir } from '../files/atomic-write.ts'
import { jsonSizeLimits, readJsonFile } from '../files/json-read.ts'
import type { JsonStore } from '../files/json-store.ts'

export type IoJournalEntry = ExportEntry | ImportEntry

interface ExportEntry {
  readonly op: 'export'
  readonly token: string
  /** The unfinished archive. */
  readonly part: string
  readonly at: string
}

export interface ImportEntry {
  readonly op: 'import'
  readonly token: string
  /** The new project's folder. */
  readonly dir: string
  /** What the folder's marker must say before anything in it is deleted. */
  readonly importId: string
  readonly state: 'extracting' | 'committed'
  /** Whose project it becomes; earlier versions didn't note it. */
  readonly owner?: string
  readonly at: string
}

const journalFile = '_io-journal.json'
const longestText = 4_096

/** Remembers the exports and imports under way, so that the next start can clear away what a crash left of them. */
export class IoJournal {
  readonly #folder: string
  readonly #json: Pick<JsonStore, 'writeJsonFile'>
  readonly #updates = new SerialQueue()

  constructor(folder: string, json: Pick<JsonStore, 'writeJsonFile'>) {
    this.#folder = folder
    this.#json = json
  }

  async readIoJournal(): Promise<readonly IoJournalEntry[]> {
    return (await this.#readEntries()) ?? []
  }

  /** Like the other changes: true once it is on the disk. */
  addIoJournalEntry(entry: IoJournalEntry): Promise<boolean> {
    return this.#updateIoJournal((entries) => [...entries.filter(({ token }) => token !== entry.token), entry])
  }

  setIoJournalState(importToken: string, state: ImportEntry['state']): Promise<boolean> {
    return this.#updateIoJournal((entries) =>
      entries.map((entry) => (entry.op === 'import' && entry.token === importToken ? { ...entry, state } : entry)),
    )
  }

  removeIoJournalEntry(token: string): Promise<boolean> {
    return this.#updateIoJournal((entries) => entries.filter((entry) => entry.token !== token))
  }

  #updateIoJournal(change: (entries: readonly IoJournalEntry[]) => readonly IoJournalEntry[]): Promise<boolean> {
    return this.#updates.run(async () => {
      const entries = await this.#readEntries()
      // Writing now would forget the work that the unread journal tells of.
      if (entries === null) return false
      const journal = { v: 1, entries: change(entries) }
      try {
        await ensureDir(this.#folder)
      } catch {
        return false
      }
      const written = await this.#json.writeJsonFile(this.#path, () => journal, { maxBytes: jsonSizeLimits.index })
      return written.ok
    })
  }

  get #path(): string {
    return join(this.#folder, journalFile)
  }

  /** Null when the file is there but can't be read now. */
  async #readEntries(): Promise<readonly IoJournalEntry[] | null> {
    const read = await readJsonFile(this.#path, { maxBytes: jsonSizeLimits.index })
    if (read.kind === 'io_error') return null
    return parseIoJournalEntries(read.kind === 'ok' ? read.value : (read.recovered?.value ?? {}))
  }
}

/** The sound entries; anything else in the file is nothing that could be acted on. */
function parseIoJournalEntries({ entries }: JsonRecord): readonly IoJournalEntry[] {
  return listOf(entries).flatMap((value): readonly IoJournalEntry[] => {
    if (!isRecord(value)) return []
    const { op, token, at, part, dir, importId, state, owner } = value
    if (!isText(token) || !isText(at)) return []
    if (op === 'export') return isText(part) ? [{ op, token, part, at }] : []
    const isState = state === 'extracting' || state === 'committed'
    return op === 'import' && isText(dir) && isText(importId) && isState
      ? [{ op, token, dir, importId, state, at, ...(isText(owner) && { owner }) }]
      : []
  })
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value !== '' && value.length <= longestText
}
