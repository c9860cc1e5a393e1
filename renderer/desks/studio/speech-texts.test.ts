import { expect, it } from 'vitest'
import { readSpeechAccount, readSpeechCost } from '../../../common/speech/narration.ts'
import {
  accountSummaryLine,
  errorHelpLink,
  estimateLabel,
  renderUsageLine,
  speechFailureText,
  usageAmountText,
  usageBoxAmount,
  usdText,
} from './speech-texts.ts'

it.each([
  [3000, 'utf8_bytes', '약 1,000자', '1,000글자'],
  [100, 'utf8_bytes', '약 33자', '33글자'],
  [1234, 'characters', '1,234자', '1,234자'],
  [12.34, 'credits', '12.3 크레딧', '12.3 크레딧'],
  [5, '', '5', '5'],
  [5, '분', '5 분', '5 분'],
])('tells %d %s as %s, and as %s in the usage box', (amount, unit, text, inBox) => {
  expect([usageAmountText(amount, unit), usageBoxAmount(amount, unit)]).toEqual([text, inBox])
})

it.each([
  [0.004, '$0.01 미만'],
  [0, '$0.00'],
  [0.25, '$0.25'],
])('tells %d dollars as %s', (usd, text) => expect(usdText(usd)).toBe(text))

it('tells what a script will cost and has cost', () => {
  const cost = { billable_total: 1234, unit_label: 'characters', usd_total: 0.25, units_cached: 2, units_total: 5 }
  expect(estimateLabel(readSpeechCost({ ...cost, as_of: '2026-12' }))).toBe(
    '예상 1,234자 (≈ $0.25) · 저장본 재사용 2/5 · 단가 2026-12 기준',
  )
  expect(estimateLabel(readSpeechCost({ ...cost, free: true }))).toBe('이 대본은 돈이 안 들어요')
  expect(renderUsageLine({ local_units: 10, unit_label: 'credits', local_usd: null })).toBe('이번에 쓴 양 10 크레딧')
  expect(renderUsageLine({ local_units: 0, unit_label: 'credits', local_usd: 0 })).toBeNull()
})

const account = { provider: 'elevenlabs', plan: 'payg', remaining: 10, used: 5, limit: 20, unit: 'credits', voices: 2 }
it.each([
  [{}, '종량제 플랜 · 남은 10 크레딧 · 내 클론 2개'],
  [{ remaining: null, voices: null }, '종량제 플랜 · 5 크레딧 / 20 크레딧'],
  [{ provider: 'typecast', plan: 'FREE', remaining: null, used: null }, 'API 무료 플랜 · 내 클론 2개'],
  [
    { plan: 'Creator', reset_at: '2026-07-03T10:00:00+09:00' },
    'Creator 플랜 · 남은 10 크레딧 · 7월 3일 갱신 · 내 클론 2개',
  ],
  [{ plan: '', reset_at: 'soon', remaining: null, used: null, voices: null }, ''],
])('sums up an account with %o', (told, line) => {
  expect(accountSummaryLine(readSpeechAccount({ ...account, ...told }))).toBe(line)
})

const error = { kind: 'forbidden', provider: 'typecast', message: '안 돼요', retryable: false, batch_fatal: false }
it('says what went wrong, and where the user can mend it', () => {
  expect(speechFailureText({ ...error, retryable: true })).toBe('녹음 실패: 안 돼요 — 잠시 뒤 다시 눌러 주세요')
  expect(speechFailureText({ ...error, kind: 'cancelled', message: '녹음을 중단했어요.' })).toBe('녹음을 중단했어요.')
  const message = '러너 응답이 시간 안에 오지 않았어요 — 다시 시도해주세요. (tts.render_lines timed out after 30 s)'
  expect(speechFailureText({ ...error, kind: 'timeout', message, retryable: true })).toBe(
    '녹음 실패: 러너 응답이 시간 안에 오지 않았어요 — 다시 시도해주세요.',
  )
  expect(speechFailureText({ ...error, kind: 'unknown', message: 'HTTP 429 Too Many Requests' })).toContain('붐벼요')
  expect(errorHelpLink(error)).toBeNull()
  expect(errorHelpLink({ ...error, help_url: 'https://a' })?.label).toBe('플랜 페이지 열기')
})
