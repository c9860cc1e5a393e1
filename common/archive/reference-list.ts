import { type ReferenceItem, type TaxonomyLevel, taxonomyLevels } from '../references/reference-records.ts'
import { scoreRank, strongScore } from './taxonomy.ts'

/** Which videos of the archive are shown, and in which order. */

type TagName = TaxonomyLevel | 'score'

export interface ReferenceFilter {
  readonly search: string
  readonly favoritesOnly: boolean
  readonly strongOnly: boolean
  /** Accepted values; an empty set accepts everything. */
  readonly tags: Readonly<Record<TagName, ReadonlySet<string>>>
}

const tagNames: readonly TagName[] = [...taxonomyLevels, 'score']

const tagFilterMatches = (chosen: ReadonlySet<string>, value: string | null | undefined): boolean =>
  chosen.size === 0 || (value !== null && value !== undefined && chosen.has(value))

/** Made once for each item: the archive is searched anew with every letter that is typed. */
const searchTexts = new WeakMap<ReferenceItem, string>()

function searchTextOf(item: ReferenceItem): string {
  const known = searchTexts.get(item)
  if (known !== undefined) return known
  const { bucket, title, country, category, subtype, feature, comment, score } = item
  const text = [bucket, title, country, category, subtype, feature, comment, score]
    .filter(Boolean)
    .join(' ')
    .normalize('NFC')
    .toLowerCase()
  searchTexts.set(item, text)
  return text
}

export function filterReferences(items: readonly ReferenceItem[], filter: ReferenceFilter): readonly ReferenceItem[] {
  const search = filter.search.trim().normalize('NFC').toLowerCase()
  return items.filter(
    (item) =>
      (search === '' || searchTextOf(item).includes(search)) &&
      (!filter.favoritesOnly || item.favorite) &&
      (!filter.strongOnly || item.score === strongScore) &&
      tagNames.every((name) => tagFilterMatches(filter.tags[name], item[name])),
  )
}

export const archiveSortOptions = [
  { value: 'recent_desc', label: '최신순' },
  { value: 'recent_asc', label: '오래된순' },
  { value: 'title_asc', label: '제목순' },
  { value: 'score_desc', label: '평가 우선' },
  { value: 'favorite_first', label: '즐겨찾기 우선' },
] as const
export type ArchiveSort = (typeof archiveSortOptions)[number]['value']

type Comparison = (one: ReferenceItem, other: ReferenceItem) => number

const { compare: compareTexts } = new Intl.Collator()
const { compare: compareKorean } = new Intl.Collator('ko')

const compareByVideoThenCreated = (
  one: Pick<ReferenceItem, 'created_at' | 'video_id'>,
  other: Pick<ReferenceItem, 'created_at' | 'video_id'>,
): number => compareTexts(one.video_id, other.video_id) || compareTexts(one.created_at, other.created_at)

const oldestFirst: Comparison = (one, other) =>
  compareTexts(one.ref_date, other.ref_date) || compareByVideoThenCreated(one, other)
const newerDate: Comparison = (one, other) => compareTexts(other.ref_date, one.ref_date)

const comparisons: Readonly<Record<ArchiveSort, Comparison>> = {
  recent_desc: (one, other) => oldestFirst(other, one),
  recent_asc: oldestFirst,
  title_asc: (one, other) => compareKorean(one.title, other.title),
  score_desc: (one, other) => scoreRank(other.score) - scoreRank(one.score) || newerDate(one, other),
  favorite_first: (one, other) => Number(other.favorite) - Number(one.favorite) || newerDate(one, other),
}

export const sortReferences = (items: readonly ReferenceItem[], sort: ArchiveSort): readonly ReferenceItem[] =>
  items.toSorted(comparisons[sort])
