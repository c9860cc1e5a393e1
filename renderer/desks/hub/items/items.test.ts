// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest'
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import { defaultFolderFilter, type FolderFilter } from '../../../../common/monitor/hub-state.ts'
import type { MonitoredChannel, MonitorMatch, VideoStat } from '../../../../common/monitor/monitor-records.ts'
import { enterAccount } from '../../../kit/account/account-resets.ts'
import { emptyHubRecord, type HubRecord } from '../state/hub-record.ts'
import { channelGrades } from './channel-figures.ts'
import { channelGroups, channelRows, hiddenCount, videoList } from './channel-groups.ts'
import { KeptRows } from './kept-rows.ts'
import { paginate } from './pages.ts'
import { keepVideoNote } from './video-notes.ts'

const now = Date.UTC(2026, 11, 23, 3)
const hour = 3_600_000

const match = (videoId: string, channelId: string, fields: Partial<MonitorMatch> = {}): MonitorMatch => ({
  videoId,
  url: `https://example.org/${videoId}`,
  title: `영상 ${videoId}`,
  channelId,
  channelTitle: `제목 ${channelId}`,
  thumbnailUrl: '',
  viewCount: 1_000,
  publishedAt: new Date(now - 10 * hour).toISOString(),
  durationSec: 30,
  matchedAt: now,
  matchedRule: { form: 'shorts', withinDays: 7, minViews: 0 },
  status: 'discovered',
  todoAt: null,
  remadeAt: null,
  ...fields,
})

const channel = (id: string, fields: Partial<MonitoredChannel> = {}) =>
  ({ id, title: `채널 ${id}`, ...fields }) as MonitoredChannel

const matches = [
  match('gone1', 'unwatched', { viewCount: 9_000_000 }),
  match('b-old', 'B', { viewCount: 2_000_000, publishedAt: new Date(now - 100 * hour).toISOString() }),
  match('a-slow', 'A', { viewCount: 20_000 }),
  match('a-fast', 'A', { viewCount: 600_000 }),
  // A short by what the monitor says, long by its length.
  match('b-long', 'B', { viewCount: 30_000, durationSec: 200, form: 'shorts' }),
  match('c-undated', 'C', { viewCount: 50, publishedAt: '' }),
]

function hub(filter: Partial<FolderFilter> = {}, fields: Partial<HubRecord> = {}): HubRecord {
  const rows = new KeptRows()
  rows.matches.takeList({ matches, revision: 1 })
  return {
    ...emptyHubRecord,
    place: { member: 'kivra', source: 'channel', category: null, hasOwnRightsDesk: false },
    now,
    items: rows.items(now),
    channels: [
      channel('A', { subscriberCount: 5_000, tags: ['시장'] }),
      channel('B', { subscriberCount: null }),
      channel('C', { subscriberCount: 90_000 }),
      channel('D'),
    ],
    filterEdits: { all: { ...defaultFolderFilter, ...filter } },
    ...fields,
  }
}

const groupIds = (record: HubRecord) =>
  channelGroups(record).map(({ key, items }) => [key, ...items.map(({ id }) => id)])

