import { derived, keepSameList } from '../../../../common/derived.ts'
import { formInView, formOfItem, type HubItem } from '../../../../common/monitor/hub-item.ts'
import { categoryView, folderOf } from '../folders/folder-choice.ts'
import { shownFilter } from '../folders/folder-filter.ts'
import type { DirectFilter, HubRecord } from '../state/hub-record.ts'
import { sourceOf } from '../state/shown-part.ts'

/** Which videos the desk lists at all, before the folder and its filter. */

/** The collected videos within reach of the desk: on a category's tab those of its folders. */
export const collectedItems: (record: HubRecord) => readonly HubItem[] = derived(
  (record: HubRecord) => {
    const { category, folders } = categoryView(record)
    return [record.items, category && folders, record.hub]
  },
  (items, folders, hub) => {
    const ids = folders && new Set(folders.map(({ id }) => id))
    const isInReach = ({ src, channelId }: HubItem) =>
      src === 'channel' && (!ids || (channelId !== undefined && ids.has(folderOf(hub, channelId) ?? '')))
    return items.filter(isInReach)
  },
  keepSameList,
)

export const directItems: (record: HubRecord) => readonly HubItem[] = derived(
  ({ items }: HubRecord) => [items],
  (items) => items.filter(({ src }) => src === 'direct'),
  keepSameList,
)

const searchTexts = new WeakMap<HubItem, string>()

/** Everything that the search looks at, put together once for each row. */
function searchTextOf(item: HubItem): string {
  const known = searchTexts.get(item)
  if (known !== undefined) return known
  const text = [item.title, item.note, item.channelTitle ?? '', ...item.tags].join('').normalize('NFC').toLowerCase()
  searchTexts.set(item, text)
  return text
}

/** The current source's videos that pass the search and, of the references, their filter. */
export const sourceItems: (record: HubRecord) => readonly HubItem[] = derived(
  (record: HubRecord) => {
    const isDirect = sourceOf(record) === 'direct'
    return [
      isDirect ? directItems(record) : collectedItems(record),
      record.search,
      isDirect ? record.direct : null,
      isDirect ? record.favorites : null,
    ]
  },
  (items, search, direct, favorites) => {
    const words = search.toLowerCase()
    return items.filter(
      (item) =>
        (!words || searchTextOf(item).includes(words)) &&
        (!direct || passesDirectFilter(item, direct, favorites ?? {})),
    )
  },
  keepSameList,
)

/** The shown source's items in the form that the folder's filter asks for. References have a choice of their own. */
export const visibleItems: (record: HubRecord) => readonly HubItem[] = derived(
  (record: HubRecord) => [sourceItems(record), shownFilter(record).formView],
  (items, formView) => {
    const form = formInView[formView]
    return form ? items.filter((item) => item.src === 'direct' || formOfItem(item) === form) : items
  },
  keepSameList,
)

const isShort = ({ form }: Pick<HubItem, 'form'>): boolean => form === 'shorts'

/** By form and origin only, which is also what the tags are offered from. */
const isOfDirectKind = (item: HubItem, { origin, form }: Pick<DirectFilter, 'origin' | 'form'>): boolean =>
  (origin === 'all' || (item.origin ?? 'base') === origin) && isShort(item) === isShort({ form })

function passesDirectFilter(item: HubItem, filter: DirectFilter, favorites: HubRecord['favorites']): boolean {
  const { tag, favoritesOnly, fCountry, fGenre, fScore } = filter
  return (
    isOfDirectKind(item, filter) &&
    (tag === null || item.tags.includes(tag)) &&
    (!favoritesOnly || (favorites[item.id] ?? item.fav)) &&
    (fCountry.length === 0 || fCountry.includes(item.country)) &&
    (fGenre.length === 0 || fGenre.some((genre) => item.tags.includes(genre))) &&
    (fScore.length === 0 || (item.score !== null && fScore.includes(item.score)))
  )
}

const inKorean = new Intl.Collator('ko')

/** Tags of the channels that have collected something. */
export const channelTags: (record: HubRecord) => readonly string[] = derived(
  (record: HubRecord) => [record.channels, collectedItems(record)],
  (channels, items) => {
    const ids = new Set(items.map(({ channelId }) => channelId))
    const tags = channels.flatMap(({ id, tags: own }) => (ids.has(id) ? (own ?? []) : []))
    return [...new Set(tags)].sort(inKorean.compare)
  },
  (tags, before) => (tags.join('\n') === before.join('\n') ? before : tags),
)

export const directTags: (record: HubRecord) => readonly string[] = derived(
  (record: HubRecord) => [directItems(record), record.direct.origin, record.direct.form],
  (items, origin, form) => {
    const tags = items.flatMap((item) => (isOfDirectKind(item, { origin, form }) ? item.tags : []))
    return [...new Set(tags)].sort(inKorean.compare)
  },
)

export interface DirectCounts {
  readonly all: number
  readonly shorts: number
  /** Of the form that is shown, by who saved them. */
  readonly ofForm: number
  readonly mine: number
}

export const directCounts: (record: HubRecord) => DirectCounts = derived(
  (record: HubRecord) => [directItems(record), record.direct.form],
  (items, form) => {
    const ofForm = items.filter((item) => isOfDirectKind(item, { origin: 'all', form }))
    return {
      all: items.length,
      shorts: items.filter(isShort).length,
      ofForm: ofForm.length,
      mine: ofForm.filter(({ origin }) => origin === 'mine').length,
    }
  },
)
