import { thumbnailAddress } from '../projects/video-id.ts'

/** The few fixed words in which the office judges videos, and the colours that go with them. */

export interface ViewTier {
  readonly name: string
  readonly c: string
  readonly hot: boolean
}

export const viewTiers: readonly (ViewTier & { readonly shorts: number; readonly long: number })[] = [
  { name: '레전드', c: '#FFC93D', hot: true, shorts: 10_000_000, long: 100_000 },
  { name: '초대박', c: '#FF5C93', hot: true, shorts: 5_000_000, long: 50_000 },
  { name: '대박', c: '#B57BFF', hot: true, shorts: 1_000_000, long: 20_000 },
  { name: '히트', c: '#22D3EE', hot: true, shorts: 500_000, long: 10_000 },
  { name: '성공', c: '#3DE07A', hot: false, shorts: 100_000, long: 5_000 },
  { name: '관심', c: '#8A8B93', hot: false, shorts: 10_000, long: 2_000 },
]

/** The highest tier whose view count the video reaches; none below the lowest. */
export function viewTier(views: number, isLong: boolean): ViewTier | null {
  const tier = viewTiers.find((candidate) => views >= (isLong ? candidate.long : candidate.shorts))
  return tier ? { name: tier.name, c: tier.c, hot: tier.hot } : null
}

export interface SpeedTier {
  /** The lowest multiple of the baseline that belongs to the tier. */
  readonly min: number
  readonly label: string
  readonly c: string
}

export const speedTiers: readonly SpeedTier[] = [
  { min: 15, label: '초떡상', c: '#FF6B9D' },
  { min: 5, label: '떡상', c: '#FF8FB0' },
  { min: 3, label: '빠름', c: '#F2B24B' },
  { min: 1, label: '보통', c: '#8A8B93' },
]

export function speedTier(multiple: number): SpeedTier | null {
  return speedTiers.find((tier) => multiple >= tier.min) ?? null
}

/** Views per hour that count as an ordinary pace. */
export const shortsBaselineVph = 3_000
export const longBaselineVph = 150

export function speedMultiple(vph: number, isLong: boolean): number {
  return vph / (isLong ? longBaselineVph : shortsBaselineVph)
}

const hourMs = 3_600_000

/** Views per hour up to `atMs`, or up to now; a video is never taken for younger than an hour. */
export function videoVph(views: number, publishedMs: number | null, atMs: number | null, now: number): number | null {
  if (!publishedMs || !(views > 0)) return null
  const end = atMs !== null && atMs > publishedMs ? atMs : now
  return views / Math.max((end - publishedMs) / hourMs, 1)
}

const longestShortSec = 180

/** A short video is long only when it says so itself or nothing is known of it. */
export function isLongVideo(durationSec: number, shortsFlag?: boolean): boolean {
  if (durationSec > longestShortSec) return true
  return shortsFlag === undefined ? durationSec <= 0 : !shortsFlag
}

export function viewsPerSubscriber(views: number, subscribers: number | null | undefined): number | null {
  return subscribers && subscribers > 0 ? views / subscribers : null
}

export function ratioColour(ratio: number | null): string {
  if (ratio === null) return '#4a4b52'
  if (ratio >= 10) return '#FF5C93'
  return ratio >= 3 ? '#F2B24B' : '#8A8B93'
}

/** Addresses where a video's thumbnail may be found, the best one first. */
export function thumbnailUrls(videoId: string | null, isShorts: boolean, fallback?: string): readonly string[] {
  if (!videoId) return fallback ? [fallback] : []
  const variants = [...(isShorts ? ['oar2', 'oardefault'] : []), 'maxresdefault', 'mqdefault']
  return variants.map((variant) => thumbnailAddress(videoId, variant))
}
