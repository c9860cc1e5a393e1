/*
 * Holds what an account watches and changes it in place for the monitor functions. Finds come in
 * through `discover`, which leaves out dismissed ones, and go out in order of video id, the first
 * thousand in the bundle and the rest by page. The hub lives in the same object: when its folder
 * criteria change it raises a channel's `collection_revision`, and the third version of discover
 * uses that number to turn away results collected under the old criteria.
 */
import { type JsonRecord, listOf, recordOf } from '../../common/json-fields.ts'
import type { AccountCall, AccountFunction } from './functions.ts'
import { type Hub, hubDocument, newHub } from './hub.ts'
import { newSnapshots, type Snapshots } from './snapshots.ts'

/** The account's watched channels and their finds, which all its computers share. Rows are kept as they were sent. */
export interface Monitor {
  initialized: boolean
  channels: Record<string, JsonRecord>
  matches: Record<string, JsonRecord>
  /** Finds that the user dismissed never come back. */
  dismissed: string[]
  /**
   * Null until a bootstrap or the first call that touches settings.
   */
  settings: JsonRecord | null
  hub: Hub
  snapshots: Snapshots
}

export const newMonitor = (): Monitor => ({
  initialized: false,
  channels: {},
  matches: {},
  dismissed: [],
  settings: null,
  hub: newHub(),
  snapshots: newSnapshots(),
})

/** More than this comes in pages. */
const bundledMatches = 1_000

export const monitorFunctions: Readonly<Record<string, AccountFunction>> = {
  monitor_state_bundle_get: ({ account: { monitor }, now }) => {
    const matches = sortedMatches(monitor)
    // Spreading `false` adds nothing, so the two fields appear only when matches were left out.
    const rest = matches.length > bundledMatches && { matches_truncated: true, matches_total: matches.length }
    return {
      core: {
        initialized: monitor.initialized,
        channels: Object.values(monitor.channels),
        matches: matches.slice(0, bundledMatches),
        settings: monitor.settings,
        ...rest,
      },
      hub: hubDocument(monitor.hub, now),
    }
  },
  monitor_matches_page_get: ({ account: { monitor }, params }) => {
    const after = String(params.p_after_video_id ?? '')
    // The cursor is the last id already delivered rather than a position, so finds added or
    // removed between two pages don't shift the rest.
    const waiting = sortedMatches(monitor).filter(({ video_id }) => String(video_id) > after)
    const matches = waiting.slice(0, Number(params.p_limit))
    return { matches, next_cursor: matches.length < waiting.length ? matches.at(-1)?.video_id : null }
  },
  monitor_state_bootstrap: ({ account: { monitor }, params, now }) => {
    // Only the first computer fills the account. A later bootstrap changes nothing, so it can't
    // overwrite what is shared by then.
    if (monitor.initialized) return {}
    monitor.initialized = true
    for (const channel of listOf(params.p_channels)) addChannel(monitor, recordOf(channel))
    for (const match of listOf(params.p_matches)) saveMatch(monitor, recordOf(match))
    monitor.settings = settingsOf(params, now)
    return {}
  },
  monitor_settings_set: ({ account: { monitor }, params, now }) => {
    monitor.settings = settingsOf(params, now)
    return {}
  },
  monitor_settings_patch: ({ account: { monitor }, params, now }) => {
    // Settings that were never set start from the defaults. The time comes last so that a patch
    // can't bring its own.
    monitor.settings = {
      ...(monitor.settings ?? settingsOf({}, now)),
      ...recordOf(params.p_patch),
      updated_at: now.toISOString(),
    }
    return {}
  },
  monitor_channel_add: ({ account: { monitor }, params }) => {
    addChannel(monitor, recordOf(params.p_channel))
    return {}
  },
  monitor_channel_patch: ({ account: { monitor }, params, now }) => {
    const id = String(params.p_channel_id)
    const channel = monitor.channels[id]
    // A patch for a channel that is no longer watched is dropped; storing it would bring back a
    // channel made of the patch alone.
    if (!channel) return {}
    monitor.channels[id] = { ...channel, ...recordOf(params.p_patch), updated_at: now.toISOString() }
    return {}
  },
  monitor_channel_remove: ({ account: { monitor }, params }) => {
    delete monitor.channels[String(params.p_channel_id)]
    // The channel's finds go with it, but dismissed ids stay, so they remain ignored if the
    // channel is added again.
    for (const [id, match] of Object.entries(monitor.matches)) {
      if (match.channel_id === params.p_channel_id) delete monitor.matches[id]
    }
    return {}
  },
  monitor_matches_discover_v2: discover,
  monitor_matches_discover_v3: (call) => {
    const channel = call.account.monitor.channels[String(call.params.p_channel_id)]
    // A collection started at revision 2 is stale once the hub has raised the channel to 3, and
    // nothing of it is saved. A channel removed in the meantime has no revision to equal the sent
    // number, so it is stale too.
    const stale = channel?.collection_revision !== call.params.p_expected_collection_revision
    return stale ? { stale, rows: [], ignored: [] } : { stale, ...discover(call) }
  },
  monitor_match_status_set: ({ account: { monitor }, params }) => {
    // Rows are merged into the stored finds, so a row needs only the id and the fields that
    // change.
    for (const match of listOf(params.p_matches)) saveMatch(monitor, recordOf(match))
    return {}
  },
  monitor_match_remove: ({ account: { monitor }, params }) => {
    const id = String(params.p_video_id)
    delete monitor.matches[id]
    monitor.dismissed.push(id)
    return {}
  },
  monitor_mark_seen: ({ account: { monitor }, now }) => {
    monitor.settings = { ...(monitor.settings ?? settingsOf({}, now)), last_seen_at: now.toISOString() }
    return { last_seen_at: now.toISOString(), server_now_ms: now.getTime() }
  },
}

