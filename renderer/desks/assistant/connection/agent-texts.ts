/*
 * Puts the state of a download, the account's plan and its limits into the short words and the
 * percentage of the connection bar. The functions keep no state and have an answer for values they
 * don't know: a strange plan or limit is shown by its own name, and a strange effort becomes the
 * default.
 */
import { effortLevels } from '../../../../common/assistant/agent-account.ts'
import type { AgentAccount, ReasoningEffort } from '../store/assistant-records.ts'
import type { ConnectionState } from '../store/assistant-state.ts'

/** What the connection bar says of the agent program and of the account that it works with. */

const mebibyte = 1_048_576
const formatMegabytes = (bytes: number): string => `${Math.round(bytes / mebibyte)}MB`

export function downloadText(install: ConnectionState['install']): string {
  if (!install || install.received <= 0) return '받는 중…'
  const total = install.total === null ? '' : ` / ${formatMegabytes(install.total)}`
  return `받는 중 · ${formatMegabytes(install.received)}${total}`
}

/** While nobody knows the whole, the bar shows that something has begun. */
export function downloadPercent(install: ConnectionState['install']): number {
  // A total of null or 0 gives the fixed 8, which also avoids dividing by zero. The cap holds the
  // bar at 100 if more arrives than was announced.
  return install?.total ? Math.min(100, Math.round((install.received / install.total) * 100)) : 8
}

/**
 * A named subscription rules this out, whatever the way of signing in: "Solo" by "console" isn't
 * paid by use.
 */
const isPaidByUse = ({ authMethod, subscriptionType }: AgentAccount) =>
  subscriptionType === null && /console|api/i.test(authMethod ?? '')

const plans = [
  ['max', 'Claude Max'],
  ['pro', 'Claude Pro'],
  ['team', 'Claude Team'],
  ['enterprise', 'Claude Enterprise'],
  ['free', 'Claude 무료'],
] as const

export function agentPlanLabel(account: AgentAccount): string | null {
  const { subscriptionType } = account
  if (subscriptionType === null) return isPaidByUse(account) ? 'Console 계정' : null
  const type = subscriptionType.toLowerCase()
  // Only "max" is matched by its start, so "Max_20x" is "Claude Max". The other plans must match
  // whole, and what matches none keeps its own spelling behind "Claude".
  const plan = plans.find(([start]) => (start === 'max' ? type.startsWith(start) : type === start))
  return plan?.[1] ?? `Claude ${subscriptionType}`
}

export function agentAccountWarning(account: AgentAccount): string | null {
  if (account.subscriptionType?.toLowerCase() === 'free') {
    return '무료 계정은 Claude Code를 쓸 수 없어요. Pro 이상 구독 계정으로 다시 로그인해 주세요.'
  }
  return isPaidByUse(account)
    ? 'Console 계정은 쓴 만큼 Anthropic에 따로 요금이 나가요. 구독 한도로 쓰려면 구독 계정으로 다시 로그인해 주세요.'
    : null
}

/** "seven_day_opus" is the week's limit of one model. */
export function usageWindowLabel(id: string): string {
  if (id === 'five_hour') return '5시간'
  if (id === 'seven_day') return '7일'
  // "seven_day_opus" yields "opus" and so "7일(Opus)". An id of another form yields undefined and
  // is returned as it came.
  const word = /^seven_day_(.+)$/.exec(id)?.[1]
  return word ? `7일(${word.charAt(0).toUpperCase()}${word.slice(1)})` : id
}

const effortLabels: Readonly<Record<ReasoningEffort, string>> = {
  default: '추천',
  low: '낮음',
  medium: '보통',
  high: '높음',
  xhigh: '아주 높음',
  max: '최대',
}
export const effortLabel = (effort: ReasoningEffort): string => effortLabels[effort]
/**
 * Finds the value among the known levels, which gives it its type without a cast.
 */
export const effortOf = (value: string): ReasoningEffort => effortLevels.find((effort) => effort === value) ?? 'default'
