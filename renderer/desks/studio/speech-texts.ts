import { groupedNumber } from '../../../common/number-text.ts'
import type { NarrationUsage, SpeechAccount, SpeechCost, TtsStudioError } from '../../../common/speech/narration.ts'
import { refusalText } from '../../voice/speech-refusal.ts'

const unitNames: Readonly<Record<string, string>> = {
  credits: '크레딧',
  credit: '크레딧',
  characters: '자',
  billable_characters: '자',
}

const oneDecimal = new Intl.NumberFormat('ko-KR', { maximumFractionDigits: 1 })

/** "1,234자", "12.3 크레딧". Some services count bytes, of which a Korean letter has three. */
export function usageAmountText(amount: number, unitLabel: string): string {
  if (unitLabel === 'utf8_bytes') return `약 ${groupedNumber(Math.round(amount / 3))}자`
  const unit = unitNames[unitLabel] ?? unitLabel
  const figure = oneDecimal.format(amount)
  return unit === '자' || !unit ? figure + unit : `${figure} ${unit}`
}

/** An amount for the usage box, where bytes become a round number of letters. */
export function usageBoxAmount(amount: number, unitLabel: string): string {
  if (unitLabel !== 'utf8_bytes') return usageAmountText(amount, unitLabel)
  const letters = amount / 3
  return `${groupedNumber(letters >= 100 ? Math.round(letters / 10) * 10 : Math.round(letters))}글자`
}

export function usdText(usd: number): string {
  return usd > 0 && usd < 0.005 ? '$0.01 미만' : `$${usd.toFixed(2)}`
}

const withUsd = (text: string, usd: number | null) => (usd === null ? text : `${text} (≈ ${usdText(usd)})`)

/** Null when nothing was used. */
export function renderUsageLine(usage: NarrationUsage | null): string | null {
  if (!usage || usage.local_units <= 0) return null
  return withUsd(`이번에 쓴 양 ${usageAmountText(usage.local_units, usage.unit_label)}`, usage.local_usd)
}

export function estimateLabel(cost: SpeechCost): string {
  if (cost.free) return '이 대본은 돈이 안 들어요'
  return [
    withUsd(`예상 ${usageAmountText(cost.billable_total, cost.unit_label)}`, cost.usd_total),
    cost.units_cached > 0 && `저장본 재사용 ${cost.units_cached}/${cost.units_total}`,
    cost.as_of && `단가 ${cost.as_of} 기준`,
  ]
    .filter(Boolean)
    .join(' · ')
}

const helpLabels: Readonly<Record<string, string>> = {
  invalid_key: '키 발급 페이지 열기',
  no_credit: '충전 페이지 열기',
  plan_limit: '플랜 페이지 열기',
  forbidden: '플랜 페이지 열기',
}

export interface HelpLink {
  readonly label: string
  readonly url: string
}

/** Where the user can do something about the failure. */
export function errorHelpLink({ kind, help_url }: TtsStudioError): HelpLink | null {
  return help_url ? { label: helpLabels[kind] ?? '자세히 보기', url: help_url } : null
}

/** What a recording or a sample that failed is called on the screen. */
export function speechFailureText(error: TtsStudioError): string {
  const { kind, message, retryable } = error
  const told = kind === 'cancelled' ? message : `녹음 실패: ${refusalText(error)}`
  // Most sentences say by themselves when to try again.
  return retryable && !told.includes('다시') ? `${told} — 잠시 뒤 다시 눌러 주세요` : told
}

const planLabels: Readonly<Record<string, string>> = { free: '무료', payg: '종량제' }

/** "7월 3일" in local time; empty for what is no date. */
function resetDateText(moment: string | null): string {
  const day = moment ? new Date(moment) : null
  return day && !Number.isNaN(day.getTime()) ? `${day.getMonth() + 1}월 ${day.getDate()}일` : ''
}

interface SummaryOptions {
  readonly balance?: boolean
  readonly localUsage?: boolean
}

/** What a service says of the user's account, in one line that may be empty. */
export function accountSummaryLine(
  account: SpeechAccount,
  { balance = true, localUsage = true }: SummaryOptions = {},
): string {
  const { plan, reset_at, voices, local_usage: own } = account
  const planName = plan && `${planLabels[plan.toLowerCase()] ?? plan} 플랜`
  const renewal = resetDateText(reset_at)
  return [
    planName && (account.provider === 'typecast' ? `API ${planName}` : planName),
    balance && balanceText(account),
    renewal && `${renewal} 갱신`,
    voices !== null && `내 클론 ${voices}개`,
    localUsage && own && own.month > 0 && `이 앱에서 이번 달 ${usageAmountText(own.month, own.unit_label)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

function balanceText({ remaining, used, limit, unit }: SpeechAccount): string | null {
  if (remaining !== null) return `남은 ${usageAmountText(remaining, unit)}`
  if (used === null || limit === null) return null
  return `${usageAmountText(used, unit)} / ${usageAmountText(limit, unit)}`
}

/** Null when the service names no engines. */
export function accountEnginesLine({ models }: SpeechAccount): string | null {
  return models.length > 0 ? `쓸 수 있는 엔진 · ${models.map(({ id, label }) => label || id).join(' · ')}` : null
}
