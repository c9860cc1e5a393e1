/*
 * Turns the account session and the chosen title into what the sidebar shows of the owner. Without
 * a valid session and an e-mail it gives a neutral label with no badges or roles.
 */
import type { AccountRole, AccountSession } from '../../../common/account/account-session.ts'

/** Who the company belongs to, as the sidebar shows them. */
export interface OwnerLabel {
  readonly name: string
  readonly sub: string
  /** One character, for want of a picture. */
  readonly initial: string
  readonly avatarUrl: string | null
  readonly badges: readonly string[]
  readonly roles: readonly AccountRole[] | null
}

export function ownerLabel(
  session: Pick<AccountSession, 'status' | 'email' | 'profile' | 'badges' | 'roles'>,
  title: string,
): OwnerLabel {
  const { email, profile } = session
  if (session.status !== 'valid' || !email) {
    return { name: '대표님', sub: title, initial: '대', avatarUrl: null, badges: [], roles: null }
  }
  // A nickname of blanks counts as none: with "mina" before the @, the label reads "mina 대표" and
  // the initial is "M".
  const name = profile.nickname?.trim() || email.split('@')[0] || email
  // Destructuring takes a whole code point, so an emoji at the start isn't cut in half.
  const [first = '대'] = name
  return {
    name: `${name} 대표`,
    sub: title,
    initial: first.toUpperCase(),
    avatarUrl: profile.avatar_url,
    badges: session.badges,
    roles: session.roles ?? null,
  }
}
