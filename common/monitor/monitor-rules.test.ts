/*
 * Pins down the monitor's rules with worked examples: what survives of a stored hub document,
 * which criteria a channel gets from its folder, how figures are estimated and how they are
 * worded. Cases about folders first run their input through `normalizeHubState`, so they rest on
 * its cleaning as well. Rules that depend on time are given `now` as an argument, which keeps the
 * results the same on whatever day the tests run.
 */
import { describe, expect, it } from 'vitest'
import { criteriaWidened, effectiveCriteria, normalizeCriteria } from './collection-criteria.ts'
import { collectorStatusLine } from './collector-status.ts'
import { folderFilterPatch } from './folder-filter-patch.ts'
import { growthOver, lastGrowth } from './growth.ts'
import { categoryBaseFolder, channelPlacement, folderShortName, inferFolderCategory } from './hub-folders.ts'
import { dominantForm, isSurge, speedRatio } from './hub-item.ts'
import { defaultFolderFilter, flattenFolderCriteria, normalizeHubState } from './hub-state.ts'
import { checkedAgoText, formatElapsed, formatStatCount, formatViewTimes } from './monitor-texts.ts'
import { itemsRevenue, revenuePerView, revenueWithinDays, weightedRevenuePerView } from './revenue.ts'
import { titleKeywords } from './title-words.ts'
import { emptyUploadsCache, isUploadsFresh, pruneUploads, putUploads } from './uploads-cache.ts'

const now = Date.parse('2026-12-21T12:00:00+09:00')
const hour = 3_600_000
const day = 24 * hour

describe('the hub document', () => {
  it('keeps what it can use of a document that was written elsewhere', () => {
    // The first entry lacks `minViews` and is expected to drop out; read as 0 views, it would have
    // shown up with its 3 days.
    const criteria = [{ withinDays: 3 }, { withinDays: 0, minViews: -5 }, { withinDays: '30', minViews: '1000' }]
    const state = normalizeHubState({
      folders: [
        { id: ' a ', name: ' 바이럴 ', form: 'shorts', category: 'viral' },
        { id: 'a', name: 'again' },
        { id: 'all', name: 'no folder' },
        { id: 'b', form: 'square' },
      ],
      channelFolder: { ' UC1 ': ' a ', UC2: 'unassigned', UC3: 'gone', __proto__: 'a' },
      folderCriteria: { a: criteria, all: criteria, gone: criteria, b: [] },
      folderFilters: {
        unassigned: { view: 'channel', sort: 'odd', grade: ['S', ' S ', 3, ''], withinH: 99_999 },
        a: [],
      },
      folderAssignee: { a: 'merrit', b: 'x\ny', all: 'merrit', unassigned: 'zorrow' },
      trackAt: { a: 0, b: '12.7' },
    })
    // The first folder with an id wins, and `all` can't be the id of a folder. A missing name and
    // an unknown form get defaults instead of costing the folder its place.
    expect(state.folders).toEqual([
      { id: 'a', name: '바이럴', form: 'shorts', category: 'viral' },
      { id: 'b', name: '새 폴더', form: 'mixed' },
    ])
    // Ids are trimmed on both sides. `unassigned` and folders that don't exist are dropped, as
    // having no entry already means unassigned.
    expect(state.channelFolder).toEqual({ UC1: 'a' })
    const kept = [
      { withinDays: 1, minViews: 0 },
      { withinDays: 30, minViews: 1_000 },
    ]
    // 0 days rise to 1, -5 views to 0, and numbers written as text are read. `all` may hold
    // criteria though it is no folder; the empty list of `b` is left out.
    expect(state.folderCriteria).toEqual({ a: kept, all: kept })
    // An unknown sort falls back to the default while the rest of the filter is kept. The hours
    // end at 8,760, which is 365 days.
    expect(state.folderFilters).toEqual({
      unassigned: { ...defaultFolderFilter, view: 'channel', grade: ['S'], withinH: 8_760 },
    })
    // Unlike the criteria, assignees are kept for `unassigned` but not for `all`; a name with a
    // line break is dropped.
    expect(state.folderAssignee).toEqual({ a: 'merrit', unassigned: 'zorrow' })
    expect(state.trackAt).toEqual({ b: 12 })
    // Cleaning a clean document must change nothing, or each load and save would alter it further.
    expect(normalizeHubState(state)).toEqual(state)
  })

  it('ends the folders at the five hundredth, with the places in the others', () => {
    const folders = Array.from({ length: 600 }, (_, index) => ({ id: `f${index}`, name: 'x' }))
    // Counting starts at `f0`, so `f499` is the five hundredth folder and `f500` the first one
    // cut, along with the channel filed in it.
    const state = normalizeHubState({ folders, channelFolder: { one: 'f499', two: 'f500' } })
    expect(state.folders).toHaveLength(500)
    expect(state.channelFolder).toEqual({ one: 'f499' })
  })
})

