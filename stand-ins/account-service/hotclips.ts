/*
 * Keeps an account's pool of channels and folders and answers the hot clip functions from it.
 * Changes are written straight into `account.hotclips`, and single, bulk and imported channels all
 * pass through `addChannel`, which merges them by channel id. The feed stores nothing: it turns
 * the pooled channels into sample channels, has videos made for them, and then joins each
 * channel's folder ids back on.
 */
import { createHash } from 'node:crypto'
import { type JsonRecord, listOf, recordOf, trimmedText } from '../../common/json-fields.ts'
import type { StandInAccount } from './accounts.ts'
import type { AccountCall, AccountFunction } from './functions.ts'
import { type SampleChannel, sampleChannels, sampleVideos, thumbnailAddress } from './sample-videos.ts'

/** The pool of channels that an account collects hot clips from, filed into folders. */
export interface HotclipPool {
  /**
   * Folder titles by folder id.
   */
  folders: Record<string, string>
  /**
   * Entries by channel id, so a channel is in the pool once, however many folders it is filed in.
   */
  channels: Record<string, PoolEntry>
}

interface PoolEntry {
  title: string
  /**
   * Ids of folders, not titles. An empty list is a channel that is in the pool but not filed.
   */
  folders: string[]
  readonly added_at: string
}

/** A new account finds the sample channels, one folder for each kind. */
export function newHotclipPool(): HotclipPool {
  // The id follows from the category alone, so folders and channels agree on it without a lookup,
  // and channels of one category fall into a single folder.
  const folderId = (category: string) => createHash('sha256').update(category).digest('hex').slice(0, 12)
  const entry = ({ title, category }: SampleChannel): PoolEntry => ({
    title,
    folders: [folderId(category)],
    added_at: '2026-01-05T00:00:00.000Z',
  })
  return {
    folders: Object.fromEntries(sampleChannels.map(({ category }) => [folderId(category), category])),
    channels: Object.fromEntries(sampleChannels.map((channel) => [channel.id, entry(channel)])),
  }
}

