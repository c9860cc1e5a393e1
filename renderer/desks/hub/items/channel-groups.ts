import { derived, keepSameList } from '../../../../common/derived.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { viewGrade } from '../../../../common/monitor/hub-item.ts'
import type { FolderFilter } from '../../../../common/monitor/hub-state.ts'
import type { MonitoredChannel, VideoStat } from '../../../../common/monitor/monitor-records.ts'
import type { ChannelGrade } from '../../../../common/staff/channel-grade.ts'
import { currentViews, measuresOf } from '../../../video-cards/video-measures.ts'
import { isInFolder, selectedFolder } from '../folders/folder-choice.ts'
import { shownFilter } from '../folders/folder-filter.ts'
import type { HubRecord } from '../state/hub-record.ts'
import { type ChannelCounts, channelCounts, channelGrades } from './channel-figures.ts'
import { sourceItems, visibleItems } from './source-items.ts'

/** A channel with those of its collected videos that are shown. */
export interface ChannelGroup {
  /** The channel's id, or its title where nobody knows the id. */
  readonly key: string
  readonly title: string
  readonly channelId?: string
  /** Missing for a channel that is no longer watched. */
  readonly channel?: MonitoredChannel
  readonly items: readonly HubItem[]
}

const hourMs = 3_600_000

/** Groups that say the same as before stay the same objects. */
function keepSameGroups(groups: readonly ChannelGroup[], before: readonly ChannelGroup[]): readonly ChannelGroup[] {
  const known = new Map(before.map((group) => [group.key, group]))
  const kept = groups.map((group) => {
    const old = known.get(group.key)
    const isSame =
      old?.title === group.title && old.channel === group.channel && keepSameList(group.items, old.items) === old.items
    return isSame ? old : group
  })
  return keepSameList(kept, before)
}

/** The visible videos by channel, in the order in which the channels are watched. */
const groupedItems: (record: HubRecord) => readonly ChannelGroup[] = derived(
  (record: HubRecord) => [visibleItems(record), record.channels],
  (items, channels) => {
    const watched = new Map(channels.map((channel) => [channel.id, channel]))
    const byKey = Map.groupBy(items, ({ channelId, channelTitle }) => channelId || channelTitle || '?')
    const groups = [...byKey].map(([key, [first, ...others]]): ChannelGroup => {
      const channel = watched.get(key)
      return {
        key,
        title: channel?.title ?? (first?.channelTitle || '알 수 없는 채널'),
        ...(first?.channelId && { channelId: first.channelId }),
        ...(channel && { channel }),
        items: first ? [first, ...others] : [],
      }
    })
    return inWatchedOrder(groups, channels)
  },
  keepSameGroups,
)

function inWatchedOrder(
  groups: readonly ChannelGroup[],
  channels: readonly MonitoredChannel[],
): readonly ChannelGroup[] {
  const places = new Map(channels.map(({ id }, place) => [id, place]))
  return sortedBy(groups, ({ channelId = '' }) => -(places.get(channelId) ?? channels.length))
}

/** The highest first; equal ones keep their order. */
function sortedBy<Item>(items: readonly Item[], ...keysOf: readonly ((item: Item) => number)[]): readonly Item[] {
  const keyed = items.map((item) => ({ item, keys: keysOf.map((keyOf) => keyOf(item)) }))
  const compare = (one: readonly number[], other: readonly number[]) => {
    const place = one.findIndex((key, index) => key !== other[index])
    return place < 0 ? 0 : (other[place] ?? 0) - (one[place] ?? 0)
  }
  return keyed.sort((one, other) => compare(one.keys, other.keys)).map(({ item }) => item)
}

/** What filters and orders look at. The clock stands still for those that don't follow it. */
interface Measuring {
  readonly stats: ReadonlyMap<string, VideoStat>
  readonly now: number
}

const statOf = ({ stats }: Measuring, { videoId = '' }: HubItem) => stats.get(videoId)
const viewsOf = (measuring: Measuring) => (item: HubItem) => currentViews(item, statOf(measuring, item))
const speedOf = (measuring: Measuring) => (item: HubItem) =>
  measuresOf(item, statOf(measuring, item), measuring.now).ratio ?? 0

const sortKeyOf = (sort: FolderFilter['sort'], measuring: Measuring): ((item: HubItem) => number) => {
  if (sort === 'views') return viewsOf(measuring)
  return sort === 'grade' ? speedOf(measuring) : ({ publishedMs = 0 }) => publishedMs
}

/** Each group's videos in the filter's order, before anything is left out. */
const sortedGroups: (record: HubRecord) => readonly ChannelGroup[] = derived(
  (record: HubRecord) => {
    const { sort } = shownFilter(record)
    return [groupedItems(record), sort, record.stats, sort === 'grade' ? record.now : 0]
  },
  (groups, sort, stats, now) => {
    const keyOf = sortKeyOf(sort, { stats, now })
    return groups.map((group) => ({ ...group, items: sortedBy(group.items, keyOf) }))
  },
  keepSameGroups,
)

