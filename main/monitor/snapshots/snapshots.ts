/*
 * Joins the daily collection, the reading of past figures and the upload of older local rows, for
 * channels and videos alike. The two collect methods describe their work and pass it to
 * `#collect`, which shares a running run and starts `runDaily`; leftovers return through
 * `#retryAt`. Account changes are noticed by comparing `#context()` from before a wait with the
 * one after it. The upload compares the session's epoch instead. Results that belong to an earlier
 * context are dropped or end in an error.
 */
import { createHash } from 'node:crypto'
import { messageOf } from '../../../common/error-message.ts'
import type { ChannelSnapshot, VideoSnapshot } from '../../../common/monitor/monitor-records.ts'
import type { Timer, Timers } from '../../../common/races.ts'
import type { Logger } from '../../app-core/core.ts'
import type { OwnLifespans } from '../server/lifespan-pages.ts'
import type { MonitorSession } from '../server/monitor-session.ts'
import { createSnapshotService, snapshotServerMissing } from '../server/snapshot-service.ts'
import { isoTime } from '../server/strict-values.ts'
import type { MonitorStore } from '../state/monitor-store.ts'
import { isChannelId } from '../video-platform/channel-lookup.ts'
import { slicesOf } from '../video-platform/data-api.ts'
import type { VideoPlatform } from '../video-platform/video-platform.ts'
import { fetchChannelFigures, withNewestFigures } from './channel-figures.ts'
import { type DailyWork, runDaily } from './daily-run.ts'
import { SnapshotFiles } from './snapshot-files.ts'
import {
  channelSnapshots,
  type DatedRow,
  type RowsById,
  type SnapshotKindName,
  videoSnapshots,
} from './snapshot-kinds.ts'
import { dueVideoIds, fetchVideoFigures, withNewestViews } from './video-figures.ts'

export interface SnapshotsParts {
  readonly userData: string
  readonly store: MonitorStore
  readonly session: MonitorSession
  readonly platform: Pick<VideoPlatform, 'ask' | 'fetchVideoStats'>
  readonly timers: Timers
  readonly random: () => number
  readonly log: Logger
  readonly readKey: () => string | null
}

/** Names the account in the file system without telling its address. */
export const snapshotOwnerKey = (email: string | null): string =>
  email ? createHash('sha256').update(email.trim().toLowerCase()).digest('hex').slice(0, 24) : 'anonymous'

const mostChannels = 2_000
const mostVideos = 5_000
/**
 * Rows in one upload request: 1,200 go out as 500, 500 and 200.
 */
const uploadSize = 500

/** The daily figures of monitored channels and collected videos. */
export class Snapshots {
  readonly #parts: SnapshotsParts
  readonly #channels: SnapshotFiles<ChannelSnapshot>
  readonly #videos: SnapshotFiles<VideoSnapshot>
  readonly #service: ReturnType<typeof createSnapshotService>
  /**
   * The context is kept beside the run, so that a run of an earlier account or session is never
   * taken for the current one.
   */
  readonly #runs = new Map<SnapshotKindName, { readonly context: string; readonly run: Promise<void> }>()
  readonly #retries = new Map<SnapshotKindName, { readonly due: number; readonly timer: Timer }>()
  #upload: { readonly epoch: number; readonly run: Promise<void> } | null = null
  /**
   * Part of `#context()`; it only has to differ after each session change.
   */
  #sessions = 0

  constructor(parts: SnapshotsParts) {
    this.#parts = parts
    this.#channels = new SnapshotFiles(channelSnapshots, parts)
    this.#videos = new SnapshotFiles(videoSnapshots, parts)
    this.#service = createSnapshotService(parts.session, parts.timers, () => this.uploadOlderRows())
  }

