import { copyFile } from 'node:fs/promises'
import { basename, dirname } from 'node:path'
import { parseJson } from '../../common/json-fields.ts'
import { SerialQueue } from '../../common/races.ts'
import { atomicWrite, ensureDir, errorCode } from './atomic-write.ts'
import { patiently, readPatiently, removePatiently } from './patience.ts'

export interface JsonListParts<Entry> {
  readonly path: string
  /** Name of the temporary sibling of a write. */
  readonly temporaryName: string
  /** Null for what is no entry. */
  readonly read: (value: unknown) => Entry | null
  /** Hears under which name a damaged list was set aside, and gives what can be had of its entries all the same. */
  readonly onDamaged?: (asideName: string, text: string) => readonly Entry[] | Promise<readonly Entry[]>
}

export type ListChange<Entry, Result> = (
  entries: readonly Entry[],
  write: (entries: readonly Entry[]) => Promise<void>,
) => Result | Promise<Result>

/**
 * A list that is kept as one JSON array and read anew each time. Changes happen one after the other, each on the list as
 * the one before left it. A list that can't be read now is never taken for an empty one by a change, and a damaged one is
 * set aside before anything is written in its place.
 */
export class JsonListFile<Entry> {
  readonly #parts: JsonListParts<Entry>
  readonly #changes = new SerialQueue()

  constructor(parts: JsonListParts<Entry>) {
    this.#parts = parts
  }

  /** The entries as the file has them now; none while it can't be read. */
  async entries(): Promise<readonly Entry[]> {
    return this.#text()
      .then((text) => this.#parse(text))
      .catch((): readonly Entry[] => [])
  }

  /** The entries once everything that was changed so far is written. Fails while the file can't be read. */
  async settledEntries(): Promise<readonly Entry[]> {
    await this.#changes.settled()
    return this.#parse(await this.#text())
  }

  async #parse(text: string | null): Promise<readonly Entry[]> {
    if (text === null) return []
    const value = parseJson(text)
    // Set aside as a change of its own: a change under way may be putting a sound list in its place.
    return value === undefined ? this.#changes.run(() => this.#load('unparsable')) : this.#entriesOf(value)
  }

  /** Runs a change alone. `work` gets the list and, to replace it, the function that writes. Fails when either fails. */
  change<Result>(work: ListChange<Entry, Result>): Promise<Result> {
    return this.#changes.run(async () => work(await this.#load('damaged'), (entries) => this.#write(entries)))
  }

  async #write(entries: readonly Entry[]): Promise<void> {
    const { path, temporaryName } = this.#parts
    await ensureDir(dirname(path))
    await atomicWrite(path, JSON.stringify(entries, null, 2), { temporaryName })
  }

  /** A file that holds something else than a list is left alone until a list is to be written. */
  async #load(setAside: 'unparsable' | 'damaged'): Promise<readonly Entry[]> {
    const text = await this.#text()
    if (text === null) return []
    const value = parseJson(text)
    const isDamaged = setAside === 'damaged' ? !Array.isArray(value) : value === undefined
    if (!isDamaged) return this.#entriesOf(value)
    const { path, onDamaged } = this.#parts
    const aside = `${path}.corrupt`
    // It stays in its place until a sound one is there: whoever is stopped between, also by a full disk, mends it later.
    await patiently(() => copyFile(path, aside))
    const rescued = (await onDamaged?.(basename(aside), text)) ?? []
    await (rescued.length > 0 ? this.#write(rescued) : removePatiently(path))
    return rescued
  }

  #entriesOf(value: unknown): readonly Entry[] {
    if (!Array.isArray(value)) return []
    return value.map(this.#parts.read).filter((entry) => entry !== null)
  }

  /** Null when there is no file. An empty one is what a power cut leaves of a list. */
  async #text(): Promise<string | null> {
    try {
      return await readPatiently(this.#parts.path, 'utf8')
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return null
      throw error
    }
  }
}
