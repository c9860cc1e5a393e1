import { accountScopeId } from '../../../common/account/account-scope.ts'
import { createStore } from '../../../common/store.ts'

/**
 * Stores of the page that hold an account's work outlive the screens that show it. Before anything of the next account is
 * shown, first everything is put away, and only then emptied: whoever keeps something finds it whole, in whatever order the
 * modules were loaded.
 */
export class AccountResets {
  readonly #departures = new Set<() => void>()
  readonly #callbacks = new Map<string, () => void>()

  /** Hears that the account leaves while all of its work is still there. Returns the function that ends it. */
  onDeparture(putAway: () => void): () => void {
    this.#departures.add(putAway)
    return () => void this.#departures.delete(putAway)
  }

  /** How a store is emptied. Registering a name again replaces its callback and keeps its place. */
  register(name: string, callback: () => void): void {
    this.#callbacks.set(name, callback)
  }

  /** Returns the names of those that ended well. One that fails doesn't keep the others from running. */
  run(): string[] {
    for (const putAway of [...this.#departures]) attempt('담아두기', putAway)
    return [...this.#callbacks].flatMap(([name, callback]) => (attempt(`${name} 비우기`, callback) ? [name] : []))
  }
}

function attempt(what: string, step: () => void): boolean {
  try {
    step()
    return true
  } catch (error) {
    console.warn(`[account-reset] ${what} 실패`, error)
    return false
  }
}

const accountResets = new AccountResets()

export const onAccountDeparture = (putAway: () => void): (() => void) => accountResets.onDeparture(putAway)

export function registerAccountReset(name: string, callback: () => void): void {
  accountResets.register(name, callback)
}

export function runAccountResets(): string[] {
  return accountResets.run()
}

let scope = accountScopeId(null)

/** Whose work the page shows. Names what is kept for one account alone. */
export const accountScope = (): string => scope

/** Nobody is signed in: what the page keeps belongs to this computer. */
export const isSignedOut = (): boolean => scope === accountScopeId(null) || scope.startsWith('device-')

/** Changes once the next account's things may be read. While the resets run, everything still belongs to the last one. */
export const accountArrivals = createStore(0)

/** Everything of the account before is put away under its own name, and then the next one begins. */
export function enterAccount(nextScope: string): void {
  runAccountResets()
  scope = nextScope
  accountArrivals.update((count) => count + 1)
}
