/*
 * Checks how replies of the account service are read, without any network: timestamps, the
 * account's state, its paged matches, hub tracks and claims of daily figures. Small valid records
 * serve as a base, and most refusals are provoked by spreading one of them and changing a part, so
 * the error can be put down to that part. Errors are mostly matched by a piece of their message,
 * which ties the wording in the readers to these tests.
 */
import { describe, expect, it } from 'vitest'
import { channelSnapshots, videoSnapshots } from '../snapshots/snapshot-kinds.ts'
import { parseHubDocument, parseHubTrack } from './hub-document.ts'
import { loadMatchPages, MatchPagingDrift } from './load-state.ts'
import { readSnapshotClaim } from './snapshot-replies.ts'
import { readStateBundle } from './state-bundle.ts'
import { parseStrictTimestamp } from './strict-values.ts'

const time = '2026-01-05T00:00:00.000Z'
const channel = { channel_id: 'UC1', added_at: time, updated_at: time }
const match = {
  video_id: 'v1',
  channel_id: 'UC1',
  matched_at: time,
  updated_at: time,
  status: 'todo',
  form: 'long',
  matched_rule: {},
}
const settings = { criteria: [], schedules: [], updated_at: time, last_seen_at: null }
const core = { initialized: true, channels: [channel], matches: [match], settings }
const hub = { initialized: true, revision: '12', state: {}, updated_at: time }

// The 30th of February has the right form but isn't in the calendar, an offset of 24 hours is out
// of range, and a day without a time isn't enough. The leap day passes, with its fraction and
// offset.
it.each([
  ['2024-02-30T00:00:00Z', false],
  ['2024-02-29T23:59:59.123+09:00', true],
  ['2026-01-05T00:00:00+24:00', false],
  ['2026-01-05', false],
])('takes %s for a time: %s', (value, isTime) => {
  expect(parseStrictTimestamp(value) !== null).toBe(isTime)
})

describe('the state of an account', () => {
  it('is read as a whole', () => {
    const { state, hub: document } = readStateBundle({ core, hub })
    expect(state.channels[0]).toMatchObject({ id: 'UC1', title: '', collectionRevision: 0 })
    // The empty matched_rule is filled up: both numbers come out as 0 and the form as 'long',
    // which is also what the row itself says.
    expect(state.matches[0]).toMatchObject({ matchedRule: { form: 'long', withinDays: 0, minViews: 0 } })
    expect(document.revision).toBe(12)
  })

  // One match is delivered, so a truncated list with a total of 1 contradicts itself. Likewise,
  // revision 0 can't go with an initialized hub.
  it.each([
    [{ core }, 'monitor state bundle is incomplete'],
    [{ core: { ...core, initialized: false }, hub }, 'uninitialized response contains account data'],
    [{ core: { ...core, channels: [{ ...channel, view_count: -1 }] }, hub }, 'channel 0 has invalid view_count'],
    [{ core: { ...core, matches: [match, { ...match, status: 'new' }] }, hub }, 'match 1 has invalid status'],
    [{ core: { ...core, matches_truncated: true, matches_total: 1 }, hub }, 'matches_total is invalid'],
    [{ core, hub: { ...hub, revision: '12.0' } }, 'hub state revision is invalid'],
    [{ core, hub: { ...hub, revision: 0 } }, 'revision does not match initialized state'],
  ])('is refused whole when a part is wrong (%#)', (reply, message) => {
    expect(() => readStateBundle(reply)).toThrow(message)
  })

  it('comes in pages, and says when the list changed meanwhile', async () => {
    // Each call of the returned function gives the next page, with the last video_id as its
    // cursor, or null on the final page. The counters live on between calls, so each load needs a
    // pages() of its own.
    const pages = (...sizes: readonly number[]) => {
      let count = 0
      let page = 0
      return async () => {
        const matches = Array.from({ length: sizes[page] ?? 0 }, () => {
          count += 1
          return { ...match, video_id: `v${count}` }
        })
        page += 1
        return { matches, next_cursor: page < sizes.length ? `v${count}` : null }
      }
    }
    expect(await loadMatchPages(pages(2, 1), 3)).toHaveLength(3)
    // Three matches arrive where 4 were expected; in the next case 4 arrive where 3 were expected.
    await expect(loadMatchPages(pages(2, 1), 4)).rejects.toBeInstanceOf(MatchPagingDrift)
    await expect(loadMatchPages(pages(2, 2), 3)).rejects.toBeInstanceOf(MatchPagingDrift)
    // The page ends with v1 while its cursor names v9.
    const stuck = async () => ({ matches: [match], next_cursor: 'v9' })
    await expect(loadMatchPages(stuck, 9)).rejects.toThrow('cursor does not match its last row')
  })
})

it('refuses a reservation that ends before it begins', () => {
  expect(() => parseHubTrack({ ...hub, applied: true, reserved_at: 9, next_allowed_at: 8 })).toThrow('precedes')
  expect(parseHubDocument({ ...hub, rescan_revisions: { UC1: '3' } }).rescanRevisions).toEqual({ UC1: 3 })
})

describe('a claim of figures', () => {
  const lease = {
    id: 'a',
    d: '2026-01-05',
    lease_token: '01234567-89ab-4cde-8f01-23456789abcd',
    lease_expires_at: '2026-01-05T00:05:00Z',
  }
  // Complete for the ids a, b and c: a is leased, b has its figures already and c is inactive.
  const claim = {
    snapshot_date: '2026-01-05',
    server_now_ms: Date.parse(time),
    existing: [{ video_id: 'b', d: '2026-01-05', v: '120' }],
    claimed: [lease],
    busy: [],
    inactive: ['c'],
  }

  it('runs by this computer’s clock, however wrong that is', () => {
    const { claimed, existing } = readSnapshotClaim(videoSnapshots, claim, ['a', 'b', 'c'], 1_000)
    // The lease ends 300,000 ms after the server's now, so by a clock that stands at 1,000 it ends
    // at 301,000.
    expect(claimed[0]?.leaseExpiresAt).toBe(301_000)
    expect(existing.get('b')).toEqual([{ d: '2026-01-05', v: 120, availability: 'available' }])
  })

  it.each([
    [{}, ['a', 'b', 'c', 'd'], 'missing an outcome for d'],
    [{ inactive: ['a'] }, ['a', 'b'], 'classifies a as both claimed and inactive'],
    [{ claimed: [{ ...lease, d: '2026-01-06' }] }, ['a', 'b', 'c'], 'lease date does not match'],
    [{ claimed: [lease, lease] }, ['a', 'b', 'c'], 'contains a duplicate snapshot lease'],
  ])('gives every id one outcome (%#)', (change, ids, message) => {
    expect(() => readSnapshotClaim(videoSnapshots, { ...claim, ...change }, ids, 0)).toThrow(message)
  })

  it('takes no figures that can’t be', () => {
    const row = { d: '2026-01-05', subs: null, views: '120', videos: 1 }
    expect(channelSnapshots.readRow(row)).toEqual({ ...row, views: 120 })
    // One impossible count voids the whole row, be it a fraction, a negative number or one with a
    // leading zero.
    expect(['1.5', '-3', '0120'].map((views) => channelSnapshots.readRow({ ...row, views }))).toEqual([
      null,
      null,
      null,
    ])
  })
})
