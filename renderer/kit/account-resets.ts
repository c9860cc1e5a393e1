import { accountScopeId } from '../../common/account/account-scope.ts'
import { createStore } from '../../common/store.ts'

/**
 * Stores of the page that hold an account's work outlive the screens that show it. Each registers here how it is
 * emptied; all of them run before anything of the next account is shown.
 */
export class AccountResets {
  readonly #callbacks = new Map<string, () => void>()

  /** Registering a name again replaces its callback and keeps its place. */
  register(name: string, callback: () => void): void {
    this.#callbacks.set(name, callback)
  }

  /** Returns the names of those that ended well. One that fails doesn't keep the others from running. */
  run(): string[] {
    const done: string[] = []
    for (const [name, callback] of [...this.#callbacks]) {
      try {
        callback()
        done.push(name)
      } catch (error) {
        console.warn(`[account-reset] ${name} 비우기 실패`, error)
      }
    }
    return done
  }
}

const accountResets = new AccountResets()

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
