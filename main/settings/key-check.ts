import { isRecord, listOf, recordOf, textOrNull } from '../../common/json-fields.ts'
import type { KeyCheckResult } from '../../common/settings/key-check-result.ts'

export interface KeyCheckParts {
  readonly request?: typeof fetch
  /** Stands for both of Google's services in a development build. */
  readonly address?: string | undefined
}

/** Finds out with one cheap question whether a service takes a key. Every failure is an answer too. */
export interface KeyCheck {
  checkApiKey(kind: string, key: string): Promise<KeyCheckResult>
  /** What stops a job before it starts: only what the user must change. */
  quickKeyCheck(geminiKey: string): Promise<string | null>
}

const keyCheckTimeoutMs = 12_000
const keyQuotaReasons = ['quotaExceeded', 'rateLimitExceeded', 'RESOURCE_EXHAUSTED']
const keyForbiddenReasons = ['SERVICE_DISABLED', 'accessNotConfigured', 'PERMISSION_DENIED']
const legacyKeyPrefix = 'AIza'

const valid: KeyCheckResult = { ok: true, status: 'valid', message: '사용 가능한 키예요.' }
const quota: KeyCheckResult = { ok: false, status: 'quota', message: '키는 유효하지만 할당량을 초과했어요.' }
const empty: KeyCheckResult = { ok: false, status: 'empty', message: '먼저 키를 입력해 주세요.' }
const networkError: KeyCheckResult = {
  ok: false,
  status: 'network_error',
  message: '확인할 수 없어요. 인터넷 연결을 점검해 주세요.',
}
const invalid = (message: string): KeyCheckResult => ({ ok: false, status: 'invalid', message })

/** Keys of the older form, which Google stops taking. */
export function isLegacyGeminiKeyForm(key: string): boolean {
  return key.trim().startsWith(legacyKeyPrefix)
}

interface KeyAnswer {
  readonly status: number
  readonly reason: string
}

interface Verdict {
  readonly result: KeyCheckResult
  /** The key itself is at fault, so trying again changes nothing. */
  readonly definite: boolean
}

export function createKeyCheck({ request = fetch, address }: KeyCheckParts): KeyCheck {
  async function keyCheckGet(url: string): Promise<KeyAnswer | null> {
    try {
      const answer = await request(url, { signal: AbortSignal.timeout(keyCheckTimeoutMs) })
      const body: unknown = await answer.json().catch(() => null)
      // Some networks answer everything with a page of their own, which says nothing about the key.
      if (answer.ok && !isRecord(body)) return null
      return { status: answer.status, reason: keyErrorReason(recordOf(body).error) }
    } catch {
      // The error's text may hold the address, and with it the key.
      return null
    }
  }

  async function checkGeminiKey(key: string): Promise<Verdict> {
    const query = new URLSearchParams({ pageSize: '1', key })
    const answer = await keyCheckGet(`${address ?? 'https://generativelanguage.googleapis.com'}/v1beta/models?${query}`)
    return judge(answer, 'Generative Language API가', (reason) => geminiInvalidMessage(reason, key))
  }

  async function checkYoutubeKey(key: string): Promise<Verdict> {
    const query = new URLSearchParams({ part: 'snippet', key })
    const answer = await keyCheckGet(`${address ?? 'https://www.googleapis.com'}/youtube/v3/i18nLanguages?${query}`)
    return judge(answer, 'YouTube Data API v3가', () => invalidKeyMessage)
  }

  return {
    checkApiKey: async (kind, key) => {
      const trimmed = key.trim()
      if (trimmed === '') return empty
      if (kind === 'gemini') return (await checkGeminiKey(trimmed)).result
      if (kind === 'youtube') return (await checkYoutubeKey(trimmed)).result
      return invalid('지원하지 않는 키 종류예요.')
    },
    quickKeyCheck: async (geminiKey) => {
      const trimmed = geminiKey.trim()
      if (trimmed === '') return empty.message
      const { result, definite } = await checkGeminiKey(trimmed)
      return definite ? result.message : null
    },
  }
}

const invalidKeyMessage = '유효하지 않은 키예요.'

function judge(answer: KeyAnswer | null, service: string, invalidMessage: (reason: string) => string): Verdict {
  if (!answer) return { result: networkError, definite: false }
  const { status, reason } = answer
  if (status === 200) return { result: valid, definite: false }
  if (status === 429 || keyQuotaReasons.includes(reason)) return { result: quota, definite: false }
  if (status === 403 && keyForbiddenReasons.includes(reason)) {
    const message = `이 키의 프로젝트에 ${service} 활성화돼 있지 않아요.`
    return { result: { ok: false, status: 'forbidden', message }, definite: true }
  }
  if ([400, 401, 403].includes(status)) return { result: invalid(invalidMessage(reason)), definite: true }
  return { result: invalid(`확인 실패 (HTTP ${status})`), definite: false }
}

function geminiInvalidMessage(reason: string, key: string): string {
  if (reason === 'API_KEY_INVALID' && isLegacyGeminiKeyForm(key)) {
    return `유효하지 않은 키예요. 예전 형식(${legacyKeyPrefix}…) 키는 2026년 9월부터 구글이 받지 않아요 — AI Studio에서 새 키를 만들어 넣어 주세요.`
  }
  if (reason === 'ACCESS_TOKEN_TYPE_UNSUPPORTED') {
    return '구글이 이 키를 받지 않았어요(ACCESS_TOKEN_TYPE_UNSUPPORTED). 키를 끝까지 정확히 붙여 넣었는지 확인하고, 그래도 안 되면 AI Studio에서 키를 새로 만들어 넣어 주세요.'
  }
  return invalidKeyMessage
}

function keyErrorReason(error: unknown): string {
  const { details, errors, status } = recordOf(error)
  const named = listOf(details).map((detail) => (isRecord(detail) ? textOrNull(detail.reason) : null))
  return named.find((reason) => reason) || textOrNull(recordOf(listOf(errors)[0]).reason) || textOrNull(status) || ''
}
