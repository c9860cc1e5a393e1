/*
 * Filters threads by archive state, folder and search text, sorts them by time and cuts out one
 * page. The cursor is a position in that filtered list, so it fits only while the same filters and
 * order are used.
 */
import type { JsonRecord } from '../../../common/json-fields.ts'
import { listOf, trimmedText } from '../../../common/json-fields.ts'
import type { ThreadHead } from '../threads/thread-record.ts'

const usualLimit = 50

/** The page of conversations that a list asks for, and where the next one begins. */
export function pageOfThreads(
  threads: readonly ThreadHead[],
  params: JsonRecord,
): { readonly page: readonly ThreadHead[]; readonly nextCursor: string | null } {
  const search = trimmedText(params.searchTerm).toLocaleLowerCase()
  const { cwd } = params
  // Null stands for no folder filter.
  const folders = cwd === undefined || cwd === null ? null : typeof cwd === 'string' ? [cwd] : listOf(cwd)
  const isWanted = (thread: ThreadHead) =>
    thread.archived === (params.archived === true) &&
    (folders === null || folders.includes(thread.cwd)) &&
    [thread.name ?? '', thread.preview].some((text) => text.toLocaleLowerCase().includes(search))
  const time = params.sortKey === 'created_at' ? 'createdAt' : 'updatedAt'
  const direction = params.sortDirection === 'asc' ? 1 : -1
  // `filter` makes a new array, so sorting leaves the caller's list in its order.
  const found = threads.filter(isWanted).sort((one, other) => direction * (one[time] - other[time]))

  const start = typeof params.cursor === 'string' && /^\d+$/.test(params.cursor) ? Number(params.cursor) : 0
  const { limit } = params
  const count = typeof limit === 'number' && Number.isInteger(limit) && limit > 0 ? limit : usualLimit
  const end = start + count
  // With 120 found and a limit of 50, the cursors are "50", then "100", then null.
  return { page: found.slice(start, end), nextCursor: end < found.length ? String(end) : null }
}
