import type { AccountSession } from '../../common/account/account-session.ts'

export interface SecretarySession<Message = unknown> {
  greeted: boolean
  log: Message[]
}

/** Not emptied with the account: each key names the account whose conversation it is. */
const sessions = new Map<string, SecretarySession>()

/** The conversation under that key, which outlives the secretary's screen. */
export function secretarySession(key: string): SecretarySession {
  const session = sessions.get(key) ?? { greeted: false, log: [] }
  sessions.set(key, session)
  return session
}

export function secretarySessionKey(
  session: Pick<AccountSession, 'status' | 'email' | 'device_id'> | null | undefined,
): string {
  if (session?.status === 'valid') return `account:${session.email.trim().toLowerCase()}`
  return `device:${session?.device_id || 'anonymous'}`
}
