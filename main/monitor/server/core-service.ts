/*
 * Sends changes of channels, matches and settings to the account service, one named server
 * function for each kind of change. They all pass through one helper that demands an installed
 * session and then queues the work on the core lane. Plain changes ignore the reply, whereas
 * saving discovered matches and marking as seen check it strictly, because their callers go on
 * with the server's times. Long lists are cut into slices that are sent one after the other.
 */
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import type {
  MonitorCriterion,
  MonitoredChannel,
  MonitorMatch,
  MonitorSchedule,
} from '../../../common/monitor/monitor-records.ts'
import type { Timers } from '../../../common/races.ts'
import type { SaveMatches } from '../collector/save-check-result.ts'
import { slicesOf } from '../video-platform/data-api.ts'
import { channelRow } from './channel-rows.ts'
import { matchRow } from './match-rows.ts'
import type { AskServer, MonitorSession } from './monitor-session.ts'
import { notConnected } from './server-lanes.ts'
import { isPresent, parseStrictTimestamp, refuse } from './strict-values.ts'

/** Changes of the monitor at the account service, which come before those on this computer. */
export interface CoreService {
  addChannel(channel: MonitoredChannel): Promise<void>
  patchChannel(channelId: string, patch: ChannelPatch): Promise<void>
  removeChannel(channelId: string): Promise<void>
  /** Returns those that the server took, with its times. */
  readonly saveMatches: SaveMatches
  /** Returns until when matches count as seen. */
  markSeen(): Promise<number>
  saveMatchStatuses(matches: readonly MonitorMatch[]): Promise<void>
  removeMatch(videoId: string): Promise<void>
  patchSettings(patch: {
    readonly criteria?: readonly MonitorCriterion[]
    readonly schedules?: readonly MonitorSchedule[]
  }): Promise<void>
}

/** One field at a time. */
export type ChannelPatch =
  { readonly tags: readonly string[] } | { readonly country: string | null } | { readonly memo: string | null }

/**
 * Bounds a single call: 1,200 matches go out as 500, 500 and 200.
 */
const rowsPerCall = 500

export function createCoreService(session: MonitorSession, { now }: Pick<Timers, 'now'>): CoreService {
  const { ask } = session
  // The session is checked before anything is queued, so without a connection the promise rejects
  // at once instead of waiting for a turn on the lane.
  const run = async <T>(label: string, task: () => Promise<T>): Promise<T> => {
    if (!session.installed) throw new Error(notConnected)
    return session.lanes.run({ lane: 'core', label, run: task })
  }
  const change = async (label: string, fn: string, params: JsonRecord): Promise<void> => {
    await run(label, () => ask(fn, params))
  }
  return {
    addChannel: (channel) => change('channel add', 'monitor_channel_add', { p_channel: channelRow(channel, now()) }),
    patchChannel: (id, patch) =>
      change('channel patch', 'monitor_channel_patch', { p_channel_id: id, p_patch: { ...patch } }),
    removeChannel: (id) => change('channel remove', 'monitor_channel_remove', { p_channel_id: id }),
    // An empty list is answered without a call, and so succeeds even while not connected. The
    // clock is read once when the lane runs the task, which gives all slices of a save the same
    // fallback time.
    saveMatches: async (matches, context) =>
      matches.length === 0 ? [] : run('match save', () => saveDiscoveredMatches(ask, matches, context, now())),
    markSeen: () => run('mark seen', async () => readSeenTime(await ask('monitor_mark_seen', {}))),
    // Slices go in order and the first failure ends the loop; slices that were already sent aren't
    // taken back.
    saveMatchStatuses: async (matches) => {
      if (matches.length === 0) return
      await run('match status save', async () => {
        for (const slice of slicesOf(matches, rowsPerCall)) {
          await ask('monitor_match_status_set', { p_matches: slice.map((match) => matchRow(match, now())) })
        }
      })
    },
    removeMatch: (videoId) => change('match remove', 'monitor_match_remove', { p_video_id: videoId }),
    patchSettings: (patch) => change('settings patch', 'monitor_settings_patch', { p_patch: { ...patch } }),
  }
}

/**
 * Returns only matches that the server accepted, with its matchedAt and updatedAt in place of the
 * local ones. If a later slice fails, the whole call rejects, although earlier slices have been
 * answered already.
 */
