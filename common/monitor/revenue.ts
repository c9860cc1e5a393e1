import type { ChannelVideo } from '../references/reference-records.ts'
import { growthOver } from './growth.ts'
import { type ChannelSnapshot, shortsMaxSeconds } from './monitor-records.ts'

/** What videos and channels earn, roughly, in won. */

export const shortsRevenuePerView = 0.18
export const longRevenuePerView = 6

/** Weekly figures cover this many days. */
export const weekDays = 7

interface SeenVideo {
  readonly durationSec?: number | null | undefined
  readonly views: number
}

/** Videos of unknown length earn as little as shorts. */
export const revenuePerView = (durationSec: number | null | undefined): number =>
  Number.isFinite(durationSec) && Number(durationSec) > shortsMaxSeconds ? longRevenuePerView : shortsRevenuePerView

export function weightedRevenuePerView(videos: readonly SeenVideo[]): number {
  let views = 0
  let revenue = 0
  for (const video of videos) {
    const seen = positive(video.views)
    views += seen
    revenue += seen * revenuePerView(video.durationSec)
  }
  return views > 0 ? revenue / views : shortsRevenuePerView
}

const estimateRevenue = (views: number, videos: readonly SeenVideo[]): number =>
  positive(views) * weightedRevenuePerView(videos)

export interface RecentRevenue {
  readonly rev: number
  readonly views: number
  readonly n: number
}

export function revenueWithinDays(
  videos: readonly (SeenVideo & { readonly publishedAt: string })[],
  days: number,
  now: number,
): RecentRevenue {
  const cutoff = now - Math.max(0, days) * 86_400_000
  const recent = videos.filter(({ publishedAt }) => Date.parse(publishedAt) >= cutoff)
  return {
    rev: recent.reduce((sum, { views, durationSec }) => sum + positive(views) * revenuePerView(durationSec), 0),
    views: recent.reduce((sum, { views }) => sum + positive(views), 0),
    n: recent.length,
  }
}

/** A channel's known video: one of the hub's items, or an upload that was just looked up. */
export interface KnownVideo {
  readonly durationSec?: number
  readonly viewCount?: number
}

const seenVideo = ({ durationSec, viewCount }: KnownVideo): SeenVideo => ({
  durationSec,
  views: viewCount ?? 0,
})

export const itemsRevenuePerView = (items: readonly KnownVideo[]): number =>
  weightedRevenuePerView(items.map(seenVideo))

export const itemsRevenue = (views: number, items: readonly KnownVideo[]): number =>
  estimateRevenue(views, items.map(seenVideo))

export const uploadsRevenueWithinDays = (uploads: readonly ChannelVideo[], days: number, now: number): RecentRevenue =>
  revenueWithinDays(
    uploads.map(({ durationSec, viewCount, publishedAt }) => ({ durationSec, views: viewCount, publishedAt })),
    days,
    now,
  )

export interface ViewGrowth {
  readonly views: number
  /** Whole days that the growth covers. */
  readonly span: number
  readonly dailyViews: number
  readonly normalizedViews: number
}

export function weeklyGrowth(
  snapshots: readonly Pick<ChannelSnapshot, 'd' | 'views'>[],
  days = weekDays,
): ViewGrowth | null {
  const growth = growthOver(
    snapshots.map(({ d, views }) => ({ d, value: views })),
    days,
  )
  return (
    growth && {
      views: growth.value,
      span: growth.spanDays,
      dailyViews: growth.perDay,
      normalizedViews: growth.normalizedValue,
    }
  )
}

const positive = (value: number): number => (Number.isFinite(value) ? Math.max(0, value) : 0)
