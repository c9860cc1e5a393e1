/*
 * Counts one analysis out of the given groups of videos. The views and the ratio of each video are
 * read once through the input's callbacks; totals, keywords, momentum, heat maps and duration
 * groups then work on that one flat list, so they agree on which videos are hot. The channel
 * rankings work on the same readings, but group by group. Spans of days are measured back from the
 * given `now`, while weekdays, hours and date labels follow the local time zone.
 */
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { hashtagsOf } from '../../../../common/monitor/work-names.ts'

/** What works in a folder right now, out of the videos that the hub shows for it. */

/** A channel with those of its videos that are shown. */
export interface AnalysedGroup {
  readonly title: string
  /**
   * A group without a channel is still counted and ranked, with null for its subscribers.
   */
  readonly ch?: MonitoredChannel | undefined
  readonly items: readonly HubItem[]
}

export interface AnalysisInput {
  readonly groups: readonly AnalysedGroup[]
  /** The monitored channels of the folder, also those without a video here. */
  readonly channels: readonly MonitoredChannel[]
  readonly viewsOf: (item: HubItem) => number
  /** How many times faster than usual; 0 when unknown. */
  readonly ratioOf: (item: HubItem) => number
  /** Null when hidden or unknown. */
  readonly subscribersOf: (channel: MonitoredChannel) => number | null
  /**
   * Used for the rising keywords only; the keyword table splits the titles with analysedWords.
   */
  readonly keywordsOf: (title: string) => readonly string[]
  readonly now: number
}

export interface AnalysisKeyword {
  readonly k: string
  readonly n: number
  /**
   * A sum over the videos with this word, whereas ratio is their mean. A video of unknown ratio
   * goes into that mean as 0.
   */
  readonly views: number
  readonly ratio: number
}

export interface RankedChannel {
  readonly name: string
  readonly subs: number | null
  /**
   * Summed views, number of videos or average views, depending on the ranking that the row stands
   * in.
   */
  readonly v: number
  readonly ch: MonitoredChannel | undefined
}

export interface RisingKeyword {
  readonly k: string
  readonly n: number
  readonly prev: number
}

/**
 * The last seven days against the seven before them. A video that is exactly seven days old
 * belongs to the earlier week.
 */
export interface Momentum {
  readonly up7: number
  readonly upPrev: number
  readonly views7: number
  readonly viewsPrev: number
  readonly hot7: number
  readonly hotPrev: number
  /**
   * Counts groups whose channel was added within 14 days, so a new channel without a group here is
   * left out.
   */
  readonly newChans: number
  readonly rising: readonly RisingKeyword[]
  /** Spans of 24 hours, the oldest first. */
  readonly daily: readonly { readonly d: string; readonly n: number; readonly views: number }[]
}

export interface DurationGroup {
  readonly label: string
  readonly n: number
  readonly avg: number
  readonly hot: number
}

/** Weekday from Sunday, then hour. */
export type HeatMap = readonly (readonly number[])[]

export interface VideoAnalysis {
  readonly videoN: number
  /**
   * Counts the groups shown; scopeChanN counts the folder's channels, with or without videos.
   */
  readonly chanN: number
  readonly scopeChanN: number
  readonly emptyChans: readonly string[]
  readonly keywords: readonly AnalysisKeyword[]
  readonly byViews: readonly RankedChannel[]
  readonly byUploads: readonly RankedChannel[]
  readonly byAvg: readonly RankedChannel[]
  readonly momentum: Momentum
  readonly heat: HeatMap
  readonly hotHeat: HeatMap
  readonly bestUpload: readonly string[]
  readonly bestHit: readonly string[]
  readonly durPerf: readonly DurationGroup[]
}

interface SeenVideo {
  readonly item: HubItem
  readonly views: number
  readonly ratio: number
  readonly isHot: boolean
}

/**
 * A ratio of exactly 3 is hot already; an unknown one, being 0, is not.
 */
const hotFrom = 3
const dayMs = 86_400_000
const mostRanked = 20

