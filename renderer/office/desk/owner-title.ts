import type { AccountSession } from '../../../common/account/account-session.ts'

const plainTitle = '대표님'

type Owner = Pick<AccountSession, 'status' | 'email' | 'profile'> | null

/** "민서"; empty while nobody is signed in. */
export function ownerName(session: Owner): string {
  if (session?.status !== 'valid') return ''
  return session.profile.nickname?.trim() || (session.email.split('@')[0] ?? '').trim()
}

/** How the staff address the user: "민서 대표님". */
export function ownerTitle(session: Owner): string {
  return `${ownerName(session)} ${plainTitle}`.trim()
}
