import { isRecord, type JsonRecord, textOrNull } from '../../../common/json-fields.ts'
import type { ChannelSnapshot, VideoSnapshot } from '../../../common/monitor/monitor-records.ts'
import { isDay, isPresent, isSnapshotId, refuse, safeCount } from '../server/strict-values.ts'

export type SnapshotKindName = 'channel' | 'video'

/** What differs between the daily figures of channels and those of videos. */
export interface SnapshotKind<Row extends DatedRow> {
  readonly name: SnapshotKindName
  /** The most rows that are kept here for one channel or video. */
  readonly mostRows: number
  /** The row's own fields; null for what breaks a rule. */
  readonly readRow: (row: JsonRecord) => Row | null
  /** The fields under which the server knows them. */
  readonly rowFields: (row: Row) => JsonRecord
  /** A row of a time before the server kept them; null for one that it would refuse. */
  readonly readLegacyRow: (row: JsonRecord) => Row | null
}

export interface DatedRow {
  readonly d: string
}

/** Rows of each channel or video, the oldest first. */
export type RowsById<Row> = ReadonlyMap<string, readonly Row[]>

/** Figures come without zeros before them. */
const figure = (value: unknown): number | null =>
  typeof value === 'string' && /^0\d/.test(value) ? null : safeCount(value)

/** Texts that are no texts are a fault of their own. */
function shortText(value: unknown, name: string): string {
  if (!isPresent(value)) return ''
  return typeof value === 'string' && value.length <= 100 ? value : refuse(`snapshot ${name} is invalid`)
}

const channelRow = (
  d: string,
  subs: number | null,
  views: number,
  videos: number,
  handle: string,
  country: string,
) => ({
  d,
  subs,
  views,
  videos,
  ...(handle && { handle }),
  ...(country && { country }),
})

export const channelSnapshots: SnapshotKind<ChannelSnapshot> = {
  name: 'channel',
  mostRows: 120,
  readRow: ({ d, subs, views, videos, handle, country }) => {
    const counts = [figure(views), figure(videos)] as const
    const subscribers = subs === null ? null : figure(subs)
    if (!isDay(d) || counts[0] === null || counts[1] === null || (subs !== null && subscribers === null)) return null
    return channelRow(d, subscribers, counts[0], counts[1], shortText(handle, 'handle'), shortText(country, 'country'))
  },
  rowFields: ({ subs, views, videos, handle, country }) => ({
    subs,
    views,
    videos,
    handle: handle ?? null,
    country: country ?? null,
  }),
  readLegacyRow: ({ d, subs, views, videos, handle, country }) => {
    const isCount = (value: unknown): value is number => typeof value === 'number' && safeCount(value) !== null
    if (!isDay(d) || !isCount(views) || !isCount(videos) || (isPresent(subs) && !isCount(subs))) return null
    const cut = (value: unknown) => (textOrNull(value) ?? '').slice(0, 100)
    return channelRow(d, isCount(subs) ? subs : null, views, videos, cut(handle), cut(country))
  },
}

export const videoSnapshots: SnapshotKind<VideoSnapshot> = {
  name: 'video',
  mostRows: 60,
  readRow: ({ d, v, availability }) => {
    const views = figure(v)
    const known = availability ?? 'available'
    if (!isDay(d) || views === null || (known !== 'available' && known !== 'unavailable')) return null
    return { d, v: views, availability: known }
  },
  rowFields: ({ v, availability }) => ({ availability, ...(availability === 'available' && { v }) }),
  readLegacyRow: ({ d, v, availability }) => {
    const isUsable = typeof v === 'number' && safeCount(v) !== null && availability !== 'unavailable'
    return isUsable && isDay(d) ? { d, v, availability: 'available' } : null
  },
}

/** Checks a list of the server's rows and sorts them by channel or video. */
export function readSnapshotRows<Row extends DatedRow>(
  kind: SnapshotKind<Row>,
  list: unknown,
  listName: string,
): RowsById<Row> {
  if (!Array.isArray(list)) return refuse(`${listName} must be an array`)
  const found = new Map<string, Row[]>()
  for (const [index, entry] of list.entries()) {
    if (!isRecord(entry)) return refuse(`${listName}[${index}] must be an object`)
    const id = entry[`${kind.name}_id`]
    const row = kind.readRow(entry)
    if (!isSnapshotId(id) || !row) return refuse(`${listName}[${index}] is an invalid ${kind.name} snapshot row`)
    const rows = found.get(id) ?? []
    if (rows.some(({ d }) => d === row.d)) {
      return refuse(`${listName} contains a duplicate ${kind.name} snapshot row`)
    }
    rows.push(row)
    found.set(id, rows)
  }
  for (const rows of found.values()) rows.sort(byDay)
  return found
}

export const byDay = (one: DatedRow, other: DatedRow): number => (one.d < other.d ? -1 : 1)
