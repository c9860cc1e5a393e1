/*
 * Keeps one account's session on the support site and sends requests with its cookie. A send takes
 * the session in memory or signs in by trading a ticket for a cookie, and callers who need a
 * sign-in at the same time share one. An answer of 401 drops the session and leads to one more
 * sign-in and one more try.
 */
import { messageOf } from '../../common/error-message.ts'
import { SingleFlight } from '../../common/races.ts'
import { type SendSupportRequest, type SupportRequest, type SupportResponse, siteMessage } from './support-request.ts'
import type { SupportTicket } from './support-ticket.ts'

export interface Refusal {
  readonly ok: false
  readonly reason: string
  readonly message: string
}

export interface SupportSessionParts {
  readonly request: SendSupportRequest
  /** Key of the account that is signed in now. */
  readonly owner: () => string | null
  readonly fetchTicket: () => Promise<SupportTicket>
  /** Told what the site sends along at a sign-in. */
  readonly keepNotifyToken: (owner: string, token: unknown) => void
  readonly warn: (message: string, data: unknown) => void
}

/** The account's session on the support site. Lives in memory, for one account at a time. */
export interface SupportSession {
  /** Signs in where that is needed, once more when the site no longer knows the session. */
  send(
    owner: string,
    request: SupportRequest,
  ): Promise<{ readonly ok: true; readonly response: SupportResponse } | Refusal>
}

type SignedIn = { readonly ok: true; readonly owner: string; readonly cookie: string }

const sessionCookieName = '__Host-kbn'
const unreachable: Refusal = { ok: false, reason: 'network_error', message: '고객지원에 연결하지 못했어요.' }

export function createSupportSession(parts: SupportSessionParts): SupportSession {
  const { request, warn } = parts
  // The result names its owner because a caller may join a sign-in that was begun for another
  // account.
  const signIns = new SingleFlight<{ readonly owner: string; readonly result: SignedIn | Refusal }>()
  let session: SignedIn | null = null

  async function signIn(owner: string): Promise<SignedIn | Refusal> {
    const ticket = await parts.fetchTicket()
    if (!ticket.ok) return ticket
    // The ticket speaks for whoever is signed in by now.
    if (parts.owner() !== owner) {
      return { ok: false, reason: 'account_changed', message: '계정이 바뀌어 고객지원 요청을 취소했어요.' }
    }
    const response = await request({ method: 'POST', path: '/api/auth/app', body: { ticket: ticket.ticket } }).catch(
      (error: unknown) => {
        warn('[support] 고객지원 로그인 연결 실패', { message: messageOf(error) })
        return null
      },
    )
    if (!response) return unreachable
    const { status, body } = response
    const cookie = sessionCookie(response.cookies)
    // Success without the cookie is also a refusal, as later requests would have nothing to
    // identify themselves with.
    if (status < 200 || status > 299 || !cookie) {
      warn('[support] 고객지원 로그인 거절', { status, code: body.code })
      const message = siteMessage(body) || '고객지원에 로그인하지 못했어요.'
      return { ok: false, reason: 'support_login_failed', message }
    }
    parts.keepNotifyToken(owner, body.notifyToken)
    return { ok: true, owner, cookie }
  }

  async function sessionFor(owner: string): Promise<SignedIn | Refusal> {
    // If B asks while A's sign-in runs, B gets A's result, goes round again and starts its own.
    // The condition is tested anew each time, because another caller may have stored B's session
    // meanwhile.
    while (session?.owner !== owner) {
      session = null
      const signedIn = await signIns.run(async () => ({ owner, result: await signIn(owner) }))
      // It may have been another account's sign-in that was waited for.
      if (signedIn.owner !== owner) continue
      if (!signedIn.result.ok) return signedIn.result
      session = signedIn.result
    }
    return session
  }

  return {
    async send(owner, wanted) {
      // Two rounds at most. A 401 in the second is returned with ok: true, so ok means that the
      // site answered, not that it agreed; callers have to look at the status.
      for (let round = 1; ; round += 1) {
        const current = await sessionFor(owner)
        if (!current.ok) return current
        try {
          // The cookie replaces any headers in the wanted request; they are not merged.
          const response = await request({ ...wanted, headers: { cookie: current.cookie } })
          if (response.status !== 401 || round === 2) return { ok: true, response }
        } catch (error) {
          // Not tried again: a POST whose answer got lost may already have taken effect on the
          // site.
          warn('[support] 고객지원 연결 실패', { message: messageOf(error) })
          return unreachable
        }
        // Another send may have stored a fresh session by now; clearing that one would force a
        // needless sign-in.
        if (session === current) session = null
      }
    },
  }
}

/**
 * Gives the bare name=value pair, the form a cookie request header takes: "__Host-kbn=abc; Path=/"
 * becomes "__Host-kbn=abc". A pair with no value counts as no cookie.
 */
function sessionCookie(cookies: readonly string[]): string | null {
  const start = `${sessionCookieName}=`
  const pairs = cookies.map((cookie) => cookie.split(';')[0]?.trim() ?? '')
  return pairs.find((pair) => pair.startsWith(start) && pair !== start) ?? null
}
