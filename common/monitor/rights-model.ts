import { formOfDuration, type HubItem } from './hub-item.ts'
import { type DeletionRecord, lifeEpisodes, medianOf, takedownPeriods } from './life-records.ts'
import { koreanTitleWords, particleBaseMap } from './title-words.ts'
import { hashtagsOf } from './work-names.ts'

/** Which videos, channels and works lose videos to rights holders, out of the life records of many videos. */

/** The folder of the records that all accounts share. */
export const sharedDramaFolderId = 'qudrama'

const noRightsTabLayouts: ReadonlySet<string> = new Set(['longform', 'viral', 'variety', 'issue', 'shopping'])

/** Only film and drama tabs offer the view. */
export const showsRightsTab = (categoryId: string): boolean => !noRightsTabLayouts.has(categoryId)

export type RightsItem = Pick<HubItem, 'id' | 'form' | 'title' | 'url' | 'thumbnailUrl' | 'creditWork'> & {
  readonly channelTitle: string
  readonly channelId: string
  readonly videoId: string
  readonly viewCount: number
  readonly publishedMs: number
  readonly durationSec: number
}

export interface RightsRow {
  readonly d: RightsItem
  readonly life: DeletionRecord
  /** The hub's own item of the video. */
  readonly current: CurrentItem | null
  readonly folderId: string
}

type CurrentItem = Pick<HubItem, 'id' | 'videoId' | 'durationSec' | 'publishedMs' | 'viewCount' | 'form' | 'creditWork'>

export interface ChannelTakedowns {
  /** The channel's id; its title where none is known. */
  readonly key: string
  readonly name: string
  readonly total: number
  readonly gone: number
  /** Takedowns; a video that came back may have several. */
  readonly removed: number
  readonly removedItems: readonly TakenDown[]
}

export interface TakenDown {
  readonly key: string
  readonly day: string
  readonly title: string
  readonly work: string
}

export interface KeywordStat {
  readonly k: string
  readonly n: number
  readonly views: number
  /** When the newest video came out. */
  readonly last: number
  /** The sum of the videos' speeds. */
  readonly hot: number
  readonly avgHot: number
}

export interface HashtagStat extends KeywordStat {
  readonly gone: number
  readonly spans: readonly number[]
  readonly medSpan: number | null
}

export interface RightsModel {
  readonly rightsCountByFolder: ReadonlyMap<string, number>
  readonly sharedOn: boolean
  readonly sharedCount: number
  /** Nothing is switched on that could hold rows. */
  readonly allOff: boolean
  readonly rowsTabScoped: readonly RightsRow[]
  readonly rightsFolderValid: boolean
  readonly rows: readonly RightsRow[]
  readonly gone: readonly RightsRow[]
  readonly back: readonly RightsRow[]
  readonly chRank: readonly ChannelTakedowns[]
  readonly worksAll: readonly HashtagStat[]
  readonly kwsAll: readonly KeywordStat[]
}

export interface RightsInput {
  readonly lifeRecords: readonly DeletionRecord[]
  readonly items: readonly CurrentItem[]
  readonly stats: ReadonlyMap<string, { readonly viewCount?: number }>
  /** Empty when the work isn't known. */
  readonly workOf: (item: RightsItem) => string
  /** How many times faster than usual the video gains views; 0 when unknown. */
  readonly ratioOf: (item: RightsItem) => number
  readonly channelFolder: Readonly<Record<string, string>>
  /** The category tab's folders; absent where no category is shown. */
  readonly categoryFolders?: readonly { readonly id: string }[]
  readonly folders: readonly { readonly id: string }[]
  /** Folders that are switched off. */
  readonly rightsOff: ReadonlySet<string>
  readonly rightsFolder: string
  readonly hiddenKeywords: ReadonlySet<string>
}

const mostRankedChannels = 6

export function buildRightsModel(input: RightsInput): RightsModel {
  const all = rightsRows(input)
  const rightsCountByFolder = new Map<string, number>()
  for (const { folderId } of all) rightsCountByFolder.set(folderId, (rightsCountByFolder.get(folderId) ?? 0) + 1)
  const scope = scopeRows(all, input, rightsCountByFolder.get(sharedDramaFolderId) ?? 0)
  const { rows } = scope
  return {
    rightsCountByFolder,
    ...scope,
    gone: rows.filter(({ life }) => life.gone),
    back: rows.filter(({ life }) => life.returns > 0),
    chRank: rankChannels(rows, input.workOf),
    worksAll: hashtagTable(rows, input.ratioOf),
    kwsAll: keywordTable(rows, input.ratioOf, input.hiddenKeywords),
  }
}

