import { derived } from '../../../common/derived.ts'
import { latestDatedPoint } from '../../../common/monitor/growth.ts'
import { recentTierGroups, tierWindowDays } from '../../../common/monitor/hub-choices.ts'
import {
  dominantForm,
  type FormLabel,
  formOfItem,
  gradeOfItems,
  type HubItem,
} from '../../../common/monitor/hub-item.ts'
import type {
  ChannelProfile,
  ChannelSnapshot,
  MonitoredChannel,
  VideoStat,
} from '../../../common/monitor/monitor-records.ts'
import {
  itemsRevenue,
  itemsRevenuePerView,
  uploadsRevenueWithinDays,
  type ViewGrowth,
  weekDays,
  weeklyGrowth,
} from '../../../common/monitor/revenue.ts'
import type { ChannelVideo } from '../../../common/references/reference-records.ts'
import type { ChannelGrade } from '../../../common/staff/channel-grade.ts'
import { currentViews, gradeByLength } from '../card/video-measures.ts'
import { uploadToHubItem } from '../items/hub-items.ts'
import type { HubRecord } from '../state/hub-record.ts'

/** How each monitored channel does, out of what the monitor and the platform have told so far. */

export type ChannelFigures = Pick<ChannelProfile, 'subscriberCount' | 'viewCount' | 'videoCount'>

export interface WeeklyRevenue {
  readonly amount: number
  /** What the channel's figures have grown by; null where only its new videos are counted. */
  readonly growth: ViewGrowth | null
}

export interface ChannelNumbers {
  readonly channel: MonitoredChannel
  readonly figures: ChannelFigures
  readonly collected: readonly HubItem[]
  /** The collected videos, or for a new channel its latest ones; newest first. */
  readonly videos: readonly HubItem[]
  readonly areUploads: boolean
  /** The form of most collected videos; null while there is none. */
  readonly leadingForm: FormLabel | null
  readonly grade: ChannelGrade | null
  readonly revenue: number
  /** Null until there is anything to tell it from. */
  readonly week: WeeklyRevenue | null
  /** Successful videos of the last two weeks, by their group. */
  readonly recent: ReadonlyMap<string, number>
}

const none: readonly HubItem[] = []
const dayMs = 86_400_000

/** The collected videos of each channel, as the lists hold them. */
export const itemsByChannel: (record: HubRecord) => ReadonlyMap<string, readonly HubItem[]> = derived(
  ({ items }: HubRecord) => [items],
  (items) =>
    Map.groupBy(
      items.filter(({ src, channelId }) => src === 'channel' && channelId),
      ({ channelId = '' }) => channelId,
    ),
)

export const channelNumbers: (record: HubRecord) => ReadonlyMap<string, ChannelNumbers> = derived(
  (record: HubRecord) => [
    record.channels,
    itemsByChannel(record),
    record.uploads,
    record.snapshots,
    record.stats,
    record.now,
  ],
  (channels, collected, uploads, snapshots, stats, now) =>
    new Map(
      channels.map((channel) => [
        channel.id,
        numbersOf(
          channel,
          collected.get(channel.id) ?? none,
          uploads.get(channel.id),
          snapshots.get(channel.id) ?? [],
          stats,
          now,
        ),
      ]),
    ),
)

function numbersOf(
  channel: MonitoredChannel,
  collected: readonly HubItem[],
  uploads: readonly ChannelVideo[] | undefined,
  snapshots: readonly ChannelSnapshot[],
  stats: ReadonlyMap<string, VideoStat>,
  now: number,
): ChannelNumbers {
  const withViews = (items: readonly HubItem[]) =>
    items.map((item) => ({ ...item, viewNum: currentViews(item, stats.get(item.videoId ?? '')) }))
  const latest = (uploads ?? []).map((video) => uploadToHubItem(video, channel.id, channel.title, now))
  const areUploads = collected.length === 0 && latest.length > 0
  const videos = areUploads ? latest : collected
  // A channel that is known to have put out nothing gets no grade.
  const graded = withViews(uploads ? latest : collected)
  const earning = uploads?.length ? uploads : withViews(collected)
  const figures = latestFigures(channel, snapshots)
  const growth = weeklyGrowth(snapshots)
  return {
    channel,
    figures,
    collected,
    videos: videos.toSorted((one, other) => (other.pubTs ?? 0) - (one.pubTs ?? 0)),
    areUploads,
    leadingForm: leadingForm(collected),
    grade: graded.length > 0 ? gradeOfItems(graded, dominantForm(graded) === '롱폼', now) : null,
    revenue: itemsRevenue(figures.viewCount ?? 0, earning),
    week: growth
      ? { amount: growth.normalizedViews * itemsRevenuePerView(earning), growth }
      : uploads
        ? { amount: uploadsRevenueWithinDays(uploads, weekDays, now).rev, growth: null }
        : null,
    recent: recentSuccesses(withViews(videos), now),
  }
}

/** The newest figures on record; what the record doesn't say is as the channel was registered. */
export function latestFigures(channel: MonitoredChannel, snapshots: readonly ChannelSnapshot[]): ChannelFigures {
  const latest = latestDatedPoint(snapshots.map((row) => ({ ...row, value: 0 })))
  if (!latest) return channel
  const known = (count: number, before: number | undefined) => (Number.isFinite(count) ? Math.max(0, count) : before)
  const viewCount = known(latest.views, channel.viewCount)
  const videoCount = known(latest.videos, channel.videoCount)
  const subscriberCount = latest.subs === null ? null : known(latest.subs, channel.subscriberCount ?? undefined)
  return {
    ...(subscriberCount !== undefined && { subscriberCount }),
    ...(viewCount !== undefined && { viewCount }),
    ...(videoCount !== undefined && { videoCount }),
  }
}

/** On equal counts the form of the first video wins. */
function leadingForm(items: readonly HubItem[]): FormLabel | null {
  const [first] = items
  if (!first) return null
  const long = items.filter((item) => formOfItem(item) === '롱폼').length
  if (long * 2 === items.length) return formOfItem(first)
  return long * 2 > items.length ? '롱폼' : '쇼츠'
}

function recentSuccesses(items: readonly HubItem[], now: number): ReadonlyMap<string, number> {
  const names = items
    .filter(({ pubTs }) => pubTs && pubTs >= now - tierWindowDays * dayMs)
    .map((item) => gradeByLength(item, item.viewNum ?? 0)?.name ?? '')
  return new Map(
    recentTierGroups.map((group) => [group.key, names.filter((name) => group.names.includes(name)).length]),
  )
}
