/*
 * Keeps one row of figures for each day of a channel or video, and settles which caller collects
 * it. A caller claims ids and gets leases with tokens, then commits rows with those tokens or
 * releases them. The upserts go around the leases and only fill days without a row. Rows of an id
 * stay sorted by day, which the code that reads the last row depends on.
 */
import { randomUUID } from 'node:crypto'
import { type JsonRecord, listOf, recordOf, textsOf } from '../../common/json-fields.ts'
import type { StandInAccount } from './accounts.ts'
import type { AccountCall, AccountFunction } from './functions.ts'

type Kind = 'channel' | 'video'

/**
 * `d` is the UTC day it was given for, and `expires` is in milliseconds. An id has one lease at a
 * time for its kind, so a new one makes the old token worthless.
 */
interface Lease {
  readonly d: string
  readonly lease_token: string
  readonly expires: number
}

/** Daily figures of channels and videos. One computer takes each figure of a day, by a lease. */
export interface Snapshots {
  readonly rows: Record<Kind, Record<string, JsonRecord[]>>
  readonly leases: Record<Kind, Record<string, Lease>>
}

export const newSnapshots = (): Snapshots => ({
  rows: { channel: {}, video: {} },
  leases: { channel: {}, video: {} },
})

export const snapshotFunctions: Readonly<Record<string, AccountFunction>> = {
  monitor_snapshots_get: ({ account, params }) => {
    // Days are written YYYY-MM-DD, so comparing them as text also puts them in order of time.
    const since = String(params.p_since ?? '')
    const rows = (kind: Kind, ids: unknown) =>
      textsOf(ids).flatMap((id) => rowsOf(account, kind, id).filter(({ d }) => String(d) >= since))
    return { channels: rows('channel', params.p_channel_ids), videos: rows('video', params.p_video_ids) }
  },
  monitor_snapshots_claim: claim,
  monitor_channel_snapshots_commit: (call) => commit(call, 'channel'),
  monitor_video_snapshots_commit: (call) => commit(call, 'video'),
  monitor_snapshots_release: ({ account, params }) => {
    const leases = account.monitor.snapshots.leases[kindOf(params)]
    for (const { id, lease_token } of listOf(params.p_claims).map(recordOf)) {
      // The token must match, so a late release can't free a lease that has since gone to another
      // caller.
      if (leases[String(id)]?.lease_token === lease_token) delete leases[String(id)]
    }
    return {}
  },
  monitor_channel_snapshots_upsert: (call) => upsert(call, 'channel'),
  monitor_video_snapshots_upsert: (call) => upsert(call, 'video'),
  monitor_video_lifespans_get: ({ account, params, now }) => {
    // The cursor is the last id of a page, and the next call goes on with the ids after it. With
    // ids a, b, c and a limit of 2, the first page is a, b with cursor b, the second is c with
    // null.
    const after = String(params.p_after_video_id ?? '')
    const records = Object.keys(account.monitor.snapshots.rows.video)
      .sort((a, b) => (a < b ? -1 : 1))
      .filter((id) => id > after)
      .flatMap((id) => lifespan(account, id))
    // Cut after `lifespan` has left out videos without a record, so those don't shorten a page.
    const page = records.slice(0, Number(params.p_limit))
    const next_cursor = page.length < records.length ? page.at(-1)?.video_id : null
    return { as_of: dayOf(now), server_now_ms: now.getTime(), records: page, next_cursor }
  },
}

const dayOf = (time: Date) => time.toISOString().slice(0, 10)
/**
 * Any other value, or none, counts as a channel.
 */
const kindOf = ({ p_kind }: JsonRecord): Kind => (p_kind === 'video' ? 'video' : 'channel')
const rowsOf = ({ monitor }: StandInAccount, kind: Kind, id: string) => monitor.snapshots.rows[kind][id] ?? []

/** Each id asked for has one outcome: known already, handed out, in other hands, or not watched any more. */
function claim({ account, params, now }: AccountCall) {
  const kind = kindOf(params)
  const d = dayOf(now)
  const leases = account.monitor.snapshots.leases[kind]
  const active = kind === 'channel' ? account.monitor.channels : account.monitor.matches
  const result = {
    existing: [] as JsonRecord[],
    claimed: [] as JsonRecord[],
    busy: [] as JsonRecord[],
    inactive: [] as string[],
  }
  for (const id of textsOf(params.p_ids)) {
    const known = rowsOf(account, kind, id).find((row) => row.d === d)
    const lease = leases[id]
    // The order of the checks counts: an id no longer watched is inactive even with a row for
    // today, and a row already kept wins over a running lease.
    if (!Object.hasOwn(active, id)) result.inactive.push(id)
    else if (known) result.existing.push(known)
    else if (lease && lease.d === d && lease.expires > now.getTime()) {
      // The holder of the lease gets this answer too, since a claim brings no token.
      result.busy.push({ id, retry_at: new Date(lease.expires).toISOString() })
    } else {
      const expires = now.getTime() + Number(params.p_lease_seconds) * 1_000
      const lease_token = randomUUID()
      // Replaces a lease that has run out or belongs to an earlier day. A commit with the old
      // token then ends in `lost`.
      leases[id] = { d, lease_token, expires }
      result.claimed.push({ id, d, lease_token, lease_expires_at: new Date(expires).toISOString() })
    }
  }
  return { snapshot_date: d, server_now_ms: now.getTime(), ...result }
}