  /** The services of the session came or went: runs of before end, and so do their retries. */
  sessionChanged(installed: boolean): void {
    // The new count changes the context, so running work finds `isCurrent` false at its next
    // check. The timers are cancelled here because they would otherwise keep waiting for nothing.
    this.#sessions += 1
    for (const { timer } of this.#retries.values()) timer.cancel()
    this.#retries.clear()
    // The failure is dropped because uploadOlderRows deals with the logging.
    if (installed) void this.uploadOlderRows().catch(() => undefined)
  }

  /** Settles once an upload that is under way has ended. */
  async uploadSettled(): Promise<void> {
    // Waits for the upload of this moment, if there is one, and resolves even when it fails.
    await this.#upload?.run.catch(() => undefined)
  }

  async prune(): Promise<void> {
    await this.#channels.pruneAll()
    await this.#videos.pruneAll()
  }

  async collectAll(): Promise<void> {
    await Promise.all([this.collectChannels(), this.collectVideos()])
  }

  collectChannels(): Promise<void> {
    const { store, platform } = this.#parts
    return this.#collect({
      files: this.#channels,
      // A channel listed twice is asked for once. Every valid channel is offered on each run; the
      // claim sorts out which still need reading.
      dueIds: async () => [...new Set(store.state.channels.map(({ id }) => id))].filter(isChannelId),
      fetchFigures: (ids, day, key) => fetchChannelFigures(ids, day, key, platform.ask),
      show: (rows) => {
        const channels = withNewestFigures(store.state.channels, rows)
        // The same list comes back when no figure changed, and the store is then left alone.
        if (channels !== store.state.channels) store.change({ channels })
      },
    })
  }

  collectVideos(): Promise<void> {
    const { store, platform, timers } = this.#parts
    return this.#collect({
      files: this.#videos,
      // Arguments are evaluated in order: the matches are taken before the wait for the files, the
      // time after it.
      dueIds: async (owner) => dueVideoIds(store.state.matches, await this.#videos.latestDays(owner), timers.now()),
      // The key isn't passed on, but a run without one still stops before it gets here.
      fetchFigures: (ids, day) => fetchVideoFigures(ids, day, platform),
      show: (rows) => {
        const matches = withNewestViews(store.state.matches, rows)
        if (matches === store.state.matches) return
        store.change({ matches })
        store.announce()
      },
    })
  }

  async channelRows(ids: readonly string[]): Promise<Readonly<Record<string, readonly ChannelSnapshot[]>>> {
    // The limit comes before the removal of duplicates, so repeated ids use up places too.
    const asked = [...new Set(ids.slice(0, mostChannels))]
    return Object.fromEntries(
      await this.#readRows(this.#channels, asked, '채널 통계 조회 중 계정 연결이 변경되었습니다.'),
    )
  }

  /** Only the days on which the platform showed the video. */
  async videoRows(ids: readonly string[]): Promise<Readonly<Record<string, readonly VideoSnapshot[]>>> {
    const asked = [...new Set(ids.slice(0, mostVideos))]
    const rows = await this.#readRows(this.#videos, asked, '영상 통계 조회 중 계정 연결이 변경되었습니다.')
    const shown = [...rows].map(
      ([id, own]) => [id, own.filter(({ availability }) => availability === 'available')] as const,
    )
    // A video with no available day is left out, instead of appearing with an empty list.
    return Object.fromEntries(shown.filter(([, own]) => own.length > 0))
  }

  async ownLifespans(): Promise<OwnLifespans> {
    const context = this.#context()
    const lifespans = await this.#service.lifespans()
    // Lifespans read for the account of before must not reach the caller as those of the present
    // one.
    if (context !== this.#context()) throw new Error('영상 생존 이력 조회 중 계정 연결이 변경되었습니다.')
    return lifespans
  }

  /** Sends the server, once, what this computer recorded before there was one. */
  uploadOlderRows(): Promise<void> {
    const { session, log } = this.#parts
    const { epoch } = session.lanes
    // Callers of the same epoch share one upload. A new epoch starts its own, and the older one
    // fails at its next guard.
    if (this.#upload?.epoch === epoch) return this.#upload.run
    const run = this.#uploadAll(epoch)
      .catch((error: unknown) => {
        // A failure caused by the change of account isn't worth a warning; the error is passed on
        // either way.
        if (epoch === session.lanes.epoch) {
          log.warn('monitor-sync', 'legacy snapshot import deferred', { message: messageOf(error) })
        }
        throw error
      })
      .finally(() => {
        // An older upload that ends late must not clear the entry of a newer one.
        if (this.#upload?.run === run) this.#upload = null
      })
    this.#upload = { epoch, run }
    return run
  }

  async #uploadAll(epoch: number): Promise<void> {
    const { session } = this.#parts
    const owner = this.#owner()
    const guard = () => {
      if (!session.lanes.connected || epoch !== session.lanes.epoch) throw new Error('snapshot import account changed')
    }
    // One kind after the other: if the channels fail, the videos aren't tried until the next
    // upload.
    await this.#uploadKind(this.#channels, owner, guard)
    await this.#uploadKind(this.#videos, owner, guard)
  }

  async #uploadKind<Row extends DatedRow>(files: SnapshotFiles<Row>, owner: string, guard: () => void): Promise<void> {
    const rows = await files.olderRows(owner)
    // Null means already uploaded. An empty list goes on and is noted as uploaded without a
    // request.
    if (rows === null) return
    const { kind } = files
    for (const slice of slicesOf(rows, uploadSize)) {
      guard()
      const p_rows = slice.map(({ id, row }) => {
        // The availability is left out of the request; `readLegacyRow` lets only available videos
        // through in any case.
        const { availability: _known, ...fields } = kind.rowFields(row)
        // A day without a time is read as midnight UTC, which becomes the time of observation.
        return { [`${kind.name}_id`]: id, d: row.d, ...fields, observed_at: isoTime(Date.parse(row.d)) }
      })
      await this.#parts.session.ask(`monitor_${kind.name}_snapshots_upsert`, { p_rows }, 'snapshot')
      guard()
    }
    // Needed even after the loop's own guards, since with no rows the loop never runs. The note
    // comes last, so an upload that broke off starts again from its first slice.
    guard()
    await files.noteUploaded(owner)
  }

  async #readRows<Row extends DatedRow>(
    files: SnapshotFiles<Row>,
    ids: readonly string[],
    changedText: string,
  ): Promise<RowsById<Row>> {
    if (ids.length === 0) return new Map()
    const context = this.#context()
    const owner = this.#owner()
    const rows = await this.#service.get(files.kind, ids)
    if (context !== this.#context()) throw new Error(changedText)
    // Passing the asked ids as replaced removes their local rows first, so a channel or video for
    // which the server has nothing ends up with nothing here too.
    await files.merge(owner, rows, ids)
    // The screen needn't wait for the disk.
    void files.save(owner)
    return rows
  }

  /** A run of the same account and session is shared. */
  #collect<Row extends DatedRow>(work: DailyWork<Row>): Promise<void> {
    const { name } = work.files.kind
    const context = this.#context()
    const running = this.#runs.get(name)
    if (running?.context === context) return running.run
    const run = this.#runDaily(work, context).finally(() => {
      // A run of an earlier context may end after its successor has started, and must leave that
      // entry in place.
      if (this.#runs.get(name)?.run === run) this.#runs.delete(name)
    })
    this.#runs.set(name, { context, run })
    return run
  }

  async #runDaily<Row extends DatedRow>(work: DailyWork<Row>, context: string): Promise<void> {
    const { session, log } = this.#parts
    // Without a session the call still resolves, with a warning and no retry.
    if (!session.installed) {
      const message = `daily ${work.files.kind.name} snapshot server unavailable`
      log.warn('monitor', message, { message: snapshotServerMissing })
      return
    }
    await runDaily(work, {
      ...this.#parts,
      service: this.#service,
      owner: this.#owner(),
      // Compares with the context in which the run was asked for, not the one in which it happens
      // to continue.
      isCurrent: () => context === this.#context(),
      retryAt: (kind, due) => this.#retryAt(kind, due, context),
    })
  }

  /** One retry of each kind, the soonest. */
  #retryAt(kind: SnapshotKindName, wanted: number, context: string): void {
    const { timers, log } = this.#parts
    // A retry that isn't a finite time, or that comes from an earlier context, is ignored.
    if (!Number.isFinite(wanted) || context !== this.#context()) return
    // At least one second ahead, so a time already past can't make runs follow each other without
    // a pause.
    const due = Math.ceil(Math.max(wanted, timers.now() + 1_000))
    const waiting = this.#retries.get(kind)
    // With a retry waiting in 5 seconds, one wanted in 15 minutes is dropped; the other way round,
    // the waiting one is cancelled and replaced.
    if (waiting && waiting.due <= due) return
    waiting?.timer.cancel()
    // The cut is at about 24.8 days, the longest delay that `setTimeout` takes.
    const timer = timers.after(Math.min(due - timers.now(), 2 ** 31 - 1), () => {
      // Removed before the new run starts, so that this run can set a retry of its own.
      this.#retries.delete(kind)
      if (context !== this.#context()) return
      const run = kind === 'channel' ? this.collectChannels() : this.collectVideos()
      run.catch((error: unknown) => {
        log.warn('monitor', `${kind} snapshot retry failed`, { message: messageOf(error) })
      })
    })
    this.#retries.set(kind, { due, timer })
  }

  #owner(): string {
    return snapshotOwnerKey(this.#parts.store.owner)
  }

  #context(): string {
    // A change in any of the three parts gives another text, and that ends or rejects work begun
    // under the old one.
    return [this.#owner(), this.#parts.store.generation, this.#sessions].join(' ')
  }
}