async function saveDiscoveredMatches(
  ask: AskServer,
  found: readonly MonitorMatch[],
  context: Parameters<SaveMatches>[1],
  now: number,
): Promise<readonly MonitorMatch[]> {
  // One match per video, since readDiscovery refuses a request with duplicate IDs. The later entry
  // wins but keeps the first one's place: a1, b, a2 becomes a2, b.
  const matches = [...new Map(found.map((match) => [match.videoId, match])).values()]
  // The expected revision belongs to a single channel, so a batch with a match of another channel
  // can't be sent under it.
  if (context && matches.some(({ channelId }) => channelId !== context.channelId)) {
    return refuse('monitor match discovery batch crosses collection revisions')
  }
  const saved: MonitorMatch[] = []
  for (const slice of slicesOf(matches, rowsPerCall)) {
    const p_matches = slice.map((match) => matchRow(match, now))
    const reply = context
      ? await ask('monitor_matches_discover_v3', {
          p_channel_id: context.channelId,
          p_expected_collection_revision: context.collectionRevision,
          p_matches,
        })
      : await ask('monitor_matches_discover_v2', { p_matches })
    // Staleness is looked at before the rows, so an outdated revision gives its own message and
    // not one about a malformed reply.
    if (context) refuseStale(reply)
    const accepted = readDiscovery(
      reply,
      slice.map(({ videoId }) => videoId),
    )
    for (const match of slice) {
      const times = accepted.get(match.videoId)
      if (times) saved.push({ ...match, ...times })
    }
  }
  return saved
}

function refuseStale(reply: unknown): void {
  if (!isRecord(reply) || typeof reply.stale !== 'boolean') {
    refuse('monitor match discovery revision response is invalid')
  } else if (reply.stale) refuse('폴더 수집 기준이 변경되어 최신 기준으로 다시 확인합니다.')
}

type ServerTimes = Required<Pick<MonitorMatch, 'matchedAt' | 'updatedAt'>>

/** The accepted videos. Each that was sent has exactly one outcome. */
function readDiscovery(reply: unknown, ids: readonly string[]): ReadonlyMap<string, ServerTimes> {
  if (!isRecord(reply) || !Array.isArray(reply.rows) || !Array.isArray(reply.ignored)) {
    return refuse('monitor match discovery response is invalid')
  }
  // Holds the videos that still lack an outcome. Each row or ignored entry removes its ID, so an
  // unknown ID and a second outcome both fail at delete.
  const open = new Set(ids)
  if (open.size !== ids.length || open.has('')) {
    return refuse('monitor match discovery request has duplicate or empty video IDs')
  }
  const accepted = new Map<string, ServerTimes>()
  for (const [index, row] of reply.rows.entries()) {
    const name = `monitor match discovery row ${index}`
    if (!isRecord(row) || typeof row.video_id !== 'string') return refuse(`${name} has invalid identity`)
    const matchedAt = parseStrictTimestamp(row.matched_at)
    const updatedAt = parseStrictTimestamp(row.updated_at)
    if (!open.delete(row.video_id) || matchedAt === null || updatedAt === null) return refuse(`${name} is invalid`)
    accepted.set(row.video_id, { matchedAt, updatedAt })
  }
  for (const [index, id] of reply.ignored.entries()) {
    if (typeof id !== 'string' || !open.delete(id)) {
      return refuse(`monitor match discovery ignored row ${index} is invalid`)
    }
  }
  // Whatever is left got no answer: with a, b and c sent, a accepted and b ignored, c remains and
  // the reply is refused.
  return open.size > 0 ? refuse('monitor match discovery response does not cover the request') : accepted
}

/** The server's clock and the time that it gives can't be far apart. */
function readSeenTime(reply: unknown): number {
  if (!isRecord(reply)) return refuse('monitor mark-seen response is not an object')
  const seenAt = parseStrictTimestamp(reply.last_seen_at)
  const now = reply.server_now_ms
  // Both times come from the same reply, so this computer's clock plays no part. A gap of 1,000 ms
  // still passes, 1,001 doesn't.
  const isNear = seenAt !== null && Number.isSafeInteger(now) && Math.abs(Number(now) - seenAt) <= 1_000
  return isPresent(seenAt) && isNear && seenAt !== null
    ? seenAt
    : refuse('monitor mark-seen response has invalid server timestamps')
}
