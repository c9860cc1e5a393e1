import { parseJson } from '../../../common/json-fields.ts'

/**
 * What the page remembers on this computer: here while it is open, and with the service process for good
 * (`page-memory.ts`). Names and texts, as other versions of the application know them.
 */
export class Preferences {
  readonly #texts = new Map<string, string>()
  readonly #listeners = new Set<(name: string) => void>()

  read(name: string): string | null {
    return this.#texts.get(name) ?? null
  }

  /** The stored JSON, for the caller to check field by field; undefined when there is none that can be read. */
  readJson(name: string): unknown {
    return parseJson(this.read(name) ?? '')
  }

  write(name: string, text: string): void {
    if (this.#texts.get(name) === text) return
    this.#texts.set(name, text)
    this.#tell(name)
  }

  writeJson(name: string, value: unknown): void {
    this.write(name, JSON.stringify(value))
  }

  remove(name: string): void {
    if (this.#texts.delete(name)) this.#tell(name)
  }

  keys(): string[] {
    return [...this.#texts.keys()]
  }

  /** Hears of every text that was changed or removed. Returns the function that ends it. */
  subscribe(listener: (name: string) => void): () => void {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  #tell(name: string): void {
    for (const listener of this.#listeners) listener(name)
  }
}

export const preferences = new Preferences()