export function videoAnalysis(input: AnalysisInput): VideoAnalysis {
  const { groups, channels, now } = input
  const videosOf = ({ items }: AnalysedGroup): readonly SeenVideo[] =>
    items.map((item) => {
      const ratio = input.ratioOf(item)
      return { item, views: input.viewsOf(item), ratio, isHot: ratio >= hotFrom }
    })
  const seen = groups.map((group) => ({ group, videos: videosOf(group) }))
  const videos = seen.flatMap((entry) => entry.videos)
  // Groups without a channel put undefined in here, which matches no channel's id and so hides
  // none from emptyChans.
  const present = new Set(groups.map(({ ch }) => ch?.id))
  // Sorting in place is harmless because map has just built the rows. Equal values keep the order
  // of the groups, as the sort is stable.
  const ranked = (value: (videos: readonly SeenVideo[]) => number): readonly RankedChannel[] =>
    seen
      .map(({ group: { title, ch }, videos: own }) => ({
        name: title,
        subs: ch ? input.subscribersOf(ch) : null,
        v: value(own),
        ch,
      }))
      .sort((one, other) => other.v - one.v)
      .slice(0, mostRanked)
  const heat = heatMap(videos)
  const hotHeat = heatMap(videos.filter(({ isHot }) => isHot))
  return {
    videoN: videos.length,
    chanN: groups.length,
    scopeChanN: channels.length,
    emptyChans: channels.filter(({ id }) => !present.has(id)).map(({ title }) => title),
    keywords: keywordTable(videos),
    byViews: ranked(viewSum),
    byUploads: ranked(({ length }) => length),
    byAvg: ranked((own) => viewSum(own) / Math.max(1, own.length)),
    momentum: momentumOf(videos, input, groups.filter(({ ch }) => ch && ch.addedAt > now - 14 * dayMs).length),
    heat,
    hotHeat,
    bestUpload: busiestHours(heat),
    bestHit: busiestHours(hotHeat),
    durPerf: durationGroups(videos),
  }
}

/**
 * No videos give 0, and byAvg divides by at least 1, so an empty group averages 0 rather than NaN.
 */
const viewSum = (videos: readonly SeenVideo[]): number => videos.reduce((sum, { views }) => sum + views, 0)

/**
 * Latin words must be in lower case here, because titles are lowercased for the comparison.
 * Hashtags are not checked against the list.
 */
const stopWords: ReadonlySet<string> = new Set(
  '이유 방법 순간 레전드 모음 영상 그때 지금 오늘 진짜 결국 하는 했던 하고 있는 없는 되는 the and for you this that with shorts'.split(
    ' ',
  ),
)

/** Hashtags as their makers wrote them, then the words that say something. */
function analysedWords(title: string): ReadonlySet<string> {
  // Hashtags are cut out before the split, so they don't come back as plain words. From "진짜 골목 #맛집
  // 1" only 골목 is left: 진짜 is a stop word and 1 is too short.
  const words = title
    .replace(/#[^\s#]+/g, ' ')
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length >= 2 && !stopWords.has(word.toLowerCase()))
  // A set, so that a word repeated in one title counts once. Upper and lower case stay different
  // words.
  return new Set([...hashtagsOf(title), ...words])
}

function keywordTable(videos: readonly SeenVideo[]): readonly AnalysisKeyword[] {
  const sums = new Map<string, { n: number; views: number; ratio: number }>()
  for (const { item, views, ratio } of videos) {
    for (const word of analysedWords(item.title)) {
      const sum = sums.get(word) ?? { n: 0, views: 0, ratio: 0 }
      sums.set(word, { n: sum.n + 1, views: sum.views + views, ratio: sum.ratio + ratio })
    }
  }
  // The mean has to follow the spread, or the summed ratio would overwrite it. Two videos with
  // ratios 2 and 4 give n 2 and ratio 3; a word found in a single video is dropped.
  return [...sums].flatMap(([k, sum]) => (sum.n >= 2 ? [{ k, ...sum, ratio: sum.ratio / sum.n }] : []))
}

