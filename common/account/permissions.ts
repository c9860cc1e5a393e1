import type { AccountSession } from './account-session.ts'

export const allPermissions = ['instructor.console', 'app.corpus', 'app.hotclip', 'app.preview', 'app.quenna'] as const

/** What a role may do when the account service lists no permissions of its own. */
function rolePermissions(role: string | null): readonly string[] {
  if (role === 'admin') return allPermissions
  if (role === 'instructor') return ['instructor.console', 'app.hotclip']
  return []
}

/** The account's permissions from what the account service sent: "*" stands for all of them. */
export function normalisePermissions(given: unknown, role: string | null): readonly string[] {
  if (!Array.isArray(given)) return rolePermissions(role)
  const texts = given.filter((entry): entry is string => typeof entry === 'string' && entry !== '')
  return [...new Set(texts.flatMap((entry) => (entry === '*' ? allPermissions : [entry])))]
}

/** Only a confirmed session may do anything that needs a permission. */
export function hasPermission(session: Pick<AccountSession, 'status' | 'permissions'>, name: string): boolean {
  return session.status === 'valid' && session.permissions.includes(name)
}

/** Sees what helps to look after the application. */
export function isAdministrator({ status, role }: Pick<AccountSession, 'status' | 'role'>): boolean {
  return status === 'valid' && role === 'admin'
}
