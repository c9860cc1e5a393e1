import { lstat } from 'node:fs/promises'
import { join } from 'node:path'
import { messageOf } from '../../../../common/error-message.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull, textsOf } from '../../../../common/json-fields.ts'
import { list, number, numberOrNull, shape, text } from '../../../../common/json-shape.ts'
import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'
import type { Timers } from '../../../../common/races.ts'
import type { Logger } from '../../../app-core/core.ts'
import { atomicWrite, ensureDir } from '../../../files/atomic-write.ts'
import { readJsonFile, readOrRecovered } from '../../../files/json-read.ts'
import { removePatiently } from '../../../files/patience.ts'
import { platformRetentionMs } from '../../state/monitor-state.ts'

/** What this computer keeps of the hot-clip pool, as one account sees it. */
export interface PoolCache {
  /** The last feed, for times without a connection. */
  readonly videos: readonly TrendingVideo[]
  readonly fetchedAt: number
  readonly videosSavedAt?: number | undefined
  /** Channels that the user hid, on this computer only. */
  readonly removed: readonly string[]
  /** Titles found while channels were added. */
  readonly titles: Readonly<Record<string, string>>
  readonly titlesSavedAt?: number | undefined
  /** Channels that came with an earlier version. */
  readonly ids: JsonRecord
  /** What earlier versions had filed on this computer; the server takes it over once. */
  readonly added: Readonly<Record<string, CuratedChannel>>
  readonly folders: readonly { readonly id: string; readonly title: string }[]
  readonly serverMigratedAt?: number | undefined
  readonly serverMigratedAccountKey?: string | undefined
  /** Every account's hidden channels, so that a change of accounts loses none. */
  readonly removedByAccount: Readonly<Record<string, readonly string[]>>
  /** The file is there but couldn't be read: what was made of nothing must not take its place. */
  readonly isUnread?: true
}

export interface CuratedChannel {
  readonly title: string
  readonly folderIds: readonly string[]
  readonly bys: readonly string[]
  readonly at: number
}

const fileName = 'hotclip-pool.json'
const maxBytes = 64 * 1024 * 1024

const readVideos = list(
  shape<TrendingVideo>({
    videoId: text,
    url: text,
    title: text,
    thumbnailUrl: text,
    viewCount: number,
    durationSec: number,
    publishedAt: text,
    channelId: text,
    channelTitle: text,
    regionCode: text,
    subscriberCount: numberOrNull,
    channelThumbnailUrl: text,
  }),
)

/** "hotclip-pool.json". What belongs to another account than the one that asks reads as empty. */
export class PoolFile {
  readonly #folder: string
  readonly #timers: Pick<Timers, 'now'>
  readonly #log: Logger

  constructor(folder: string, timers: Pick<Timers, 'now'>, log: Logger) {
    this.#folder = folder
    this.#timers = timers
    this.#log = log
  }

