/*
 * Decides which collected videos are listed and in which order, and offers the choices that the
 * filter controls show. Chips and filter map a video to its language by the same rule, so a chip's
 * count matches what choosing it alone leaves. The functions take the time as an argument and
 * leave the given list as it is.
 */
import type { ScoutFeed, ScoutVideo } from '../../../../common/monitor/market-feeds.ts'

/** Which of the scouts' finds are listed, and in which order. */

export interface ScoutFilter {
  /** Null stands for videos of no known language. Empty for all. */
  readonly langs: readonly (string | null)[]
  /**
   * Greatest age in days since the upload; 0 sets no limit.
   */
  readonly days: number
  readonly subs: SubscriberBucket
  readonly viewMin: number
  /**
   * The text as typed; it is trimmed and lowercased only when the list is filtered.
   */
  readonly q: string
  readonly sort: ScoutSort
}

export const defaultScoutFilter: ScoutFilter = { langs: [], days: 0, subs: 'all', viewMin: 0, q: '', sort: 'recent' }

/**
 * ScoutSort is drawn from these keys, so a new one also needs a hint below and a sort value in
 * filterScoutVideos.
 */
export const scoutSortOptions = [
  ['recent', '최신 업로드순'],
  ['views', '조회수순'],
  ['fresh', '새로 모은 순'],
] as const
export type ScoutSort = (typeof scoutSortOptions)[number][0]

export const scoutSortHints: Readonly<Record<ScoutSort, string>> = {
  recent: '유튜브에 올라온 날이 최근인 것부터',
  views: '지금까지 많이 본 것부터',
  fresh: 'Dovane이 최근에 처음 찾아온 것부터 — 옛 영상이라도 이번에 처음 잡혔으면 위로',
}

export const scoutDayFilters: readonly (readonly [number, string])[] = [
  [0, '전체'],
  [7, '최근 7일'],
  [30, '최근 30일'],
  [90, '최근 3개월'],
  [365, '최근 1년'],
]

/** Both bounds belong to the bucket; 0 is none. */
const bucketBounds = {
  all: [0, 0],
  u10k: [0, 10_000],
  u100k: [0, 100_000],
  u1m: [0, 1_000_000],
  o1m: [1_000_000, 0],
} as const
type SubscriberBucket = keyof typeof bucketBounds

export const subscriberBuckets: readonly (readonly [SubscriberBucket, string])[] = [
  ['all', '전체'],
  ['u10k', '1만 이하'],
  ['u100k', '10만 이하'],
  ['u1m', '100만 이하'],
  ['o1m', '100만 이상'],
]

export const scoutMinViewOptions: readonly (readonly [number, string])[] = [
  [0, '전체'],
  [10_000, '1만 이상'],
  [100_000, '10만 이상'],
  [1_000_000, '100만 이상'],
  [10_000_000, '1000만 이상'],
]

/**
 * Order, languages and search text don't count: they have controls or a summary of their own.
 */
export const activeScoutFilterCount = ({ days, subs, viewMin }: ScoutFilter): number =>
  [days > 0, subs !== 'all', viewMin > 0].filter(Boolean).length

const dayMs = 86_400_000

/**
 * An unreadable date gives NaN, which is less than nothing, so such a video doesn't count as new.
 */
export const isNewlyCollected = ({ firstSeenAt }: ScoutVideo, now: number): boolean =>
  now - Date.parse(firstSeenAt) < dayMs

type Languages = ScoutFeed['languages']

/** The video's language, if the feed knows it by that name. */
const scoutLanguageOf = ({ languageGroup }: ScoutVideo, known: ReadonlySet<string | null>): string | null =>
  languageGroup && known.has(languageGroup) ? languageGroup : null

const knownLanguages = (languages: Languages) => new Set(languages.map(({ key }) => key))

export interface LanguageChip {
  readonly key: string | null
  readonly label: string
  readonly count: number
}

/**
 * Keeps the feed's order and leaves out languages without videos.
 */
export function scoutLanguageChips(videos: readonly ScoutVideo[], languages: Languages): readonly LanguageChip[] {
  const known = knownLanguages(languages)
  const counts = new Map<string | null, number>()
  for (const video of videos) {
    const language = scoutLanguageOf(video, known)
    counts.set(language, (counts.get(language) ?? 0) + 1)
  }
  // Videos of unlisted languages are counted under null. The extra entry for them is added only if
  // the feed has no null entry itself, or they would be offered twice.
  const all = known.has(null) ? languages : [...languages, { key: null, label: '기타' }]
  return all.map((language) => ({ ...language, count: counts.get(language.key) ?? 0 })).filter(({ count }) => count > 0)
}

const byId = new Intl.Collator()

export function filterScoutVideos(
  videos: readonly ScoutVideo[],
  filter: ScoutFilter,
  languages: Languages,
  now: number,
): readonly ScoutVideo[] {
  const { langs, days, viewMin, sort } = filter
  const known = knownLanguages(languages)
  // For "all" both bounds are 0 and the subscriber check is skipped, so it's the one bucket that
  // keeps videos with an unknown number.
  const [least, most] = bucketBounds[filter.subs]
  const search = filter.q.trim().toLowerCase()
  const kept = videos.filter((video) => {
    const { publishedAt, subscriberCount: subscribers, viewCount: views, title, channelTitle } = video
    if (langs.length > 0 && !langs.includes(scoutLanguageOf(video, known))) return false
    // Written as a negated "at most" because an unknown upload date gives NaN, which fails the
    // comparison and drops the video. Exactly 7 days is still within a limit of 7.
    if (days > 0 && !(now - Date.parse(publishedAt ?? '') <= days * dayMs)) return false
    if (least || most) {
      if (subscribers === null || subscribers < least || (most > 0 && subscribers > most)) return false
    }
    // Unknown views count as 0, so they fail any minimum.
    if (viewMin > 0 && (views ?? 0) < viewMin) return false
    return !search || title.toLowerCase().includes(search) || channelTitle.toLowerCase().includes(search)
  })
  const uploaded = ({ publishedAt }: ScoutVideo) => Date.parse(publishedAt ?? '')
  // What is unknown becomes NaN rather than 0, which compareNewestFirst recognises and puts last.
  const first = {
    recent: uploaded,
    views: ({ viewCount }: ScoutVideo) => viewCount ?? Number.NaN,
    fresh: ({ firstSeenAt }: ScoutVideo) => Date.parse(firstSeenAt),
  }[sort]
  // Dates are parsed once per video instead of in each comparison. A tie gives 0 and falls through
  // to the upload date, then to the id, so the order doesn't depend on how the feed arrived.
  return kept
    .map((video) => ({ video, first: first(video), uploaded: uploaded(video) }))
    .toSorted(
      (a, b) =>
        compareNewestFirst(a.first, b.first) ||
        compareNewestFirst(a.uploaded, b.uploaded) ||
        byId.compare(a.video.videoId, b.video.videoId),
    )
    .map(({ video }) => video)
}

/** What isn't known comes last. */
function compareNewestFirst(a: number, b: number): number {
  // Must come before the subtraction, whose NaN would read as a tie. Unknown against known gives 1
  // and sorts after it; two unknowns give 0 and leave it to the next key.
  if (Number.isNaN(a) || Number.isNaN(b)) return Number(Number.isNaN(a)) - Number(Number.isNaN(b))
  return b - a
}
