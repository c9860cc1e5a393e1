import type { MonitoredChannel, MonitorMatch } from '../../../common/monitor/monitor-records.ts'
import type { Timers } from '../../../common/races.ts'
import { mergeMatches } from '../state/monitor-state.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import type { FeedCheck } from './channel-feed-check.ts'

/** Stores finds on the server, which gives each its time and leaves out what the user had dismissed. */
export type SaveMatches = (
  matches: readonly MonitorMatch[],
  context?: { readonly channelId: string; readonly collectionRevision: number },
) => Promise<readonly MonitorMatch[]>

interface SaveTools {
  readonly store: MonitorStore
  readonly timers: Pick<Timers, 'now'>
  readonly saveMatches: SaveMatches
  readonly isCurrent: () => boolean
}

/**
 * Keeps what a check found. The server comes first, so a failed save leaves the channel's place in its feed where it was
 * and the next check finds the same videos again.
 */
export async function saveCheckResult(
  { id, collectionRevision }: MonitoredChannel,
  { cursor, matches }: FeedCheck,
  { store, timers, saveMatches, isCurrent }: SaveTools,
): Promise<void> {
  const isUnchanged = () => isCurrent() && store.channel(id)?.collectionRevision === collectionRevision
  if (!isUnchanged()) return

  let kept: readonly MonitorMatch[] = []
  if (matches.length > 0) {
    const known = new Set(store.state.matches.map(({ videoId }) => videoId))
    const surviving = new Set(mergeMatches(store.state.matches, matches, timers.now()).map(({ videoId }) => videoId))
    const fresh = matches.filter(({ videoId }) => !known.has(videoId) && surviving.has(videoId))
    const saved = fresh.length > 0 ? await saveMatches(fresh, { channelId: id, collectionRevision }) : []
    checkSaved(fresh, saved)
    kept = [...matches.filter(({ videoId }) => known.has(videoId)), ...saved]
    if (!isUnchanged()) return
  }

  store.touchChannel(id, { ...cursor, backoffStepMs: null, backoffUntil: null })
  if (kept.length > 0) store.touch({ matches: mergeMatches(store.state.matches, kept, timers.now()) })
  store.persist()
  if (kept.length > 0) store.announce()
}

function checkSaved(sent: readonly MonitorMatch[], saved: readonly MonitorMatch[]): void {
  const expected = new Set(sent.map(({ videoId }) => videoId))
  for (const { videoId, matchedAt, updatedAt } of saved) {
    if (!expected.delete(videoId) || !Number.isFinite(matchedAt) || typeof updatedAt !== 'number') {
      throw new Error(`monitor server returned invalid canonical match ${videoId}`)
    }
  }
}
