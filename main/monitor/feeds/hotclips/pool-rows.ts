/*
 * Turns loosely typed JSON from the pool's server into typed videos, folders and channels. The
 * readers share one row filter, which lets through nothing but records, so a stray null or text in
 * a list costs that entry and not the whole list. Most of them need just the reply; the channel
 * reader also joins it with the pool cache, which supplies seeds, hidden channels, spare titles
 * and publishing dates. Nothing here keeps state, and the current time is handed in.
 */
import { isRecord, type JsonRecord, listOf, trimmedText } from '../../../../common/json-fields.ts'
import { number, numberOrNull, text } from '../../../../common/json-shape.ts'
import type { HotclipFolder, PoolChannel } from '../../../../common/monitor/market-feeds.ts'
import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'
import { watchAddress } from '../../../../common/projects/video-id.ts'
import type { PoolCache } from './pool-file.ts'

/** The server's rows of the pool. */

const rowsOf = (value: unknown): readonly JsonRecord[] => listOf(value).filter(isRecord)

/**
 * A row without a video id or a channel id yields an empty array, which flatMap drops, so the
 * result can be shorter than the reply.
 */
export function readPoolVideos(value: unknown): readonly TrendingVideo[] {
  return rowsOf(value).flatMap((row) => {
    const videoId = text(row.video_id)
    const channelId = text(row.channel_id)
    if (!videoId || !channelId) return []
    return [
      {
        videoId,
        title: text(row.title).normalize('NFC'),
        channelId,
        channelTitle: text(row.channel_title).normalize('NFC'),
        thumbnailUrl: text(row.thumbnail_url),
        url: text(row.url) || watchAddress(videoId),
        publishedAt: text(row.published_at),
        durationSec: number(row.duration_sec),
        viewCount: number(row.view_count),
        regionCode: '',
        subscriberCount: numberOrNull(row.subscriber_count),
        channelThumbnailUrl: text(row.channel_thumbnail_url),
      },
    ]
  })
}

/**
 * Keyed by channel id. A channel without folders has no key at all, rather than an empty list.
 */
export type ChannelFolders = Readonly<Record<string, readonly string[]>>

/** Each channel's folders, from the first of its videos that names any. */
export function foldersOfVideos(value: unknown): ChannelFolders {
  const folders = new Map<string, readonly string[]>()
  for (const row of rowsOf(value)) {
    const channelId = text(row.channel_id)
    const ids = rowsOf(row.folders)
      .map(({ id }) => text(id))
      .filter(Boolean)
    // The first video that names folders decides and later ones add nothing: rows with [], [a] and
    // [b] for one channel give [a].
    if (channelId && ids.length > 0 && !folders.has(channelId)) folders.set(channelId, ids)
  }
  return Object.fromEntries(folders)
}

/**
 * Here a row is one pair of channel and folder, so folders add up: (c1, f1) and (c1, f2) give c1
 * the list [f1, f2]. A repeated pair is kept twice.
 */
export function foldersOfLinks(value: unknown): ChannelFolders {
  const folders = new Map<string, string[]>()
  for (const row of rowsOf(value)) {
    const channelId = text(row.channel_id)
    const folderId = text(row.folder_id)
    if (channelId && folderId) folders.set(channelId, [...(folders.get(channelId) ?? []), folderId])
  }
  return Object.fromEntries(folders)
}

/**
 * The caller says which field holds the owner. Rows without an id are kept, unlike those of
 * videos.
 */
export const readFolders = (value: unknown, ownerField: 'owner' | 'owner_name'): readonly HotclipFolder[] =>
  rowsOf(value).map((row) => ({
    id: text(row.id),
    title: text(row.title).normalize('NFC'),
    owner: text(row[ownerField]),
    owned: row.owned === true,
  }))

const dayMs = 86_400_000

/**
 * Channels in use come before removed ones, and within both groups the latest added comes first.
 * An unreadable adding date counts as 0 and so sorts last in its group.
 */
export function readPoolChannels(value: unknown, cache: PoolCache, now: number): readonly PoolChannel[] {
  const seeds = new Set(Object.values(cache.ids))
  const hidden = new Set(cache.removed)
  const newest = new Map<string, number>()
  for (const { channelId, publishedAt } of cache.videos) {
    const published = Date.parse(publishedAt)
    // An unreadable date parses to NaN, which is greater than nothing, so it can't displace a real
    // date.
    if (published > (newest.get(channelId) ?? Number.NEGATIVE_INFINITY)) newest.set(channelId, published)
  }
  return rowsOf(value)
    .map((row) => {
      const channelId = text(row.channel_id)
      const folders = rowsOf(row.folders)
      const published = newest.get(channelId)
      // Names are trimmed before the Set, so "Kim " and "Kim" count once. Quiet days are rounded
      // down: a video from 2.9 days ago gives 2, and a channel without a dated video in the cache
      // gives null.
      return {
        channelId,
        title:
          text(row.title).normalize('NFC') ||
          (Object.hasOwn(cache.titles, channelId) ? (cache.titles[channelId] ?? '') : ''),
        folderIds: folders.map(({ id }) => text(id)),
        bys: [...new Set([row.added_by_name, ...folders.map(({ by }) => by)].map(trimmedText))].filter(Boolean),
        at: Date.parse(text(row.added_at)) || 0,
        seed: seeds.has(channelId),
        quietDays: published === undefined ? null : Math.floor((now - published) / dayMs),
        removed: row.active === false || hidden.has(channelId),
      }
    })
    .sort((one, other) => Number(one.removed) - Number(other.removed) || other.at - one.at)
}