const clockOf = (record: HubRecord): number => {
  const { sort, withinH, popX } = shownFilter(record)
  return sort === 'grade' || withinH > 0 || popX > 0 ? record.now : 0
}

/** The selected folder's channels with the videos that its filter leaves. */
export const channelGroups: (record: HubRecord) => readonly ChannelGroup[] = derived(
  (record: HubRecord) => [
    sortedGroups(record),
    record.hub,
    selectedFolder(record),
    shownFilter(record),
    record.stats,
    channelGrades(record),
    channelCounts(record),
    clockOf(record),
  ],
  (groups, hub, folderId, filter, stats, grades, counts, now) => {
    const measuring = { stats, now }
    const chosen = groups.filter(
      (group) => isInFolder(hub, folderId, group.channelId) && passesChannelFilter(group, filter, grades, counts),
    )
    const speed = speedOf(measuring)
    const ordered =
      filter.sort === 'grade'
        ? sortedBy(
            chosen,
            ({ items: [fastest] }) => (fastest ? speed(fastest) : 0),
            ({ channelId = '' }) => grades.get(channelId)?.avg ?? 0,
          )
        : chosen
    const isWanted = itemFilter(filter, measuring)
    if (!isWanted) return ordered
    return ordered.flatMap((group) => {
      const items = group.items.filter(isWanted)
      return items.length > 0 ? [{ ...group, items }] : []
    })
  },
  keepSameGroups,
)

function passesChannelFilter(
  { channelId = '', channel }: ChannelGroup,
  { tags, grade, subMin, subMax }: FolderFilter,
  grades: ReadonlyMap<string, ChannelGrade>,
  counts: ReadonlyMap<string, ChannelCounts>,
): boolean {
  if (tags.length > 0 && !tags.some((tag) => channel?.tags?.includes(tag))) return false
  if (grade.length > 0 && !grade.includes(grades.get(channelId)?.g ?? '')) return false
  return (subMin === 0 && subMax === 0) || isWithin(counts.get(channelId)?.subscriberCount, subMin, subMax)
}

/** Bounds of 0 are none; a count that nobody knows is within no bounds. */
const isWithin = (count: number | null | undefined, least: number, most: number): boolean =>
  typeof count === 'number' && (least === 0 || count >= least) && (most === 0 || count <= most)

function itemFilter(filter: FolderFilter, measuring: Measuring): ((item: HubItem) => boolean) | null {
  const { tier, viewMin, viewMax, withinH, popX } = filter
  const tests: ((item: HubItem) => boolean)[] = []
  const views = viewsOf(measuring)
  if (tier.length > 0) tests.push((item) => tier.includes(viewGrade(views(item), item.form)?.name ?? ''))
  if (viewMin > 0 || viewMax > 0) tests.push((item) => isWithin(views(item), viewMin, viewMax))
  if (withinH > 0) tests.push(({ publishedMs = 0 }) => publishedMs >= measuring.now - withinH * hourMs)
  if (popX > 0) tests.push((item) => speedOf(measuring)(item) >= popX)
  return tests.length > 0 ? (item) => tests.every((passes) => passes(item)) : null
}

/** All videos of the groups in one list. */
export const videoList: (record: HubRecord) => readonly HubItem[] = derived(
  (record: HubRecord) => [channelGroups(record), shownFilter(record).sort, record.stats, clockOf(record)],
  (groups, sort, stats, now) =>
    sortedBy(
      groups.flatMap(({ items }) => items),
      sortKeyOf(sort, { stats, now }),
    ),
  keepSameList,
)

/** Channels of the selected folder that have nothing to show keep a row, which says why. */
const emptyChannelRows: (record: HubRecord) => readonly ChannelGroup[] = derived(
  (record: HubRecord) => [channelGroups(record), record.channels, record.hub, selectedFolder(record), record.search],
  (groups, channels, hub, folderId, search) => {
    const shown = new Set(groups.map(({ channelId }) => channelId))
    const words = search.trim().toLowerCase()
    return channels
      .filter(({ id, title }) => isInFolder(hub, folderId, id) && !shown.has(id) && title.toLowerCase().includes(words))
      .map((channel) => ({ key: channel.id, title: channel.title, channelId: channel.id, channel, items: [] }))
  },
)

export const channelRows: (record: HubRecord) => readonly ChannelGroup[] = derived(
  (record: HubRecord) => [channelGroups(record), emptyChannelRows(record), shownFilter(record).sort, record.channels],
  (groups, empty, sort, channels) => {
    if (empty.length === 0) return groups
    const rows = [...groups, ...empty]
    return sort === 'grade' ? rows : inWatchedOrder(rows, channels)
  },
  keepSameGroups,
)

/** How many videos of the selected folder its filter hides. */
export const hiddenCount: (record: HubRecord) => number = derived(
  (record: HubRecord) => [sourceItems(record), record.hub, selectedFolder(record), channelGroups(record)],
  (items, hub, folderId, groups) => {
    const inFolder = items.filter(({ channelId }) => isInFolder(hub, folderId, channelId)).length
    return Math.max(0, inFolder - groups.reduce((sum, group) => sum + group.items.length, 0))
  },
)
