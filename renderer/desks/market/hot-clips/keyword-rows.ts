import { particleBaseMap } from '../../../../common/monitor/title-words.ts'
import { groupedNumber } from '../../../../common/number-text.ts'
import { koreanTagLabel } from '../trending/english-tag-labels.ts'
import { languageGroupOf, languageGroups, scriptPatterns } from '../trending/language-groups.ts'
import type { ListedVideo } from '../trending/trending-sources.ts'
import type { Clip } from './clip-filter.ts'

/** What the titles of a list have in common. */

export interface KeywordRow {
  readonly k: string
  readonly n: number
  readonly views: number
  /** Mean speed of the videos. */
  readonly avgHot: number
  /** Newest upload among them; 0 when none is known. */
  readonly last: number
  readonly channels: number
}

/** The words of each title, by video: a word with a particle counts as the same word without it, where both occur. */
export function keywordsOfTitles(
  rows: readonly ListedVideo[],
  titleKeywords: (title: string) => readonly string[],
): ReadonlyMap<string, ReadonlySet<string>> {
  const words = rows.map(({ videoId, title }) => [videoId, titleKeywords(title)] as const)
  const bases = particleBaseMap(words.flatMap(([, own]) => own))
  return new Map(words.map(([id, own]) => [id, new Set(own.map((word) => bases.get(word) ?? word))]))
}

export type KeywordGroup = 'all' | (typeof languageGroups)[number]['key']

const usualListFrom = 12

/** A list for all videos, and one for each language that occurs. */
export function keywordLists(
  clips: readonly Clip[],
  titleKeywords: (title: string) => readonly string[],
): ReadonlyMap<KeywordGroup, readonly KeywordRow[]> {
  const byLanguage = Map.groupBy(clips, ({ row }) => languageGroupOf(row.title, row.channelTitle))
  const lists = new Map<KeywordGroup, readonly KeywordRow[]>([['all', keywordRows(clips, titleKeywords)]])
  for (const { key } of languageGroups) {
    const own = byLanguage.get(key)
    if (own) lists.set(key, keywordRows(own, titleKeywords))
  }
  return lists
}

function keywordRows(
  clips: readonly Clip[],
  titleKeywords: (title: string) => readonly string[],
): readonly KeywordRow[] {
  const words = keywordsOfTitles(
    clips.map(({ row }) => row),
    titleKeywords,
  )
  const found = new Map<string, Clip[]>()
  for (const clip of clips) {
    for (const word of words.get(clip.row.videoId) ?? []) {
      const clipsOfWord = found.get(word)
      if (clipsOfWord) clipsOfWord.push(clip)
      else found.set(word, [clip])
    }
  }
  const least = clips.length >= usualListFrom ? 2 : 1
  return [...found].flatMap(([k, own]) => (own.length < least ? [] : rowOf(k, own)))
}

function rowOf(k: string, clips: readonly Clip[]): KeywordRow {
  let [views, speed, last] = [0, 0, 0]
  for (const clip of clips) {
    views += Math.max(0, clip.row.viewCount)
    speed += clip.speed
    last = Math.max(last, clip.publishedMs)
  }
  const channels = new Set(clips.map(({ row }) => row.channelId)).size
  return { k, n: clips.length, views, avgHot: speed / clips.length, last, channels }
}

export const keywordSortOptions = [
  {
    key: 'views',
    label: '조회수',
    hint: '그 키워드가 든 영상들의 조회수 합계',
    measure: (row: KeywordRow) => row.views,
  },
  { key: 'count', label: '영상수', hint: '그 키워드가 몇 편에 나왔나', measure: (row: KeywordRow) => row.n },
  {
    key: 'ratio',
    label: '배율',
    hint: '그 키워드 영상들이 평소의 몇 배 속도로 도나',
    measure: (row: KeywordRow) => row.avgHot,
  },
  {
    key: 'gold',
    label: '🔥 핫',
    hint: '영상 수는 적은데 조회수가 큰 키워드 — 남들이 덜 만드는 빈자리예요',
    measure: (row: KeywordRow) => row.views / (row.n + 2),
  },
  {
    key: 'recent',
    label: '최신',
    hint: '가장 최근에 올라온 영상이 있는 키워드',
    measure: (row: KeywordRow) => row.last,
  },
] as const

export type KeywordSort = (typeof keywordSortOptions)[number]['key']

export interface ShownKeyword extends KeywordRow {
  readonly label: string | null
  /** Few videos, and much watched. */
  readonly hot: boolean
}

const hotFrom = 3

export function rankKeywords(
  rows: readonly KeywordRow[],
  { group, sort, search }: { readonly group: KeywordGroup; readonly sort: KeywordSort; readonly search: string },
): readonly ShownKeyword[] {
  const averages = rows.flatMap(({ n, views }) => (n >= hotFrom ? views / n : [])).toSorted((a, b) => a - b)
  const threshold = averages[Math.floor(averages.length * 0.75)] ?? Number.POSITIVE_INFINITY
  const typed = search.trim()
  const lower = typed.toLowerCase()
  const measure = keywordSortOptions.find(({ key }) => key === sort)?.measure ?? (({ views }: KeywordRow) => views)
  const script = scriptPatterns[group]
  const boost = ({ k }: KeywordRow) => (script?.test(k) ? 1 : 0)
  return rows
    .map((row) => ({ ...row, label: koreanTagLabel(row.k), hot: row.n >= hotFrom && row.views / row.n >= threshold }))
    .filter(({ k, label }) => !lower || k.toLowerCase().includes(lower) || label?.includes(typed))
    .toSorted((a, b) => boost(b) - boost(a) || measure(b) - measure(a) || b.views - a.views)
}

/** "1.2억", "1,234만", "9999" */
export function formatKeywordViews(views: number): string {
  if (views >= 100_000_000) return `${(views / 100_000_000).toFixed(1)}억`
  return views >= 10_000 ? `${groupedNumber(Math.round(views / 10_000))}만` : String(views)
}
