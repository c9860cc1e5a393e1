/*
 * Collects one kind's figures for the day, batch by batch: claim leases, ask the platform, commit,
 * and merge the rows that the service answers with into the local files. A DailyRun carries the
 * day, the completeness and the rows read from batch to batch; runDaily then shows the rows, marks
 * the day as finished and saves. The account can change during a wait, so `isCurrent` is asked
 * again before results are used. Work left over is handed to `retryAt`.
 */
import { messageOf } from '../../../common/error-message.ts'
import type { Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import type { SnapshotClaim, SnapshotLease } from '../server/snapshot-replies.ts'
import { claimSize, type SnapshotService } from '../server/snapshot-service.ts'
import { slicesOf } from '../video-platform/data-api.ts'
import type { SnapshotFiles } from './snapshot-files.ts'
import type { DatedRow, RowsById, SnapshotKindName } from './snapshot-kinds.ts'

/** What a daily run of one kind does its own way. */
export interface DailyWork<Row extends DatedRow> {
  readonly files: SnapshotFiles<Row>
  /** Whose figures are to be read today. */
  readonly dueIds: (owner: string) => Promise<readonly string[]>
  readonly fetchFigures: (ids: readonly string[], day: string, key: string) => Promise<ReadonlyMap<string, Row>>
  /** Shows the newest figures in the monitor's own lists. */
  readonly show: (rows: RowsById<Row>) => void
}

export interface RunTools {
  readonly service: SnapshotService
  readonly timers: Pick<Timers, 'now'>
  readonly random: () => number
  readonly log: Pick<Logger, 'warn'>
  readonly readKey: () => string | null
  readonly owner: string
  /** False once the account or the session is another one: the run then ends without a trace. */
  readonly isCurrent: () => boolean
  readonly retryAt: (kind: SnapshotKindName, due: number) => void
}

const secondMs = 1_000
const minuteMs = 60 * secondMs

/**
 * Reads the day's figures that no other computer of the account has read or is reading: a lease on some ids, their
 * figures from the platform, and then the record on the server.
 */
export async function runDaily<Row extends DatedRow>(work: DailyWork<Row>, tools: RunTools): Promise<void> {
  const { files, dueIds } = work
  const { owner, isCurrent } = tools
  const ids = await dueIds(owner)
  // With nothing due, the day isn't marked as finished either.
  if (ids.length === 0 || !isCurrent()) return
  const run = new DailyRun(work, tools)
  let outcome: Awaited<ReturnType<typeof run.take>> = 'done'
  for (const batch of slicesOf(ids, claimSize)) {
    outcome = await run.take(batch)
    // The batches after this one are not even claimed.
    if (outcome !== 'done') break
  }
  // Stands before the check for "void", so rows of earlier batches are still shown when a later
  // claim fails. `show` itself checks the account.
  run.show()
  if (outcome === 'void') return
  // The day is marked before saving, so that the file gets both in one write. `day` stays null
  // until a claim has succeeded.
  if (run.isComplete && run.day !== null) await files.finishRun(owner, run.day)
  await files.save(owner)
}

class DailyRun<Row extends DatedRow> {
  /**
   * Goes to false as soon as anything is left over, and never back within a run.
   */
  isComplete = true
  day: string | null = null
  readonly #work: DailyWork<Row>
  readonly #tools: RunTools
  /**
   * The rows to show at the end, by id; a later answer for an id replaces the earlier one.
   */
  readonly #read = new Map<string, readonly Row[]>()

  constructor(work: DailyWork<Row>, tools: RunTools) {
    this.#work = work
    this.#tools = tools
  }

  /** Once for the whole run: thousands of videos after every fifty would keep the screens busy. */
  show(): void {
    if (this.#read.size > 0 && this.#tools.isCurrent()) this.#work.show(this.#read)
  }

  /** "void": nothing of this run counts any more. "stopped": the rest of the ids has to wait. */
  async take(ids: readonly string[]): Promise<'done' | 'stopped' | 'void'> {
    const { service, isCurrent, readKey } = this.#tools
    const { kind } = this.#work.files
    if (!isCurrent()) return 'void'
    let claim: SnapshotClaim<Row>
    try {
      claim = await service.claim(kind, ids)
    } catch (error) {
      this.#warn('claim failed', error)
      // No retry is set for a failed claim, and the run ends without finishing the day or saving.
      return 'void'
    }
    if (!isCurrent()) return 'void'
    const { claimed } = claim
    // All batches of a run must belong to one day. When the server's date moves on between two of
    // them, the new leases go back and a fresh run follows after five seconds.
    if (this.day !== null && this.day !== claim.snapshotDate) {
      await this.#giveBack(claimed)
      return this.#laterStopping(5 * secondMs)
    }
    this.day = claim.snapshotDate
    // Rows that the server already has are kept before the key is looked at, so they count even
    // without one.
    await this.#keep(claim.existing)
    if (claim.busy.length > 0) {
      // If others hold leases for 20 and 50 more seconds, the retry comes after 20 seconds plus a
      // random share of five. The ids claimed here are still read now.
      const soonest = Math.min(...claim.busy.map(({ retryAt }) => retryAt))
      this.#later(soonest - this.#tools.timers.now(), 5 * secondMs)
    }
    if (claimed.length === 0) return 'done'
    const key = readKey()
    if (!key) {
      // Set by hand, because no retry is asked for and `#later` would be what clears it.
      this.isComplete = false
      await this.#giveBack(claimed)
      return 'stopped'
    }
    return this.#readFigures(claimed, claim.snapshotDate, key)
  }

  async #readFigures(
    claimed: readonly SnapshotLease[],
    day: string,
    key: string,
  ): Promise<'done' | 'stopped' | 'void'> {
    const { service, isCurrent, timers } = this.#tools
    const { files, fetchFigures } = this.#work
    let figures: ReadonlyMap<string, Row>
    try {
      figures = await fetchFigures(
        claimed.map(({ id }) => id),
        day,
        key,
      )
    } catch (error) {
      this.#warn('provider refresh failed', error)
      await this.#giveBack(claimed)
      return this.#laterStopping(5 * minuteMs, 30 * secondMs)
    }
    if (!isCurrent()) return 'void'
    // Ties each row to its lease token, which the commit needs. Of 50 claimed ids with 48 figures,
    // 48 are committed, two are given back, and a retry is set for 15 minutes later.
    const rows = claimed.flatMap(({ id, leaseToken }) => {
      const row = figures.get(id)
      return row ? [{ id, leaseToken, row }] : []
    })
    if (rows.length < claimed.length) {
      await this.#giveBack(claimed.filter(({ id }) => !figures.has(id)))
      this.#later(15 * minuteMs)
    }
    // "done" and not "stopped": unknown ids in this batch are no reason to hold up the next.
    if (rows.length === 0) return 'done'
    try {
      const { canonical, lost } = await service.commit(files.kind, rows)
      if (!isCurrent()) return 'void'
      if (lost.length > 0) this.#later(5 * secondMs, 5 * secondMs)
      // Keeps what the service answered with, not the rows that were sent.
      await this.#keep(canonical)
      return 'done'
    } catch (error) {
      this.#warn('commit failed', error)
      // The leases are not given back after a failed commit, so the retry waits for the first to
      // expire, but at most five minutes: with 2 and 3 minutes left it waits 2, with 8 left it
      // waits 5, plus the random share.
      const firstExpiry = Math.min(...claimed.map(({ leaseExpiresAt }) => leaseExpiresAt)) - timers.now()
      return this.#laterStopping(Math.min(firstExpiry, 5 * minuteMs), 5 * secondMs)
    }
  }

  async #keep(rows: RowsById<Row>): Promise<void> {
    if (rows.size === 0) return
    await this.#work.files.merge(this.#tools.owner, rows)
    for (const [id, own] of rows) this.#read.set(id, own)
  }

  async #giveBack(claims: readonly SnapshotLease[]): Promise<void> {
    const { service, isCurrent, log } = this.#tools
    // Once the account is another one, nothing is released in its name.
    if (claims.length === 0 || !isCurrent()) return
    const { name } = this.#work.files.kind
    // A failed release is only logged, so the outcome that the caller has chosen stands.
    await service.release(name, claims).catch((error: unknown) => {
      log.warn('monitor', `${name} snapshot lease release failed`, { message: messageOf(error) })
    })
  }

  #later(delayMs: number, spreadMs = 0): void {
    const { timers, random, retryAt } = this.#tools
    // Asking for a retry and finishing the day exclude each other.
    this.isComplete = false
    retryAt(this.#work.files.kind.name, timers.now() + delayMs + random() * spreadMs)
  }

  #laterStopping(delayMs: number, spreadMs = 0): 'stopped' {
    this.#later(delayMs, spreadMs)
    return 'stopped'
  }

  #warn(what: string, error: unknown): void {
    const message = `daily ${this.#work.files.kind.name} snapshot ${what}`
    this.#tools.log.warn('monitor', message, { message: messageOf(error) })
  }
}
