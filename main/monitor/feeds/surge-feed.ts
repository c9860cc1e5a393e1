/*
 * Asks the server for fast-rising videos and presents them in the same view as the hot clip pool.
 * KeptFeed holds the list for a minute and falls back to it when a request fails; the reply is
 * read into typed videos before it is kept. The view is built anew from the kept list for each
 * caller, with a note if the list is old or the last request failed.
 */
import { isRecord, type JsonRecord, listOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { number, numberOrNull, text } from '../../../common/json-shape.ts'
import type { PoolFeedView, SurgeVideo } from '../../../common/monitor/market-feeds.ts'
import { watchAddress } from '../../../common/projects/video-id.ts'
import type { FeedParts } from './feed-parts.ts'
import { askFeed } from './feed-request.ts'
import { KeptFeed } from './kept-feed.ts'

/**
 * The scout feed shows the same note.
 */
export const staleListNote = '지금은 마지막으로 받아둔 목록을 보여주고 있어요.'

/**
 * What is kept between requests; the stale flag becomes a note only when a view is made.
 */
interface SurgeList {
  readonly videos: readonly SurgeVideo[]
  readonly fetchedAt: number
  readonly stale: boolean
}

/** Videos whose views rise fast, as the maker's server finds them. */
export function surgeFeed({ account, base, request, timers, log }: FeedParts) {
  const feed = new KeptFeed<SurgeList>({
    timers,
    account,
    freshMs: 60_000,
    // There is one list per account: get passes no name, so KeptFeed uses its default topic and
    // this function ignores it.
    fetch: async ({ credential }) => {
      const data = await askFeed(
        {
          address: `${base}/api/runner/surge`,
          body: { device_token: credential },
          limitMs: 45_000,
          name: 'surge',
          lateText: '지금 터진 영상을 준비하는 중이에요. 1분쯤 뒤에 다시 열어 주세요.',
        },
        request,
        timers,
      )
      return readSurgeList(data, timers.now())
    },
    isEmpty: ({ videos }) => videos.length === 0,
    onFailure: (_topic, message) => log.warn('monitor', 'hotclip surge fetch failed', { message }),
  })
  return {
    reset: () => feed.reset(),
    get: async (force: boolean): Promise<PoolFeedView<SurgeVideo>> => {
      const { feed: list, lastError } = await feed.get(force)
      // The last failure takes precedence over the stale note.
      const note = lastError ?? (list.stale ? staleListNote : null)
      // Channels are counted once however many videos they have: three videos from two channels
      // give 2. Surge videos belong to no folders, so both folder fields are empty.
      return {
        videos: list.videos,
        fetchedAt: list.fetchedAt,
        channels: new Set(list.videos.map(({ channelId }) => channelId)).size,
        ...(note !== null && { lastError: note }),
        folders: [],
        channelFolder: {},
      }
    },
  }
}

function readSurgeList(data: JsonRecord, now: number): SurgeList {
  // An unreadable or missing date gives NaN, which is falsy, so the time falls through to the
  // server's collection time and then to now.
  const capturedAt = Date.parse(text(data.dataCapturedAt))
  return {
    videos: listOf(data.videos)
      .filter(isRecord)
      .flatMap((row) => readSurgeVideo(row) ?? []),
    fetchedAt: capturedAt || numberOrNull(data.collectedAt) || now,
    stale: data.stale === true,
  }
}

function readSurgeVideo(row: JsonRecord): SurgeVideo | null {
  const videoId = trimmedText(row.videoId)
  const channelId = trimmedText(row.channelId)
  // Without a channel id the video couldn't be counted by channel in the view, so such a row is
  // dropped like one without a video id.
  if (!videoId || !channelId) return null
  const capturedAt = text(row.capturedAt)
  // An empty address is replaced by one made from the video id. The capture time is left out
  // altogether when the row has none, whereas a missing surge ratio stays as null.
  return {
    videoId,
    url: textOrNull(row.url) || watchAddress(videoId),
    title: text(row.title),
    thumbnailUrl: text(row.thumbnailUrl),
    viewCount: number(row.viewCount),
    durationSec: number(row.durationSec),
    publishedAt: text(row.publishedAt),
    channelId,
    channelTitle: text(row.channelTitle),
    regionCode: '',
    subscriberCount: numberOrNull(row.subscriberCount),
    channelThumbnailUrl: text(row.channelThumbnailUrl),
    ...(capturedAt && { capturedAt }),
    surgeRatio: numberOrNull(row.surgeRatio),
  }
}