function discover({ account: { monitor }, params, now }: AccountCall) {
  const found = listOf(params.p_matches).map(recordOf)
  const isIgnored = ({ video_id }: JsonRecord) => monitor.dismissed.includes(String(video_id))
  const rows = found
    .filter((match) => !isIgnored(match))
    .map((match) => {
      // Read before saving: a find seen again keeps the time of its first match, and only
      // `updated_at` moves on. Both times are set here and replace whatever the row brought.
      const matched_at = monitor.matches[String(match.video_id)]?.matched_at ?? now.toISOString()
      saveMatch(monitor, { ...match, matched_at, updated_at: now.toISOString() })
      return { video_id: match.video_id, matched_at, updated_at: now.toISOString() }
    })
  return { rows, ignored: found.filter(isIgnored).map(({ video_id }) => video_id) }
}

function addChannel(monitor: Monitor, channel: JsonRecord): void {
  const id = String(channel.channel_id)
  // Adding a known channel replaces its fields but keeps its revision, whatever the sent row says.
  // Falling back to 0 would make collections under way look stale.
  monitor.channels[id] = { ...channel, collection_revision: monitor.channels[id]?.collection_revision ?? 0 }
}

function saveMatch(monitor: Monitor, match: JsonRecord): void {
  const id = String(match.video_id)
  // New fields lie over the old ones, so what the sent row doesn't mention survives.
  monitor.matches[id] = { ...monitor.matches[id], ...match }
}

/**
 * Compares ids by plain text order, as the page function does with its cursor. A locale's order
 * could differ from that, and pages would then skip or repeat finds.
 */
const sortedMatches = ({ matches }: Monitor) =>
  Object.entries(matches)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([, match]) => match)

/**
 * Missing fields get defaults, so `settingsOf({}, now)` also serves as the starting point for
 * patches and for marking as seen.
 */
const settingsOf = (params: JsonRecord, now: Date): JsonRecord => ({
  criteria: listOf(params.p_criteria),
  schedules: listOf(params.p_schedules),
  last_seen_at: params.p_last_seen_at ?? null,
  updated_at: params.p_updated_at ?? now.toISOString(),
})
