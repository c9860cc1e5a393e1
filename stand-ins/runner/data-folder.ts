import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import path from 'node:path'
import { parseJson } from '../../common/json-fields.ts'

/** Where this runner keeps what it remembers between runs: samples, recordings, analyses, indexes. */
export const dataFolder = process.env.TALLOWIN_RUNNER_DATA || path.join(homedir(), '.kestrelby', 'stand-in')

export function folderInData(...names: readonly string[]): string {
  const folder = path.join(dataFolder, ...names)
  mkdirSync(folder, { recursive: true })
  return folder
}

/** The file has its name only when it is whole: the runner may be killed at any moment. */
export function writeWhole(file: string, content: string | Uint8Array): void {
  const temporary = `${file}.${process.pid}.tmp`
  writeFileSync(temporary, content)
  renameSync(temporary, file)
}

/** A JSON file that is read once and written after each change. */
export class RememberedState<T extends object> {
  readonly #file: string
  readonly #initial: () => T
  #state: T | null = null

  constructor(name: string, initial: () => T) {
    this.#file = path.join(dataFolder, `${name}.json`)
    this.#initial = initial
  }

  get value(): T {
    if (!this.#state) this.#state = { ...this.#initial(), ...this.#read() }
    return this.#state
  }

  save(): void {
    folderInData()
    writeWhole(this.#file, JSON.stringify(this.value, null, 2))
  }

  /** Only this program writes these files. */
  #read(): object {
    try {
      const stored = parseJson(readFileSync(this.#file, 'utf8'))
      return typeof stored === 'object' && stored !== null ? stored : {}
    } catch {
      return {}
    }
  }
}
