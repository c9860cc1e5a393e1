import { namesAccount, signInFirstText } from '../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../common/account/account-session.ts'

/**
 * Why nobody begins an order now; null while an account is signed in. What is made for nobody is kept nowhere, and would be
 * gone as soon as somebody signs in. Every order of the office asks this before it costs anything.
 */
export function signInFirst({ session }: { readonly session: () => Pick<AccountSession, 'status'> }): string | null {
  return namesAccount(session()) ? null : signInFirstText
}
