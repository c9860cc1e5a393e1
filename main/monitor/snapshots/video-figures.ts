import type { MonitorMatch, VideoSnapshot } from '../../../common/monitor/monitor-records.ts'
import { isSnapshotId } from '../server/strict-values.ts'
import type { VideoReads } from '../video-platform/video-reads.ts'
import type { RowsById } from './snapshot-kinds.ts'

const dayMs = 86_400_000

/** Young videos change every day, old ones hardly. */
function daysBetweenReads(publishedAt: string, now: number): number {
  const ageDays = Math.floor((now - Date.parse(publishedAt)) / dayMs)
  if (Number.isNaN(ageDays) || ageDays <= 7) return 1
  return ageDays <= 30 ? 3 : 14
}

/** The collected videos whose views are to be read today. */
export function dueVideoIds(
  matches: readonly Pick<MonitorMatch, 'videoId' | 'publishedAt'>[],
  latestDays: ReadonlyMap<string, string>,
  now: number,
): readonly string[] {
  const today = new Date(now).toISOString().slice(0, 10)
  const due = matches.filter(({ videoId, publishedAt }) => {
    const latest = latestDays.get(videoId)
    if (!latest) return true
    if (latest >= today) return false
    const daysSince = Math.round((Date.parse(today) - Date.parse(latest)) / dayMs)
    return daysSince >= daysBetweenReads(publishedAt, now)
  })
  // The server takes no other ids, and one of them would hold up all.
  return [...new Set(due.map(({ videoId }) => videoId))].filter(isSnapshotId)
}

/** A video that the platform doesn't show any more is recorded as such. */
export async function fetchVideoFigures(
  ids: readonly string[],
  day: string,
  platform: Pick<VideoReads, 'fetchVideoStats'>,
): Promise<ReadonlyMap<string, VideoSnapshot>> {
  const stats = new Map((await platform.fetchVideoStats(ids, { force: true })).map((stat) => [stat.videoId, stat]))
  return new Map(
    ids.map((id) => {
      const stat = stats.get(id)
      const availability = stat ? 'available' : 'unavailable'
      return [id, { d: day, v: stat?.viewCount ?? 0, availability }]
    }),
  )
}

/** Returns the same list when no count changed. */
export function withNewestViews(
  matches: readonly MonitorMatch[],
  rows: RowsById<VideoSnapshot>,
): readonly MonitorMatch[] {
  const updated = matches.map((match) => {
    const newest = rows.get(match.videoId)?.at(-1)
    const isNews = newest?.availability === 'available' && newest.v !== match.viewCount
    return isNews ? { ...match, viewCount: newest.v } : match
  })
  return updated.some((match, index) => match !== matches[index]) ? updated : matches
}
