import { accountScope, isSignedOut } from './account-resets.ts'
import { type Preferences, preferences } from './preferences.ts'

/**
 * A thing that the page remembers on this computer for each account by itself. Earlier versions kept some for everybody
 * together: that one goes to the account that asks first.
 */
export class AccountPreference {
  readonly #key: string
  readonly #storage: Preferences

  constructor(key: string, storage = preferences) {
    this.#key = key
    this.#storage = storage
  }

  get #ownKey(): string {
    return `${this.#key}:${accountScope()}`
  }

  read(): string | null {
    const shared = this.#storage.read(this.#key)
    const own = this.#storage.read(this.#ownKey)
    if (own !== null || shared === null || isSignedOut()) return own
    if (this.#storage.write(this.#ownKey, shared)) this.#storage.remove(this.#key)
    return shared
  }

  readJson(): unknown {
    const text = this.read()
    if (text === null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined
    }
  }

  /** Tells whether it is stored now. */
  write(text: string): boolean {
    return this.#storage.write(this.#ownKey, text)
  }

  writeJson(value: unknown): boolean {
    return this.write(JSON.stringify(value))
  }

  remove(): void {
    this.#storage.remove(this.#ownKey)
  }
}
