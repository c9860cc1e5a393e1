import { isFresh } from '../../../../common/freshness.ts'
import type { HotclipFolder, PoolFeedView } from '../../../../common/monitor/market-feeds.ts'
import type { TrendingVideo } from '../../../../common/monitor/trending-video.ts'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { allRegions, isPoolSource, type ListedVideo, poolSource, trendingRegions } from './trending-sources.ts'

/** What the desk tells of the pool beside its videos. */
export interface PoolInfo {
  readonly fetchedAt: number
  readonly info: { readonly channels: number; readonly lastError?: string }
  readonly folders: readonly HotclipFolder[]
  readonly channelFolder: Readonly<Record<string, readonly string[]>>
}

export interface TrendingList {
  readonly rows: readonly ListedVideo[]
  readonly fetchedAt: number
  readonly pool: PoolInfo | null
}

interface TrendingCacheEntry {
  readonly cachedAt: number
  readonly rows: readonly ListedVideo[]
  readonly pool?: PoolInfo
}

/** A chart costs the user's own quota; the pool costs nothing. */
const trendingCacheMs = 30 * 60_000
const poolCacheMs = 5 * 60_000

export interface TrendingChoice {
  readonly source: string
  /** The rising videos in place of the pool. */
  readonly surge: boolean
  /** The account's, since everybody has a pool of their own. Charts are the same for all. */
  readonly scopeId: string
}

type MarketDesktop = Pick<Desktop, 'youtubeTrending' | 'hotclipPool' | 'hotclipSurge'>

/** What was fetched while the window is open, so that going back and forth between sources asks nobody. */
export class TrendingLists {
  readonly #cache = new Map<string, TrendingCacheEntry>()
  readonly #now: () => number

  constructor(now: () => number) {
    this.#now = now
  }

  /** What is known and still young enough; null where it has to be fetched. */
  known(choice: TrendingChoice): TrendingList | null {
    const isPool = isPoolSource(choice.source)
    const entry = this.#cache.get(cacheKey(choice))
    if (!entry || !isFresh(entry.cachedAt, this.#now(), isPool ? poolCacheMs : trendingCacheMs)) return null
    if (!isPool) return { rows: entry.rows, fetchedAt: entry.cachedAt, pool: null }
    return entry.pool ? { rows: entry.rows, fetchedAt: entry.pool.fetchedAt, pool: entry.pool } : null
  }

  /** Asks for the list and keeps it, also when the user has gone on to another source meanwhile. */
  async fetch(choice: TrendingChoice, desktop: MarketDesktop): Promise<TrendingList> {
    if (isPoolSource(choice.source)) {
      const feed = await (choice.surge ? desktop.hotclipSurge() : desktop.hotclipPool())
      const pool = poolInfoFromFeed(feed)
      const rows = withRegion(feed.videos, poolSource)
      this.#cache.set(cacheKey(choice), { cachedAt: this.#now(), rows, pool })
      return { rows, fetchedAt: pool.fetchedAt, pool }
    }
    const rows =
      choice.source === allRegions
        ? await this.#fetchAllRegionsTrending(desktop)
        : withRegion(await desktop.youtubeTrending(choice.source), choice.source)
    const cachedAt = this.#now()
    this.#cache.set(choice.source, { cachedAt, rows })
    return { rows, fetchedAt: cachedAt, pool: null }
  }

  /** The next look at the pool asks the service again. */
  forgetPool(choice: TrendingChoice): void {
    if (isPoolSource(choice.source)) this.#cache.delete(cacheKey(choice))
  }

  /** One list of all charts. Those that can't be had are left out, unless none can. */
  async #fetchAllRegionsTrending(desktop: MarketDesktop): Promise<readonly ListedVideo[]> {
    const answers = await Promise.allSettled(trendingRegions.map(({ code }) => desktop.youtubeTrending(code)))
    if (answers.every(({ status }) => status === 'rejected')) throw firstFailure(answers)
    const cachedAt = this.#now()
    const merged = new Map<string, ListedVideo>()
    answers.forEach((answer, index) => {
      const code = trendingRegions[index]?.code
      if (answer.status === 'rejected' || code === undefined) return
      const rows = withRegion(answer.value, code)
      this.#cache.set(code, { cachedAt, rows })
      for (const row of rows) {
        const known = merged.get(row.videoId)
        if (!known) merged.set(row.videoId, row)
        else if (!known.regions.includes(code)) {
          merged.set(row.videoId, { ...known, regions: [...known.regions, code] })
        }
      }
    })
    return [...merged.values()]
  }
}

function cacheKey({ source, surge, scopeId }: TrendingChoice): string {
  return isPoolSource(source) ? `${poolSource}:${scopeId}${surge ? ':SURGE' : ''}` : source
}

const withRegion = (rows: readonly TrendingVideo[], code: string): readonly ListedVideo[] =>
  rows.map((row) => ({ ...row, regions: [code] }))

function poolInfoFromFeed({ fetchedAt, channels, lastError, folders, channelFolder }: PoolFeedView): PoolInfo {
  return { fetchedAt, info: { channels, ...(lastError && { lastError }) }, folders, channelFolder }
}

function firstFailure(answers: readonly PromiseSettledResult<unknown>[]): Error {
  const reason: unknown = answers[0]?.status === 'rejected' ? answers[0].reason : null
  return reason instanceof Error ? reason : new Error(String(reason ?? '') || '받아오지 못했어요')
}