it('decides by its folder what a channel collects', () => {
  const hub = normalizeHubState({
    folders: [
      { id: 'long', name: 'x', form: 'long' },
      { id: 'both', name: 'x' },
    ],
    channelFolder: { UC1: 'long', UC2: 'both' },
    folderCriteria: { both: [{ withinDays: 7, minViews: 5 }], unassigned: [{ withinDays: 7, minViews: 5 }] },
  })
  const account = [{ form: 'shorts', withinDays: 30, minViews: 0 }] as const
  const both = [
    { form: 'shorts', withinDays: 7, minViews: 5 },
    { form: 'long', withinDays: 7, minViews: 5 },
  ]
  // The folder takes long videos only and has no criteria of its own, while the account's single
  // rule is for shorts, so nothing is left to collect.
  expect(effectiveCriteria('UC1', account, hub)).toEqual([])
  expect(effectiveCriteria('UC2', account, hub)).toEqual(both)
  // A channel without a folder follows the account, even though the hub holds criteria under
  // `unassigned`.
  expect(effectiveCriteria('UC3', account, hub)).toEqual(account)
  expect(flattenFolderCriteria(hub)).toEqual(both)
  // 7 days and 10 views lie within 30 days and 0 views. One day more reaches videos not collected
  // before, however many views are asked for.
  expect(criteriaWidened(account, [{ form: 'shorts', withinDays: 7, minViews: 10 }])).toBe(false)
  expect(criteriaWidened(account, [{ form: 'shorts', withinDays: 31, minViews: 10 }])).toBe(true)
  // Whatever has 5,000 views within a day also has 2,000, so the stricter rule is redundant. The
  // 7-day rule stays because it reaches older videos.
  expect(
    normalizeCriteria(
      [
        { withinDays: 1, minViews: 5_000 },
        { withinDays: 7, minViews: 100_000 },
        { withinDays: 1, minViews: 2_000 },
      ],
      [],
    ),
  ).toEqual([
    { withinDays: 7, minViews: 100_000 },
    { withinDays: 1, minViews: 2_000 },
  ])
})

it('finds the category of a folder by its name when nothing else tells', () => {
  const movie = { id: 'movie', hubFolder: '영화' }
  const categories = [movie, { id: 'issue', hubFolder: '인물이슈' }]
  const inferred = (name: string) => inferFolderCategory({ id: 'f', name, form: 'mixed' }, categories, 'viral')
  // The category's name must stand as a word of its own: "영화관" merely begins with "영화" and gets
  // the fallback, `viral`.
  expect(['영화 · 액션', '인물이슈 2', '영화관', '기타'].map(inferred)).toEqual(['movie', 'issue', 'viral', 'viral'])
  expect(folderShortName('영화 · 액션', '영화')).toBe('액션')
  const state = normalizeHubState({
    folders: [
      { id: 'a', name: '영화 · 액션' },
      { id: 'b', name: '영화' },
    ],
    channelFolder: { UC1: 'a' },
  })
  // The base folder is the one named exactly like the category, though `a` comes first and belongs
  // to it too.
  expect(categoryBaseFolder(state, movie)?.id).toBe('b')
  expect(channelPlacement(state, 'UC1', movie)).toMatchObject({ kind: 'category', folder: { id: 'a' } })
  expect(channelPlacement(state, 'UC2', movie)).toEqual({ kind: 'unassigned' })
})

it('sends of a changed filter only what changed, and what is still on its way', () => {
  const next = { ...defaultFolderFilter, grade: ['S'] }
  // `sort` is the same in both filters, but its unsent change must go along or it would be lost.
  expect(folderFilterPatch(defaultFolderFilter, next, { sort: 'views' })).toEqual({ sort: 'views', grade: ['S'] })
  expect(folderFilterPatch(next, next)).toEqual({})
})

