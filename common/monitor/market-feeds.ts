import type { TrendingVideo } from './trending-video.ts'

/** The lists of videos that the market's desks show. */

export interface HotclipFolder {
  readonly id: string
  readonly title: string
  /** The owner's display name. */
  readonly owner: string
  readonly owned: boolean
}

/** Newest videos of the shared pool of channels, or the rising ones, which have no folders. */
export interface PoolFeedView<Video extends TrendingVideo = TrendingVideo> {
  readonly videos: readonly Video[]
  readonly fetchedAt: number
  /** Distinct channels among the videos. */
  readonly channels: number
  readonly lastError?: string
  readonly folders: readonly HotclipFolder[]
  /** Channel id → ids of its folders. */
  readonly channelFolder: Readonly<Record<string, readonly string[]>>
}

export interface SurgeVideo extends TrendingVideo {
  readonly capturedAt?: string
  readonly surgeRatio: number | null
}

export interface PoolChannel {
  readonly channelId: string
  readonly title: string
  readonly folderIds: readonly string[]
  /** Who added or filed it. */
  readonly bys: readonly string[]
  /** 0 when unknown. */
  readonly at: number
  readonly seed: boolean
  /** Whole days since its newest video; null when none is known. */
  readonly quietDays: number | null
  readonly removed: boolean
}

export interface BulkAddResult {
  readonly added: number
  readonly moved: number
  readonly already: number
  readonly failed: readonly string[]
  readonly unknown: readonly string[]
  /** Questions to the video platform that the look-ups took. */
  readonly units: number
  readonly total: number
}

export interface ScoutVideo {
  readonly videoId: string
  readonly url: string
  readonly title: string
  readonly channelId: string
  readonly channelTitle: string
  readonly channelThumbnailUrl: string
  readonly thumbnailUrl: string
  readonly publishedAt: string | null
  readonly durationSec: number
  readonly viewCount: number | null
  readonly likeCount: number | null
  readonly commentCount: number | null
  readonly subscriberCount: number | null
  readonly languageGroup: string | null
  readonly firstSeenAt: string
  readonly refreshedAt: string
}

export interface ScoutFeed {
  /** Two capital letters, a country. */
  readonly topic: string
  readonly topics: readonly { readonly key: string; readonly label: string; readonly count: number }[]
  readonly videos: readonly ScoutVideo[]
  readonly languages: readonly { readonly key: string | null; readonly label: string }[]
  readonly minDurationSec: number
  readonly lastCollectedAt: number | null
  readonly fetchedAt: number
  readonly lastError?: string
}

export interface RisingActor {
  readonly tmdbId: number
  readonly name: string
  readonly profileUrl: string | null
  readonly popularity: number
  readonly mentionCount: number
  readonly works: readonly {
    readonly title: string
    readonly year: string | null
    readonly riskLabel: string | null
    readonly posterUrl: string | null
  }[]
}

export interface RisingActors {
  readonly asOf: string
  readonly korean: readonly RisingActor[]
  readonly international: readonly RisingActor[]
}
