/** A channel's grade from its recent uploads: any one figure that reaches a grade's mark is enough for it. */

export interface ChannelGrade {
  readonly g: string
  readonly c: string
  /** A view count that stands for the channel. */
  readonly avg: number
}

export interface GradedVideo {
  readonly publishedMs: number
  readonly views: number
}

/**
 * D and the dash share a grey, so colour alone doesn't tell a weak channel from one without
 * videos.
 */
export const gradeColours = {
  S: '#FF5C93',
  A: '#22D3EE',
  B: '#3DE07A',
  C: '#F5A623',
  D: '#8A8B93',
  '—': '#8A8B93',
} as const

type Grade = keyof typeof gradeColours

/**
 * The order is binding: a name's position here picks the mark at the same position in a criteria
 * row. The "top" figures cover the newest 3, 5 or 10 uploads, not the most viewed ones.
 */
const metricNames = [
  'weekAvg',
  'monthAvg',
  'top3Avg',
  'top5Avg',
  'top10Avg',
  'maxRecent',
  'hitsBig',
  'hitsMid',
] as const

/** The marks in the order of the metric names; the last grade asks for no big hits. */
type GradeCriteria = readonly [Grade, ...(number | null)[]]

/**
 * Rows run from best to worst because the first one reached wins. The type doesn't fix a row's
 * length, and a mark left out counts as null, which can't be reached.
 */
const shortsCriteria: readonly GradeCriteria[] = [
  ['S', 200_000, 150_000, 500_000, 400_000, 300_000, 1_000_000, 3, 6],
  ['A', 100_000, 80_000, 200_000, 150_000, 120_000, 500_000, 2, 4],
  ['B', 30_000, 25_000, 50_000, 40_000, 30_000, 200_000, 1, 2],
  ['C', 10_000, 8_000, 10_000, 8_000, 8_000, 50_000, null, 1],
]

const longCriteria: readonly GradeCriteria[] = [
  ['S', 30_000, 20_000, 50_000, 40_000, 30_000, 100_000, 3, 6],
  ['A', 15_000, 10_000, 25_000, 20_000, 15_000, 50_000, 2, 4],
  ['B', 7_000, 5_000, 12_000, 10_000, 7_000, 30_000, 1, 2],
  ['C', 3_000, 2_500, 5_000, 4_000, 3_000, 20_000, null, 1],
]

const dayMs = 86_400_000

export function channelGrade(videos: readonly GradedVideo[], now: number, isLong = false): ChannelGrade {
  // Returning early also keeps the maximum below from being taken over an empty list, which would
  // give -Infinity.
  if (videos.length === 0) return { g: '—', c: gradeColours['—'], avg: 0 }
  const newestFirst = videos.toSorted((one, other) => other.publishedMs - one.publishedMs)
  const latest = newestFirst.slice(0, 10)
  // A rolling window back from now, not a calendar week or month.
  const since = (days: number) => newestFirst.filter((video) => video.publishedMs >= now - days * dayMs)
  const hits = (views: number) => latest.filter((video) => video.views >= views).length
  const metrics: Readonly<Record<(typeof metricNames)[number], number>> = {
    weekAvg: averageViews(since(7)),
    monthAvg: averageViews(since(30)),
    top3Avg: averageViews(newestFirst.slice(0, 3)),
    top5Avg: averageViews(newestFirst.slice(0, 5)),
    top10Avg: averageViews(latest),
    maxRecent: Math.max(...latest.map((video) => video.views)),
    hitsBig: hits(isLong ? 50_000 : 500_000),
    hitsMid: hits(isLong ? 10_000 : 100_000),
  }
  // For shorts, a single upload from today with 12,000 views misses S, A and B, then gets C
  // through its week average, which passes 10,000.
  const reached = (isLong ? longCriteria : shortsCriteria).find(([, ...marks]) =>
    metricNames.some((name, index) => metrics[name] >= (marks[index] ?? Number.POSITIVE_INFINITY)),
  )
  const grade = reached?.[0] ?? 'D'
  // With no upload in the last seven days the week average is 0, so the newest three videos supply
  // the figure.
  return { g: grade, c: gradeColours[grade], avg: Math.max(metrics.weekAvg, metrics.top3Avg) }
}

function averageViews(videos: readonly GradedVideo[]): number {
  if (videos.length === 0) return 0
  return Math.round(videos.reduce((sum, video) => sum + video.views, 0) / videos.length)
}
