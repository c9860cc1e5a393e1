/**
 * Small things the page remembers on this computer. Storage may be full, blocked or damaged; nothing here ever fails,
 * and what can't be read counts as never stored.
 */
export class Preferences {
  readonly #storage: () => Storage
  readonly #listeners = new Set<(key: string) => void>()

  /** Asked on every access, because naming the storage alone can fail. */
  constructor(storage: () => Storage) {
    this.#storage = storage
  }

  read(key: string): string | null {
    try {
      return this.#storage().getItem(key)
    } catch {
      return null
    }
  }

  /** The stored JSON, for the caller to check field by field; undefined when there is none that can be read. */
  readJson(key: string): unknown {
    const text = this.read(key)
    if (text === null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined
    }
  }

  /** Tells whether it is stored now. */
  write(key: string, text: string): boolean {
    try {
      this.#storage().setItem(key, text)
    } catch {
      return false
    }
    this.#tell(key)
    return true
  }

  writeJson(key: string, value: unknown): boolean {
    return this.write(key, JSON.stringify(value))
  }

  remove(key: string): void {
    try {
      this.#storage().removeItem(key)
    } catch {
      // What can't be removed can't be read either.
    }
    this.#tell(key)
  }

  /** Hears of every entry that was written or removed. Returns the function that ends it. */
  subscribe(listener: (key: string) => void): () => void {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  #tell(key: string): void {
    for (const listener of this.#listeners) listener(key)
  }

  keys(): string[] {
    try {
      return Object.keys(this.#storage())
    } catch {
      return []
    }
  }
}

export const preferences = new Preferences(() => window.localStorage)
