/*
 * Sends the channels and folders filed in the local cache to the server, in the background. The
 * account first claims the import in the cache, then the server is asked, and only then is the
 * import stamped as done. A failure after the claim leaves no stamp, so the same account may try
 * again while others stay shut out. A failed account waits five minutes, unless a reset comes
 * first.
 */
import { messageOf } from '../../../../common/error-message.ts'
import { number } from '../../../../common/json-shape.ts'
import type { Timers } from '../../../../common/races.ts'
import type { Logger } from '../../../app-core/core.ts'
import type { HotclipRequest } from './hotclip-account.ts'
import type { PoolCache } from './pool-file.ts'

const retryMs = 5 * 60_000

/**
 * Earlier versions filed channels on this computer only. The first account that opens the pool takes them to the server,
 * once; no other account ever does.
 */
export class CurationUpload {
  readonly #timers: Pick<Timers, 'now'>
  readonly #log: Logger
  readonly #onUploaded: () => void
  #running = new Map<string, Promise<void>>()
  #retryAt = new Map<string, number>()

  constructor(timers: Pick<Timers, 'now'>, log: Logger, onUploaded: () => void) {
    this.#timers = timers
    this.#log = log
    this.#onUploaded = onUploaded
  }

  reset(): void {
    this.#running = new Map()
    this.#retryAt = new Map()
  }

  /** Nobody waits for it. */
  begin(request: HotclipRequest): void {
    const { accountKey } = request
    // Kept in a local because reset() replaces the map: a late ending then deletes from its own
    // map and leaves a newer upload's entry alone.
    const running = this.#running
    if (running.has(accountKey) || this.#timers.now() < (this.#retryAt.get(accountKey) ?? 0)) return
    const upload = this.#upload(request)
      .catch((error: unknown) => {
        // A failure that arrives after a reset belongs to an earlier session and must not delay
        // the next attempt.
        if (running !== this.#running) return
        this.#retryAt.set(accountKey, this.#timers.now() + retryMs)
        const message = 'hotclip local curation import failed (will retry)'
        this.#log.warn('monitor', message, { message: messageOf(error) })
      })
      .finally(() => running.delete(accountKey))
    running.set(accountKey, upload)
  }

  async #upload(request: HotclipRequest): Promise<void> {
    const { accountKey, ask, changeCache, readCache } = request
    // With no claim the key falls back to the asking account, so the import is open to it. A claim
    // by another account or a finished import closes it.
    const isOpen = ({ serverMigratedAt, serverMigratedAccountKey }: PoolCache) =>
      serverMigratedAt === undefined && (serverMigratedAccountKey ?? accountKey) === accountKey
    const cache = await readCache()
    const isEmpty = Object.keys(cache.added).length === 0 && cache.folders.length === 0
    if (isEmpty || !isOpen(cache)) return
    // Asked again inside the change, since another account may have claimed the import after the
    // read above.
    const claimed = await changeCache((current) =>
      isOpen(current) ? { ...current, serverMigratedAccountKey: accountKey } : current,
    )
    if (!isOpen(claimed)) return
    const result = await ask('hotclip_import_local', { p_payload: curationPayload(claimed) })
    await changeCache((current) => ({ ...current, serverMigratedAt: this.#timers.now() }))
    this.#onUploaded()
    this.#log.info('monitor', 'hotclip local curation imported to server', {
      folders_created: number(result.folders_created),
      channels_linked: number(result.channels_linked),
    })
  }
}

/**
 * A channel is listed under each of its existing folders. With only folder f1 present, a channel
 * filed in f1 and f9 goes under f1, while one filed only in f9 goes to the loose ones.
 */
function curationPayload({ added, folders }: PoolCache) {
  const channels = Object.entries(added)
  const row = ([channel_id, { title }]: (typeof channels)[number]) => ({ channel_id, ...(title && { title }) })
  const folderIds = new Set(folders.map(({ id }) => id))
  return {
    folders: folders.map(({ id, title }) => ({
      title,
      channels: channels.filter(([, channel]) => channel.folderIds.includes(id)).map(row),
    })),
    loose: channels.filter(([, channel]) => !channel.folderIds.some((id) => folderIds.has(id))).map(row),
  }
}
