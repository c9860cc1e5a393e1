/*
 * Words the channel's recent revenue as a label, a value and a note on its source. Growth in the
 * recorded views comes first; without it the new uploads are counted, and without those a dash is
 * shown.
 */
import type { ChannelSnapshot } from '../../../../../common/monitor/monitor-records.ts'
import { formatViewTimes, formatWon, recentDaysLabel } from '../../../../../common/monitor/monitor-texts.ts'
import { uploadsRevenueWithinDays, weekDays, weeklyGrowth } from '../../../../../common/monitor/revenue.ts'
import type { ChannelVideo } from '../../../../../common/references/reference-records.ts'

interface RecentRevenueInput {
  readonly days: readonly ChannelSnapshot[]
  readonly uploads: readonly ChannelVideo[]
  readonly rate: number
  readonly now: number
}

/** What the channel has earned lately: from how its views grew, else from its new videos alone. */
export function recentRevenueTexts({ days, uploads, rate, now }: RecentRevenueInput) {
  const growth = weeklyGrowth(days)
  const label = `${recentDaysLabel(growth?.span ?? weekDays)} 수익`
  // The rate plays no part on this path, as the uploads are valued by their own views.
  if (!growth) {
    if (uploads.length === 0) return { label, value: '—', note: '확인 중' }
    const { rev, n, views } = uploadsRevenueWithinDays(uploads, weekDays, now)
    return { label, value: won(rev), note: `새 영상 ${n}개 · ${formatViewTimes(views)}` }
  }
  // A rate below 1 won needs two decimals to say anything, as in 0.18; from 1 won on, one is
  // enough.
  const perView = `${rate.toFixed(rate >= 1 ? 1 : 2)}원`
  const span = growth.span === weekDays ? '실제 7일 조회' : `${growth.span}일 기록 실제 합계 · 조회`
  // Uses the span of the growth rather than a fixed week, so that the share and the sum cover the
  // same days.
  const share = uploads.length > 0 ? won(uploadsRevenueWithinDays(uploads, growth.span, now).rev) : null
  return {
    label,
    value: won(growth.views * rate),
    note: `${span} ${formatViewTimes(growth.views)} · 1회 ≈ ${perView}${share ? ` · 그중 새 영상 몫 ≈ ${share}` : ''}`,
  }
}

export const won = (amount: number): string => `${formatWon(amount)}원`
