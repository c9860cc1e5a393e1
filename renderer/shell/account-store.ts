import { accountScopeId } from '../../common/account/account-scope.ts'
import type { AccountSession } from '../../common/account/account-session.ts'
import type { Timers } from '../../common/races.ts'
import { createStore } from '../../common/store.ts'
import { enterAccount } from '../kit/account/account-resets.ts'
import type { Desktop } from '../kit/service/desktop-context.ts'

const retryDelayMs = 1_000

/**
 * The page's only copy of the account session; null until the service process has answered. When another account takes
 * over, every store of the old one is emptied before anybody hears of the new one.
 */
export class AccountStore {
  readonly #session = createStore<AccountSession | null>(null)
  readonly #enterAccount: (scopeId: string) => void
  #scopeId = accountScopeId(null)
  #changes = 0

  constructor(enter: (scopeId: string) => void = enterAccount) {
    this.#enterAccount = enter
  }

  readonly get = (): AccountSession | null => this.#session.get()

  readonly subscribe = (listener: () => void): (() => void) => this.#session.subscribe(listener)

  readonly replace = (session: AccountSession): void => {
    this.#changes += 1
    const isBlocked =
      session.status === 'update_required' && session.email !== '' && session.email === this.get()?.email
    // Whoever has to update first stays who they are, and what they have ordered may end.
    const scopeId = isBlocked ? this.#scopeId : accountScopeId(session)
    if (scopeId !== this.#scopeId) {
      this.#scopeId = scopeId
      this.#enterAccount(scopeId)
    }
    this.#session.set(session)
  }

  /** Asks for the session until there is one, and takes over every change. Returns the function that ends it. */
  follow(desktop: Pick<Desktop, 'accountSession' | 'onAccountSession'>, timers: Timers): () => void {
    let ended = false
    const endSubscription = desktop.onAccountSession(this.replace)
    const ask = async () => {
      const changesBefore = this.#changes
      try {
        const session = await desktop.accountSession()
        // A change that came in the meantime is newer than this answer.
        if (!ended && this.#changes === changesBefore) this.replace(session)
      } catch {
        timers.after(retryDelayMs, () => {
          if (!ended && !this.get()) void ask()
        })
      }
    }
    void ask()
    return () => {
      ended = true
      endSubscription()
    }
  }
}
