/*
 * Reads the inquiry areas, sends inquiries and counts unread answers on the support site.
 * Configuration and inquiries go through a session that signs in when needed, while the unread
 * count uses only the stored notify token. That token arrives during a session's sign-in and is
 * saved here, so nothing can be counted for an account until one has been kept for it. Extras
 * follow in a second request, once the inquiry has its number.
 */
import { messageOf } from '../../common/error-message.ts'
import { type JsonRecord, listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import {
  fallbackAreaId,
  type InquiryResult,
  isInquiryKind,
  type PreparedSupport,
  type SupportArea,
  type SupportInquiry,
  supportBodyMax,
  supportTitleMax,
} from '../../common/support/inquiry.ts'
import type { NotifyToken, NotifyTokenFile } from './notify-token.ts'
import { supportProjectId } from './support-pages.ts'
import { siteMessage } from './support-request.ts'
import { createSupportSession, type Refusal, type SupportSessionParts } from './support-session.ts'

/**
 * The client supplies keepNotifyToken itself, so its callers hand over the token file instead.
 */
export interface SupportClientParts extends Omit<SupportSessionParts, 'keepNotifyToken'> {
  readonly appVersion: string
  readonly notifyToken: NotifyTokenFile
}

export interface SupportClient {
  config(): Promise<{ readonly ok: true; readonly areas: readonly SupportArea[] } | Refusal>
  send(inquiry: SupportInquiry, prepared: PreparedSupport | null): Promise<InquiryResult>
  /** Inquiries with an answer that the user hasn't read; null when that can't be known. */
  unread(): Promise<number | null>
}

const browserNote = ' 브라우저에서 이어서 보낼 수 있어요.'
const signedOut = { ok: false, reason: 'signed_out', message: '앱에 로그인한 뒤 보낼 수 있어요.' } as const
const notifyTokenPattern = /^kbn_[\w-]{16,200}$/
/**
 * One to 40 characters, the first a lowercase letter or a digit. An inquiry with area "billing"
 * keeps it, while "Billing" is sent under the fallback area.
 */
const areaForm = /^[a-z0-9][a-z0-9_-]{0,39}$/

/** Writes to the makers on the user's behalf. Every failure is an answer with a text for the user. */
export function createSupportClient(parts: SupportClientParts): SupportClient {
  const { owner, warn, appVersion, notifyToken, request } = parts

  // A failed write is only logged: it costs the unread count, but must not fail the sign-in or the
  // request that led here.
  function saveNotifyToken(token: NotifyToken | null): void {
    try {
      notifyToken.save(token)
    } catch (error) {
      warn('[support] 알림 토큰 저장 실패', { message: messageOf(error) })
    }
  }

  const session = createSupportSession({
    ...parts,
    keepNotifyToken: (account, token) => {
      // The value comes straight from the site's reply. When it is absent or has another form, the
      // token kept so far stays.
      if (typeof token === 'string' && notifyTokenPattern.test(token)) saveNotifyToken({ owner: account, token })
    },
  })

  // The inquiry exists by the time this runs, so trouble here is told as 'failed' and not as a
  // refusal; a user who sent everything again would create a second inquiry.
  async function attach(account: string, no: number, extras: JsonRecord): Promise<'saved' | 'failed'> {
    const answer = await session.send(account, { method: 'POST', path: `/api/tickets/${no}/diagnostics`, body: extras })
    if (answer.ok && answer.response.status === 201) {
      // The site can accept the request and still report that it lost the screenshot.
      return answer.response.body.screenshot === 'failed' ? 'failed' : 'saved'
    }
    const why = answer.ok ? { status: answer.response.status } : { reason: answer.reason }
    warn('[support] 진단 정보 붙이기 실패', { no, ...why })
    return 'failed'
  }

  return {
    async config() {
      const account = owner()
      if (account === null) return signedOut
      const answer = await session.send(account, { method: 'GET', path: '/api/config' })
      if (!answer.ok) return answer
      const { status, body } = answer.response
      if (status < 200 || status > 299) {
        return { ok: false, reason: 'config_failed', message: siteMessage(body) || '문의 종류를 받지 못했어요.' }
      }
      const project = listOf(body.projects).find((entry) => recordOf(entry).id === supportProjectId)
      return { ok: true, areas: listOf(recordOf(project).areas).flatMap(supportArea) }
    },

    async send(inquiry, prepared) {
      const title = inquiry.title.trim()
      const body = inquiry.body.trim()
      // Judged on the trimmed texts and before the account is looked up, so a title of blanks is
      // refused without any request.
      const problem = inquiryProblem(inquiry.kind, title, body)
      if (problem) return { ok: false, reason: 'invalid', message: problem, browser: false }
      const account = owner()
      if (account === null) return { ...signedOut, browser: true }

      const answer = await session.send(account, {
        method: 'POST',
        path: '/api/tickets',
        body: {
          project: supportProjectId,
          area: areaForm.test(inquiry.area) ? inquiry.area : fallbackAreaId,
          kind: inquiry.kind,
          title,
          body,
          appVersion: appVersion.slice(0, 40),
        },
      })
      // The refusal keeps its reason; the text gains the hint that the browser is another way.
      if (!answer.ok) return { ...answer, message: answer.message + browserNote, browser: true }
      const { status, body: reply } = answer.response
      const { no } = reply
      // The number is needed for the path of the extras and for the answer to the caller, so a 201
      // whose number is missing, 0 or a text such as "12" counts as a failure too.
      if (status !== 201 || typeof no !== 'number' || !Number.isSafeInteger(no) || no <= 0) {
        const message = siteMessage(reply) || '문의를 보내지 못했어요.'
        const reason = textOrNull(reply.code) ?? 'create_failed'
        // The site refuses this text; it would do so in the browser too.
        if (status === 400 || status === 403) return { ok: false, reason, message, browser: false }
        return { ok: false, reason, message: message + browserNote, browser: true }
      }

      // Extras need both the user's consent in the inquiry and something prepared; without either
      // one they are left out.
      const screenshot = inquiry.withScreenshot ? prepared?.screenshot : null
      const diagnostics = inquiry.withDiagnostics ? prepared?.diagnostics : null
      if (!screenshot && !diagnostics) return { ok: true, no, extras: 'skipped' }
      // Spreading null adds nothing, so a lone screenshot gives a body with that one field.
      const extras = { ...diagnostics, ...(screenshot && { screenshot }) }
      return { ok: true, no, extras: await attach(account, no, extras) }
    },

    async unread() {
      const account = owner()
      const kept = account === null ? null : notifyToken.load()
      // A token kept for another account is left in place and not used. The answer is null, not 0,
      // since nothing is known about this account.
      if (!kept || kept.owner !== account) return null
      const headers = { authorization: `Bearer ${kept.token}` }
      // Goes round the session on purpose of the token: asking for the count never triggers a
      // sign-in. A network failure becomes null without a warning.
      const response = await request({ method: 'GET', path: '/api/unread', headers }).catch(() => null)
      // A sign-in may have brought a new one meanwhile.
      if (response?.status === 401 && notifyToken.load()?.token === kept.token) saveNotifyToken(null)
      if (!response || response.status < 200 || response.status > 299) return null
      const { count } = response.body
      // Whatever isn't a count becomes null: 3.7 gives 3, while -1 and the text "3" give null.
      return typeof count === 'number' && Number.isFinite(count) && count >= 0 ? Math.floor(count) : null
    },
  }
}

/**
 * Gives the first problem as a text for the user, or null. Lengths are in UTF-16 units, so many
 * emoji count as two.
 */
function inquiryProblem(kind: unknown, title: string, body: string): string | null {
  if (!isInquiryKind(kind)) return '문의 종류를 골라 주세요.'
  if (!title || title.length > supportTitleMax) return `제목은 1~${supportTitleMax}자로 적어 주세요.`
  if (!body || body.length > supportBodyMax) return '내용은 1~10,000자로 적어 주세요.'
  return null
}

/**
 * An empty array makes flatMap skip the entry, so one malformed area doesn't cost the others.
 */
function supportArea(value: unknown): readonly SupportArea[] {
  const { id, name } = recordOf(value)
  return typeof id === 'string' && typeof name === 'string' ? [{ id, name }] : []
}
