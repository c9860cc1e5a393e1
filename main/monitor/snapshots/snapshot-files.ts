import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { messageOf } from '../../../common/error-message.ts'
import { isRecord, type JsonRecord, listOf, parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { SerialQueue, type Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { readPatiently, removePatiently } from '../../files/patience.ts'
import { isDay } from '../server/strict-values.ts'
import { platformRetentionMs } from '../state/monitor-state.ts'
import type { DatedRow, RowsById, SnapshotKind } from './snapshot-kinds.ts'

/** What one account's file of one kind holds. */
interface SnapshotStore {
  /** The day of the last run that left nothing undone. */
  lastRun: string
  /** Rows by channel or video, as the file has them. */
  data: Map<string, readonly unknown[]>
  /** The server has the rows of the time before it kept any. */
  isUploaded: boolean
  prunedFor: string
}

export interface SnapshotFilesParts {
  readonly userData: string
  readonly timers: Pick<Timers, 'now'>
  readonly log: Logger
}

const folderName = 'monitor-snapshots'

/** The last four weeks' figures of one kind on this computer, one file for each account. */
export class SnapshotFiles<Row extends DatedRow> {
  readonly kind: SnapshotKind<Row>
  readonly #parts: SnapshotFilesParts
  readonly #writes = new SerialQueue()
  readonly #stores = new Map<string, Promise<SnapshotStore>>()

  constructor(kind: SnapshotKind<Row>, parts: SnapshotFilesParts) {
    this.kind = kind
    this.#parts = parts
  }

  /** The newest kept row's day of each channel or video. */
  async latestDays(owner: string): Promise<ReadonlyMap<string, string>> {
    const { data } = await this.#read(owner)
    return new Map([...data].map(([id, rows]) => [id, textOrNull(recordOf(rows.at(-1)).d) ?? '']))
  }

  /** Takes the server's rows beside the kept ones, or in place of all that is kept of their channels or videos. */
  async merge(owner: string, incoming: RowsById<Row>, replaced: readonly string[] = []): Promise<void> {
    const store = await this.#read(owner)
    for (const id of replaced) store.data.delete(id)
    const cutoff = this.#cutoff()
    for (const [id, rows] of incoming) {
      const days = new Map<string, unknown>()
      for (const row of store.data.get(id) ?? []) days.set(String(recordOf(row).d), row)
      for (const row of rows) days.set(row.d, row)
      const kept = [...days.entries()]
        .filter(([day]) => day >= cutoff)
        .sort(([one], [other]) => (one < other ? -1 : 1))
        .map(([, row]) => row)
        .slice(-this.kind.mostRows)
      if (kept.length > 0) store.data.set(id, kept)
      else store.data.delete(id)
    }
  }

  async finishRun(owner: string, day: string): Promise<void> {
    const store = await this.#read(owner)
    store.lastRun = day
  }

  async save(owner: string): Promise<void> {
    const store = await this.#read(owner)
    pruneRows(store.data, this.#cutoff())
    const text = JSON.stringify({
      lastRun: store.lastRun,
      data: Object.fromEntries(store.data),
      ...(store.isUploaded && { serverImportVersion: 1 }),
    })
    const { userData, log } = this.#parts
    await this.#writes.run(async () => {
      try {
        await ensureDir(join(userData, folderName, owner))
        await atomicWrite(this.#path(owner), text, { temporaryName: `${this.#fileName}.tmp` })
      } catch (error) {
        const what = this.kind.name === 'video' ? 'video snapshot' : 'snapshot'
        log.error('monitor', `${what} persist failed`, { message: messageOf(error) })
      }
    })
  }

  /** Rows from before the server kept them; null once it has them. */
  async olderRows(owner: string): Promise<readonly { readonly id: string; readonly row: Row }[] | null> {
    const store = await this.#read(owner)
    if (store.isUploaded) return null
    const cutoff = this.#cutoff()
    return [...store.data]
      .filter(([id]) => /^[\w-]{1,128}$/.test(id))
      .flatMap(([id, rows]) =>
        rows.flatMap((stored) => {
          const row = this.kind.readLegacyRow(recordOf(stored))
          return row && row.d >= cutoff ? [{ id, row }] : []
        }),
      )
  }

  async noteUploaded(owner: string): Promise<void> {
    const store = await this.#read(owner)
    store.isUploaded = true
    await this.save(owner)
  }

  /** Removes what is too old from all accounts' files, and what interrupted writes left. */
  async pruneAll(): Promise<void> {
    const folder = join(this.#parts.userData, folderName)
    const facts = await lstat(folder).catch(() => null)
    // Links are never followed: what lies behind them isn't ours.
    if (!facts?.isDirectory()) return
    for (const entry of await readdir(folder, { withFileTypes: true })) {
      if (entry.isDirectory()) await this.#writes.run(() => this.#pruneFile(join(folder, entry.name, this.#fileName)))
    }
  }

  async #pruneFile(path: string): Promise<void> {
    try {
      const isFile = async (candidate: string) => (await lstat(candidate).catch(() => null))?.isFile() === true
      if (await isFile(`${path}.tmp`)) await removePatiently(`${path}.tmp`)
      if (!(await isFile(path))) return
      const stored = recordOf(parseJson(await readPatiently(path, 'utf8')))
      if (!isRecord(stored.data)) return
      const data = dataOf(stored.data)
      if (!pruneRows(data, this.#cutoff())) return
      if (data.size === 0) await removePatiently(path)
      else {
        const text = JSON.stringify({ ...stored, data: Object.fromEntries(data) })
        await atomicWrite(path, text, { temporaryName: `${this.#fileName}.tmp` })
      }
    } catch (error) {
      const message = `${this.kind.name} snapshot retention prune failed`
      this.#parts.log.warn('monitor', message, { message: messageOf(error) })
    }
  }

  async #read(owner: string): Promise<SnapshotStore> {
    const reading = this.#stores.get(owner) ?? this.#load(owner)
    this.#stores.set(owner, reading)
    const store = await reading
    const cutoff = this.#cutoff()
    if (store.prunedFor !== cutoff) {
      store.prunedFor = cutoff
      if (pruneRows(store.data, cutoff)) void this.save(owner)
    }
    return store
  }

  async #load(owner: string): Promise<SnapshotStore> {
    // A file that is missing or damaged holds nothing that the server doesn't.
    const text = await readPatiently(this.#path(owner), 'utf8').catch(() => '')
    const stored = recordOf(parseJson(text))
    const isWhole = isRecord(stored.data)
    return {
      lastRun: isWhole ? (textOrNull(stored.lastRun) ?? '') : '',
      data: isWhole ? dataOf(recordOf(stored.data)) : new Map(),
      isUploaded: isWhole && stored.serverImportVersion === 1,
      prunedFor: '',
    }
  }

  get #fileName(): string {
    return `${this.kind.name}_snapshots.json`
  }

  #path(owner: string): string {
    return join(this.#parts.userData, folderName, owner, this.#fileName)
  }

  /** The first day that is still kept. */
  #cutoff(): string {
    return new Date(this.#parts.timers.now() - platformRetentionMs).toISOString().slice(0, 10)
  }
}

const dataOf = (data: JsonRecord): Map<string, readonly unknown[]> =>
  new Map(Object.entries(data).map(([id, rows]) => [id, listOf(rows)]))

/** True when something was too old or unusable. */
function pruneRows(data: Map<string, readonly unknown[]>, cutoff: string): boolean {
  let hasChanged = false
  for (const [id, rows] of data) {
    const kept = rows.filter((row) => isRecord(row) && isDay(row.d) && row.d >= cutoff)
    if (kept.length === rows.length && kept.length > 0) continue
    hasChanged = true
    if (kept.length > 0) data.set(id, kept)
    else data.delete(id)
  }
  return hasChanged
}
