/*
 * Turns the untyped replies to a snapshot claim or commit into typed results, or throws. Both
 * readers work in the same order: first the form of each list and its entries, then how the lists
 * fit together and fit the request. The ids or rows that were sent are therefore part of the
 * input, and must be exactly what went to the server. Nothing is kept between calls.
 */
import { isRecord, type JsonRecord } from '../../../common/json-fields.ts'
import { type DatedRow, type RowsById, readSnapshotRows, type SnapshotKind } from '../snapshots/snapshot-kinds.ts'
import { isDay, isSnapshotId, parseStrictTimestamp, refuse, safeCount } from './strict-values.ts'

/**
 * Replies by which all computers of an account share the day's work. Every id that was asked for must come back with
 * exactly one outcome, else nothing of the reply is used.
 */

export interface SnapshotLease {
  readonly id: string
  readonly d: string
  /**
   * Goes back to the server with a commit or a release, as proof of the lease.
   */
  readonly leaseToken: string
  /** By this computer's clock. */
  readonly leaseExpiresAt: number
}

/**
 * Inactive ids are checked but not handed on: an id that was asked for and is in none of these
 * lists is inactive.
 */
export interface SnapshotClaim<Row> {
  /** The day that the server records. */
  readonly snapshotDate: string
  readonly existing: RowsById<Row>
  readonly claimed: readonly SnapshotLease[]
  /** Being read by another computer. */
  readonly busy: readonly { readonly id: string; readonly retryAt: number }[]
}

/**
 * The text form of a UUID with a version digit from 1 to 5 and a variant digit of 8, 9, a or b, in
 * either case.
 */
const tokenForm = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

export function readSnapshotClaim<Row extends DatedRow>(
  kind: SnapshotKind<Row>,
  reply: unknown,
  ids: readonly string[],
  now: number,
): SnapshotClaim<Row> {
  const result = `${kind.name} snapshot claim result`
  if (!isRecord(reply)) return refuse(`${result} must be an object`)
  const { snapshot_date: snapshotDate, server_now_ms } = reply
  if (!isDay(snapshotDate)) return refuse(`${result} has an invalid snapshot_date`)
  // A string of digits is refused here, before safeCount could see it.
  const serverNow = typeof server_now_ms === 'number' ? safeCount(server_now_ms) : null
  if (serverNow === null) return refuse(`${result} has an invalid server_now_ms`)
  // Moves a server time to the local clock by keeping its distance from the server's now. With a
  // server now of 10,000, an end at 40,000 and a local now of 2,000, the result is 32,000, still
  // 30,000 ahead. Null for an unreadable time or an unsafe sum, which makes the entry invalid.
  const localTime = (value: unknown) => {
    const time = parseStrictTimestamp(value)
    return time === null || !Number.isSafeInteger(now + time - serverNow) ? null : now + time - serverNow
  }
  const listName = (name: string) => `${kind.name} snapshot claim ${name}`

  const existing = readSnapshotRows(kind, reply.existing, listName('existing'))
  const claimed = readEach(reply.claimed, listName('claimed'), 'snapshot lease', ({ id, d, lease_token, ...lease }) => {
    const leaseExpiresAt = localTime(lease.lease_expires_at)
    const isToken = typeof lease_token === 'string' && tokenForm.test(lease_token)
    if (!isSnapshotId(id) || !isDay(d) || !isToken || leaseExpiresAt === null) return null
    return { id, d, leaseToken: lease_token, leaseExpiresAt }
  })
  const busy = readEach(reply.busy, listName('busy'), 'busy snapshot result', ({ id, retry_at }) => {
    const retryAt = localTime(retry_at)
    return isSnapshotId(id) && retryAt !== null ? { id, retryAt } : null
  })
  const inactive = readInactive(reply.inactive, listName('inactive'))

  // A row of another day would pass for today's figures, so one such row refuses the whole reply.
  if ([...existing.values()].some((rows) => rows.some(({ d }) => d !== snapshotDate))) {
    return refuse(`${listName('existing')} date does not match snapshot_date`)
  }
  if (claimed.some(({ d }) => d !== snapshotDate)) {
    return refuse(`${listName('lease')} date does not match snapshot_date`)
  }
  const idsOf = (entries: readonly { readonly id: string }[]) => entries.map(({ id }) => id)
  // The keys are the words used in error messages, and their order decides which outcome is named
  // first when an id has two.
  const outcomes = { existing: [...existing.keys()], claimed: idsOf(claimed), busy: idsOf(busy), inactive }
  checkCoverage(result, ids, outcomes)
  return { snapshotDate, existing, claimed, busy }
}

