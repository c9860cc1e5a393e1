/*
 * Serves the hot-clip feed, the channel list and the folders to the current account, and carries
 * out the changes made to them. An operation opens a request bound to the account, asks the server
 * or changes the cache file, and drops the held views that its change has made outdated. The cache
 * file supplies the hidden channels and stands in for the videos when a fetch fails. Held views
 * carry their account key, so one account's view isn't shown to another. On a change of account,
 * reset() makes open requests stale and clears what is held in memory.
 */
import { messageOf } from '../../../../common/error-message.ts'
import { isFresh } from '../../../../common/freshness.ts'
import { text } from '../../../../common/json-shape.ts'
import type { HotclipFolder, PoolChannel, PoolFeedView } from '../../../../common/monitor/market-feeds.ts'
import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'
import { KeyedSingleFlight, type Timers } from '../../../../common/races.ts'
import type { Account, Logger } from '../../../app-core/core.ts'
import { requiredList } from '../feed-request.ts'
import { CurationUpload } from './curation-upload.ts'
import { HotclipAccounts, type HotclipRequest } from './hotclip-account.ts'
import { type PoolCache, PoolFile } from './pool-file.ts'
import {
  type ChannelFolders,
  foldersOfLinks,
  foldersOfVideos,
  readFolders,
  readPoolChannels,
  readPoolVideos,
} from './pool-rows.ts'

export interface HotclipsParts {
  readonly userData: string
  readonly account: Pick<Account, 'requireAccountCredential' | 'session' | 'service'>
  readonly timers: Timers
  readonly log: Logger
}

interface FolderView {
  readonly folders: readonly HotclipFolder[]
  readonly channelFolder: ChannelFolders
}

interface Feed extends FolderView {
  readonly videos: readonly TrendingVideo[]
  readonly fetchedAt: number
}

/** A view of one account, shown again for a minute. */
interface Held<View> {
  readonly accountKey: string
  readonly at: number
  readonly view: View
}

const heldMs = 60_000
const longestFolderTitle = 60

/**
 * "UC" and 20 to 30 more characters, so 22 to 32 in all. This is wider than what the link parser
 * picks out of a text.
 */
const isPoolChannelId = (value: unknown): value is string => typeof value === 'string' && /^UC[\w-]{20,30}$/.test(value)

/** Channels among the pool's videos that the user hasn't hidden. */
export function visiblePoolChannelCount({ videos, removed }: Pick<PoolCache, 'videos' | 'removed'>): number {
  // Counted by channel, not by video: three videos from channels A, A and B with B hidden give 1.
  // A hidden id without videos changes nothing.
  const channels = new Set(videos.map(({ channelId }) => channelId))
  for (const id of removed) channels.delete(id)
  return channels.size
}

/** The pool of channels whose newest videos are the hot clips: shared through folders, kept on the account service. */
export class Hotclips {
  readonly accounts: HotclipAccounts
  readonly #timers: Timers
  readonly #log: Logger
  readonly #upload: CurationUpload
  #feeds = new KeyedSingleFlight<PoolFeedView>()
  #feed: Held<Feed> | null = null
  #folders: Held<FolderView> | null = null
  #failure: { readonly accountKey: string; readonly message: string } | null = null

  constructor({ userData, account, timers, log }: HotclipsParts) {
    this.#timers = timers
    this.#log = log
    this.accounts = new HotclipAccounts(account, timers, new PoolFile(userData, timers, log))
    // After an import the server has folders and links that the held views lack, so the next read
    // must fetch them.
    this.#upload = new CurationUpload(timers, log, () => this.dropViews())
  }

  /** The account changes. */
  reset(): void {
    this.accounts.reset()
    this.#upload.reset()
    this.dropViews()
    // A read begun for the former account must not be joined by calls that come after the change.
    this.#feeds = new KeyedSingleFlight()
    this.#failure = null
  }

  /** The pool has changed on the server. */
  dropViews(): void {
    this.#feed = null
    this.#folders = null
  }

