import type { AccountSession } from '../../../common/account/account-session.ts'

const plainTitle = '대표님'

/** How the staff address the user: "민서 대표님". */
export function ownerTitle(session: Pick<AccountSession, 'status' | 'email' | 'profile'> | null): string {
  if (session?.status !== 'valid') return plainTitle
  const name = session.profile.nickname?.trim() || (session.email.split('@')[0] ?? '').trim()
  return name ? `${name} ${plainTitle}` : plainTitle
}