describe('figures of videos and channels', () => {
  it('estimates what views earn by the length of the videos', () => {
    // The rate changes right after 180 seconds, and an unknown length is priced as a short.
    expect([180, 181, undefined].map(revenuePerView)).toEqual([0.18, 6, 0.18])
    const videos = [
      { durationSec: 600, views: 1_000 },
      { durationSec: 30, views: 9_000 },
    ]
    // (1,000 × 6 + 9,000 × 0.18) / 10,000 = 0.762, so the views set the weight, not the number of
    // videos.
    expect(weightedRevenuePerView(videos)).toBeCloseTo(0.762)
    expect(itemsRevenue(0, [{ durationSec: 600, viewCount: 1 }])).toBe(0)
    const published = (ms: number) => ({ durationSec: 30, views: 100, publishedAt: new Date(ms).toISOString() })
    // A video exactly seven days old still counts; one a millisecond older doesn't.
    expect(revenueWithinDays([published(now - 7 * day), published(now - 7 * day - 1)], 7, now).n).toBe(1)
  })

  it('tells videos that take off', () => {
    const video = { publishedAt: new Date(now - 20 * hour).toISOString(), durationSec: 60, viewCount: 10_000 }
    expect(isSurge(video, now)).toBe(true)
    expect(isSurge({ ...video, viewCount: 9_999 }, now)).toBe(false)
    // With a length of 0, a tenth of the views is enough.
    expect(isSurge({ ...video, durationSec: 0, viewCount: 1_000 }, now)).toBe(true)
    expect(isSurge({ ...video, publishedAt: '' }, now)).toBe(false)
    expect(speedRatio(450, 'long')).toBe(3)
    const short = { form: 'shorts', durationSec: 20 } as const
    // 181 seconds outweigh the stored `shorts`; going by the form alone, the answer would be
    // `shorts`.
    expect(dominantForm([short, { form: 'shorts', durationSec: 181 }])).toBe('long')
    expect(dominantForm([short])).toBe('shorts')
  })

  it('measures growth over the days asked for, or over what there is', () => {
    const point = (d: number, value: number) => ({ d: `2026-12-${String(d).padStart(2, '0')}`, value })
    const daily = Array.from({ length: 10 }, (_, index) => point(index + 1, index * 10))
    // Seven days back from the 10th is the 3rd, with value 20, and 90 - 20 = 70.
    expect(growthOver(daily, 7)).toMatchObject({ from: '2026-12-03', spanDays: 7, value: 70, normalizedValue: 70 })
    // With two points there is a single day of growth, 10, which is scaled to seven days: 70.
    expect(growthOver(daily.slice(0, 2), 7)).toMatchObject({ spanDays: 1, normalizedValue: 70 })
    // A fall from 50 to 20 is reported as 0, not -30. Two points on the same day span no time and
    // give null.
    expect(lastGrowth([point(1, 50), point(3, 20)])).toMatchObject({ value: 0, spanDays: 2 })
    expect(lastGrowth([point(1, 50), point(1, 20)])).toBeNull()
  })

  it('writes them as the screens do', () => {
    expect([null, undefined, 1_500, 10_000].map(formatStatCount)).toEqual(['비공개', '—', '1.5천', '1만'])
    // 12.5 units of ten thousand are rounded up to 13.
    expect(formatViewTimes(125_000)).toBe('13만회')
    expect(formatElapsed(now - 26 * hour, now)).toBe('1일 2시간')
  })
})

it('forgets uploads after three hours, and those from the future', () => {
  const cache = emptyUploadsCache()
  putUploads(cache, 'old', [], now - 3 * hour)
  putUploads(cache, 'odd', [], now + 1)
  // An age of exactly three hours is too old, so this entry, a millisecond younger, is the one
  // that stays.
  putUploads(cache, 'new', [], now - 3 * hour + 1)
  expect(isUploadsFresh(cache, 'new', now)).toBe(true)
  expect(pruneUploads(cache, now)).toEqual(['old', 'odd'])
})

it('says what the collection is doing', () => {
  const status = { owner: 'a@b.kr', phase: 'idle', checked: 2, total: 9, lastSweepAt: null } as const
  const going = { ...status, pauseReason: null, pausedUntil: null }
  // Built from local parts, as the clock text is local too; the expected 3:05 then holds in any
  // time zone.
  const until = new Date(2026, 11, 21, 15, 5).getTime()
  expect(collectorStatusLine(going, now)).toBe('자동 수집 켜짐 · 채널 9 · 마지막 확인 아직 확인 전')
  expect(collectorStatusLine({ ...going, phase: 'sweeping' }, now)).toBe('확인 중 (2/9)')
  expect(collectorStatusLine({ ...going, pauseReason: 'youtube', pausedUntil: until }, now)).toBe(
    '유튜브가 잠시 새 영상 소식을 안 주고 있어 수집을 쉬고 있어요 · 오후 3:05에 다시 확인',
  )
  // A check five minutes ahead reads as just now, and 47 hours are rounded down to one day.
  const minutes = [-5, 0.5, 59, 60, 47 * 60]
  const texts = ['방금', '방금', '59분 전', '1시간 전', '1일 전']
  expect(minutes.map((ago) => checkedAgoText(now - ago * 60_000, now))).toEqual(texts)
})

// Expected words lose the hash sign and are in lower case. Of the bare numbers, the four-digit
// ones stay, while 12 and 12345 go.
it.each([
  ['#먹방 브이로그 2024 ASMR의 비밀 영상', ['먹방', '브이로그', '2024', 'asmr의', '비밀']],
  ['학교에서 갔는데 12 12345 1998', ['학교', '1998']],
])('"%s" is about %j', (title, keywords) => {
  expect(titleKeywords(title)).toEqual(keywords)
})
