/** A video of the market lists: charts of the platform, the hot-clip pool, rising videos. */
export interface TrendingVideo {
  readonly videoId: string
  readonly url: string
  readonly title: string
  readonly thumbnailUrl: string
  readonly viewCount: number
  readonly durationSec: number
  /** ISO 8601; empty when unknown. */
  readonly publishedAt: string
  readonly channelId: string
  readonly channelTitle: string
  /** Whose chart it stands in; empty for lists of no region. */
  readonly regionCode: string
  readonly subscriberCount: number | null
  readonly channelThumbnailUrl: string
}
