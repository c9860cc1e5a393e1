import { createHash } from 'node:crypto'
import { namesAccount } from '../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../common/account/account-session.ts'

const accountKeyPattern = /^[0-9a-f]{24}$/

export function isAccountKey(value: unknown): value is string {
  return typeof value === 'string' && accountKeyPattern.test(value)
}

/** Names an account in files and records without telling its address. */
export function accountKeyForEmail(email: string): string {
  return createHash('sha256').update(`tlw-recent-v1\n${email.trim().toLowerCase()}`).digest('hex').slice(0, 24)
}

/** Whose projects, locks and records these are; null while nobody is signed in. */
export function accountOwnerKey(session: Pick<AccountSession, 'status' | 'email'>): string | null {
  return namesAccount(session) && session.email.trim() !== '' ? accountKeyForEmail(session.email) : null
}
