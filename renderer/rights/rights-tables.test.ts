/*
 * Checks the plain functions behind the rights view without mounting a component: the exported
 * file, the work calendar and its flow series, chart labels and lines, paging and row order.
 * Records come from test builders and the clock is one fixed instant, so the expected days and
 * counts can be worked out by hand.
 */
import { expect, test } from 'vitest'
import { ellipsizeChartLabel, smoothLinePath, spreadLabels } from './chart-drawing.ts'
import { sortedRows } from './episode-list.tsx'
import { buildFlowSeries } from './flow-series.ts'
import { lifeRecordForTests, rightsModelForTests } from './life-records-for-tests.ts'
import { pageSlice } from './page-slice.ts'
import { csvCell, csvFileName, csvText, rightsCsvRows } from './rights-csv.ts'
import { buildWorkCalendar, type CalendarEntry, pickTrendingWork } from './work-calendar.ts'

/**
 * In UTC this is still 15:30 on 22 December, so a file name built from the UTC day would end in
 * 20261222.
 */
const now = Date.parse('2026-12-23T00:30:00+09:00')
const day = 86_400_000

// Text that starts like a formula gets an apostrophe, also behind spaces, tabs or a no-break
// space, while the number -5 stays bare. Quoting comes last: `+"a"` first gets its apostrophe,
// then its quotes are doubled and the whole is wrapped.
test.each([
  ['=1+2', "'=1+2"],
  [' \t-제목', "' \t-제목"],
  ['\u00a0@x', "'\u00a0@x"],
  [-5, '-5'],
  ['가, 나', '"가, 나"'],
  ['"따옴표"', '"""따옴표"""'],
  ['+"a"', `"'+""a"""`],
  [null, ''],
  [0, '0'],
])('no cell can run as a formula: %j', (value, cell) => {
  expect(csvCell(value)).toBe(cell)
})

test('the exported file has a line for each time a video was public', () => {
  const episodes = [
    { episode: 1, first: '2026-12-01', last: '2026-12-03', gone: '2026-12-05' },
    { episode: 2, first: '2026-12-07', last: '2026-12-10', gone: null },
  ]
  const data = rightsModelForTests([lifeRecordForTests('a', { title: '#타짜 명장면', episodes, returns: 1 })])
  const rows = rightsCsvRows({ ...data, ownerLabel: 'Dovane', asOf: '2026-12-22', watched: [] }, now)
  const text = csvText(rows)
  // The leading byte order mark lets Excel recognise UTF-8; lines end in CRLF.
  expect(text.startsWith('\uFEFFDovane 저작권 생존기록,받은 날 2026-12-22\r\n')).toBe(true)
  expect(text).toContain('\r\n감시 폴더,(없음)\r\n\r\n[1]')
  // 2 and 4 are the least and the most days in public: from the 1st to the last sighting on the
  // 3rd, and to the discovery on the 5th. The second episode is still open, so its most stays
  // empty.
  expect(text).toContain('#타짜 명장면,가,사라짐 확인,1,2026-12-01,2026-12-03,2026-12-05,2,4,1,https://example.org/a')
  expect(text).toContain('#타짜 명장면,가,현재 공개,2,2026-12-07,2026-12-10,,3,,1,')
  expect(text).toContain('타짜,5,1,2.0,1,2,')
  expect(text.endsWith('최근 영상')).toBe(true)
  // The name carries the user's day, which began half an hour ago.
  expect(csvFileName('Dovane', '표', now)).toBe('Dovane_표_20261223.csv')
})

test('the calendar counts works by day and names the one that spreads', () => {
  const entry = (work: string, daysAgo: number, channelId = 'a'): CalendarEntry => ({
    work,
    publishedMs: now - daysAgo * day,
    channelId,
    views: 10,
    gone: false,
    returned: false,
  })
  // The work with the most videos is three weeks old, one has two videos on two channels, and one
  // has three on a single channel with spaces around its name. The entry from 40 days ago lies
  // outside the 30 days and the blank one names no work, so neither makes a row.
  const entries = [
    ...[20, 21, 22, 23].map((ago) => entry('옛것', ago)),
    ...['a', 'b'].map((channel) => entry('퍼짐', 1, channel)),
    ...[1, 1, 1].map((ago) => entry(' 한 채널 ', ago)),
    entry('너무 옛것', 40),
    entry('  ', 1),
  ]
  const calendar = buildWorkCalendar(entries, now, 30)
  expect(calendar.rows.map(({ work, total }) => [work, total])).toEqual([
    ['옛것', 4],
    ['한 채널', 3],
    ['퍼짐', 2],
  ])
  // Two recent videos on two channels win over three on one channel and over four old ones.
  expect(pickTrendingWork(calendar)?.work).toBe('퍼짐')
  // Rising, unlike trending, doesn't take a second channel.
  expect(buildFlowSeries(calendar).map(({ rising }) => rising)).toEqual([false, true, true])
})

test('labels keep apart and within the chart', () => {
  // With a gap of 20 the second 50 moves to 70; results keep the order of the input.
  expect(spreadLabels([50, 50, 10], 20, 0, 100)).toEqual([50, 70, 10])
  expect(spreadLabels([95, 99], 20, 0, 100)).toEqual([80, 100])
  // Three labels 60 apart need 120 of the 100 there are, so the gap shrinks to 50, and 95, 98 and
  // 99 go to 0, 50 and 100.
  expect(spreadLabels([95, 99, 98], 60, 0, 100)).toEqual([0, 100, 50])
  expect(ellipsizeChartLabel('범죄도시4', 3.6)).toBe('범죄도…')
  expect(ellipsizeChartLabel('범죄', 1)).toBe('…')
  expect(smoothLinePath([{ x: 0, y: 0 }])).toBe('')
  expect(
    smoothLinePath([
      { x: 0, y: 0 },
      { x: 6, y: 6 },
    ]),
  ).toBe('M0.0,0.0C1.0,1.0 5.0,5.0 6.0,6.0')
})

test('lists turn to the nearest page and put unnamed works last', () => {
  const list = Array.from({ length: 41 }, (_, index) => index)
  // Page indexes start at 0 and `from` and `to` at 1: 41 items make two pages, so page 9 becomes
  // page 1 with item 41 alone.
  expect(pageSlice(list, 9, 40)).toMatchObject({ items: [40], page: 1, pageCount: 2, from: 41, to: 41, total: 41 })
  expect(pageSlice([], 3, 40)).toMatchObject({ page: 0, pageCount: 0, from: 0, to: 0 })
  const { rows } = rightsModelForTests([
    lifeRecordForTests('none', { last: '2026-12-20' }),
    lifeRecordForTests('나', { work: '나' }),
    lifeRecordForTests('가', { work: '가', last: '2026-12-09' }),
  ])
  const order = (name: 'recent' | 'work') =>
    sortedRows(rows, name, false, ({ creditWork }) => creditWork ?? '').map(({ life }) => life.videoId)
  expect(order('recent')).toEqual(['none', '나', '가'])
  // A plain comparison would put the empty name first.
  expect(order('work')).toEqual(['가', '나', 'none'])
})