function momentumOf(videos: readonly SeenVideo[], { keywordsOf, now }: AnalysisInput, newChans: number): Momentum {
  // The older end is excluded and the newer one included, so adjoining spans never share a video.
  // Videos without a publishing time fall into none.
  const between = (fromDays: number, toDays: number) =>
    videos.filter(
      ({ item: { publishedMs } }) =>
        publishedMs && publishedMs > now - fromDays * dayMs && publishedMs <= now - toDays * dayMs,
    )
  const week = between(7, 0)
  const before = between(14, 7)
  const hot = (own: readonly SeenVideo[]) => own.filter(({ isHot }) => isHot).length
  return {
    up7: week.length,
    upPrev: before.length,
    views7: viewSum(week),
    viewsPrev: viewSum(before),
    hot7: hot(week),
    hotPrev: hot(before),
    newChans,
    rising: risingKeywords(countWords(week, keywordsOf), countWords(before, keywordsOf)),
    daily: Array.from({ length: 14 }, (_, index) => {
      // Index 0 is the span from 14 to 13 days ago, index 13 the last 24 hours.
      const daysAgo = 13 - index
      // Spans end at the current time of day, not at midnight; the label is the local date of that
      // end. Months count from 0, hence the 1 added below.
      const end = new Date(now - daysAgo * dayMs)
      const own = between(daysAgo + 1, daysAgo)
      return { d: `${end.getMonth() + 1}/${end.getDate()}`, n: own.length, views: viewSum(own) }
    }),
  }
}

function countWords(
  videos: readonly SeenVideo[],
  keywordsOf: AnalysisInput['keywordsOf'],
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  for (const { item } of videos) {
    // One count per video, however often its title repeats the keyword.
    for (const word of new Set(keywordsOf(item.title))) counts.set(word, (counts.get(word) ?? 0) + 1)
  }
  return counts
}

/**
 * Needs at least three videos this week and more than the week before. Going from 1 to 5 gains 4
 * and so comes before going from 3 to 6, which gains 3; equal gains put the larger count first.
 */
const risingKeywords = (
  week: ReadonlyMap<string, number>,
  before: ReadonlyMap<string, number>,
): readonly RisingKeyword[] =>
  [...week]
    .map(([k, n]) => ({ k, n, prev: before.get(k) ?? 0 }))
    .filter(({ n, prev }) => n >= 3 && n > prev)
    .sort((one, other) => other.n - other.prev - (one.n - one.prev) || other.n - one.n)
    .slice(0, 3)

/**
 * Sunday comes first to match Date.getDay, whose result picks the row in heatMap; busiestHours
 * turns the row back into a name.
 */
export const weekdayNames = ['일', '월', '화', '수', '목', '금', '토'] as const

function heatMap(videos: readonly SeenVideo[]): HeatMap {
  // Each weekday needs an array of its own; a shared one would count every video for all seven
  // days.
  const map = weekdayNames.map(() => Array.from({ length: 24 }, () => 0))
  for (const { item } of videos) {
    if (!item.publishedMs) continue
    const at = new Date(item.publishedMs)
    const hours = map[at.getDay()]
    if (hours) hours[at.getHours()] = (hours[at.getHours()] ?? 0) + 1
  }
  return map
}

/**
 * Cells come in order of weekday and hour, and the stable sort keeps that order among equal
 * counts. Empty hours are dropped, so there may be fewer than three texts, or none.
 */
const busiestHours = (heat: HeatMap): readonly string[] =>
  heat
    .flatMap((hours, day) => hours.map((count, hour) => ({ count, text: `${weekdayNames[day]} ${hour}시` })))
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count)
    .slice(0, 3)
    .map(({ text }) => text)

/**
 * Upper limits in seconds, inclusive, and ascending because the first that fits is taken: 30
 * seconds fall under 15~30초, 31 under 30~60초. Infinity catches the rest.
 */
const durationLimits = [
  ['~15초', 15],
  ['15~30초', 30],
  ['30~60초', 60],
  ['1~3분', 180],
  ['3분+', Number.POSITIVE_INFINITY],
] as const

function durationGroups(videos: readonly SeenVideo[]): readonly DurationGroup[] {
  const labelOf = (seconds: number) => durationLimits.find(([, most]) => seconds <= most)?.[0]
  // Videos of unknown or zero length are left out, so the groups may add up to less than videoN.
  const timed = videos.filter(({ item }) => (item.durationSec ?? 0) > 0)
  const groups = Map.groupBy(timed, ({ item }) => labelOf(item.durationSec ?? 0))
  // Going through the limits rather than the map keeps the groups from short to long, whatever
  // order the videos came in. Skipping empty ones also avoids a division by 0.
  return durationLimits.flatMap(([label]) => {
    const own = groups.get(label) ?? []
    if (own.length === 0) return []
    return [{ label, n: own.length, avg: viewSum(own) / own.length, hot: own.filter(({ isHot }) => isHot).length }]
  })
}
