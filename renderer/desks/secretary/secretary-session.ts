import { namesAccount } from '../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../common/account/account-session.ts'
import { createStore, type Store } from '../../../common/store.ts'
import type { SecretaryCard } from './secretary-keywords.ts'

/** What was said to the secretary, and by her. */
export interface ChatLine {
  readonly role: 'me' | 'bot'
  readonly text: string
  /** A picture that the user sent along, as a data address. */
  readonly image?: string
  readonly card?: SecretaryCard
}

/** A picture that the next message takes along. */
export interface AttachedImage {
  readonly dataUrl: string
  readonly mime: string
  readonly b64: string
}

export interface SecretarySession {
  /** The opening lines have been played. */
  readonly greeted: boolean
  readonly log: readonly ChatLine[]
  /** She is thinking about the last line. */
  readonly waiting: boolean
  readonly attached: AttachedImage | null
}

const emptySession: SecretarySession = { greeted: false, log: [], waiting: false, attached: null }

/** Not emptied with the account: each key names the account whose conversation it is. */
const sessions = new Map<string, Store<SecretarySession>>()

/** The conversation under that key, which outlives the secretary's screen. */
export function secretarySession(key: string): Store<SecretarySession> {
  const session = sessions.get(key) ?? createStore(emptySession)
  sessions.set(key, session)
  return session
}

export function secretarySessionKey(
  session: Pick<AccountSession, 'status' | 'email' | 'device_id'> | null | undefined,
): string {
  if (session && namesAccount(session)) return `account:${session.email.trim().toLowerCase()}`
  return `device:${session?.device_id || 'anonymous'}`
}
