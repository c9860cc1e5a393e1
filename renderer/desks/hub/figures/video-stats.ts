import type { VideoStat } from '../../../../common/monitor/monitor-records.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from '../state/hub.ts'

/** Looks up how often the videos are seen now. The service process keeps what it was told for some hours. */
export async function requestVideoStats(hub: Hub, videoIds: readonly string[]): Promise<void> {
  const { store, office, lookups } = hub
  const ids = [...new Set(videoIds)].filter((id) => id && !lookups.stats.has(id))
  if (ids.length === 0) return
  for (const id of ids) lookups.stats.add(id)
  try {
    const found = await office.bridge.youtubeVideoStats(ids, store.get().account.owner)
    const { stats } = store.get()
    const news = found.filter((stat) => isNews(stat, stats.get(stat.videoId)))
    if (news.length === 0) return
    patchStore(store, { stats: new Map([...stats, ...news.map((stat) => [stat.videoId, stat] as const)]) })
  } catch {
    // The lists go on with what the collector counted.
  } finally {
    for (const id of ids) lookups.stats.delete(id)
  }
}

const isNews = (stat: VideoStat, known: VideoStat | undefined): boolean =>
  known?.viewCount !== stat.viewCount ||
  known.likeCount !== stat.likeCount ||
  known.commentCount !== stat.commentCount ||
  known.creditWork !== stat.creditWork
