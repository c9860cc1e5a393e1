export const videoPageSize = 100
export const channelGroupPageSize = 20
/** Of one channel's row. */
export const videosPerChannelPage = 20

export interface Paged<Item> {
  readonly items: readonly Item[]
  readonly page: number
  /** At least one. */
  readonly pageCount: number
  readonly total: number
}

/** One page of the list; the nearest that there is for a page beyond its ends. */
export function paginate<Item>(items: readonly Item[], wanted: number, pageSize: number): Paged<Item> {
  const pageCount = Math.max(1, Math.ceil(items.length / pageSize))
  const page = Math.min(Math.max(0, Math.trunc(wanted)), pageCount - 1)
  return { items: items.slice(page * pageSize, (page + 1) * pageSize), page, pageCount, total: items.length }
}
