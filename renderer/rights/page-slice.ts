export interface PageSlice<Item> {
  readonly items: readonly Item[]
  readonly page: number
  readonly pageCount: number
  readonly total: number
  /** Places of the first and last item shown, from 1; both 0 when there is none. */
  readonly from: number
  readonly to: number
}

/** A page of a list; the nearest one when the wanted page doesn't exist. */
export function pageSlice<Item>(list: readonly Item[], wanted: number, pageSize: number): PageSlice<Item> {
  const pageCount = Math.ceil(list.length / pageSize)
  const page = Math.min(Math.max(0, Math.trunc(wanted)), Math.max(0, pageCount - 1))
  const items = list.slice(page * pageSize, (page + 1) * pageSize)
  const before = page * pageSize
  return {
    items,
    page,
    pageCount,
    total: list.length,
    from: items.length > 0 ? before + 1 : 0,
    to: before + items.length,
  }
}