  async feed(force: boolean): Promise<PoolFeedView> {
    const request = await this.accounts.begin()
    // Started on the way and not awaited, so a slow or failing import doesn't hold up the feed.
    this.#upload.begin(request)
    return this.#feeds.run(request.accountKey, () => this.#readFeed(request, force))
  }

  async #readFeed(request: HotclipRequest, force: boolean): Promise<PoolFeedView> {
    const { accountKey } = request
    const held = this.#heldFor(this.#feed, accountKey)
    if (!force && held && isFresh(held.at, this.#timers.now(), heldMs)) {
      // The cache is read afresh even for a held feed, because the hidden channels are applied
      // when the view is built and not when it is fetched.
      return this.#view(held.view, await request.readCache(), accountKey)
    }
    try {
      const data = await request.ask('hotclip_feed', { p_days: 15, p_limit: 1_000 })
      const now = this.#timers.now()
      // A missing or unreadable server time parses to NaN, and the local clock takes its place.
      // The age of the held view counts by the local clock in either case.
      const feed = {
        videos: readPoolVideos(requiredList(data, 'videos')),
        fetchedAt: Date.parse(text(data.server_time)) || now,
        folders: readFolders(data.folders, 'owner_name'),
        channelFolder: foldersOfVideos(data.videos),
      }
      this.#feed = { accountKey, at: now, view: feed }
      this.#failure = null
      const { videos, fetchedAt } = feed
      const cache = await request.changeCache((current) => ({ ...current, videos, fetchedAt, videosSavedAt: now }))
      return this.#view(feed, cache, accountKey)
    } catch (error) {
      // Comes first, so that an error caused by a change of account is thrown on and not recorded
      // as a failed fetch.
      request.check()
      const message = messageOf(error)
      this.#failure = { accountKey, message }
      this.#log.warn('monitor', 'hotclip feed fetch failed', { message })
      const cache = await request.readCache()
      // With no cached videos there is nothing to fall back on, and the caller gets the fetch
      // error itself.
      if (cache.videos.length === 0) throw error
      // The held feed is preferred here even when it is older than a minute. Without one, the
      // cached videos are joined with the held folders, or with empty ones if there are none.
      const older = this.#heldFor(this.#feed, accountKey)?.view ?? {
        folders: [],
        channelFolder: {},
        ...this.#heldFor(this.#folders, accountKey)?.view,
        videos: cache.videos,
        fetchedAt: cache.fetchedAt,
      }
      return this.#view(older, cache, accountKey)
    }
  }

  /**
   * Videos of hidden channels are left out and the channel count follows what remains. The last
   * error is added only if it befell this account; it stays until a fetch succeeds or the account
   * changes, so a view built from cached videos can be told from a fresh one.
   */
  #view({ videos, fetchedAt, folders, channelFolder }: Feed, cache: PoolCache, accountKey: string): PoolFeedView {
    const hidden = new Set(cache.removed)
    const shown = videos.filter(({ channelId }) => !hidden.has(channelId))
    return {
      videos: shown,
      fetchedAt,
      channels: new Set(shown.map(({ channelId }) => channelId)).size,
      ...(this.#failure?.accountKey === accountKey && { lastError: this.#failure.message }),
      folders,
      channelFolder,
    }
  }

  async channels(): Promise<readonly PoolChannel[]> {
    const request = await this.accounts.begin()
    const channels = requiredList(await request.ask('hotclip_my_channels'), 'channels')
    return readPoolChannels(channels, await request.readCache(), this.#timers.now())
  }

  async addChannel(channelId: string, title: string, folderId: string): Promise<number> {
    if (!isPoolChannelId(channelId)) throw new Error('채널 ID 형식이 아닙니다.')
    const request = await this.accounts.begin()
    // No folder is sent as null, not as an empty id.
    const params = { p_channel_id: channelId, p_title: title, p_folder_id: folderId || null }
    await request.ask('hotclip_channel_add', params)
    this.dropViews()
    // Counted from the cached videos, so the new channel adds to the number only once a feed has
    // brought a video of it.
    return visiblePoolChannelCount(await request.readCache())
  }

  /**
   * Ids of the wrong form are dropped silently, and the result is the number of ids that were
   * sent, not of rows the server changed. Adding takes one bulk call and needs a folder; removing
   * takes one call per id, in order.
   */
  async move(given: readonly unknown[], folderId: string, mode: 'add' | 'remove'): Promise<number> {
    const ids = given.filter(isPoolChannelId)
    if (ids.length === 0) return 0
    const request = await this.accounts.begin()
    if (mode === 'add') {
      if (!folderId) return 0
      const p_rows = ids.map((channel_id) => ({ channel_id, folder_id: folderId }))
      await request.ask('hotclip_channel_add_bulk', { p_rows })
    } else {
      for (const id of ids) {
        await request.ask('hotclip_channel_unfile', { p_channel_id: id, p_folder_id: folderId })
      }
    }
    this.dropViews()
    return ids.length
  }

  /** Only on this computer, and only for this account. */
  hide(channelId: string): Promise<number> {
    // The set keeps a channel that is hidden twice from being listed twice.
    return this.#changeHidden((removed) => [...new Set([...removed, channelId])])
  }

  unhide(channelId: string): Promise<number> {
    return this.#changeHidden((removed) => removed.filter((id) => id !== channelId))
  }

  /**
   * The new list is worked out from the cache inside the queued change, so two quick calls build
   * on each other and neither is lost.
   */
  async #changeHidden(change: (removed: readonly string[]) => readonly string[]): Promise<number> {
    const request = await this.accounts.begin()
    const cache = await request.changeCache((current) => ({ ...current, removed: change(current.removed) }))
    this.#feed = null
    return visiblePoolChannelCount(cache)
  }

  async folders(): Promise<readonly HotclipFolder[]> {
    return (await this.#folderView(await this.accounts.begin(), false)).folders
  }

  async saveFolder(folderId: string, given: string) {
    // Trimmed before it is cut, so leading blanks don't use up the 60 characters, and a title of
    // blanks alone is refused.
    const title = given.trim().slice(0, longestFolderTitle)
    if (!title) throw new Error('폴더 이름이 비어 있습니다.')
    const request = await this.accounts.begin()
    // An empty folder id goes as null. The id is taken from the answer, and an answer without one
    // counts as a failure.
    const id = text((await request.ask('hotclip_folder_save', { p_id: folderId || null, p_title: title })).id)
    if (!id) throw new Error('서버가 폴더 id 를 돌려주지 않았습니다.')
    this.dropViews()
    // Read from the server again by the same request, so the list returned already holds the saved
    // folder.
    return { id, folders: (await this.#folderView(request, true)).folders }
  }

  async deleteFolder(folderId: string): Promise<readonly HotclipFolder[]> {
    const request = await this.accounts.begin()
    await request.ask('hotclip_folder_delete', { p_id: folderId })
    this.dropViews()
    return (await this.#folderView(request, true)).folders
  }

  /**
   * Returns the held folders while they are under a minute old, unless forced. What it fetches is
   * held for later calls and also lends its folders to the feed's fallback.
   */
  async #folderView({ accountKey, ask }: HotclipRequest, force: boolean): Promise<FolderView> {
    const held = this.#heldFor(this.#folders, accountKey)
    if (!force && held && isFresh(held.at, this.#timers.now(), heldMs)) return held.view
    const answer = await ask('hotclip_folders_list')
    const folders = readFolders(requiredList(answer, 'folders'), 'owner')
    const view = { folders, channelFolder: foldersOfLinks(answer.links) }
    this.#folders = { accountKey, at: this.#timers.now(), view }
    return view
  }

  /**
   * A view of another account counts as absent; it is not cleared here.
   */
  #heldFor<View>(held: Held<View> | null, accountKey: string): Held<View> | null {
    return held?.accountKey === accountKey ? held : null
  }
}
