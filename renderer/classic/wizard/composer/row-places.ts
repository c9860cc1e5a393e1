/** Where in a column of rows something lands that is held over it. */

export interface RowBox {
  readonly top: number
  readonly height: number
}

/** Before which row a grabbed one would come: the first whose middle lies below the pointer. */
export function insertionIndex(rows: readonly RowBox[], y: number): number {
  const next = rows.findIndex(({ top, height }) => top + height / 2 > y)
  return next < 0 ? rows.length : next
}

export type DropPlace =
  { readonly kind: 'insert'; readonly index: number } | { readonly kind: 'replace'; readonly index: number }

const edgeShare = 0.3

/** Over the middle of a row a line takes its place. */
export function dropPlace(rows: readonly RowBox[], y: number): DropPlace {
  const index = rows.findIndex(({ top, height }) => y >= top && y < top + height)
  const row = rows[index]
  if (!row) return { kind: 'insert', index: y < (rows[0]?.top ?? 0) ? 0 : rows.length }
  const share = (y - row.top) / row.height
  if (share > edgeShare && share < 1 - edgeShare) return { kind: 'replace', index }
  return { kind: 'insert', index: share < 0.5 ? index : index + 1 }
}

/** Which way a row makes room while another one is held over a place: down 1, up -1. */
export function rowShift(index: number, lifted: number, place: number): -1 | 0 | 1 {
  const goal = place <= lifted ? place : place - 1
  if (index < lifted && index >= goal) return 1
  if (index > lifted && index <= goal) return -1
  return 0
}
