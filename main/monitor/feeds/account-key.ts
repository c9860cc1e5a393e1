import { createHash } from 'node:crypto'
import type { Account } from '../../app-core/core.ts'

/** The account that a feed is asked for. */
export interface FeedAccount {
  /** Keys what is kept for the account, without telling its address. */
  readonly accountKey: string
  readonly credential: string
}

/**
 * Fails when nobody is signed in or the application is too old. An account that can't be confirmed for the moment still
 * sees the lists that are here.
 */
export async function feedAccount(
  account: Pick<Account, 'requireAccountCredential' | 'session'>,
): Promise<FeedAccount> {
  const credential = await account.requireAccountCredential()
  const email = account.session().email.trim().toLowerCase()
  return { accountKey: createHash('sha256').update(email).digest('hex'), credential }
}