export const hotclipFunctions: Readonly<Record<string, AccountFunction>> = {
  hotclip_feed: ({ account, params, now, baseUrl }) => {
    const { channels } = account.hotclips
    const known = Object.entries(channels).map(([id, { title }]) => sampleChannel(id, title))
    // A missing limit becomes NaN, which `slice` takes as 0, so the feed is then empty.
    const videos = sampleVideos(Number(params.p_days), now, known).slice(0, Number(params.p_limit))
    return {
      server_time: now.toISOString(),
      folders: folderRows(account).map(({ owner, ...folder }) => ({ ...folder, owner_name: owner })),
      videos: videos.map(({ id, channel, title, publishedAt, durationSec, views }) => ({
        video_id: id,
        title,
        channel_id: channel.id,
        channel_title: channel.title,
        thumbnail_url: thumbnailAddress(baseUrl, title),
        published_at: publishedAt.toISOString(),
        duration_sec: durationSec,
        view_count: views,
        subscriber_count: channel.subscribers,
        channel_thumbnail_url: thumbnailAddress(baseUrl, channel.title.slice(0, 2)),
        folders: channels[channel.id]?.folders.map((folder) => ({ id: folder })) ?? [],
      })),
    }
  },
  hotclip_folders_list: ({ account }) => ({
    folders: folderRows(account),
    links: Object.entries(account.hotclips.channels).flatMap(([channel_id, { folders }]) =>
      folders.map((folder_id) => ({ channel_id, folder_id })),
    ),
  }),
  hotclip_folder_save: ({ account, params, now }) => {
    // A sent id renames that folder, or creates it under this id; without one the folder gets an
    // id made from the time.
    const id = trimmedText(params.p_id) || `f${now.getTime().toString(36)}`
    account.hotclips.folders[id] = String(params.p_title)
    return { id }
  },
  hotclip_folder_delete: ({ account, params }) => {
    delete account.hotclips.folders[String(params.p_id)]
    // Channels stay in the pool when their folder goes; they only lose its id. Otherwise the links
    // of the folder list would name a folder that no longer exists.
    for (const channel of Object.values(account.hotclips.channels)) {
      channel.folders = channel.folders.filter((folder) => folder !== params.p_id)
    }
    return {}
  },
  hotclip_channel_add: (call) => {
    const { p_channel_id: channel_id, p_title: title, p_folder_id: folder_id } = call.params
    // 1 for a channel new to the pool, 0 for a known one, even when its title or folders have just
    // changed.
    return { added: Number(addChannel(call, { channel_id, title, folder_id })) }
  },
  // The filter does the adding as it counts. Rows are taken in turn, so a channel that comes twice
  // in one batch counts once.
  hotclip_channel_add_bulk: (call) => ({
    added: listOf(call.params.p_rows).filter((row) => addChannel(call, recordOf(row))).length,
  }),
  hotclip_channel_unfile: ({ account, params }) => {
    const channel = account.hotclips.channels[String(params.p_channel_id)]
    // Taking a channel out of its last folder doesn't remove it from the pool.
    if (channel) channel.folders = channel.folders.filter((folder) => folder !== params.p_folder_id)
    return {}
  },
  hotclip_my_channels: ({ account }) => ({
    channels: Object.entries(account.hotclips.channels).map(([channel_id, { title, folders, added_at }]) => ({
      channel_id,
      title,
      folders: folders.map((id) => ({ id, by: account.profile.nickname })),
      added_by_name: account.profile.nickname,
      added_at,
      active: true,
    })),
  }),
  hotclip_import_local: (call) => {
    const { folders, loose } = recordOf(call.params.p_payload)
    // Loose channels count only when new, but every row inside a folder counts as a link. Two
    // loose rows, one of them known, and a folder of three give 1 + 3 = 4.
    let channels_linked = listOf(loose).filter((row) => addChannel(call, recordOf(row))).length
    for (const [index, folder] of listOf(folders).map(recordOf).entries()) {
      // All folders of one import share the same time, so the index is what keeps their ids apart.
      const folder_id = `i${call.now.getTime().toString(36)}${index}`
      call.account.hotclips.folders[folder_id] = String(folder.title)
      for (const row of listOf(folder.channels)) {
        // The new folder's id comes after the row's fields, so it wins over a `folder_id` that the
        // row brings itself.
        addChannel(call, { ...recordOf(row), folder_id })
        channels_linked += 1
      }
    }
    return { folders_created: listOf(folders).length, channels_linked }
  },
}

/** Whether the channel is new to the pool. */
function addChannel({ account, now }: AccountCall, { channel_id, title, folder_id }: JsonRecord): boolean {
  const { channels } = account.hotclips
  const id = String(channel_id)
  const known = channels[id]
  // A known entry is changed in place and keeps its `added_at`; only a new one is stamped with the
  // present time.
  const channel = known ?? { title: '', folders: [], added_at: now.toISOString() }
  // An empty title leaves the stored one standing.
  channel.title = trimmedText(title) || channel.title
  // Filing a channel twice in the same folder leaves one entry. Without a text as folder id the
  // channel is pooled but not filed.
  if (typeof folder_id === 'string' && !channel.folders.includes(folder_id)) channel.folders.push(folder_id)
  channels[id] = channel
  return !known
}

const folderRows = ({ hotclips, profile }: StandInAccount) =>
  Object.entries(hotclips.folders).map(([id, title]) => ({ id, title, owner: profile.nickname, owned: true }))

function sampleChannel(id: string, title: string): SampleChannel {
  const known = sampleChannels.find((channel) => channel.id === id)
  // A sample channel is returned as it is, so the feed shows its own title even if the pool holds
  // another. Any other id gets fixed made-up figures, with the id standing in for an absent title.
  return known ?? { id, title: title || id, category: '바이럴', subscribers: 12_000, subjects: ['새 영상'] }
}
