import { parseJson } from '../../../common/json-fields.ts'
import { type Preferences, preferences } from '../saving/preferences.ts'
import { accountScope, isSignedOut } from './account-resets.ts'

const signedOutKey = /^(.+):(?:signed-out|device-[^:]*)$/

/**
 * A thing that the page remembers on this computer for each account by itself. What earlier versions kept for everybody
 * together, and what was kept while nobody was signed in, goes to the first account that asks and has none of its own.
 */
export class AccountPreference {
  readonly #key: string
  readonly #storage: Preferences
  readonly #account: () => string

  /** Whose it is: whoever is signed in at the moment, unless the caller names another account. */
  constructor(key: string, storage = preferences, account = accountScope) {
    this.#key = key
    this.#storage = storage
    this.#account = account
  }

  get #ownKey(): string {
    return `${this.#key}:${this.#account()}`
  }

  read(): string | null {
    const own = this.#storage.read(this.#ownKey)
    if (own !== null || isSignedOut() || this.#account() !== accountScope()) return own
    const isUnowned = (key: string) => key === this.#key || signedOutKey.exec(key)?.[1] === this.#key
    const key = this.#storage.keys().find(isUnowned)
    const found = key === undefined ? null : this.#storage.read(key)
    if (key === undefined || found === null) return null
    this.#storage.write(this.#ownKey, found)
    this.#storage.remove(key)
    return found
  }

  readJson(): unknown {
    return parseJson(this.read() ?? '')
  }

  write(text: string): void {
    this.#storage.write(this.#ownKey, text)
  }

  writeJson(value: unknown): void {
    this.write(JSON.stringify(value))
  }

  remove(): void {
    this.#storage.remove(this.#ownKey)
  }
}
