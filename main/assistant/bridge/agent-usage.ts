/*
 * Turns the agent's loosely shaped reports on limits and tokens into the app's own records. Limits
 * arrive in two forms, a full answer with percentages and a running report with fractions, and
 * both end as windows from 0 to 100. Fields of the wrong type become null, a default or a left-out
 * entry, so one odd field doesn't spoil the rest. Token counts are normalised for each result and
 * then added up.
 */
import type { ExtraUsage, UsageSnapshot, UsageWindow } from '../../../common/assistant/agent-account.ts'
import type { TokenUsage } from '../../../common/assistant/thread-records.ts'
import { isRecord, type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull, wholeNumberOrNull } from '../../../common/json-shape.ts'

export const noUsage: UsageSnapshot = { available: false, subscriptionType: null, windows: [], extra: null }

const percent = (value: number) => Math.min(100, Math.max(0, value))
/**
 * A negative number is treated as missing, not as zero.
 */
const amount = (value: unknown) => {
  const found = numberOrNull(value)
  return found !== null && found >= 0 ? found : null
}

/** How much of the vendor account's limits is used, from the agent's own account of it. */
export function toUsageSnapshot(answer: JsonRecord, subscriptionType: string | null): UsageSnapshot {
  const limits = recordOf(answer.rate_limits)
  const windows = Object.entries(limits).flatMap(([id, window]): readonly UsageWindow[] => {
    const utilization = isRecord(window) ? numberOrNull(window.utilization) : null
    // Lets through `five_hour`, `seven_day` and names such as `seven_day_x`. The `extra_usage`
    // entry sits in the same record and drops out here; it is read separately below.
    if (!/^(?:five_hour|seven_day(?:_\w+)?)$/.test(id) || utilization === null) return []
    return [{ id, utilization: percent(utilization), resetsAt: textOrNull(recordOf(window).resets_at) }]
  })
  return {
    available: windows.length > 0,
    subscriptionType: textOrNull(answer.subscription_type) ?? subscriptionType,
    windows,
    extra: extraUsageOf(limits.extra_usage),
  }
}

function extraUsageOf(extra: unknown): ExtraUsage | null {
  if (!isRecord(extra)) return null
  const [limit, used] = [amount(extra.monthly_limit), amount(extra.used_credits)]
  // With neither an amount nor a clear on or off, there is nothing to tell.
  if (limit === null && used === null && typeof extra.is_enabled !== 'boolean') return null
  const given = numberOrNull(extra.utilization)
  // A limit of 0 is ruled out along with null, which avoids dividing by zero. For 5 used of 20
  // this gives 25, but a utilization that the agent states itself wins.
  const counted = limit && used !== null ? (used / limit) * 100 : null
  const utilization = given ?? counted
  return {
    enabled: extra.is_enabled === true,
    limit,
    used,
    utilization: utilization === null ? null : percent(utilization),
    currency: textOrNull(extra.currency) ?? 'USD',
    decimals: wholeNumberOrNull(extra.decimal_places) ?? 2,
    reason: textOrNull(extra.disabled_reason),
    spendLimitReached: extra.spend_limit_reached === true,
    everEnabled: extra.credits_ever_enabled === true,
  }
}

/** The windows that the agent reports while it works: fractions, and seconds since the epoch. */
export function rateLimitWindows(info: unknown): readonly UsageWindow[] {
  return Object.entries(recordOf(recordOf(info).unifiedWindows)).flatMap(([id, window]) => {
    const { utilization, resetsAt } = recordOf(window)
    const share = numberOrNull(utilization)
    if (share === null) return []
    // A missing time becomes NaN and so an invalid date, which is tested below because
    // `toISOString` would throw on it. Seconds are multiplied by 1000 for `Date`, and a share of
    // 0.42 becomes 42.
    const at = new Date((numberOrNull(resetsAt) ?? Number.NaN) * 1_000)
    return [{ id, utilization: percent(share * 100), resetsAt: Number.isNaN(at.getTime()) ? null : at.toISOString() }]
  })
}

const count = (value: unknown) => Math.round(amount(value) ?? 0)

/** Null when a result used nothing. */
export function tokenUsageOf(usage: unknown): TokenUsage | null {
  if (!isRecord(usage)) return null
  const cachedInputTokens = count(usage.cache_read_input_tokens)
  // Cached tokens are part of the input: 100 new, 50 written to the cache and 800 read from it
  // give 950 input, 800 of them cached. Adding the cached count to the total again would count it
  // twice.
  const inputTokens = count(usage.input_tokens) + count(usage.cache_creation_input_tokens) + cachedInputTokens
  const outputTokens = count(usage.output_tokens)
  const totalTokens = inputTokens + outputTokens
  return totalTokens === 0
    ? null
    : { totalTokens, inputTokens, cachedInputTokens, outputTokens, reasoningOutputTokens: 0 }
}

export function addTokens(total: TokenUsage | undefined, more: TokenUsage): TokenUsage {
  if (!total) return more
  return {
    totalTokens: total.totalTokens + more.totalTokens,
    inputTokens: total.inputTokens + more.inputTokens,
    cachedInputTokens: total.cachedInputTokens + more.cachedInputTokens,
    outputTokens: total.outputTokens + more.outputTokens,
    reasoningOutputTokens: 0,
  }
}
