/*
 * Estimates what each video earns in a day and in total, then ranks the videos and keeps the top
 * rows. The daily figure comes from the latest recorded growth where there is any, else from all
 * views spread over the video's age. Both are multiplied by a rate per view that depends on the
 * video's length.
 */
import { lastGrowth } from '../../../../../common/monitor/growth.ts'
import { formOfDuration, type HubItem, viewGrade } from '../../../../../common/monitor/hub-item.ts'
import { isoDay } from '../../../../../common/monitor/life-records.ts'
import type { VideoSnapshot } from '../../../../../common/monitor/monitor-records.ts'
import { revenuePerView } from '../../../../../common/monitor/revenue.ts'
import type { ViewTier } from '../../../../../common/staff/video-tiers.ts'

/** What a channel's single videos bring in each day, roughly. */

export interface VideoEarnings {
  readonly item: HubItem
  readonly views: number
  readonly revenue: number
  readonly dailyViews: number
  readonly dailyRevenue: number
  /**
   * Never below 1, even for a video published an hour ago.
   */
  readonly ageDays: number
  readonly grade: ViewTier | null
  /** Days between the two counts that the daily figure comes from; null where the video's whole life stands for it. */
  readonly spanDays: number | null
}

export type EarningsOrder = 'newest' | 'earnings'

/**
 * The cut comes after sorting, so these are the newest or best rows of all videos.
 */
const mostRows: Readonly<Record<EarningsOrder, number>> = { newest: 20, earnings: 12 }
const dayMs = 86_400_000

interface EarningsInput {
  readonly videos: readonly HubItem[]
  /** The highest count that anybody knows. */
  readonly viewsOf: (item: HubItem) => number
  readonly daysOf: (item: HubItem) => readonly VideoSnapshot[]
  readonly now: number
}

export function videoEarnings(input: EarningsInput, order: EarningsOrder): readonly VideoEarnings[] {
  const rows = input.videos.map((item) => earningsOf(item, input))
  // Sorts the array that map has just made, so the caller's list keeps its order.
  rows.sort((one, other) =>
    order === 'newest'
      ? (other.item.publishedMs ?? 0) - (one.item.publishedMs ?? 0)
      : other.dailyRevenue - one.dailyRevenue,
  )
  return rows.slice(0, mostRows[order])
}

function earningsOf(item: HubItem, { viewsOf, daysOf, now }: EarningsInput): VideoEarnings {
  const views = viewsOf(item)
  // An unknown publishing time is taken as now and raised to one day, so 1,000 views then count as
  // 1,000 a day.
  const ageDays = Math.max(1, (now - (item.publishedMs || now)) / dayMs)
  const growth = recordedGrowth(daysOf(item), views, now)
  const dailyViews = growth ? growth.value / growth.spanDays : views / ageDays
  const rate = revenuePerView(item.durationSec)
  return {
    item,
    views,
    revenue: views * rate,
    dailyViews,
    dailyRevenue: dailyViews * rate,
    ageDays,
    grade: viewGrade(views, formOfDuration(item.durationSec ?? 0)),
    spanDays: growth?.spanDays ?? null,
  }
}

/** From the last day on record until today. */
function recordedGrowth(days: readonly VideoSnapshot[], views: number, now: number) {
  const today = isoDay(now)
  // The days must be oldest first for this to be the latest record.
  const latest = days.at(-1)
  if (!latest) return null
  // Today's own record gives way to the point added below, so that today appears once. ISO dates
  // sort as text, which makes the comparison valid.
  const earlier = days.filter(({ d }) => d < today).map(({ d, v }) => ({ d, value: v }))
  // The current count may lag behind the last record, and the higher one is used so that growth
  // doesn't turn negative at the end.
  return lastGrowth([...earlier, { d: today, value: Math.max(views, latest.v) }])
}
