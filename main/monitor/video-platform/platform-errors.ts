import { messageOf } from '../../../common/error-message.ts'
import { recordOf } from '../../../common/json-fields.ts'

/** A failure whose message is written for the user. */
export class MonitorUserError extends Error {
  override readonly name: string = 'MonitorUserError'
}

/** The platform's data service refused a question. */
export class PlatformApiError extends MonitorUserError {
  override readonly name = 'PlatformApiError'
  readonly status: number
  /** The service's own word for the refusal, such as "quotaExceeded". */
  readonly reason: string

  constructor(resource: string, status: number, reason: string, message: string) {
    super(`YouTube API ${resource} ${status}${message && `: ${message}`}`)
    this.status = status
    this.reason = reason
  }
}

/** A channel's feed couldn't be read. */
export class RssFetchError extends MonitorUserError {
  override readonly name = 'RssFetchError'
  /** Null when no answer came. */
  readonly status: number | null

  constructor(channelId: string, status: number | null) {
    super(`RSS 실패 (채널 ${channelId}, status ${status ?? 'network'})`)
    this.status = status
  }
}

/** The key's questions for today are used up. */
export function isQuotaError(error: unknown): boolean {
  const { reason } = recordOf(error)
  return [reason, messageOf(error)].some((text) => /quotaexceeded|exceeded your quota/i.test(String(text)))
}

const keyRefusals = ['accessNotConfigured', 'ipRefererBlocked', 'forbidden']

/** The key is wrong, has expired or isn't meant for these questions. */
export function isRefusedKeyError(error: unknown): boolean {
  if (!(error instanceof PlatformApiError) || isQuotaError(error)) return false
  const { status, reason, message } = error
  return (
    status === 401 || (status === 403 && keyRefusals.includes(reason)) || (status === 400 && /api key/i.test(message))
  )
}

/** The platform asks for a slower pace. An answer's status decides; only without one the words do. */
export function isThrottledError(error: unknown): boolean {
  const { status, statusCode } = recordOf(error)
  if (typeof status === 'number') return [429, 500, 503].includes(status)
  if (typeof statusCode === 'number') return statusCode === 429
  return /\b429\b|too many requests/i.test(messageOf(error))
}
