import { derived } from '../../../../../common/derived.ts'
import { dominantForm, type HubItem } from '../../../../../common/monitor/hub-item.ts'
import type {
  ChannelSnapshot,
  MonitoredChannel,
  VideoForm,
  VideoSnapshot,
  VideoStat,
} from '../../../../../common/monitor/monitor-records.ts'
import { itemsRevenuePerView } from '../../../../../common/monitor/revenue.ts'
import type { ChannelVideo } from '../../../../../common/references/reference-records.ts'
import { currentViews } from '../../../../video-cards/video-measures.ts'
import { categoryView } from '../../folders/folder-choice.ts'
import { itemsByChannel, videosOfChannels } from '../../items/channel-figures.ts'
import type { HubRecord } from '../../state/hub-record.ts'

/** Everything that the analysis of the open channel is made from. */
export interface DrawerChannel {
  readonly channel: MonitoredChannel
  /** Its figures day by day, the oldest first. */
  readonly days: readonly ChannelSnapshot[]
  readonly videoDays: Readonly<Record<string, readonly VideoSnapshot[]>>
  /** What the channel has really put out lately, where that is known; else what was collected. Newest first. */
  readonly videos: readonly HubItem[]
  readonly areUploads: boolean
  readonly uploads: readonly ChannelVideo[]
  readonly form: VideoForm
  /** In won, for each view of one of its videos. */
  readonly rate: number
  readonly statOf: (item: HubItem) => VideoStat | undefined
  /** The highest count that anybody knows. */
  readonly viewsOf: (item: HubItem) => number
}

const none: readonly never[] = []

/** Null while no channel is open, or one that is out of the desk's reach. */
export const drawerChannel: (record: HubRecord) => DrawerChannel | null = derived(
  (record: HubRecord) => [
    record.drawer,
    categoryView(record).channels,
    record.uploads,
    videosOfChannels(record),
    itemsByChannel(record),
    record.stats,
  ],
  (drawer, channels, allUploads, latest, collected, stats) => {
    const channel = channels.find(({ id }) => id === drawer?.channelId)
    if (!drawer || !channel) return null
    const uploads = allUploads.get(channel.id) ?? none
    const own = collected.get(channel.id) ?? none
    const areUploads = uploads.length > 0
    const videos = areUploads ? (latest.get(channel.id) ?? none) : own
    const statOf = ({ videoId = '' }: HubItem) => stats.get(videoId)
    const collectedViews = new Map(own.map(({ videoId, viewCount = 0 }) => [videoId, viewCount]))
    const earning = areUploads ? uploads : own.map((item) => ({ ...item, viewCount: currentViews(item, statOf(item)) }))
    return {
      channel,
      days: drawer.days,
      videoDays: drawer.videoDays,
      videos: videos.toSorted((one, other) => (other.publishedMs ?? 0) - (one.publishedMs ?? 0)),
      areUploads,
      uploads,
      form: dominantForm(videos),
      rate: itemsRevenuePerView(earning),
      statOf,
      viewsOf: (item) =>
        Math.max(statOf(item)?.viewCount ?? 0, collectedViews.get(item.videoId) ?? 0, item.viewCount ?? 0),
    }
  },
)
