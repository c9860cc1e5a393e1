/*
 * Checks the order of the channel list, its group headings and the texts of a week's revenue. One
 * small set of rows serves both list tests; each row has just the fields that sorting and grouping
 * read. The revenue test stands apart and passes its figures in directly.
 */
import { expect, test } from 'vitest'
import type { ChannelSortKey } from '../../../../common/monitor/hub-choices.ts'
import type { VideoForm } from '../../../../common/monitor/monitor-records.ts'
import type { ChannelNumbers } from './channel-numbers.ts'
import { groupChannelRows, sortChannelRows } from './channel-order.ts'
import { weeklyRevenueTexts } from './weekly-revenue.ts'

interface Given {
  readonly country?: string
  readonly form?: VideoForm
  readonly weekly?: number
  readonly views?: number
}

/**
 * The cast hides the fields left out here, such as videos and recent; a criterion that reads them
 * needs them added. A missing weekly becomes null, while 0 stays 0.
 */
const channel = (id: string, { country, form, weekly, views = 0 }: Given): ChannelNumbers =>
  ({
    channel: { id, country, addedAt: 0 },
    counts: { viewCount: views },
    leadingForm: form ?? null,
    revenue: { total: 0, weekly: weekly ?? null, growth: null },
    grade: null,
  }) as ChannelNumbers

const rows = [
  channel('french', { country: '프랑스어', weekly: 0 }),
  channel('unknown', { form: 'shorts' }),
  channel('english', { country: '영어', form: 'long', weekly: 10 }),
  channel('korean', { country: '한국어', form: 'shorts', views: 5 }),
  channel('also korean', { country: '한국어', form: 'long', views: 9 }),
]

// Under weekRev a known week of 0 ('french') still precedes the unknown weeks, which then go by
// views: 9, 5, 0. With longFirst given before lang, the language still decides first.
test.each<[readonly ChannelSortKey[], readonly string[]]>([
  [[], ['french', 'unknown', 'english', 'korean', 'also korean']],
  [['lang'], ['unknown', 'also korean', 'korean', 'english', 'french']],
  [['weekRev'], ['english', 'french', 'also korean', 'korean', 'unknown']],
  [
    ['longFirst', 'lang'],
    ['unknown', 'also korean', 'korean', 'english', 'french'],
  ],
  [['shortsFirst'], ['korean', 'unknown', 'also korean', 'english', 'french']],
])('channels by %j', (keys, ids) => {
  expect(sortChannelRows(rows, keys).map(({ channel: { id } }) => id)).toEqual(ids)
})

test('a heading counts its whole group, also what isn’t drawn yet', () => {
  const heads = (keys: readonly ChannelSortKey[], most: number) =>
    groupChannelRows(sortChannelRows(rows, keys), keys, most).flatMap(({ head }) =>
      head ? [[head.label, head.count]] : [],
    )
  // Two rows are drawn, one of them Korean, yet the Korean heading counts 2.
  expect(heads(['lang'], 2)).toEqual([
    ['⚠ 언어 미지정', 1],
    ['🇰🇷 한국어', 2],
  ])
  expect(heads(['lang'], 9).at(-1)).toEqual(['🌐 프랑스어', 1])
  expect(heads(['longFirst'], 9)).toEqual([
    ['롱폼', 2],
    ['숏폼', 2],
    ['⚠ 형식 모름', 1],
  ])
  // An order without groups gives no headings.
  expect(heads(['newest'], 9)).toEqual([])
})

test('a week’s revenue says when it was made out of fewer days', () => {
  // One day's 1,000 views are scaled to seven days: 7,000.
  const growth = { views: 1_000, span: 1, dailyViews: 1_000, normalizedViews: 7_000 }
  expect(weeklyRevenueTexts({ total: 0, weekly: 1_260, growth })).toMatchObject({
    label: '주간환산',
    amount: '1,260원',
  })
  expect(weeklyRevenueTexts({ total: 0, weekly: 0, growth: null })).toMatchObject({ label: '주간', amount: '0원' })
  // An unknown week gives no texts, even with a total of 5.
  expect(weeklyRevenueTexts({ total: 5, weekly: null, growth: null })).toBeNull()
})
