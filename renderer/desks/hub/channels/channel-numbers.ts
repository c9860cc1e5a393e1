/*
 * Joins what the record holds about each registered channel, spread over several maps keyed by
 * channel id, into one entry per channel. channelNumbers first names its inputs and then builds
 * the map from them, while leadingForm and recentSuccesses each work on the items of a single
 * channel. A figure that a channel lacks gets a fallback, so each channel of the record has an
 * entry.
 */
import { derived } from '../../../../common/derived.ts'
import { recentTierGroups, tierWindowDays } from '../../../../common/monitor/hub-choices.ts'
import { formOfItem, type HubItem } from '../../../../common/monitor/hub-item.ts'
import type { MonitoredChannel, VideoForm, VideoStat } from '../../../../common/monitor/monitor-records.ts'
import type { ChannelGrade } from '../../../../common/staff/channel-grade.ts'
import { currentViews, gradeByLength } from '../../../video-cards/video-measures.ts'
import {
  type ChannelCounts,
  type ChannelRevenue,
  channelCounts,
  channelGrades,
  channelRevenues,
  itemsByChannel,
  videosOfChannels,
} from '../items/channel-figures.ts'
import type { HubRecord } from '../state/hub-record.ts'

/** What the list of registered channels shows of one. */
export interface ChannelNumbers {
  readonly channel: MonitoredChannel
  readonly counts: ChannelCounts
  /** The collected videos, or for a new channel its latest ones; newest first. */
  readonly videos: readonly HubItem[]
  readonly areUploads: boolean
  /** The form of most collected videos; null while there is none. */
  readonly leadingForm: VideoForm | null
  readonly grade: ChannelGrade | null
  readonly revenue: ChannelRevenue
  /** Successful videos of the last two weeks, by their group. */
  readonly recent: ReadonlyMap<string, number>
}

const none: readonly HubItem[] = []
/**
 * For a channel without revenue figures. The week is null and not 0, because a week that earned
 * nothing is shown as an amount and an unknown one isn't.
 */
const noRevenue: ChannelRevenue = { total: 0, weekly: null, growth: null }
const hourMs = 3_600_000

/**
 * The clock goes in as whole hours, so that input stays equal until the hour turns, and the window
 * of recent videos moves in steps of an hour.
 */
export const channelNumbers: (record: HubRecord) => ReadonlyMap<string, ChannelNumbers> = derived(
  (record: HubRecord) => [
    record.channels,
    itemsByChannel(record),
    videosOfChannels(record),
    channelCounts(record),
    channelGrades(record),
    channelRevenues(record),
    record.stats,
    Math.floor(record.now / hourMs),
  ],
  (channels, collected, latest, counts, grades, revenues, stats, hour) =>
    new Map(
      channels.map((channel): [string, ChannelNumbers] => {
        // Only these collected items reach leadingForm, in their collected order and before the
        // sorting below. A channel that still shows its latest videos therefore has no leading
        // form.
        const own = collected.get(channel.id) ?? none
        const videos = own.length > 0 ? own : (latest.get(channel.id) ?? none)
        return [
          channel.id,
          {
            channel,
            counts: counts.get(channel.id) ?? channel,
            videos: videos.toSorted((one, other) => (other.publishedMs ?? 0) - (one.publishedMs ?? 0)),
            areUploads: own.length === 0 && videos.length > 0,
            leadingForm: leadingForm(own),
            grade: grades.get(channel.id) ?? null,
            revenue: revenues.get(channel.id) ?? noRevenue,
            recent: recentSuccesses(videos, stats, hour * hourMs),
          },
        ]
      }),
    ),
)

/** On equal counts the form of the first video wins. */
function leadingForm(items: readonly HubItem[]): VideoForm | null {
  const [first] = items
  if (!first) return null
  // Doubling the count avoids fractions: 3 long ones of 5 give 6 > 5, so 'long'; 2 of 4 give 4 =
  // 4, a tie.
  const long = items.filter((item) => formOfItem(item) === 'long').length
  if (long * 2 === items.length) return formOfItem(first)
  return long * 2 > items.length ? 'long' : 'shorts'
}

function recentSuccesses(
  items: readonly HubItem[],
  stats: ReadonlyMap<string, VideoStat>,
  now: number,
): ReadonlyMap<string, number> {
  // Items without a publishing time drop out, as they can't be placed in the window.
  const names = items
    .filter(({ publishedMs }) => publishedMs && publishedMs >= now - tierWindowDays * 24 * hourMs)
    .map((item) => gradeByLength(item, currentViews(item, stats.get(item.videoId ?? '')))?.name ?? '')
  // Each group gets an entry, even when its count is 0.
  return new Map(
    recentTierGroups.map((group) => [group.key, names.filter((name) => group.names.includes(name)).length]),
  )
}
