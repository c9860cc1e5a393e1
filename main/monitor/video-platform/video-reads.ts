import { isFresh } from '../../../common/freshness.ts'
import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import type { VideoStat } from '../../../common/monitor/monitor-records.ts'
import type { TrendingVideo } from '../../../common/monitor/trending-video.ts'
import { isVideoId, watchAddress } from '../../../common/projects/video-id.ts'
import type { ChannelVideo } from '../../../common/references/reference-records.ts'
import { shownSubscribers, uploadsPlaylistOf } from './channel-lookup.ts'
import { creditedWorkTitle } from './credited-work.ts'
import { type AskDataApi, idsPerQuestion, itemsOf, slicesOf } from './data-api.ts'
import { MonitorUserError } from './platform-errors.ts'
import { countOf, parseIsoDuration, pickLargestThumbnail, pickThumbnail } from './platform-values.ts'

/** Questions about videos, asked with the user's own key. */

const wholeVideo = 'snippet,statistics,contentDetails'
const statsCacheMs = 3 * 3_600_000
const mostRows = 50

export interface ListedVideo extends ChannelVideo {
  readonly channelId: string
  readonly channelTitle: string
}

export interface VideoReads {
  /** Videos that the platform doesn't know are left out. */
  fetchVideoStats(ids: readonly string[], options?: { readonly force?: boolean }): Promise<readonly VideoStat[]>
  fetchTrendingVideos(region: string, count?: number): Promise<readonly TrendingVideo[]>
  fetchChannelVideos(channel: string, count?: number): Promise<readonly ChannelVideo[]>
  /** Only the first 50. */
  fetchVideosByIds(ids: readonly string[], key: string): Promise<readonly ListedVideo[]>
}

export interface VideoReadsParts {
  readonly ask: AskDataApi
  readonly readKey: () => string | null
  readonly now: () => number
}

export function videoReads({ ask, readKey, now }: VideoReadsParts): VideoReads {
  const known = new Map<string, { readonly stat: VideoStat | null; readonly fetchedAt: number }>()

  const requireKey = (): string => {
    const key = readKey()
    if (!key) throw new MonitorUserError('YouTube Data API 키가 설정되지 않았습니다.')
    return key
  }

  /** What the channels' pages say about them, for the rows of a chart. A question that fails leaves its rows bare. */
  async function channelsOf(ids: readonly string[], key: string) {
    const channels = new Map<string, { readonly subscriberCount: number | null; readonly picture: string }>()
    for (const slice of slicesOf([...new Set(ids)].filter(Boolean), idsPerQuestion)) {
      const params = { part: 'snippet,statistics', id: slice.join(',') }
      for (const channel of itemsOf(await ask('channels', params, key).catch(() => ({})))) {
        const picture = pickThumbnail(recordOf(channel.snippet).thumbnails)
        channels.set(String(channel.id), { subscriberCount: shownSubscribers(channel), picture })
      }
    }
    return channels
  }

  return {
    fetchVideoStats: async (asked, { force = false } = {}) => {
      const ids = [...new Set(asked)].filter(isVideoId)
      const isKnown = (id: string) =>
        !force && isFresh(known.get(id)?.fetchedAt ?? Number.NEGATIVE_INFINITY, now(), statsCacheMs)
      const stats = ids.filter(isKnown).flatMap((id) => known.get(id)?.stat ?? [])
      const key = readKey()
      if (!key) return stats
      const missing = ids.filter((id) => !isKnown(id))
      for (const slice of slicesOf(missing, idsPerQuestion)) {
        const found = itemsOf(await ask('videos', { part: 'snippet,statistics', id: slice.join(',') }, key)).map(
          videoStat,
        )
        const fetchedAt = now()
        for (const id of slice) known.set(id, { stat: found.find(({ videoId }) => videoId === id) ?? null, fetchedAt })
        stats.push(...found)
      }
      return stats
    },

    fetchTrendingVideos: async (region, count = mostRows) => {
      const key = requireKey()
      const regionCode = /^[a-z]{2}$/i.test(region) ? region.toUpperCase() : 'KR'
      const params = { part: wholeVideo, chart: 'mostPopular', regionCode, maxResults: rowCount(count) }
      const videos = itemsOf(await ask('videos', params, key)).map(listedVideo)
      const channels = await channelsOf(
        videos.map(({ channelId }) => channelId),
        key,
      )
      return videos.map((video) => {
        const channel = channels.get(video.channelId)
        return {
          ...video,
          regionCode,
          subscriberCount: channel?.subscriberCount ?? null,
          channelThumbnailUrl: channel?.picture ?? '',
        }
      })
    },

    fetchChannelVideos: async (channel, count = mostRows) => {
      const key = requireKey()
      const playlistId = await uploadsPlaylistOf(channel, key, ask)
      const list = await ask('playlistItems', { part: 'contentDetails', playlistId, maxResults: rowCount(count) }, key)
      const ids = itemsOf(list).map((item) => trimmedText(recordOf(item.contentDetails).videoId))
      const listed = ids.filter(Boolean)
      if (listed.length === 0) return []
      const found = new Map(
        itemsOf(await ask('videos', { part: wholeVideo, id: listed.join(',') }, key)).map((video) => [video.id, video]),
      )
      return listed.flatMap((id) => {
        const video = found.get(id)
        return video ? [channelVideo(video, pickLargestThumbnail)] : []
      })
    },

    fetchVideosByIds: async (ids, key) => {
      const asked = ids.slice(0, idsPerQuestion)
      if (asked.length === 0) return []
      return itemsOf(await ask('videos', { part: wholeVideo, id: asked.join(',') }, key)).map(listedVideo)
    },
  }
}

const rowCount = (count: number): string => String(Math.min(mostRows, Math.max(1, Math.trunc(count))))

function videoStat(video: JsonRecord): VideoStat {
  const { viewCount, likeCount, commentCount } = recordOf(video.statistics)
  const creditWork = creditedWorkTitle(textOrNull(recordOf(video.snippet).description) ?? '')
  return {
    videoId: String(video.id),
    viewCount: countOf(viewCount) ?? 0,
    likeCount: countOf(likeCount),
    commentCount: countOf(commentCount),
    ...(creditWork && { creditWork }),
  }
}

function channelVideo(video: JsonRecord, picture = pickThumbnail): ChannelVideo {
  const id = String(video.id)
  const snippet = recordOf(video.snippet)
  return {
    videoId: id,
    url: watchAddress(id),
    title: textOrNull(snippet.title) ?? id,
    thumbnailUrl: picture(snippet.thumbnails),
    viewCount: countOf(recordOf(video.statistics).viewCount) ?? 0,
    durationSec: parseIsoDuration(recordOf(video.contentDetails).duration),
    publishedAt: textOrNull(snippet.publishedAt) ?? '',
  }
}

function listedVideo(video: JsonRecord): ListedVideo {
  const { channelId, channelTitle } = recordOf(video.snippet)
  return {
    ...channelVideo(video),
    channelId: textOrNull(channelId) ?? '',
    channelTitle: textOrNull(channelTitle) ?? '',
  }
}
