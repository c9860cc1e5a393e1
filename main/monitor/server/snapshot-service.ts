/*
 * Reads, claims, commits and releases daily figures through the session's snapshot lane, so these
 * tasks run one at a time and apart from the core lane. A caller claims ids, passes the lease
 * tokens on with its rows to commit them, and can release leases. Replies to reads, claims and
 * commits are validated before they are handed out. The service itself holds no state; whether it
 * can work depends on the session.
 */
import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import type { Timers } from '../../../common/races.ts'
import {
  channelSnapshots,
  type DatedRow,
  type RowsById,
  readSnapshotRows,
  type SnapshotKind,
  type SnapshotKindName,
} from '../snapshots/snapshot-kinds.ts'
import { slicesOf } from '../video-platform/data-api.ts'
import { loadLifespans, type OwnLifespans } from './lifespan-pages.ts'
import type { MonitorSession } from './monitor-session.ts'
import type { Guard } from './server-lanes.ts'
import {
  readSnapshotClaim,
  readSnapshotCommit,
  type SnapshotClaim,
  type SnapshotCommit,
  type SnapshotLease,
} from './snapshot-replies.ts'

/** The daily figures at the account service. */
export interface SnapshotService {
  get<Row extends DatedRow>(kind: SnapshotKind<Row>, ids: readonly string[]): Promise<RowsById<Row>>
  /** Asks to be the one computer that reads these figures today. */
  claim<Row extends DatedRow>(kind: SnapshotKind<Row>, ids: readonly string[]): Promise<SnapshotClaim<Row>>
  commit<Row extends DatedRow>(kind: SnapshotKind<Row>, rows: readonly LeasedRow<Row>[]): Promise<SnapshotCommit<Row>>
  release(kind: SnapshotKindName, claims: readonly SnapshotLease[]): Promise<void>
  lifespans(): Promise<OwnLifespans>
}

/**
 * The token is the one that the claim gave for this id.
 */
export interface LeasedRow<Row> {
  readonly id: string
  readonly leaseToken: string
  readonly row: Row
}

/** The most ids of one claim, commit or release. */
export const claimSize = 50
/**
 * Ids per request of a read, which takes as many requests as it needs.
 */
const readSize = 100
const leaseSeconds = 300

export const snapshotServerMissing = '통계 스냅샷 서버에 연결되어 있지 않습니다. 인터넷 연결 후 다시 시도해 주세요.'

export function createSnapshotService(
  session: MonitorSession,
  timers: Pick<Timers, 'now'>,
  /** Figures of a time before the server kept them; they must be there before anything is read or claimed. */
  uploadOlderRows: () => Promise<void>,
): SnapshotService {
  // As 'snapshot' calls, failures such as a status of 429 or 500 don't suspend the session. A 401
  // or 403 still ends it.
  const ask = (fn: string, params: JsonRecord) => session.ask(fn, params, 'snapshot')
  const run = async <T>(label: string, task: (guard: Guard) => Promise<T>): Promise<T> => {
    // Stricter than the lane's own check: the lanes open before the first state is loaded, while
    // this holds only once it has been applied.
    if (!session.installed) throw new Error(snapshotServerMissing)
    return session.lanes.run({ lane: 'snapshot', label, run: task })
  }
  // The upload runs inside the lane's task, so it must not wait for another task of the snapshot
  // lane, which would be queued behind this one. The second guard stops the task if the session or
  // account changed during the upload.
  const afterUpload =
    <T>(task: (guard: Guard) => Promise<T>) =>
    async (guard: Guard): Promise<T> => {
      guard()
      await uploadOlderRows()
      guard()
      return task(guard)
    }

  return {
    get: <Row extends DatedRow>(kind: SnapshotKind<Row>, ids: readonly string[]) =>
      run(
        `${kind.name} snapshots get`,
        afterUpload(async (guard) => {
          const found = new Map<string, readonly Row[]>()
          // 250 different ids make three requests, of 100, 100 and 50.
          for (const slice of slicesOf([...new Set(ids)].filter(Boolean), readSize)) {
            guard()
            const isChannels = kind.name === channelSnapshots.name
            const reply = await ask('monitor_snapshots_get', {
              p_channel_ids: isChannels ? slice : [],
              p_video_ids: isChannels ? [] : slice,
              p_since: null,
            })
            // Rows that arrive after a change of account are dropped here, before they are read.
            guard()
            const rows = readSnapshotRows(kind, recordOf(reply)[`${kind.name}s`], `${kind.name} snapshots`)
            for (const [id, own] of rows) found.set(id, own)
          }
          return found
        }),
      ),

    claim: (kind, given) =>
      run(
        `${kind.name} snapshots claim`,
        afterUpload(async () => {
          // Ids beyond the first 50 are left out without an error, so the caller has to claim in
          // portions. The reply is checked against this shortened list, not against what was
          // given.
          const ids = [...new Set(given)].slice(0, claimSize)
          const params = { p_kind: kind.name, p_ids: ids, p_lease_seconds: leaseSeconds }
          // The clock is read after the reply has come, so the wait for it isn't taken off the
          // lease.
          return readSnapshotClaim(kind, await ask('monitor_snapshots_claim', params), ids, timers.now())
        }),
      ),

    commit: (kind, given) =>
      run(`${kind.name} snapshots commit`, async () => {
        // The same cut list is sent and then checked against the reply; rows after the 50th are
        // not committed.
        const rows = given.slice(0, claimSize)
        const reply = await ask(`monitor_${kind.name}_snapshots_commit`, {
          p_rows: rows.map(({ id, leaseToken, row }) => ({
            [`${kind.name}_id`]: id,
            d: row.d,
            lease_token: leaseToken,
            ...kind.rowFields(row),
          })),
        })
        return readSnapshotCommit(kind, reply, rows)
      }),

    release: async (kind, claims) => {
      // Returns before the check of the session, so releasing nothing succeeds even without a
      // connection.
      if (claims.length === 0) return
      const p_claims = claims.slice(0, claimSize).map(({ id, d, leaseToken }) => ({ id, d, lease_token: leaseToken }))
      await run('snapshot claims release', () => ask('monitor_snapshots_release', { p_kind: kind, p_claims }))
    },

    // Passes on session.ask itself, so these calls count as 'core' unless loadLifespans names
    // another class.
    lifespans: () => run('video lifespans get', (guard) => loadLifespans(session.ask, guard)),
  }
}
