/*
 * Checks the drawer's figures on small hand-made inputs: upload rhythm, earnings of single videos,
 * revenue texts and growth between records. The tests share one fixed moment, noon on a Wednesday
 * in local time, and hand it over as the current time. Videos and uploads are cast from partial
 * objects, so a field that the code starts to read has to be added here too.
 */
import { expect, test } from 'vitest'
import type { HubItem } from '../../../../../common/monitor/hub-item.ts'
import type { ChannelSnapshot } from '../../../../../common/monitor/monitor-records.ts'
import type { ChannelVideo } from '../../../../../common/references/reference-records.ts'
import { recordGrowth } from './growth-views.ts'
import { recentRevenueTexts } from './recent-revenue.ts'
import { clockHourText, hoursText, uploadPattern } from './upload-pattern.ts'
import { videoEarnings } from './video-earnings.ts'

const now = new Date(2026, 11, 23, 12).getTime()
const hour = 3_600_000
const day = 24 * hour

test('the busiest hours may reach past midnight, and the first of equal ones count', () => {
  const at = (days: number, hours: number, minutes = 0) => new Date(2026, 11, days, hours, minutes).getTime()
  // The 0 is dropped as an unknown time, which leaves two uploads on Sunday and one on Monday. The
  // windows from 22 and from 23 both hold all three, and the earlier one wins. The sorted gaps are
  // 0.5 and 1 hour, and the upper middle one is taken.
  const pattern = uploadPattern([at(20, 23), at(20, 23, 30), at(21, 0, 30), 0], now)
  expect(pattern).toMatchObject({ count: 3, topWeekday: 0, busiestHour: 22, usualGap: 1 })
  expect(uploadPattern([at(20, 1), at(21, 1)], now)).toBeNull()
  expect([0, 9, 12, 15].map(clockHourText)).toEqual(['밤 12시', '오전 9시', '낮 12시', '오후 3시'])
  expect([60, 47, 0.5].map(hoursText)).toEqual(['2.5일', '47시간', '30분'])
})

test('a video’s day is told from its records, else from its age', () => {
  const item = (id: string, fields: Partial<HubItem>) =>
    ({ id, videoId: id, durationSec: 30, publishedMs: now - 10 * day, ...fields }) as HubItem
  const videos = [item('recorded', {}), item('unrecorded', { durationSec: 600 }), item('undated', { publishedMs: 0 })]
  const days = [
    { d: '2026-12-19', v: 400, availability: 'available' },
    { d: '2026-12-21', v: 600, availability: 'available' },
  ] as const
  // The recorded video went from 600 to 1,000 in two days, hence 200 a day. The undated one counts
  // as one day old, so all its views fall on that day. The 600-second video still leads with 100 a
  // day because its views are worth more.
  const rows = videoEarnings(
    { videos, viewsOf: () => 1_000, daysOf: ({ id }) => (id === 'recorded' ? days : []), now },
    'earnings',
  )
  expect(rows.map(({ item: { id }, dailyViews, spanDays }) => [id, dailyViews, spanDays])).toEqual([
    ['unrecorded', 100, null],
    ['undated', 1_000, null],
    ['recorded', 200, 2],
  ])
})

test('recent revenue says what it was worked out from', () => {
  const figures = (daysAgo: number, views: number): ChannelSnapshot => ({
    d: new Date(now - daysAgo * day).toISOString().slice(0, 10),
    subs: 5,
    views,
    videos: 1,
  })
  const upload = { viewCount: 10_000, durationSec: 30, publishedAt: new Date(now - day).toISOString() } as ChannelVideo
  const texts = (days: readonly ChannelSnapshot[], uploads: readonly ChannelVideo[]) =>
    Object.values(recentRevenueTexts({ days, uploads, rate: 0.18, now }))
  expect(texts([], [])).toEqual(['최근 7일 수익', '—', '확인 중'])
  expect(texts([figures(0, 5)], [upload])).toEqual(['최근 7일 수익', '1,800원', '새 영상 1개 · 1만회'])
  expect(texts([figures(10, 0), figures(1, 90_000), figures(0, 100_000)], [upload])).toEqual([
    '최근 10일 수익',
    '2만원',
    '10일 기록 실제 합계 · 조회 10만회 · 1회 ≈ 0.18원 · 그중 새 영상 몫 ≈ 1,800원',
  ])
  // The last count falls, so that step is held at 0 a day, while the total still compares only the
  // two ends.
  const growth = recordGrowth([figures(10, 0), figures(1, 90_000), figures(0, 80_000)], 'views', 1)
  expect(growth).toMatchObject({ total: 80_000, totalDays: 10, steps: [{ perDay: 10_000 }, { perDay: 0 }] })
})
