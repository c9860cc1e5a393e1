import type { HotclipFolder } from '../../../../common/monitor/market-feeds.ts'
import type { ProductionCategory } from '../../../../common/staff/production-categories.ts'
import { type LanguageGroup, languageGroupOf, languageGroups } from '../trending/language-groups.ts'
import { type ListedVideo, poolFolderOf } from '../trending/trending-sources.ts'

/** Which of the listed videos the hot-clip desk shows, and in which order. */

/** A listed video with what is worked out of it once, whenever the list or the forms change. */
export interface Clip {
  readonly row: ListedVideo
  readonly long: boolean
  /** 0 when unknown. */
  readonly publishedMs: number
  /** When the figures were read, if that is known and after the upload. */
  readonly capturedMs: number | null
  readonly perHour: number | null
  /** How many times faster than usual for its form; 0 when unknown. */
  readonly speed: number
  /** Words of the title, each in its base form. */
  readonly keywords: ReadonlySet<string>
}

export type ClipSort = 'speed' | 'views' | 'recent' | 'channel'

export interface ClipFilter {
  readonly form: 'all' | 'short' | 'long'
  readonly days: number
  /** "least-most"; 0 stands for no bound. */
  readonly subscribers: string
  readonly views: number
  readonly speed: number
  readonly language: 'all' | LanguageGroup
  readonly keyword: string
  readonly search: string
}

export const noClipFilter: ClipFilter = {
  form: 'all',
  days: 0,
  subscribers: '0-0',
  views: 0,
  speed: 0,
  language: 'all',
  keyword: '',
  search: '',
}

type Option<Value> = readonly [value: Value, label: string]

export const clipFilterOptions: {
  readonly [Name in 'form' | 'days' | 'subscribers' | 'views' | 'speed' | 'language']: readonly Option<
    ClipFilter[Name]
  >[]
} = {
  form: [
    ['all', '전체'],
    ['short', '숏폼 (3분 이하)'],
    ['long', '롱폼 (3분 초과)'],
  ],
  days: [
    [0, '전체'],
    [1, '최근 1일'],
    [2, '최근 2일'],
    [7, '최근 7일'],
    [15, '최근 15일'],
  ],
  subscribers: [
    ['0-0', '전체'],
    ['0-5000', '5천 이하'],
    ['0-10000', '1만 이하'],
    ['0-100000', '10만 이하'],
    ['0-1000000', '100만 이하'],
    ['1000000-0', '100만 이상'],
  ],
  views: [
    [0, '전체'],
    [10_000, '1만 이상'],
    [100_000, '10만 이상'],
    [500_000, '50만 이상'],
    [1_000_000, '100만 이상'],
    [5_000_000, '500만 이상'],
  ],
  speed: [
    [0, '전체'],
    [1, '보통 1배+'],
    [3, '빠름 3배+'],
    [5, '떡상 5배+'],
    [15, '초떡상 15배+'],
  ],
  language: [['all', '전체'], ...languageGroups.map(({ key, label }): Option<LanguageGroup> => [key, label])],
}

export const clipSorts: readonly Option<ClipSort>[] = [
  ['speed', '🔥 속도순'],
  ['views', '조회수순'],
  ['recent', '최신순'],
  ['channel', '채널별로 묶어 보기'],
]

export function activeClipFilters(filter: ClipFilter): number {
  const { search, ...others } = filter
  const names = Object.keys(others) as (keyof typeof others)[]
  return names.filter((name) => filter[name] !== noClipFilter[name]).length + (search.trim() ? 1 : 0)
}

interface CategoryFilter {
  readonly rows: readonly ListedVideo[]
  /** No folder of the pool belongs to the category yet. */
  readonly hasNoFolder: boolean
}

interface PoolFolders {
  readonly folders: readonly HotclipFolder[]
  readonly channelFolder: Readonly<Record<string, readonly string[]>>
}