describe('the videos of a folder', () => {
  it('stand by channel in the order of watching, the unwatched last', () => {
    expect(groupIds(hub())).toEqual([
      ['A', 'a-fast', 'a-slow'],
      ['B', 'b-old', 'b-long'],
      ['C', 'c-undated'],
      ['unwatched', 'gone1'],
    ])
    expect(videoList(hub()).map(({ id }) => id)).toEqual(['gone1', 'b-old', 'a-fast', 'b-long', 'a-slow', 'c-undated'])
  })

  it.each<[string, Partial<FolderFilter>, readonly string[]]>([
    ['a form, told by the length', { formView: '롱폼' }, ['b-long']],
    ['a grade of views, told by the form', { tier: ['관심'] }, ['b-long', 'a-slow']],
    ['known subscribers', { subMin: 1 }, ['a-fast', 'a-slow', 'c-undated']],
    ['a channel’s tag', { tags: ['시장'] }, ['a-fast', 'a-slow']],
    ['a span of views', { viewMin: 20_000, viewMax: 600_000 }, ['a-fast', 'b-long', 'a-slow']],
    ['an age, which must be known', { withinH: 24 }, ['gone1', 'a-fast', 'b-long', 'a-slow']],
    ['a speed, by the usual one of the form', { popX: 15 }, ['gone1', 'a-fast', 'b-long']],
    ['nothing for a language', { lang: ['한국어'] }, ['gone1', 'b-old', 'a-fast', 'b-long', 'a-slow', 'c-undated']],
  ])('are narrowed by %s', (_what, filter, ids) => {
    const record = hub(filter)
    expect(videoList(record).map(({ id }) => id)).toEqual(ids)
    expect(hiddenCount(record)).toBe(matches.length - ids.length)
  })

  it('leave a row for each channel, unless the search names another', () => {
    const rows = (record: HubRecord) => channelRows(record).map(({ key, items }) => `${key}${items.length}`)
    expect(rows(hub({ tags: ['시장'] }))).toEqual(['A2', 'B0', 'C0', 'D0'])
    expect(rows(hub({}, { search: 'fast' }))).toEqual(['A1'])
    expect(rows(hub({}, { search: '채널 d ' }))).toEqual(['D0'])
  })

  it('follow the newest figures, and stay the same objects while those don’t touch them', () => {
    const record = hub()
    const stats = new Map([['a-slow', { videoId: 'a-slow', viewCount: 700_000 } as VideoStat]])
    const later = { ...record, stats }
    const before = channelGroups(record)
    expect(channelGroups(later)[0]?.items.map(({ id }) => id)).toEqual(['a-slow', 'a-fast'])
    expect(channelGroups(later)[1]).toBe(before[1])
    expect(channelGrades(later).get('A')?.g).toBe('S')
    expect(channelGroups({ ...later, now: now + 60_000 })).toBe(channelGroups(later))
  })
})

it('a row is only made anew when something in it has changed, or it has grown a day older', () => {
  const rows = new KeptRows()
  rows.matches.takeList({ matches, revision: 1 })
  const first = rows.items(now)
  rows.matches.takeList({ matches: structuredClone(matches), revision: 2 })
  expect(rows.items(now + hour)).toBe(first)
  const changed = matches.flatMap((one) => (one.videoId === 'a-slow' ? { ...one, viewCount: 20_001 } : []))
  rows.matches.takeNews({ since: 1, revision: 3, changed, gone: [] })
  const second = rows.items(now + hour)
  expect(second.filter((item, index) => item !== first[index]).map(({ id }) => id)).toEqual(['a-slow'])
  const aged = rows.items(now + 15 * hour)
  expect(aged.find(({ id }) => id === 'a-fast')?.age).toBe('1일 전')
  expect(aged.find(({ id }) => id === 'c-undated')).toBe(first.find(({ id }) => id === 'c-undated'))
})

it('notes on collected videos are there again for the account that wrote them, and for no other', () => {
  const note = () => hub().items.find(({ id }) => id === 'a-fast')?.note
  enterAccount('writer')
  keepVideoNote('a-fast', '첫 3초')
  enterAccount('other')
  expect(note()).toBe('')
  enterAccount('writer')
  expect(note()).toBe('첫 3초')
  enterAccount(accountScopeId(null))
})

it('a page beyond the end is the last one', () => {
  const list = Array.from({ length: 250 }, (_, index) => index)
  const { items, ...place } = paginate(list, 7, 100)
  expect([items.length, place]).toEqual([50, { page: 2, pageCount: 3, total: 250 }])
  expect(paginate([], -1, 100)).toMatchObject({ page: 0, pageCount: 1 })
})