function commit({ account, params }: AccountCall, kind: Kind) {
  const leases = account.monitor.snapshots.leases[kind]
  const canonical: JsonRecord[] = []
  const lost: JsonRecord[] = []
  for (const { lease_token, ...row } of listOf(params.p_rows).map(recordOf)) {
    const id = String(row[`${kind}_id`])
    // The end time plays no part here: a commit that comes late still counts while its lease has
    // not been replaced.
    if (leases[id]?.lease_token !== lease_token) {
      lost.push({ id, reason: 'lease_lost' })
      continue
    }
    // Used up by the commit, so sending the same token again gives `lease_lost`.
    delete leases[id]
    // A video that is gone keeps its last count.
    const v = row.v ?? rowsOf(account, kind, id).at(-1)?.v ?? 0
    // After a row with `v` 500, a video row without `v` is kept with 500; with no earlier row it
    // gets 0. Channel rows are kept as they came.
    canonical.push(keep(account, kind, id, kind === 'video' ? { ...row, v } : row))
    // Gets the row as sent, without the filled-in `v`, so a video without a count leaves the
    // list's figure alone.
    show(account, id, row)
  }
  return { canonical, lost }
}

/** The lists of channels and finds carry the newest figures. */
function show({ monitor }: StandInAccount, id: string, { v, subs, views, videos }: JsonRecord): void {
  // The kind isn't passed on, so the id is looked up in both lists.
  const match = monitor.matches[id]
  const channel = monitor.channels[id]
  if (match && typeof v === 'number') monitor.matches[id] = { ...match, view_count: v }
  if (channel) {
    monitor.channels[id] = { ...channel, subscriber_count: subs, view_count: views, video_count: videos }
  }
}

function upsert({ account, params }: AccountCall, kind: Kind) {
  for (const { observed_at: _observed, ...row } of listOf(params.p_rows).map(recordOf)) {
    const id = String(row[`${kind}_id`])
    // The first row of a day stays, unlike in `commit`, where `keep` replaces it. Sending the same
    // rows twice changes nothing.
    if (!rowsOf(account, kind, id).some(({ d }) => d === row.d)) keep(account, kind, id, row)
  }
  return {}
}

function keep(account: StandInAccount, kind: Kind, id: string, row: JsonRecord): JsonRecord {
  // Taking out the row of the same day first keeps one row a day. The sort then puts a row for an
  // earlier day in its place, so the last one remains the newest.
  const others = rowsOf(account, kind, id).filter(({ d }) => d !== row.d)
  account.monitor.snapshots.rows[kind][id] = [...others, row].sort((a, b) => (String(a.d) < String(b.d) ? -1 : 1))
  return row
}

function lifespan(account: StandInAccount, id: string) {
  const rows = rowsOf(account, 'video', id)
  // With rows for the 1st and 2nd and an unavailable one for the 3rd, `first` is the 1st, `last`
  // the 2nd and `gone` the 3rd.
  const seen = rows.filter(({ availability }) => availability !== 'unavailable').map(({ d }) => String(d))
  const match = account.monitor.matches[id]
  const [first] = seen
  const last = seen.at(-1)
  // An empty list makes the caller's flatMap leave the video out: it is no longer among the
  // matches, or has no day on which it was available.
  if (!match || !first || !last) return []
  const newest = rows.at(-1)
  // Only the newest row decides, so a video that came back has no `gone`, and its whole span is
  // one episode.
  const gone = newest?.availability === 'unavailable' ? String(newest.d) : null
  const { url, title, channel_id, channel_title, thumbnail_url, published_at, duration_sec, form } = match
  const facts = { url, title, channel_id, channel_title, thumbnail_url, published_at, duration_sec, form }
  return [{ video_id: id, ...facts, first, last, gone, returns: 0, episodes: [{ episode: 1, first, last, gone }] }]
}