export interface SnapshotCommit<Row> {
  /** What the server holds now. */
  readonly canonical: RowsById<Row>
  /**
   * Ids whose lease was lost or that are no longer active; which of the two it was isn't passed
   * on.
   */
  readonly lost: readonly string[]
}

export function readSnapshotCommit<Row extends DatedRow>(
  kind: SnapshotKind<Row>,
  reply: unknown,
  sent: readonly { readonly id: string; readonly row: Row }[],
): SnapshotCommit<Row> {
  const result = `${kind.name} snapshot commit result`
  if (!isRecord(reply)) return refuse(`${result} must be an object`)
  const canonical = readSnapshotRows(kind, reply.canonical, `${kind.name} snapshot commit canonical`)
  const lostName = `${kind.name} snapshot commit lost`
  const lost = readEach(reply.lost, lostName, 'lost snapshot result', ({ id, reason }) =>
    isSnapshotId(id) && (reason === 'lease_lost' || reason === 'not_active') ? { id } : null,
  ).map(({ id }) => id)
  // One entry per id: had an id been sent twice, the day of its last row would count.
  const days = new Map(sent.map(({ id, row }) => [id, row.d]))
  checkCoverage(result, [...days.keys()], { canonical: [...canonical.keys()], lost })
  // Runs after the coverage check, so each id here has a day in the map. An id with an empty list
  // of rows fails the comparison of dates, since undefined equals no day.
  for (const [id, rows] of canonical) {
    if (rows.length > 1) return refuse(`${result} contains duplicate outcomes for ${id}`)
    if (rows[0]?.d !== days.get(id)) return refuse(`${result} canonical date does not match request`)
  }
  return { canonical, lost }
}

/**
 * Reads a list of records in which an id may occur once. The callback returns null for an entry it
 * can't accept, and that refuses the list instead of skipping the entry. The order of the list is
 * kept.
 */
function readEach<T extends { readonly id: string }>(
  list: unknown,
  listName: string,
  what: string,
  read: (entry: JsonRecord) => T | null,
): readonly T[] {
  if (!Array.isArray(list)) return refuse(`${listName} must be an array`)
  const found = new Map<string, T>()
  for (const [index, entry] of list.entries()) {
    if (!isRecord(entry)) return refuse(`${listName}[${index}] must be an object`)
    const value = read(entry)
    if (!value) return refuse(`${listName}[${index}] is an invalid ${what}`)
    if (found.has(value.id)) {
      // Shortens 'busy snapshot result' to 'busy result' in the message; 'snapshot lease' stays as
      // it is.
      return refuse(`${listName} contains a duplicate ${what.replace(/^(busy|lost) snapshot/, '$1')}`)
    }
    found.set(value.id, value)
  }
  return [...found.values()]
}

function readInactive(list: unknown, listName: string): readonly string[] {
  if (!Array.isArray(list)) return refuse(`${listName} must be an array`)
  const ids = new Set<string>()
  for (const [index, id] of list.entries()) {
    if (!isSnapshotId(id)) return refuse(`${listName}[${index}] is an invalid inactive id`)
    if (ids.has(id)) return refuse(`${listName} contains a duplicate inactive id`)
    ids.add(id)
  }
  return [...ids]
}

/**
 * Relies on refuse throwing: its calls here aren't returned, and the loops would otherwise run on.
 */
function checkCoverage(
  result: string,
  asked: readonly string[],
  outcomes: Readonly<Record<string, readonly string[]>>,
): void {
  const known = new Set(asked)
  const found = new Map<string, string>()
  for (const [outcome, ids] of Object.entries(outcomes)) {
    for (const id of ids) {
      if (!known.has(id)) refuse(`${result} contains unexpected id ${id}`)
      const earlier = found.get(id)
      // The ids within one list are already distinct, so an earlier find comes from another list.
      if (earlier !== undefined) refuse(`${result} classifies ${id} as both ${earlier} and ${outcome}`)
      found.set(id, outcome)
    }
  }
  for (const id of asked) if (!found.has(id)) refuse(`${result} is missing an outcome for ${id}`)
}