  async read(accountKey: string): Promise<PoolCache> {
    const file = await readJsonFile(this.#path, { maxBytes })
    const stored = withoutOldData(readOrRecovered(file), await this.#changedAt(), this.#timers.now()).kept
    const isOwn = stored.accountKey === accountKey
    const own = isOwn ? stored : {}
    const hidden = Object.fromEntries(
      Object.entries(recordOf(stored.removedByAccount)).map(([key, ids]) => [key, textsOf(ids)]),
    )
    const storedKey = textOrNull(stored.accountKey)
    // The plain list is what earlier versions read and wrote.
    const removedByAccount = storedKey ? { ...hidden, [storedKey]: textsOf(stored.removed) } : hidden
    return {
      videos: readVideos(own.videos),
      fetchedAt: number(own.fetchedAt),
      videosSavedAt: numberOrNull(own.videosSavedAt) ?? undefined,
      removed: removedByAccount[accountKey] ?? [],
      titles: Object.fromEntries(
        Object.entries(recordOf(own.titles)).flatMap(([id, title]) => (typeof title === 'string' ? [[id, title]] : [])),
      ),
      titlesSavedAt: numberOrNull(own.titlesSavedAt) ?? undefined,
      ids: recordOf(own.ids),
      added: Object.fromEntries(
        Object.entries(recordOf(stored.added)).flatMap(([id, entry]) =>
          isRecord(entry) ? [[id, curated(entry)]] : [],
        ),
      ),
      folders: listOf(stored.folders)
        .filter(isRecord)
        .map(({ id, title }) => ({ id: text(id), title: text(title) })),
      serverMigratedAt: numberOrNull(stored.serverMigratedAt) ?? undefined,
      serverMigratedAccountKey: textOrNull(stored.serverMigratedAccountKey) ?? undefined,
      removedByAccount,
      ...(file.kind === 'io_error' && { isUnread: true }),
    }
  }

  /** A failure is logged: the list on the screen doesn't depend on it. */
  async write(accountKey: string, cache: PoolCache): Promise<void> {
    const removedByAccount = { ...cache.removedByAccount, [accountKey]: cache.removed }
    try {
      if (cache.isUnread) throw new Error('the file could not be read')
      await ensureDir(this.#folder)
      await this.#replace({ ...cache, accountKey, removedByAccount })
    } catch (error) {
      this.#log.warn('monitor', 'hotclip cache persist failed', { message: messageOf(error) })
    }
  }

  /** At the start: what an interrupted write left, and what has grown too old. A damaged file stays as it is. */
  async prune(): Promise<void> {
    try {
      const left = await lstat(`${this.#path}.tmp`).catch(() => null)
      if (left?.isFile()) await removePatiently(`${this.#path}.tmp`).catch(() => undefined)
      const file = await readJsonFile(this.#path, { maxBytes })
      if (file.kind !== 'ok') return
      const { kept, hasChanged } = withoutOldData(file.value, await this.#changedAt(), this.#timers.now())
      if (hasChanged) await this.#replace(kept)
    } catch (error) {
      this.#log.warn('monitor', 'hotclip cache retention prune failed', { message: messageOf(error) })
    }
  }

  async #replace(content: object): Promise<void> {
    await atomicWrite(this.#path, JSON.stringify(content), { temporaryName: `${fileName}.tmp` })
  }

  async #changedAt(): Promise<number | null> {
    const facts = await lstat(this.#path).catch(() => null)
    return facts?.mtimeMs ?? null
  }

  get #path(): string {
    return join(this.#folder, fileName)
  }
}

function curated({ title, folderIds, folderId, bys, by, at }: JsonRecord): CuratedChannel {
  return {
    title: text(title),
    // Earlier still, a channel had one folder and came from one person.
    folderIds: Array.isArray(folderIds) ? textsOf(folderIds) : textsOf([folderId]),
    bys: Array.isArray(bys) ? textsOf(bys) : textsOf([by]),
    at: number(at),
  }
}

/** Data of the video platform is kept for four weeks. */
export function withoutOldData(
  stored: JsonRecord,
  changedAt: number | null,
  now: number,
): { readonly kept: JsonRecord; readonly hasChanged: boolean } {
  const isOld = (stamp: unknown) => !(numberOrNull(stamp) !== null && Number(stamp) >= now - platformRetentionMs)
  let kept = stored
  const fetchedAt = numberOrNull(stored.fetchedAt)
  const videosStamp =
    numberOrNull(stored.videosSavedAt) ?? (fetchedAt !== null && fetchedAt > 0 ? fetchedAt : changedAt)
  if (listOf(stored.videos).length > 0 && isOld(videosStamp)) {
    const { videosSavedAt: _old, ...rest } = kept
    kept = { ...rest, videos: [], fetchedAt: 0 }
  }
  if (Object.keys(recordOf(stored.titles)).length > 0 && isOld(stored.titlesSavedAt)) {
    const { titlesSavedAt: _old, ...rest } = kept
    kept = { ...rest, titles: {} }
  }
  const added = Object.entries(recordOf(stored.added))
  const isTooOld = (entry: unknown) => isRecord(entry) && text(entry.title) !== '' && isOld(entry.at)
  if (added.some(([, entry]) => isTooOld(entry))) {
    const blank = ([id, entry]: readonly [string, unknown]) => [
      id,
      isTooOld(entry) ? { ...recordOf(entry), title: '' } : entry,
    ]
    kept = { ...kept, added: Object.fromEntries(added.map(blank)) }
  }
  return { kept, hasChanged: kept !== stored }
}
