/*
 * Checks the filter, order, language chips and texts of the scouts' desk against a few made-up
 * videos and a fixed time. Each filter case names one change to the default filter and the ids it
 * should leave, in order.
 */
import { expect, test } from 'vitest'
import type { ScoutVideo } from '../../../../common/monitor/market-feeds.ts'
import { defaultScoutFilter, filterScoutVideos, type ScoutFilter, scoutLanguageChips } from './scout-filter.ts'
import { formatHoursAgo, formatMinuteSeconds, formatVideoLength } from './scout-texts.ts'

const now = Date.UTC(2026, 11, 23)
const day = 86_400_000
/**
 * Takes fractions too: 0.5 is twelve hours before the fixed time.
 */
const daysAgo = (days: number) => new Date(now - days * day).toISOString()

/**
 * The defaults sit exactly on bounds, 7 days old with 1,000,000 subscribers, so the cases prove
 * that bounds are included.
 */
const find = (videoId: string, changes: Partial<ScoutVideo> = {}): ScoutVideo => ({
  videoId,
  url: '',
  title: videoId,
  channelId: '',
  channelTitle: '',
  channelThumbnailUrl: '',
  thumbnailUrl: '',
  publishedAt: daysAgo(7),
  durationSec: 600,
  viewCount: 5,
  likeCount: null,
  commentCount: null,
  subscriberCount: 1_000_000,
  languageGroup: 'en',
  firstSeenAt: daysAgo(3),
  refreshedAt: '',
  ...changes,
})

const languages = [
  { key: 'ja', label: '일본어' },
  { key: 'en', label: '영어' },
]
/**
 * "b" comes before "a" to show that ties are settled by id. "unknown" lacks each fact that can be
 * sorted by, and "new" is an old upload that was collected just now.
 */
const videos = [
  find('b'),
  find('a'),
  find('unknown', { publishedAt: null, viewCount: null, subscriberCount: null, languageGroup: 'xx', firstSeenAt: '' }),
  find('new', { publishedAt: daysAgo(400), languageGroup: 'ja', viewCount: 9, firstSeenAt: daysAgo(0) }),
]

test.each<[Partial<ScoutFilter>, string[]]>([
  [{}, ['a', 'b', 'new', 'unknown']],
  [{ sort: 'views' }, ['new', 'a', 'b', 'unknown']],
  [{ sort: 'fresh' }, ['new', 'a', 'b', 'unknown']],
  [{ days: 7 }, ['a', 'b']],
  [{ subs: 'u1m' }, ['a', 'b', 'new']],
  [{ subs: 'o1m' }, ['a', 'b', 'new']],
  [{ subs: 'u10k' }, []],
  [{ viewMin: 1 }, ['a', 'b', 'new']],
  [{ langs: [null, 'ja'] }, ['new', 'unknown']],
])('%o leaves %o', (part, ids) => {
  const shown = filterScoutVideos(videos, { ...defaultScoutFilter, ...part }, languages, now)
  expect(shown.map(({ videoId }) => videoId)).toEqual(ids)
})

test('languages are offered in the feed’s order, with one for all others', () => {
  // The group "xx" isn't among the languages, so its video is counted under null.
  expect(scoutLanguageChips(videos, languages)).toEqual([
    { key: 'ja', label: '일본어', count: 1 },
    { key: 'en', label: '영어', count: 2 },
    { key: null, label: '기타', count: 1 },
  ])
})

test('ages and lengths read as people say them', () => {
  // 0.01 days is about 14 minutes, less than an hour; 59 days hold one full month of 30 days.
  expect([0.01, 0.5, 59, 400].map((days) => formatHoursAgo(daysAgo(days), now))).toEqual([
    '방금',
    '12시간 전',
    '1개월 전',
    '1년 전',
  ])
  expect([0, 65, 3_723].map(formatVideoLength)).toEqual(['', '1:05', '1:02:03'])
  expect([180, 45, 125].map(formatMinuteSeconds)).toEqual(['3분', '45초', '2분 5초'])
})
