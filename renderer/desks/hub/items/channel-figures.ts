import { derived } from '../../../../common/derived.ts'
import { dominantForm, gradeOfItems, type HubItem } from '../../../../common/monitor/hub-item.ts'
import type { ChannelSnapshot, MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import {
  itemsRevenue,
  itemsRevenuePerView,
  type KnownVideo,
  uploadsRevenueWithinDays,
  type ViewGrowth,
  weekDays,
  weeklyGrowth,
} from '../../../../common/monitor/revenue.ts'
import type { ChannelGrade } from '../../../../common/staff/channel-grade.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { uploadToHubItem } from './hub-items.ts'

/** What is known of each channel: its newest figures, how it does, and what it earns, roughly. */

export type ChannelCounts = Pick<MonitoredChannel, 'subscriberCount' | 'viewCount' | 'videoCount'>

/** The newest day's figures, and the channel's own where that day has none. */
export const channelCounts: (record: HubRecord) => ReadonlyMap<string, ChannelCounts> = derived(
  ({ channels, snapshots }: HubRecord) => [channels, snapshots],
  (channels, snapshots) =>
    new Map(channels.map((channel) => [channel.id, countsOf(channel, latestOf(snapshots.get(channel.id) ?? []))])),
)

function latestOf(days: readonly ChannelSnapshot[]): ChannelSnapshot | null {
  let latest: ChannelSnapshot | null = null
  for (const day of days) {
    if (!Number.isNaN(Date.parse(day.d)) && (!latest || Date.parse(day.d) >= Date.parse(latest.d))) latest = day
  }
  return latest
}

function countsOf(channel: MonitoredChannel, latest: ChannelSnapshot | null): ChannelCounts {
  const counted = (count: number | null | undefined, own: number | null | undefined) =>
    Number.isFinite(count) ? Math.max(0, Number(count)) : own
  const subscriberCount = latest?.subs === null ? null : counted(latest?.subs, channel.subscriberCount)
  const viewCount = counted(latest?.views, channel.viewCount)
  const videoCount = counted(latest?.videos, channel.videoCount)
  return {
    ...(subscriberCount !== undefined && { subscriberCount }),
    ...(typeof viewCount === 'number' && { viewCount }),
    ...(typeof videoCount === 'number' && { videoCount }),
  }
}

/** The collected videos by channel; those of unknown channels are left out. */
export const itemsByChannel: (record: HubRecord) => ReadonlyMap<string, readonly HubItem[]> = derived(
  ({ items }: HubRecord) => [items],
  (items) => {
    const known = items.filter(({ src, channelId }) => src === 'channel' && channelId)
    return Map.groupBy(known, ({ channelId }) => channelId ?? '')
  },
)

const hourMs = 3_600_000

/** A channel's newest uploads where they are known, else what it has collected. */
export const videosOfChannels: (record: HubRecord) => ReadonlyMap<string, readonly HubItem[]> = derived(
  (record: HubRecord) => [record.channels, record.uploads, itemsByChannel(record), Math.floor(record.now / hourMs)],
  (channels, uploads, collected, hour) => {
    const titles = new Map(channels.map(({ id, title }) => [id, title]))
    const videos = new Map(collected)
    for (const [id, latest] of uploads) {
      const title = titles.get(id) ?? collected.get(id)?.[0]?.channelTitle ?? ''
      videos.set(
        id,
        latest.map((video) => uploadToHubItem(video, id, title, hour * hourMs)),
      )
    }
    return videos
  },
)

/** How well each channel does lately; missing where no video of it is known. */
export const channelGrades: (record: HubRecord) => ReadonlyMap<string, ChannelGrade> = derived(
  (record: HubRecord) => [
    videosOfChannels(record),
    itemsByChannel(record),
    record.stats,
    Math.floor(record.now / hourMs),
  ],
  (videos, collected, stats, hour) => {
    const graded = [...videos].flatMap(([id, latest]) => {
      const own = latest.length > 0 ? latest : (collected.get(id) ?? [])
      if (own.length === 0) return []
      const seen = own.map(({ videoId = '', viewCount = 0, publishedMs = 0 }) => ({
        viewCount: stats.get(videoId)?.viewCount ?? viewCount,
        publishedMs,
      }))
      return [[id, gradeOfItems(seen, dominantForm(own) === 'long', hour * hourMs)] as const]
    })
    return new Map(graded)
  },
)

export interface ChannelRevenue {
  /** Of all its views so far. */
  readonly total: number
  /** Of the last week; null while nobody can say. */
  readonly weekly: number | null
  /** What the week's figure was worked out from; null when from single uploads. */
  readonly growth: ViewGrowth | null
}

export const channelRevenues: (record: HubRecord) => ReadonlyMap<string, ChannelRevenue> = derived(
  (record: HubRecord) => [
    channelCounts(record),
    record.snapshots,
    record.uploads,
    itemsByChannel(record),
    record.stats,
    Math.floor(record.now / hourMs),
  ],
  (counts, snapshots, uploads, collected, stats, hour) => {
    const videosOf = (id: string): readonly KnownVideo[] => {
      const latest = uploads.get(id) ?? []
      if (latest.length > 0) return latest
      return (collected.get(id) ?? []).map(({ videoId = '', viewCount = 0, durationSec = 0 }) => ({
        durationSec,
        viewCount: stats.get(videoId)?.viewCount ?? viewCount,
      }))
    }
    const revenueOf = (id: string, views: number): ChannelRevenue => {
      const videos = videosOf(id)
      const growth = weeklyGrowth(snapshots.get(id) ?? [])
      const latest = uploads.get(id)
      const ofUploads = latest ? uploadsRevenueWithinDays(latest, weekDays, hour * hourMs).rev : null
      return {
        total: itemsRevenue(views, videos),
        weekly: growth ? growth.normalizedViews * itemsRevenuePerView(videos) : ofUploads,
        growth,
      }
    }
    return new Map([...counts].map(([id, { viewCount = 0 }]) => [id, revenueOf(id, viewCount)]))
  },
)
