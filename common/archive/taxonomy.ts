import { type TaxonomyEntry, type TaxonomyLevel, taxonomyLevels } from '../references/reference-records.ts'

/** The values by which the archive sorts its videos: the built-in ones, changed by what the account added and hid. */

export const taxonomyLevelLabels: Readonly<Record<TaxonomyLevel, string>> = {
  bucket: '상위분류',
  yt_type: '유튜브종류',
  country: '대분류',
  category: '중분류',
  subtype: '소분류',
}

export const ytTypes = ['쇼츠', '롱폼', '미드폼'] as const
/** The bucket of everything that the user saves. */
export const referenceBucket = '레퍼런스'

interface BuiltInValues {
  readonly bucket: readonly string[]
  readonly country: readonly string[]
  /** By the kind of video. */
  readonly category: Readonly<Record<string, readonly string[]>>
  /** By the kind of video and the category, joined with "|". */
  readonly subtype: Readonly<Record<string, readonly string[]>>
}

export const defaultTaxonomy: BuiltInValues = {
  bucket: [referenceBucket, '꿀통(원본영상)'],
  country: ['한국', '일본', '미국', '중국'],
  category: {
    쇼츠: ['바이럴쇼츠', '쇼핑쇼츠', '영화', '예능', '정치'],
    롱폼: ['해외감동사연', '감동사연', '경제', '역사'],
  },
  subtype: {
    '쇼츠|바이럴쇼츠': ['인스타(나레이션)', '인스타자막'],
    '쇼츠|영화': ['단순자막'],
    '쇼츠|예능': ['단순자막'],
    '쇼츠|정치': ['단순자막'],
  },
}

/** In the order in which they are offered. */
export const scoreValues = ['참고', '좋음', '강추', '유행지남'] as const
export const usualScore = '참고'
export const strongScore = '강추'
const ranks: ReadonlyMap<string, number> = new Map([
  [strongScore, 4],
  ['좋음', 3],
  [usualScore, 2],
  ['유행지남', 1],
])

/** 0 for anything that is no score. */
export const scoreRank = (score: string | null | undefined): number => ranks.get(score ?? '') ?? 0

/** What the user can choose on a level. A hidden value is gone, also a built-in one. */
export function mergeTaxonomyValues(
  builtIn: readonly string[],
  kind: string,
  entries: readonly TaxonomyEntry[] = [],
): readonly string[] {
  const own = entries.filter((entry) => entry.kind === kind)
  const hidden = new Set(own.filter((entry) => entry.hidden).map(({ value }) => value))
  const values = new Set([...builtIn, ...own.map(({ value }) => value)])
  return [...values].filter((value) => value !== '' && !hidden.has(value))
}

export const countryOptions = (entries?: readonly TaxonomyEntry[]) =>
  mergeTaxonomyValues(defaultTaxonomy.country, 'country', entries)

/** The user's own categories are offered under every kind of video. */
export const categoryOptions = (type: string, entries?: readonly TaxonomyEntry[]) =>
  mergeTaxonomyValues(valuesAt(defaultTaxonomy.category, type), 'category', entries)

export const subtypeOptions = (type: string, category: string, entries?: readonly TaxonomyEntry[]) =>
  mergeTaxonomyValues(valuesAt(defaultTaxonomy.subtype, `${type}|${category}`), 'subtype', entries)

/** A name that the user typed may be one that every object has. */
const valuesAt = (table: Readonly<Record<string, readonly string[]>>, key: string): readonly string[] =>
  Object.hasOwn(table, key) ? (table[key] ?? []) : []

/** One value on each level; empty where none is chosen. */
export type TaxonomySelection = Readonly<Record<TaxonomyLevel, string>>

export const emptyTaxonomyFilter: TaxonomySelection = {
  bucket: '',
  yt_type: '',
  country: '',
  category: '',
  subtype: '',
}

/** The levels whose values depend on this one, going by their order. */
export const lowerLevels = (level: TaxonomyLevel): readonly TaxonomyLevel[] =>
  taxonomyLevels.slice(taxonomyLevels.indexOf(level) + 1)

/** The levels to which users add values of their own in the tag manager. */
export const tagManagerKinds = [
  { kind: 'country', label: '국가 태그', placeholder: '예: 미국' },
  { kind: 'category', label: '중분류 태그', placeholder: '예: 감동' },
  { kind: 'subtype', label: '소분류 태그', placeholder: '예: 인터뷰형' },
] as const
