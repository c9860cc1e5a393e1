import { isForTheUser } from '../../common/error-message.ts'
import { type JsonRecord, parseJson, recordOf, trimmedText } from '../../common/json-fields.ts'

export interface SupportRequest {
  readonly method: 'GET' | 'POST'
  readonly path: string
  readonly body?: JsonRecord
  readonly headers?: Readonly<Record<string, string>>
}

export interface SupportResponse {
  readonly status: number
  /** Empty when the site sent no JSON record. */
  readonly body: JsonRecord
  readonly cookies: readonly string[]
}

/** Fails only when no answer came in time. */
export type SendSupportRequest = (request: SupportRequest) => Promise<SupportResponse>

/** What the site wrote for the user; empty for the words of a server in trouble. */
export function siteMessage({ message }: JsonRecord): string {
  const text = trimmedText(message)
  return isForTheUser(text) ? text : ''
}

const supportRequestTimeoutMs = 20_000

export const supportSite =
  (origin: string): SendSupportRequest =>
  async ({ method, path, body, headers }) => {
    const response = await fetch(origin + path, {
      method,
      headers: { ...(body && { 'content-type': 'application/json' }), ...headers },
      ...(body && { body: JSON.stringify(body) }),
      redirect: 'manual',
      signal: AbortSignal.timeout(supportRequestTimeoutMs),
    })
    return {
      status: response.status,
      body: recordOf(parseJson(await response.text())),
      cookies: response.headers.getSetCookie(),
    }
  }
