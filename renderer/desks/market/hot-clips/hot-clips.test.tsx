// @vitest-environment happy-dom

import { act } from 'react'
import { expect, test, vi } from 'vitest'
import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import type { PoolFeedView } from '../../../../common/monitor/market-feeds.ts'
import { titleKeywords } from '../../../../common/monitor/title-words.ts'
import { builtinCategories } from '../../../../common/staff/production-categories.ts'
import { TrendingLists } from '../trending/trending-lists.ts'
import type { ListedVideo } from '../trending/trending-sources.ts'
import { type ClipFilter, filterClips, groupByChannel, noClipFilter, rowsOfCategory, sortClips } from './clip-filter.ts'
import { clipsOf, gradesOf } from './clips.ts'
import { HoverPreview } from './hover-preview.ts'
import { formatKeywordViews, keywordLists, keywordsOfTitles, rankKeywords } from './keyword-rows.ts'

const now = Date.UTC(2026, 11, 23, 3)
const hour = 3_600_000

function video(videoId: string, changes: Partial<ListedVideo> = {}): ListedVideo {
  return {
    videoId,
    url: `https://example.org/${videoId}`,
    title: videoId,
    thumbnailUrl: '',
    channelThumbnailUrl: '',
    viewCount: 60_000,
    durationSec: 30,
    publishedAt: new Date(now - 2 * hour).toISOString(),
    channelId: 'UCdog',
    channelTitle: '댕댕이',
    regionCode: '',
    subscriberCount: 5_000,
    regions: ['POOL'],
    ...changes,
  }
}

const clips = (rows: readonly ListedVideo[]) => clipsOf(rows, keywordsOfTitles(rows, titleKeywords), now)

test('each condition keeps what reaches it exactly and drops what is unknown', () => {
  const rows = clips([
    video('usual', { title: '#웃긴_영상 모아보기' }),
    video('hidden', { subscriberCount: null, channelTitle: 'Paws' }),
    video('long', { durationSec: 200, title: 'A trip' }),
    video('undated', { publishedAt: '', viewCount: 10_000 }),
  ])
  const kept = (part: Partial<ClipFilter>, source = 'POOL') =>
    filterClips(rows, { ...noClipFilter, ...part }, source, { UCdog: ['f1'] }, now).map(({ row }) => row.videoId)
  expect(kept({})).toHaveLength(4)
  expect(kept({ subscribers: '0-5000' })).toEqual(['usual', 'long', 'undated'])
  expect(kept({ form: 'long' })).toEqual(['long'])
  expect(kept({ days: 1, views: 60_000 })).toEqual(['usual', 'hidden', 'long'])
  expect(kept({ speed: 10 })).toEqual(['usual', 'hidden', 'long'])
  expect(kept({ language: 'en' })).toEqual(['hidden', 'long', 'undated'])
  expect(kept({ search: ' PAWS ' })).toEqual(['hidden'])
  // The title has it with a mark that the keyword lost.
  expect(kept({ keyword: '웃긴영상' })).toEqual(['usual'])
  expect(kept({}, 'POOL:f1')).toHaveLength(4)
  expect(kept({}, 'POOL:gone')).toEqual([])
})

test('a category takes its folders, and the default one also what is filed nowhere', () => {
  const [viral, movie] = [builtinCategories[0], builtinCategories[1]]
  if (!viral || !movie) throw new Error('no categories')
  const prefixes = builtinCategories.map(({ hotclipPrefix }) => hotclipPrefix)
  const folder = (id: string, title: string) => ({ id, title, owner: '', owned: false })
  const filed = {
    folders: [folder('m', '영화 · 한국'), folder('x', '영화관 나들이'), folder('v', '바이럴')],
    channelFolder: { a: ['m'], b: ['x'], c: ['v'] },
  }
  const rows = ['a', 'b', 'c', 'd'].map((channelId) => video(channelId, { channelId }))
  const idsOf = (category: typeof viral) =>
    rowsOfCategory(rows, category, prefixes, filed).rows.map(({ channelId }) => channelId)
  expect(idsOf(movie)).toEqual(['a'])
  expect(idsOf(viral)).toEqual(['b', 'c', 'd'])
  expect(rowsOfCategory(rows, movie, prefixes, { folders: [], channelFolder: {} })).toEqual({
    rows: [],
    hasNoFolder: true,
  })
  expect(rowsOfCategory(rows, null, prefixes, filed).rows).toBe(rows)
})

