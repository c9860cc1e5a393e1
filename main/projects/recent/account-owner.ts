import type { Timers } from '../../../common/races.ts'
import type { Account } from '../../app-core/core.ts'
import { accountOwnerKey } from './account-key.ts'

/** Long enough for what the page still holds when its desks close, on a slow disk too. */
const lastSavesMs = 5_000

/**
 * Whose projects are open. A demanded update takes the account away at any moment, also in the middle of a sentence: what
 * the page sends as it closes its desks still belongs to the account.
 */
export function followAccountOwner(
  account: Pick<Account, 'session' | 'onChange'>,
  timers: Pick<Timers, 'after'>,
): () => string | null {
  let leaving: string | null = null
  account.onChange((session) => {
    leaving = session.status === 'update_required' ? accountOwnerKey({ ...session, status: 'invalid' }) : null
    if (leaving === null) return
    timers.after(lastSavesMs, () => {
      leaving = null
    })
  })
  return () => accountOwnerKey(account.session()) ?? leaving
}
