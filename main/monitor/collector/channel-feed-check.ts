/*
 * Turns one channel's feed into the matches its criteria ask for, together with the cursor behind
 * which the next check begins. The feed is first narrowed by cursor and age, so details are
 * fetched only for what is left, and each detailed video is then judged against the criteria.
 * Nothing is stored here: the caller keeps the cursor. A tool that fails makes the whole check
 * fail, so no cursor comes back that would skip videos nobody has judged.
 */
import { type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import {
  type MonitorCriterion,
  type MonitoredChannel,
  type MonitorMatch,
  shortsMaxSeconds,
  type VideoForm,
} from '../../../common/monitor/monitor-records.ts'
import { watchAddress } from '../../../common/projects/video-id.ts'
import { creditedWorkTitle } from '../video-platform/credited-work.ts'
import { RssFetchError } from '../video-platform/platform-errors.ts'
import type { ChannelFeed, FeedEntry } from '../video-platform/platform-pages.ts'
import { countOf, parseIsoDuration, pickThumbnail } from '../video-platform/platform-values.ts'

const dayMs = 86_400_000

export interface FeedCheck {
  /** The newest video of the feed: the next check begins behind it. */
  readonly cursor: Pick<MonitoredChannel, 'lastVideoId' | 'lastPublishedAt'>
  readonly matches: readonly MonitorMatch[]
  readonly askedDataApi: boolean
}

export interface FeedCheckTools {
  readonly now: () => number
  readonly readFeed: (channelId: string) => Promise<ChannelFeed>
  readonly fetchDetails: (ids: readonly string[]) => Promise<readonly JsonRecord[]>
  /** Null when the platform doesn't tell. */
  readonly findForm: (videoId: string) => Promise<VideoForm | null>
}

/** Reads a channel's feed and finds the new videos that it is collected for. */
export async function checkChannelFeed(
  channel: MonitoredChannel,
  criteria: readonly MonitorCriterion[],
  tools: FeedCheckTools,
): Promise<FeedCheck> {
  // The widest window decides what is worth fetching: criteria of 3 and 7 days give 7. Without
  // criteria the 0 remains, and the feed isn't even read.
  const windowDays = Math.max(0, ...criteria.map(({ withinDays }) => withinDays))
  const { lastVideoId, lastPublishedAt } = channel
  if (windowDays <= 0) return { cursor: { lastVideoId, lastPublishedAt }, matches: [], askedDataApi: false }

  // Taken before the first wait, so that all matches of one check carry the same time.
  const startedAt = tools.now()
  const feed = await tools.readFeed(channel.id)
  if (!feed.ok) throw new RssFetchError(channel.id, feed.status)
  const { newest, fresh } = selectNewEntries(feed.entries, lastPublishedAt, windowDays * dayMs, tools.now())
  // The cursor moves on even when no video matches; an empty feed leaves it where it was.
  const cursor = newest
    ? { lastVideoId: newest.videoId, lastPublishedAt: newest.publishedMs }
    : { lastVideoId, lastPublishedAt }
  if (fresh.length === 0) return { cursor, matches: [], askedDataApi: false }

  const matches: MonitorMatch[] = []
  for (const video of await tools.fetchDetails(fresh.map(({ videoId }) => videoId))) {
    const match = await matchOf(video, channel, criteria, startedAt, tools)
    if (match) matches.push(match)
  }
  return { cursor, matches, askedDataApi: true }
}

function selectNewEntries(
  entries: readonly FeedEntry[],
  cursor: number | null,
  windowMs: number,
  now: number,
): { readonly newest: FeedEntry | null; readonly fresh: readonly FeedEntry[] } {
  // Doesn't rely on the order of the feed. Of two entries with the same time the earlier one in
  // the list stays.
  const newest = entries.reduce<FeedEntry | null>(
    (best, entry) => (best && best.publishedMs >= entry.publishedMs ? best : entry),
    null,
  )
  // The cursor itself is excluded, or the newest video would be found again with each check. For a
  // channel without a cursor only the window limits what is new.
  const isNew = ({ publishedMs }: FeedEntry) =>
    publishedMs >= now - windowMs && (cursor === null || publishedMs > cursor)
  return { newest, fresh: entries.filter(isNew) }
}

async function matchOf(
  video: JsonRecord,
  channel: MonitoredChannel,
  criteria: readonly MonitorCriterion[],
  matchedAt: number,
  { now, findForm }: FeedCheckTools,
): Promise<MonitorMatch | null> {
  const snippet = recordOf(video.snippet)
  const publishedAt = textOrNull(snippet.publishedAt)
  // A missing date becomes an empty string, which parses to NaN and drops the video.
  const publishedMs = Date.parse(publishedAt ?? '')
  if (publishedAt === null || Number.isNaN(publishedMs)) return null
  const videoId = String(video.id)
  const viewCount = countOf(recordOf(video.statistics).viewCount) ?? 0
  // Fractions count: a video 36 hours old has an age of 1.5 days, which fails a window of 1 day
  // and fits one of 2.
  const ageDays = (now() - publishedMs) / dayMs
  const durationSec = parseIsoDuration(recordOf(video.contentDetails).duration)
  const mayMatch = ({ withinDays, minViews }: MonitorCriterion) => withinDays >= ageDays && minViews <= viewCount
  // Its form is another question to the platform, which a video that can't match isn't worth.
  if (!criteria.some(mayMatch)) return null
  // Used only when the platform doesn't tell the form. A duration of 0 counts as long.
  const byLength = durationSec > 0 && durationSec <= shortsMaxSeconds ? 'shorts' : 'long'
  const form = (await findForm(videoId)) ?? byLength
  // The first criterion in the list that fits is the one recorded, so their order matters.
  const rule = criteria.find((candidate) => candidate.form === form && mayMatch(candidate))
  if (!rule) return null
  const creditWork = creditedWorkTitle(textOrNull(snippet.description) ?? '')
  return {
    videoId,
    url: watchAddress(videoId),
    title: textOrNull(snippet.title) ?? videoId,
    ...(creditWork && { creditWork }),
    channelId: channel.id,
    channelTitle: channel.title,
    thumbnailUrl: pickThumbnail(snippet.thumbnails),
    viewCount,
    publishedAt,
    durationSec,
    form,
    matchedAt,
    matchedRule: rule,
    status: 'discovered',
    todoAt: null,
    remadeAt: null,
  }
}