test('speed orders the list and its channels; few rising videos grade nobody', () => {
  const rows = clips([
    video('slow', { channelId: 'one', viewCount: 10 }),
    video('fast', { channelId: 'two', viewCount: 900_000 }),
    video('middle', { channelId: 'one', viewCount: 5_000, capturedAt: new Date(now - hour).toISOString() }),
  ])
  const sorted = sortClips(rows, 'channel')
  expect(sorted.map(({ row }) => row.videoId)).toEqual(['fast', 'middle', 'slow'])
  expect(groupByChannel(sorted).map(({ id, clips: own }) => [id, own.length])).toEqual([
    ['two', 1],
    ['one', 2],
  ])
  // Read an hour after the upload: as fast as it was then.
  expect(rows[2]?.perHour).toBe(5_000)
  expect([...gradesOf(rows, true, now).keys()]).toEqual([])
  expect([...gradesOf(rows, false, now).keys()]).toEqual(['one', 'two'])
})

test('keywords lose their particles, are found by their Korean meaning, and the rare ones that do well are hot', () => {
  const rows = clips([
    ...[1, 2, 3].map((id) => video(`m${id}`, { title: 'Minecraft 강아지', viewCount: 400_000 })),
    ...[1, 2, 3].map((id) => video(`d${id}`, { title: '강아지도 간다', viewCount: 100 })),
  ])
  const all = keywordLists(rows, titleKeywords).get('all') ?? []
  const ranked = (search: string) => rankKeywords(all, { group: 'all', sort: 'gold', search })
  expect(ranked('').map(({ k, n, hot }) => [k, n, hot])).toEqual([
    ['minecraft', 3, true],
    ['강아지', 6, false],
    ['간다', 3, false],
  ])
  expect(ranked('마인').map(({ k }) => k)).toEqual(['minecraft'])
  expect([123_456_789, 150_000, 9_999].map(formatKeywordViews)).toEqual(['1.2억', '15만', '9999'])
})

test('charts are asked for once in half an hour, and missing ones leave the others', async () => {
  let time = now
  const lists = new TrendingLists(() => time)
  const youtubeTrending = vi.fn(async (region: string) => {
    if (region === 'JP') throw new Error('JP')
    return [video('everywhere', { viewCount: region === 'KR' ? 1 : 2 }), video(region)]
  })
  const pool: PoolFeedView = { videos: [video('p')], fetchedAt: 7, channels: 1, folders: [], channelFolder: {} }
  const desktop = {
    youtubeTrending,
    hotclipPool: async () => pool,
    hotclipSurge: async () => ({ ...pool, videos: [] }),
  }
  const choice = (source: string, scopeId = 'me') => ({ source, surge: false, scopeId })
  const { rows } = await lists.fetch(choice('ALL'), desktop)
  expect(rows).toHaveLength(8)
  expect(rows[0]).toMatchObject({ viewCount: 1, regions: ['KR', 'US', 'GB', 'BR', 'IN', 'ID', 'MX'] })
  expect(lists.known(choice('KR'))?.rows[0]?.regions).toEqual(['KR'])
  expect(lists.known(choice('JP'))).toBeNull()
  time += 30 * 60_000
  expect(lists.known(choice('ALL'))).toBeNull()

  await lists.fetch(choice('POOL:f1'), desktop)
  expect(lists.known(choice('POOL'))?.fetchedAt).toBe(7)
  expect(lists.known(choice('POOL', 'another account'))).toBeNull()
  youtubeTrending.mockRejectedValue(new Error('API 키가 없어요'))
  await expect(lists.fetch(choice('ALL'), desktop)).rejects.toThrow('API 키가 없어요')
})

test('a preview begins when the pointer rests, and ends by itself', async () => {
  const timers = createHandDrivenTimers()
  const preview = new HoverPreview(timers)
  preview.enter('a')
  await act(() => timers.advance(200))
  preview.end()
  await act(() => timers.advance(1_000))
  expect(preview.playing.get()).toBeNull()
  preview.enter('b')
  await act(() => timers.advance(300))
  expect(preview.playing.get()).toBe('b')
  await act(() => timers.advance(20_000))
  expect(preview.playing.get()).toBeNull()
})