function rightsRows({ lifeRecords, items, stats, channelFolder }: RightsInput): readonly RightsRow[] {
  const currentItems = new Map(items.flatMap((item) => (item.videoId ? [[item.videoId, item]] : [])))
  return lifeRecords.map((life) => {
    const current = currentItems.get(life.videoId) ?? null
    const durationSec = life.durationSec > 0 ? life.durationSec : (current?.durationSec ?? 0)
    const published = Date.parse(life.publishedAt ?? '')
    const creditWork = life.work ?? current?.creditWork
    const ownFolder = Object.hasOwn(channelFolder, life.channelId) ? channelFolder[life.channelId] : undefined
    return {
      d: {
        id: current?.id ?? `rights:${life.videoId}`,
        form: life.form ?? current?.form ?? formOfDuration(durationSec),
        title: life.title,
        channelTitle: life.channelTitle,
        channelId: life.channelId,
        url: life.url,
        ...(life.thumbnailUrl && { thumbnailUrl: life.thumbnailUrl }),
        videoId: life.videoId,
        viewCount: stats.get(life.videoId)?.viewCount ?? life.viewCount ?? current?.viewCount ?? 0,
        publishedMs: Number.isNaN(published) ? (current?.publishedMs ?? 0) : published,
        durationSec,
        ...(creditWork !== undefined && { creditWork }),
      },
      life,
      current,
      folderId: life.external ? sharedDramaFolderId : (ownFolder ?? 'unassigned'),
    }
  })
}

function scopeRows(all: readonly RightsRow[], input: RightsInput, sharedCount: number) {
  const { categoryFolders, folders, rightsOff, rightsFolder } = input
  const ownFolders = categoryFolders && new Set(categoryFolders.map(({ id }) => id))
  const sharedOn = !rightsOff.has(sharedDramaFolderId)
  const isOn = ({ folderId }: RightsRow) => {
    if (!ownFolders) return !rightsOff.has(folderId)
    return folderId === sharedDramaFolderId ? sharedOn : ownFolders.has(folderId)
  }
  const foldersOff = ownFolders
    ? ownFolders.size === 0
    : [...folders.map(({ id }) => id), 'unassigned'].every((id) => rightsOff.has(id))
  const rowsTabScoped = all.filter(isOn)
  const rightsFolderValid = rightsFolder !== 'all' && ownFolders?.has(rightsFolder) === true
  return {
    sharedOn,
    sharedCount,
    allOff: !(sharedOn && sharedCount > 0) && foldersOff,
    rowsTabScoped,
    rightsFolderValid,
    rows: rightsFolderValid ? rowsTabScoped.filter(({ folderId }) => folderId === rightsFolder) : rowsTabScoped,
  }
}

function rankChannels(rows: readonly RightsRow[], workOf: RightsInput['workOf']): readonly ChannelTakedowns[] {
  // Channels whose id isn't known are told apart by their title.
  const channels = Map.groupBy(rows, ({ d }) => d.channelId || d.channelTitle || '?')
  return [...channels]
    .map(([key, group]) => {
      const removedItems = group.flatMap(({ d, life }) =>
        lifeEpisodes(life).flatMap(({ gone, episode }) =>
          gone ? [{ key: `${life.videoId} ${episode}`, day: gone, title: d.title, work: workOf(d) }] : [],
        ),
      )
      return {
        key,
        name: group[0]?.d.channelTitle || '알 수 없음',
        total: group.length,
        gone: group.filter(({ life }) => life.gone).length,
        removed: removedItems.length,
        removedItems,
      }
    })
    .filter(({ removed }) => removed > 0)
    .sort((one, other) => other.removed - one.removed || other.gone - one.gone)
    .slice(0, mostRankedChannels)
}

function hashtagTable(rows: readonly RightsRow[], ratioOf: RightsInput['ratioOf']): readonly HashtagStat[] {
  const counts = new Tally(ratioOf)
  const spans = new Map<string, number[]>()
  for (const row of rows) {
    const ended = takedownPeriods([row.life]).map(({ period }) => period.minDays)
    for (const tag of new Set(hashtagsOf(row.d.title))) {
      if (tag.length < 2 || /^shorts?$/i.test(tag)) continue
      counts.add(tag, row.d)
      const known = spans.get(tag) ?? []
      known.push(...ended)
      spans.set(tag, known)
    }
  }
  return counts.stats().map((stat) => {
    const ended = spans.get(stat.k) ?? []
    return { ...stat, gone: ended.length, spans: ended, medSpan: medianOf(ended) }
  })
}

function keywordTable(
  rows: readonly RightsRow[],
  ratioOf: RightsInput['ratioOf'],
  hidden: ReadonlySet<string>,
): readonly KeywordStat[] {
  const titles = rows.map(({ d }) => ({ d, words: koreanTitleWords(d.title) }))
  const bases = particleBaseMap(titles.flatMap(({ words }) => words))
  const counts = new Tally(ratioOf)
  for (const { d, words } of titles) {
    for (const word of new Set(words.map((found) => bases.get(found) ?? found))) {
      if (!hidden.has(word)) counts.add(word, d)
    }
  }
  return counts.stats().filter(({ n }) => n >= 2)
}

/** Sums up videos under their words, in the order in which the words came. */
class Tally {
  readonly #ratioOf: RightsInput['ratioOf']
  readonly #sums = new Map<string, { n: number; views: number; last: number; hot: number }>()

  constructor(ratioOf: RightsInput['ratioOf']) {
    this.#ratioOf = ratioOf
  }

  add(word: string, item: RightsItem): void {
    const sum = this.#sums.get(word) ?? { n: 0, views: 0, last: 0, hot: 0 }
    sum.n += 1
    sum.views += item.viewCount
    sum.last = Math.max(sum.last, item.publishedMs)
    sum.hot += this.#ratioOf(item)
    this.#sums.set(word, sum)
  }

  stats(): readonly KeywordStat[] {
    return [...this.#sums].map(([k, sum]) => ({ k, ...sum, avgHot: sum.hot / Math.max(sum.n, 1) }))
  }
}
