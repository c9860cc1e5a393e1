import { recordOf } from '../../../../common/json-fields.ts'
import { accountScope } from '../../../kit/account-resets.ts'
import { preferences } from '../../../kit/preferences.ts'

/**
 * Notes for the page that comes after this one. Each names its account, and they lie together, because what they tell of may
 * end when its account has left.
 */
export class LeftNotes {
  readonly #storageKey: string
  /** This page looks after them itself. */
  readonly #own = new Set<string>()

  constructor(storageKey: string) {
    this.#storageKey = storageKey
  }

  keep(name: string, note: object, account: string): void {
    if (account === accountScope()) this.#own.add(name)
    preferences.writeJson(this.#storageKey, { ...this.#all(), [name]: { ...note, account } })
  }

  forget(name: string): void {
    const { [name]: known, ...others } = this.#all()
    if (known !== undefined) preferences.writeJson(this.#storageKey, others)
  }

  /** The account's notes that no page looks after any more. From now on this one does. */
  take(): readonly (readonly [name: string, note: unknown])[] {
    const left = Object.entries(this.#all()).filter(
      ([name, note]) => !this.#own.has(name) && recordOf(note).account === accountScope(),
    )
    for (const [name] of left) this.#own.add(name)
    return left
  }

  /** Whoever takes notes next gets it, or all of them. */
  leave(name?: string): void {
    if (name === undefined) this.#own.clear()
    else this.#own.delete(name)
  }

  #all() {
    return recordOf(preferences.readJson(this.#storageKey))
  }
}
