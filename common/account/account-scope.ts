import { fnv1a32, fnvBasis } from '../hashing.ts'
import type { AccountSession, AccountStatus } from './account-session.ts'

const secondBasis = 2654435769

const accountStatuses: ReadonlySet<AccountStatus> = new Set(['valid', 'unvalidated', 'invalid'])

/** True for every session that belongs to an account, also while the account service can't or won't confirm it. */
export function namesAccount(session: Pick<AccountSession, 'status'>): boolean {
  return accountStatuses.has(session.status)
}

/** Whoever is signed in stays so while the account service gives no answer. */
export const isSignedIn = ({ status }: Pick<AccountSession, 'status'>): boolean =>
  status === 'valid' || status === 'unvalidated'

/** What the user is told while no account is signed in. */
export const signInFirstText = '로그인하면 직원들이 일을 시작할 수 있어요.'

/**
 * Whose local data is shown: the account, else this device, else nobody. Keys in local storage contain it, so it must
 * never change for an account.
 */
export function accountScopeId(session: Pick<AccountSession, 'status' | 'email' | 'device_id'> | null): string {
  if (!session) return 'signed-out'
  const email = session.email.trim().toLowerCase()
  if (email && namesAccount(session)) return `user-${scopeHash(`email:${email}`)}`
  const device = session.device_id.trim()
  return device ? `device-${scopeHash(`device:${device}`)}` : 'signed-out'
}

/** 14 characters from 0-9 and a-z. */
export function scopeHash(text: string): string {
  return [fnvBasis, secondBasis].map((basis) => fnv1a32(text, basis).toString(36).padStart(7, '0')).join('')
}
