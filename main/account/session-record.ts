/*
 * Translates what the account service says into the session that the application works with.
 * Answers and kept records go through the same normalising step, so both end up in one shape
 * whatever fields are missing or malformed. A check then moves the current session to its next
 * status, and a kept record starts as unvalidated until such a check confirms it. The functions
 * hold no state: they return a new session or the one they were given.
 */
import type {
  AccountProfile,
  AccountRole,
  AccountSession,
  ServerLlmFlags,
  UpdateHint,
} from '../../common/account/account-session.ts'
import { normalisePermissions } from '../../common/account/permissions.ts'
import { isRecord, type JsonRecord, recordOf, textOrNull, textsOf, trimmedText } from '../../common/json-fields.ts'
import type { AccountReply } from './account-service.ts'

const emptyProfile: AccountProfile = {
  nickname: null,
  company_name: null,
  company_slogan: null,
  avatar_url: null,
  logo_url: null,
}

export const signedOutSession = (deviceId: string): AccountSession => ({
  status: 'none',
  email: '',
  profile: emptyProfile,
  role: null,
  badges: [],
  permissions: [],
  device_id: deviceId,
  update_feed_url: null,
})

export function normaliseProfile(value: unknown): AccountProfile {
  const profile = recordOf(value)
  // The older field studio_name is read only where company_name gives null.
  return {
    nickname: textOrNull(profile.nickname),
    company_name: textOrNull(profile.company_name) ?? textOrNull(profile.studio_name),
    company_slogan: textOrNull(profile.company_slogan),
    avatar_url: textOrNull(profile.avatar_url),
    logo_url: textOrNull(profile.logo_url),
  }
}

/** The account as the service describes it, in its answers and in what was kept of them. */
export function confirmedSession(data: JsonRecord, deviceId: string): AccountSession {
  const role = trimmedText(data.role) || null
  const hint = updateHint(data.update_available)
  // Optional keys are spread in only when there is something to say, since spreading false or null
  // adds nothing. A missing roles list thus stays distinct from an empty one.
  return {
    status: 'valid',
    email: trimmedText(data.email).toLowerCase(),
    profile: normaliseProfile(data.profile),
    role,
    ...(Array.isArray(data.roles) && { roles: data.roles.flatMap(accountRole) }),
    badges: textsOf(data.badges),
    permissions: normalisePermissions(data.permissions, role),
    device_id: deviceId,
    ...(hint && { update_available: hint }),
    update_feed_url: trimmedText(data.update_feed_url) || null,
    ...(isRecord(data.server_llm) && { server_llm: serverLlmFlags(data.server_llm) }),
  }
}

/**
 * What a check with the service means for the session. Only a plain refusal ends it; a service that is down, busy or
 * broken says nothing new, so an earlier refusal or demand for an update stands.
 */
export function sessionAfterCheck(current: AccountSession, reply: AccountReply, downloadPage: string): AccountSession {
  if (reply.ok) {
    const confirmed = confirmedSession(reply.data, current.device_id)
    // A success without an email names no account, so it is treated like no answer at all.
    return confirmed.email ? confirmed : unanswered(current)
  }
  const refusal = recordOf(reply.data)
  if (reply.reason === 'update_required') {
    // Email, profile and the rest stay; only the status and the two addresses change.
    return {
      ...withStatus(current, 'update_required'),
      download_url: webAddress(refusal.download_url) ?? downloadPage,
      update_feed_url: trimmedText(refusal.update_feed_url) || null,
    }
  }
  // A 401 makes the session invalid. A 500 turns a valid session into an unvalidated one and
  // leaves an invalid one as it is.
  return reply.status === 401 || reply.status === 403 ? withStatus(current, 'invalid') : unanswered(current)
}

const unanswered = (current: AccountSession) =>
  current.status === 'valid' ? withStatus(current, 'unvalidated') : current

function withStatus(session: AccountSession, status: AccountSession['status']): AccountSession {
  // The download address belongs to a demand for an update, so it goes with every change of
  // status; sessionAfterCheck sets a new one where the demand is repeated.
  const { download_url: _ended, ...rest } = session
  return { ...rest, status }
}

function serverLlmFlags(flags: JsonRecord): ServerLlmFlags {
  // Only a literal true enables: the text "true" or the number 1 counts as off.
  return { enabled: flags.enabled === true, disabled_tasks: textsOf(flags.disabled_tasks) }
}

function updateHint(value: unknown): UpdateHint | null {
  const hint = recordOf(value)
  const version = trimmedText(hint.version)
  const address = webAddress(hint.download_url)
  // A hint needs both parts; a version without a usable web address gives null.
  return version && address ? { version, download_url: address } : null
}

function accountRole(value: unknown): readonly AccountRole[] {
  const role = recordOf(value)
  const key = trimmedText(role.key)
  // A list of one or none, for flatMap: a role without a key drops out, while an empty name or
  // color is allowed.
  return key ? [{ key, name: trimmedText(role.name), color: trimmedText(role.color) }] : []
}

/** These addresses are opened in the user's browser. */
function webAddress(value: unknown): string | null {
  const text = trimmedText(value)
  return /^https?:\/\//i.test(text) && URL.canParse(text) ? text : null
}

/**
 * Compares the JSON texts, so the order of keys counts: equal values under keys in another order
 * are taken for a change.
 */
export const sameSession = (a: AccountSession, b: AccountSession) => JSON.stringify(a) === JSON.stringify(b)

/** The session of an earlier run, until the service confirms it. Null when the record names no account. */
export function keptSession(value: unknown, deviceId: string): AccountSession | null {
  // A status in the record isn't read, and the device id is the caller's, not the record's.
  const kept = confirmedSession(recordOf(value), deviceId)
  return kept.email ? withStatus(kept, 'unvalidated') : null
}
