import type { ReferenceFilter } from '../../../common/archive/reference-list.ts'
import {
  categoryOptions,
  defaultTaxonomy,
  emptyTaxonomyFilter,
  lowerLevels,
  subtypeOptions,
  type TaxonomySelection,
  ytTypes,
} from '../../../common/archive/taxonomy.ts'
import {
  type ReferenceItem,
  type TaxonomyEntry,
  type TaxonomyLevel,
  taxonomyLevels,
} from '../../../common/references/reference-records.ts'

/** What the user has asked to see of the archive. */
export interface ArchiveChoice {
  readonly search: string
  readonly favoritesOnly: boolean
  readonly strongOnly: boolean
  readonly levels: TaxonomySelection
}

export const everything: ArchiveChoice = {
  search: '',
  favoritesOnly: false,
  strongOnly: false,
  levels: emptyTaxonomyFilter,
}

const chosenSet = (value: string): ReadonlySet<string> => new Set(value ? [value] : [])

export function filterOf({ levels, ...choice }: ArchiveChoice): ReferenceFilter {
  return {
    ...choice,
    tags: {
      bucket: chosenSet(levels.bucket),
      yt_type: chosenSet(levels.yt_type),
      country: chosenSet(levels.country),
      category: chosenSet(levels.category),
      subtype: chosenSet(levels.subtype),
      score: chosenSet(''),
    },
  }
}

/** How many conditions there are besides the search text. */
export const filterCount = ({ levels, favoritesOnly, strongOnly }: ArchiveChoice): number =>
  taxonomyLevels.filter((level) => levels[level] !== '').length + Number(favoritesOnly) + Number(strongOnly)

export const isFilterClear = (choice: ArchiveChoice): boolean => choice.search === '' && filterCount(choice) === 0

/** Choosing the same value again takes it back. What lies below depends on it and goes too. */
export function pickLevel(levels: TaxonomySelection, level: TaxonomyLevel, value: string): TaxonomySelection {
  const below = Object.fromEntries(lowerLevels(level).map((lower) => [lower, '']))
  return { ...levels, ...below, [level]: levels[level] === value ? '' : value }
}

/** The two don't go together. */
export const toggleFavorites = (choice: ArchiveChoice): ArchiveChoice => ({
  ...choice,
  favoritesOnly: !choice.favoritesOnly,
  strongOnly: choice.favoritesOnly && choice.strongOnly,
})

export const toggleStrong = (choice: ArchiveChoice): ArchiveChoice => ({
  ...choice,
  strongOnly: !choice.strongOnly,
  favoritesOnly: choice.strongOnly && choice.favoritesOnly,
})

/** What can be chosen on each level. Values that videos carry can always be looked for, also hidden ones. */
export function treeOptions(
  levels: TaxonomySelection,
  items: readonly ReferenceItem[],
  taxonomy: readonly TaxonomyEntry[],
): Readonly<Record<TaxonomyLevel, readonly string[]>> {
  const carried = (level: TaxonomyLevel) => items.map((item) => item[level])
  const added = (level: TaxonomyLevel) =>
    taxonomy.filter(({ kind, hidden }) => kind === level && !hidden).map(({ value }) => value)
  return {
    bucket: distinct([...defaultTaxonomy.bucket, ...carried('bucket'), ...added('bucket')]),
    yt_type: distinct([...ytTypes, ...carried('yt_type'), ...added('yt_type')]),
    country: distinct([...defaultTaxonomy.country, ...carried('country'), ...added('country')]),
    category: distinct([...categoryOptions(levels.yt_type, taxonomy), ...carried('category')]),
    subtype: distinct([...subtypeOptions(levels.yt_type, levels.category, taxonomy), ...carried('subtype')]),
  }
}

const distinct = (values: readonly (string | null)[]): readonly string[] => [
  ...new Set(values.filter((value): value is string => Boolean(value))),
]

/** A level can be chosen from once all the levels above it are decided. */
export const isLevelOpen = (levels: TaxonomySelection, level: TaxonomyLevel): boolean =>
  taxonomyLevels.slice(0, taxonomyLevels.indexOf(level)).every((higher) => levels[higher] !== '')
