import { expect, test } from 'vitest'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { changeText, momentumVerdict } from './momentum-texts.ts'
import { type VideoAnalysis, videoAnalysis } from './video-analysis.ts'
import { bestDuration } from './video-analysis-view.tsx'

/**
 * Built from local time parts, with months counted from zero, so the expected day and hour labels
 * match in any time zone.
 */
const now = new Date(2026, 11, 23, 12).getTime()
const day = 86_400_000

/**
 * A null age gives a publish time of 0, which the week test expects to fall in neither week. Extra
 * fields are spread last and so override the defaults.
 */
function video(title: string, daysAgo: number | null, fields: Partial<HubItem> = {}): HubItem {
  return {
    title,
    publishedMs: daysAgo === null ? 0 : now - daysAgo * day,
    viewCount: 100,
    durationSec: 20,
    ...fields,
  } as HubItem
}

const channel = (id: string, addedDaysAgo: number) =>
  ({ id, title: id, addedAt: now - addedDaysAgo * day }) as MonitoredChannel

/**
 * Only the first channel has a group, so the second ends up among the empty ones; added 5 and 90
 * days ago, they make one new channel. Hot videos are matched by identity, so the same object must
 * be in both lists.
 */
function analyse(items: readonly HubItem[], hot: readonly HubItem[] = []): VideoAnalysis {
  return videoAnalysis({
    groups: [{ title: '가', ch: channel('가', 5), items }],
    channels: [channel('가', 5), channel('빈 채널', 90)],
    viewsOf: ({ viewCount }) => viewCount ?? 0,
    ratioOf: (item) => (hot.includes(item) ? 3 : 1),
    subscribersOf: () => null,
    keywordsOf: (title) => title.split(' '),
    now,
  })
}

test('keywords are hashtags as written and words that say something, once for each title', () => {
  const { keywords, emptyChans } = analyse([
    video('#타짜3 레전드 모음 화투 화투', null),
    video('#타짜3 화투 #Shorts', null),
    video('#shorts', null),
  ])
  // The word repeated within the first title counts once there, giving 2 videos and 200 views. The
  // shorts tag is in two titles, yet is not expected.
  expect(keywords).toEqual([
    { k: '타짜3', n: 2, views: 200, ratio: 1 },
    { k: '화투', n: 2, views: 200, ratio: 1 },
  ])
  expect(emptyChans).toEqual(['빈 채널'])
})

test.each([
  ['three videos say nothing', [1, 2, 3], '아직 표본이 적어요'],
  ['more videos, more views', [1, 2, 3, 8], '「편의점」 달아오르는 중'],
  ['fewer of everything', [1, 8, 9, 10], '이 판, 식는 중'],
])('%s', (_what, days, title) => {
  const { momentum } = analyse(days.map((ago) => video('편의점', ago)))
  expect(momentumVerdict(momentum).title).toBe(title)
  expect(momentum.newChans).toBe(1)
})

test('weeks end at this moment, and days hold 24 hours each', () => {
  // An age of exactly 7 days belongs to the earlier week and exactly 14 to none, hence 1 and 2.
  const { momentum } = analyse([video('a', 0), video('b', 7), video('c', 13.5), video('d', 14), video('e', null)])
  expect(momentum).toMatchObject({ up7: 1, upPrev: 2 })
  expect(momentum.daily.map(({ n }) => n)).toEqual([1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1])
  expect(momentum.daily.at(-1)?.d).toBe('12/23')
  expect([changeText(150, 200), changeText(0, 0), changeText(3, 0), changeText(3, 2)]).toEqual([
    '-25%',
    '—',
    '신규',
    '+50%',
  ])
})

test('times and lengths that do best are named', () => {
  const hot = video('a', 1, { durationSec: 16 })
  const lengths = [15, 16, 180, 181, 0].map((durationSec) => video('b', 1, { durationSec, viewCount: durationSec }))
  const { bestUpload, bestHit, durPerf } = analyse([hot, ...lengths], [hot])
  expect(bestUpload).toEqual(['화 12시'])
  expect(bestHit).toEqual(['화 12시'])
  // Upper bounds are inclusive: 15 stays in the first group and 180 in the one to three minutes.
  // The video of length 0 is in no group, and lengths without videos are left out.
  expect(durPerf.map(({ label, n, hot: hits }) => [label, n, hits])).toEqual([
    ['~15초', 1, 0],
    ['15~30초', 2, 1],
    ['1~3분', 1, 0],
    ['3분+', 1, 0],
  ])
  // The largest group has only two videos, one short of the three needed.
  expect(bestDuration(durPerf)).toBeNull()
})
