import type { MediaItem } from '../../../common/production/found-materials.ts'

/** Which item each line of the script shows, by the line's place. A line without one shows the reference. */
export type LineMedia = ReadonlyMap<number, MediaItem>

export interface MediaSearch {
  readonly items: readonly MediaItem[]
  readonly queries: readonly string[]
  /** For each line the number of its query, counted from 1; 0 for none. */
  readonly lineQueries: readonly number[]
}

/**
 * Gives every line the first item of its query that no other line has, with pictures and clips in turn where there is a
 * choice. A line that keeps the reference counts as a clip.
 */
export function assignLinePictures({ lineQueries, queries, items }: MediaSearch): LineMedia {
  const found = Map.groupBy(items, (item) => item.query)
  const used = new Set<string>()
  const lines = new Map<number, MediaItem>()
  let kindBefore: MediaItem['kind'] | null = null
  for (const [line, query] of lineQueries.entries()) {
    const words = queries[query - 1]
    const free = (words === undefined ? [] : (found.get(words) ?? [])).filter(({ id }) => !used.has(id))
    const item = free.find(({ kind }) => kind !== kindBefore) ?? free[0]
    if (item) {
      used.add(item.id)
      lines.set(line, item)
    }
    kindBefore = item?.kind ?? 'video'
  }
  return lines
}

/** The line on which an item is put that the user chose; null when it would have to take another one's place. */
export function pickLineForPicture(
  item: Pick<MediaItem, 'query'>,
  search: MediaSearch & { readonly cut: LineMedia },
  lineCount: number,
): number | null {
  const free = Array.from({ length: Math.max(0, lineCount) }, (_, line) => line).filter((line) => !search.cut.has(line))
  if (search.lineQueries.length === 0) return free[0] ?? null
  const query = search.queries.indexOf(item.query) + 1
  const ownLine = query > 0 ? free.find((line) => search.lineQueries[line] === query) : undefined
  if (ownLine !== undefined) return ownLine
  const assigned = assignLinePictures(search)
  return free.find((line) => assigned.has(line)) ?? null
}

/** The search answers only for lines that say something. */
export function mapLineQueries(lines: readonly string[], answered: readonly number[]): readonly number[] {
  const next = answered.values()
  return lines.map((line) => (line.trim() ? (next.next().value ?? 0) : 0))
}

/** After an edit: by place as long as no line came or went, else by what the lines say. */
export function carryLineQueries(
  before: readonly string[],
  queries: readonly number[],
  lines: readonly string[],
): readonly number[] {
  if (before.length === lines.length) return lines.map((_, line) => queries[line] ?? 0)
  const left = before.map((line, index) => ({ text: line.trim(), query: queries[index] ?? 0 }))
  return lines.map((line) => {
    const known = left.findIndex(({ text: said }) => said === line.trim())
    return known < 0 ? 0 : (left.splice(known, 1)[0]?.query ?? 0)
  })
}
