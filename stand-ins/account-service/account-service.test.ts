/*
 * Drives the account service over real HTTP, mostly through its RPC path, and checks the answers a
 * client would get. At most one service runs at a time: `signedIn` closes the previous one, starts
 * the next and hands back helpers bound to a fresh credential. Within a test the calls build on
 * each other, since the service keeps revisions, leases and documents between requests, so their
 * order is part of what is checked.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, it } from 'vitest'
import { type JsonRecord, listOf, parseJson, recordOf } from '../../common/json-fields.ts'
import { type AccountServiceOptions, type RunningAccountService, startAccountService } from './account-service.ts'

const email = 'haneul@tallowin.example'
let running: RunningAccountService | null = null
afterEach(() => running?.close())

async function signedIn(options: AccountServiceOptions = {}) {
  // The last test starts two services. Without this close the first would be overwritten in
  // `running`, and `afterEach` would never reach it.
  await running?.close()
  const service = await startAccountService(options)
  running = service
  const device_token = service.signIn(email)
  // The HTTP status is not looked at, so a refusal comes back as a record just like a success.
  const post = async (path: string, body: JsonRecord) => {
    const headers = { 'content-type': 'application/json' }
    const response = await fetch(service.url + path, { method: 'POST', headers, body: JSON.stringify(body) })
    return recordOf(parseJson(await response.text()))
  }
  // Only `data` is handed on. An answer without it, such as the service's 500 with `reason` and
  // `message`, has to be examined through `post`.
  const rpc = async (fn: string, params: JsonRecord = {}) =>
    recordOf((await post('/api/runner/rpc', { device_token, fn, params })).data)
  return { service, post, rpc, device_token }
}

it('keeps the monitor alike on every computer of the account', async () => {
  const { rpc } = await signedIn()
  const now = new Date().toISOString()
  const channel = { channel_id: 'UC1', title: '채널', added_at: now, updated_at: now }
  await rpc('monitor_state_bootstrap', { p_channels: [], p_matches: [], p_criteria: [], p_schedules: [] })
  await rpc('monitor_channel_add', { p_channel: channel })

  const find = { video_id: 'v1', channel_id: 'UC1', status: 'discovered' }
  // The finds are tied to the collection revision they were made under. A new channel is at 0, so
  // this first report is accepted.
  const discovery = { p_channel_id: 'UC1', p_expected_collection_revision: 0, p_matches: [find] }
  expect(await rpc('monitor_matches_discover_v3', discovery)).toMatchObject({
    stale: false,
    rows: [{ video_id: 'v1' }],
  })

  const folder = { id: 'f1', name: '영화', form: 'shorts' }
  const state = { folders: [folder], channelFolder: { UC1: 'f1' }, folderCriteria: { f1: [{ withinDays: 7 }] } }
  expect(await rpc('monitor_hub_state_bootstrap', { p_state: state })).toMatchObject({
    created: true,
    revision: 1,
    rescan_revisions: { UC1: 1 },
  })
  // The very same report is now out of date: assigning UC1 to a folder raised its revision to 1,
  // while the report still expects 0.
  expect(await rpc('monitor_matches_discover_v3', discovery)).toMatchObject({ stale: true })
  const update = { p_state: { ...state, folderCriteria: {} }, p_expected_revision: 1 }
  expect(await rpc('monitor_hub_state_update', update)).toMatchObject({ applied: true, revision: 2 })
  // Sending the update twice shows the optimistic lock: the first call moved the revision from 1
  // to 2, so the second, still expecting 1, changes nothing.
  expect(await rpc('monitor_hub_state_update', update)).toMatchObject({ applied: false, revision: 2 })

  const bundle = await rpc('monitor_state_bundle_get')
  // The channel stands at 2 because dropping the folder's criteria raised its revision a second
  // time. The stale report left no duplicate match behind.
  expect(bundle.core).toMatchObject({ initialized: true, channels: [{ collection_revision: 2 }], matches: [find] })
  await rpc('monitor_match_remove', { p_video_id: 'v1' })
  // A removed video stays removed: finding it again lists its id under `ignored` instead of
  // bringing the row back.
  expect(await rpc('monitor_matches_discover_v2', { p_matches: [find] })).toEqual({ rows: [], ignored: ['v1'] })
})

it('hands each figure of a day to one computer', async () => {
  const { rpc } = await signedIn()
  await rpc('monitor_channel_add', { p_channel: { channel_id: 'UC1' } })
  const claim = { p_kind: 'channel', p_ids: ['UC1', 'UC2'], p_lease_seconds: 300 }
  const first = await rpc('monitor_snapshots_claim', claim)
  expect(first).toMatchObject({ claimed: [{ id: 'UC1' }], inactive: ['UC2'] })
  // The lease of the first claim still runs, so the same claim gets UC1 as busy. UC2 was never
  // added as a channel and therefore counts as inactive.
  expect(await rpc('monitor_snapshots_claim', claim)).toMatchObject({ claimed: [], busy: [{ id: 'UC1' }] })
  const { d, lease_token } = recordOf(listOf(first.claimed)[0])
  const row = { channel_id: 'UC1', d, subs: null, views: 5, videos: 1 }
  const commit = { p_rows: [{ ...row, lease_token }] }
  expect(await rpc('monitor_channel_snapshots_commit', commit)).toEqual({ canonical: [row], lost: [] })
  // A commit uses up its lease. Repeating it with the same token is reported as lost, and the next
  // claim returns the stored row instead of a new lease.
  expect(await rpc('monitor_channel_snapshots_commit', commit)).toMatchObject({ lost: [{ reason: 'lease_lost' }] })
  expect(await rpc('monitor_snapshots_claim', claim)).toMatchObject({ existing: [row] })
})

it('refuses a shared document made from an older one', async () => {
  // The clock stands still, so both writes happen at the same instant. The third call can only be
  // stale if `updated_at` changes with each write nevertheless.
  const { rpc } = await signedIn({ now: () => new Date(0) })
  const first = await rpc('pobbin_presets_put', { p_doc: { presets: [1], base_updated_at: null } })
  const second = { presets: [2], base_updated_at: first.updated_at }
  expect(await rpc('pobbin_presets_put', { p_doc: second })).toMatchObject({ ok: true })
  expect(await rpc('pobbin_presets_put', { p_doc: second })).toMatchObject({ reason: 'stale', doc: { presets: [2] } })
})

it('has something for every market desk, with pictures', async () => {
  const { rpc, post, service, device_token } = await signedIn()
  const pool = await rpc('hotclip_feed', { p_days: 15, p_limit: 1_000 })
  expect(listOf(pool.videos).length).toBeGreaterThan(100)
  const picture = await fetch(String(recordOf(listOf(pool.videos)[0]).thumbnail_url))
  expect(picture.headers.get('content-type')).toBe('image/svg+xml')
  const scout = recordOf((await post('/api/runner/scout', { device_token, topic: 'JP' })).data)
  expect([scout.topic, listOf(scout.videos).length]).toEqual(['JP', 40])
  // The public paths read the credential from this header, whereas the runner paths take
  // `device_token` from the body.
  const headers = { authorization: `Bearer ${device_token}` }
  const gone = await fetch(`${service.url}/api/public/deletion/videos?goneSince=2020-01-01&limit=10`, { headers })
  const { records } = recordOf(await gone.json())
  expect(listOf(records).every((record) => recordOf(record).gone !== null)).toBe(true)
  // `every` also holds for an empty list, so the length check is what proves that there were
  // records to look at.
  expect(listOf(records)).toHaveLength(10)
})

it('remembers its accounts, also those that an older version of it wrote', async () => {
  const file = join(mkdtempSync(join(tmpdir(), 'tallowin-stand-in-')), 'accounts.json')
  const before = await signedIn({ file })
  await before.rpc('team_fire', { p_agent_id: 'marlo' })
  // Leaves out `monitor` to imitate a file written before that field existed. The rest, including
  // the dismissal of marlo, stays as it is.
  const { monitor: _unknownThen, ...older } = before.service.account(email)
  // The file is already complete here, because the service saves after a POST before it sends the
  // returned body.
  const saved = recordOf(parseJson(readFileSync(file, 'utf8')))
  writeFileSync(file, JSON.stringify({ ...saved, accounts: { [email]: older } }))
  const after = await signedIn({ file })
  expect(after.service.account(email).team.hired).not.toContain('marlo')
  // Uses the credential of the first run on purpose: it has to survive the restart along with the
  // accounts, while the absent monitor starts out uninitialized.
  const bundle = { device_token: before.device_token, fn: 'monitor_state_bundle_get', params: {} }
  expect(await after.post('/api/runner/rpc', bundle)).toMatchObject({ data: { core: { initialized: false } } })
})
