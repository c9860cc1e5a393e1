/** Rows are dragged by the middle lines that they pass. */

interface RowPlace {
  readonly top: number
  readonly bottom: number
}

const middleOf = ({ top, bottom }: RowPlace): number => (top + bottom) / 2

/** The gap between rows that the pointer is at, counted from the top. */
export const gapAt = (rows: readonly RowPlace[], y: number): number => rows.filter((row) => middleOf(row) < y).length

/** Where the row comes to lie; null when that is where it is. */
export function placeAfterDrop(from: number, gap: number): number | null {
  const place = gap > from ? gap - 1 : gap
  return place === from ? null : place
}

/** Place of the line that shows the gap; null where dropping changes nothing. */
export function dropLine(rows: readonly RowPlace[], from: number, gap: number): number | null {
  if (placeAfterDrop(from, gap) === null) return null
  const below = rows[gap]
  return below ? below.top - 3 : (rows.at(-1)?.bottom ?? 0) + 1
}