/** The videos of channels that are filed under the category; without a category all of them. */
export function rowsOfCategory(
  rows: readonly ListedVideo[],
  category: Pick<ProductionCategory, 'hotclipPrefix' | 'defaultSink'> | null,
  prefixes: readonly string[],
  { folders, channelFolder }: PoolFolders,
): CategoryFilter {
  if (!category) return { rows, hasNoFolder: false }
  const belongsTo = (title: string, prefix: string) => {
    const [name, start] = [title.trim(), prefix.trim()]
    return name === start || name.startsWith(`${start} · `)
  }
  const isSink = category.defaultSink === true
  const chosen = new Set(
    folders
      .filter(
        ({ title }) =>
          belongsTo(title, category.hotclipPrefix) ||
          (isSink && !prefixes.some((prefix) => prefix.trim() && belongsTo(title, prefix))),
      )
      .map(({ id }) => id),
  )
  if (chosen.size === 0 && !isSink) return { rows: [], hasNoFolder: true }
  const filed = new Map(Object.entries(channelFolder))
  return {
    rows: rows.filter(({ channelId }) => {
      const ids = filed.get(channelId) ?? []
      return ids.length === 0 ? isSink : ids.some((id) => chosen.has(id))
    }),
    hasNoFolder: false,
  }
}

const dayMs = 86_400_000

export function filterClips(
  clips: readonly Clip[],
  filter: ClipFilter,
  source: string,
  channelFolder: Readonly<Record<string, readonly string[]>>,
  now: number,
): readonly Clip[] {
  const folder = poolFolderOf(source)
  const filed = new Map(folder ? Object.entries(channelFolder) : [])
  const [least = 0, most = 0] = filter.subscribers.split('-').map(Number)
  const keyword = filter.keyword.toLowerCase()
  const search = filter.search.trim().toLowerCase()
  return clips.filter(({ row, long, publishedMs, speed, keywords }) => {
    const { title, channelTitle, subscriberCount: subscribers } = row
    if (folder && !filed.get(row.channelId)?.includes(folder)) return false
    if (filter.form !== 'all' && (filter.form === 'long') !== long) return false
    if (filter.days > 0 && publishedMs < now - filter.days * dayMs) return false
    if (row.viewCount < filter.views || speed < filter.speed) return false
    if (least || most) {
      if (subscribers === null || subscribers < least || (most > 0 && subscribers > most)) return false
    }
    if (filter.language !== 'all' && languageGroupOf(title, channelTitle) !== filter.language) return false
    // A keyword stands without the marks and particles that the title may have.
    if (keyword && !keywords.has(filter.keyword) && !title.toLowerCase().includes(keyword)) return false
    return !search || title.toLowerCase().includes(search) || channelTitle.toLowerCase().includes(search)
  })
}

export function sortClips(clips: readonly Clip[], sort: ClipSort): readonly Clip[] {
  const measure = {
    speed: (clip: Clip) => clip.speed,
    channel: (clip: Clip) => clip.speed,
    views: (clip: Clip) => clip.row.viewCount,
    recent: (clip: Clip) => clip.publishedMs,
  }[sort]
  return clips.toSorted((a, b) => measure(b) - measure(a))
}

export interface ClipChannel {
  readonly id: string
  readonly title: string
  readonly subscribers: number | null
  readonly clips: readonly Clip[]
}

/** The channel with the fastest video first, each with its clips in the list's order. */
export function groupByChannel(sorted: readonly Clip[]): readonly ClipChannel[] {
  return [...Map.groupBy(sorted, ({ row }) => row.channelId)]
    .map(([id, clips]) => {
      const first = clips[0]?.row
      return { id, title: first?.channelTitle ?? '', subscribers: first?.subscriberCount ?? null, clips }
    })
    .toSorted((a, b) => (b.clips[0]?.speed ?? 0) - (a.clips[0]?.speed ?? 0))
}
