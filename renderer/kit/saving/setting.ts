import { endAll } from '../../../common/end-all.ts'
import type { Store } from '../../../common/store.ts'
import { AccountPreference } from '../account/account-preference.ts'
import { accountArrivals } from '../account/account-resets.ts'
import { preferences } from './preferences.ts'

/** For `useStore`, and for whoever reads or changes it without a screen. */
export type Setting<T> = Pick<Store<T>, 'get' | 'set' | 'subscribe'>

interface SettingForm<T> {
  /** Whose choice it is: the account's, or the computer's, whoever is signed in. */
  readonly whose: 'account' | 'computer'
  /** The usual value for null, and for what can't be read. */
  readonly read: (stored: string | null) => T
  readonly write: (value: T) => string
}

/** A value that outlives the page, as the user's choice or a desk's last answer, under the name that it has on the disk. */
export function setting<T>(name: string, { whose, read, write }: SettingForm<T>): Setting<T> {
  const place =
    whose === 'account'
      ? new AccountPreference(name)
      : { read: () => preferences.read(name), write: (text: string) => preferences.write(name, text) }
  let known: { readonly text: string | null; readonly value: T } | null = null
  return {
    get: () => {
      const text = place.read()
      // The same value for the same text, so that a screen isn't drawn anew.
      if (known?.text !== text || known === null) known = { text, value: read(text) }
      return known.value
    },
    set: (value) => place.write(write(value)),
    subscribe: (listener) => {
      const leaves = [preferences.subscribe((changed) => changed.startsWith(name) && listener())]
      if (whose === 'account') leaves.push(accountArrivals.subscribe(listener))
      return () => endAll(leaves)
    },
  }
}
