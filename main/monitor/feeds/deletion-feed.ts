/*
 * Answers which videos were deleted in the last days from memory, from feed.json or from the
 * service, and can lay the account's own records over that list. The first load after a start or a
 * reset reads the file into memory; the age and span of what is kept then decide between returning
 * it, returning it while a newer one is fetched, and waiting for the service. Requests and disk
 * writes remember the epoch they began in, so what finishes after a change of account is not kept
 * for the next one.
 */
import { join } from 'node:path'
import { isFresh } from '../../../common/freshness.ts'
import { isRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import type { DeletionRecord, LifeFeed } from '../../../common/monitor/life-records.ts'
import { SerialQueue, type Timers } from '../../../common/races.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { readJsonFile, readOrRecovered } from '../../files/json-read.ts'
import { removePatiently } from '../../files/patience.ts'
import type { OwnLifespans, VideoLifespan } from '../server/lifespan-pages.ts'
import { type DeletionPage, fetchDeletionFeed } from './deletion-pages.ts'
import type { AskPublicData } from './public-data.ts'

export interface DeletionFeedParts {
  readonly userData: string
  readonly timers: Pick<Timers, 'now'>
  readonly ask: AskPublicData
  /** Whose copy on the disk may be used; null when nobody is signed in. */
  readonly ownerKey: () => string | null
}

/**
 * What memory and feed.json hold. Freshness counts from atMs, the moment the answer arrived here,
 * not from the day that the service puts in asOf.
 */
interface KeptPage {
  readonly atMs: number
  /** The days that it covers. */
  readonly days: number
  readonly page: DeletionPage
}

interface Loaded {
  readonly page: DeletionPage
  /** Not as new as it should be. */
  readonly stale: boolean
}

/**
 * Up to freshMs a page is served as it is. Between the two limits, say at ten minutes, it is
 * served as stale while a new one is fetched. Past usableMs the caller waits for the service.
 */
const freshMs = 5 * 60_000
const usableMs = 24 * 3_600_000
const maxBytes = 256 * 1024 * 1024

/** Which videos vanished from the platform and when, as the maker's public data service has watched them. */
export class DeletionFeed {
  readonly #parts: DeletionFeedParts
  readonly #folder: string
  /**
   * Writes and the removal on reset run one after another, so a removal can't overtake a write
   * that has already begun and leave the old account's file behind.
   */
  readonly #writes = new SerialQueue()
  #kept: KeptPage | null = null
  /**
   * The one reading of the file in this epoch, shared by everyone who loads meanwhile.
   */
  #reading: Promise<void> | null = null
  #fetching: { readonly days: number; readonly answer: Promise<DeletionPage> } | null = null
  /**
   * Grows with each reset. Work that spans an await compares it with the value it started with
   * before it touches shared state.
   */
  #epoch = 0

  constructor(parts: DeletionFeedParts) {
    this.#parts = parts
    this.#folder = join(parts.userData, 'deletion-feed')
  }

  /** The account changes: the next one starts from nothing. */
  reset(): void {
    // Must grow before the removal is queued: writes still waiting in the queue then skip
    // themselves, and a write for the next account comes after the removal.
    this.#epoch += 1
    this.#kept = null
    this.#reading = null
    this.#fetching = null
    // A file that can't be removed now is another account's, which nobody reads.
    void this.#writes.run(() => removePatiently(this.#path)).catch(() => undefined)
  }

  async get(days: number): Promise<LifeFeed> {
    const { page, stale } = await this.#load(days)
    return {
      asOf: page.asOf,
      records: page.records.map(asShared),
      feed: { got: page.records.length, partial: page.partial, failed: stale, localFailed: false },
    }
  }

  /** The shared list with the account's own videos, either of which may be missing. */
  async withOwn(days: number, reading: Promise<OwnLifespans | null>): Promise<LifeFeed> {
    let loaded: Loaded
    try {
      loaded = await this.#load(days)
    } catch (error) {
      // The service failed and nothing was kept, so the own records stand alone. They lack what
      // the shared list adds, so work and viewCount become null.
      console.warn('[deletion-feed] 서버 피드 실패 — 로컬 기록으로 진행:', error)
      const own = await reading
      return {
        asOf: own?.asOf ?? '',
        records: (own?.records ?? []).map((record) => asOwn(record)),
        feed: { got: 0, partial: true, failed: true, localFailed: own === null },
      }
    }
    const { page, stale } = loaded
    const own = await reading
    const records = new Map(page.records.map((record) => [record.videoId, asShared(record)]))
    // The own record replaces the shared one for the same video but takes work, viewCount and a
    // missing thumbnail from it. Videos that only one side knows stay as they are.
    for (const record of own?.records ?? []) records.set(record.videoId, asOwn(record, records.get(record.videoId)))
    return {
      asOf: own?.asOf || page.asOf,
      records: [...records.values()],
      feed: { got: page.records.length, partial: page.partial, failed: stale, localFailed: own === null },
    }
  }

  async #load(days: number): Promise<Loaded> {
    this.#reading ??= this.#readKept(this.#epoch)
    await this.#reading
    const now = this.#parts.timers.now()
    // A longer span serves a shorter one: a page for 90 days answers a question for 30, whole and
    // without being cut, while a question for 180 goes to the service.
    if (this.#kept && this.#kept.days >= days) {
      if (isFresh(this.#kept.atMs, now, freshMs)) return { page: this.#kept.page, stale: false }
      if (isFresh(this.#kept.atMs, now, usableMs)) {
        // Not awaited, so the caller gets the older page at once. The catch is needed because
        // nobody else may be listening to this promise when it fails.
        this.#fetch(days).catch((error: unknown) => console.warn('[deletion-feed] 뒤 갱신 실패:', error))
        return { page: this.#kept.page, stale: true }
      }
    }
    try {
      return { page: await this.#fetch(days), stale: false }
    } catch (error) {
      // Here even a page past usableMs, or one for fewer days, is returned rather than the error,
      // marked as stale so that the caller can tell.
      if (!this.#kept) throw error
      console.warn('[deletion-feed] 서버 피드 실패 — 직전 성공분으로 진행:', error)
      return { page: this.#kept.page, stale: true }
    }
  }

  /** Whoever asks while a request is under way shares its answer, if that covers as many days. */
  #fetch(days: number): Promise<DeletionPage> {
    if (this.#fetching && this.#fetching.days >= days) return this.#fetching.answer
    const epoch = this.#epoch
    const answer = fetchDeletionFeed(days, this.#parts.ask, this.#parts.timers)
      .then((page) => {
        // After a reset the answer still goes to whoever asked for it, but it is not kept.
        if (epoch === this.#epoch) this.#keep({ atMs: this.#parts.timers.now(), days, page })
        return page
      })
      .finally(() => {
        // A question for more days may have taken this place meanwhile; clearing it without the
        // comparison would hide that newer request from later callers.
        if (this.#fetching?.answer === answer) this.#fetching = null
      })
    this.#fetching = { days, answer }
    return answer
  }

  #keep(kept: KeptPage): void {
    this.#kept = kept
    const ownerKey = this.#parts.ownerKey()
    const epoch = this.#epoch
    if (ownerKey === null) return
    void this.#writes.run(async () => {
      // The account may have changed while this write waited its turn.
      if (epoch !== this.#epoch) return
      try {
        await ensureDir(this.#folder)
        await atomicWrite(this.#path, JSON.stringify({ ...kept, ownerKey }), { temporaryName: 'feed.json.tmp' })
      } catch (error) {
        console.warn('[deletion-feed] 캐시 저장 실패:', error)
      }
    })
  }

  async #readKept(epoch: number): Promise<void> {
    const ownerKey = this.#parts.ownerKey()
    if (ownerKey === null) return
    const stored = readOrRecovered(await readJsonFile(this.#path, { maxBytes }))
    const page = recordOf(stored.page)
    const atMs = numberOrNull(stored.atMs)
    const days = numberOrNull(stored.days)
    // The owner is compared because a file from another account can still be there when its
    // removal failed.
    const isWhole = isDeletionPage(page) && textOrNull(stored.ownerKey) === ownerKey
    // The epoch is checked after the await, and ??= leaves a page that is already in memory
    // untouched.
    if (isWhole && atMs !== null && days !== null && epoch === this.#epoch) this.#kept ??= { atMs, days, page }
  }

  get #path(): string {
    return join(this.#folder, 'feed.json')
  }
}

/** Only this class writes the file; what it wrote was checked row by row. */
function isDeletionPage(value: unknown): value is DeletionPage {
  if (!isRecord(value)) return false
  return Array.isArray(value.records) && typeof value.partial === 'boolean' && typeof value.asOf === 'string'
}

const asShared = (record: DeletionRecord): DeletionRecord => ({ ...record, external: true })

/** The account's own record, with what only the shared list knows. */
const asOwn = (record: VideoLifespan, shared?: DeletionRecord): DeletionRecord => ({
  ...record,
  work: shared?.work ?? null,
  viewCount: shared?.viewCount ?? null,
  thumbnailUrl: record.thumbnailUrl || (shared?.thumbnailUrl ?? ''),
})
