import { isFresh } from '../freshness.ts'
import type { ChannelVideo } from '../references/reference-records.ts'

/** The newest uploads of channels that have collected nothing yet; one cache for each account, kept for some hours. */
export interface UploadsCache {
  readonly uploads: Map<string, readonly ChannelVideo[]>
  readonly fetchedAt: Map<string, number>
  /** Look-ups that nobody asked for; never given back. */
  spent: number
}

const uploadsCacheMs = 3 * 3_600_000
export const uploadsLookupBudget = 40

export const emptyUploadsCache = (): UploadsCache => ({ uploads: new Map(), fetchedAt: new Map(), spent: 0 })

export function isUploadsFresh(cache: UploadsCache, channelId: string, now: number): boolean {
  return cache.uploads.has(channelId) && isFresh(cache.fetchedAt.get(channelId) ?? Number.NaN, now, uploadsCacheMs)
}

/** Drops what has grown old and says of which channels. */
export function pruneUploads(cache: UploadsCache, now: number): readonly string[] {
  const stale = [...cache.uploads.keys()].filter((id) => !isUploadsFresh(cache, id, now))
  for (const id of stale) dropUploads(cache, id)
  return stale
}

export function freshUploads(cache: UploadsCache, now: number): ReadonlyMap<string, readonly ChannelVideo[]> {
  pruneUploads(cache, now)
  return new Map(cache.uploads)
}

export function putUploads(
  cache: UploadsCache,
  channelId: string,
  uploads: readonly ChannelVideo[],
  now: number,
): void {
  cache.uploads.set(channelId, uploads)
  cache.fetchedAt.set(channelId, now)
}

export function dropUploads(cache: UploadsCache, channelId: string): void {
  cache.uploads.delete(channelId)
  cache.fetchedAt.delete(channelId)
}
