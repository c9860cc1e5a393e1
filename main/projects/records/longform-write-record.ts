/*
 * Records one script write, from the backup of the old script to its success, failure or abort.
 * The constructor queues two steps, loading with backup and then the start record, and start gives
 * the answer of the first. Later events run only if that first step left a context, and of ok and
 * ended only the first to run counts. When a write ends badly, the backup decides whether the
 * project returns to its earlier stage or keeps what this write reached. Costs are noted several
 * times, each time worked out afresh from the manifest as it was loaded.
 */
import { isRecord, type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull, wholeNumberOrNull } from '../../../common/json-shape.ts'
import type { WriteMode } from '../../../common/projects/longform-state.ts'
import { isProjectFileName } from '../../../common/projects/project-files.ts'
import { videoIdFromUrl } from '../../../common/projects/video-id.ts'
import { hasRecentProjects, type LongformHeroId, memberKinds } from '../../../common/staff/member-kinds.ts'
import type { Logger } from '../../app-core/core.ts'
import { errorCode } from '../../files/atomic-write.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import { pinnedFromProfile, positiveNumber, withLongformState } from './longform-changes.ts'
import { type ProjectRecords, projectTitleOf, type RecordContext } from './project-records.ts'
import type { RecordTexts } from './record-text.ts'
import { backupScriptFiles, hasWholeScript, restoreScriptFiles } from './script-backup.ts'

export interface LongformWriteRequest {
  readonly dir: string
  readonly member: LongformHeroId
  /** Address of the source video; empty when the folder's own material is written anew. */
  readonly url: string
  /** A video that the user brought. */
  readonly sourceFile: string | null
  readonly mode: WriteMode
}

/**
 * A refusal carries a message in the user's language; a write that merely goes unrecorded still
 * gets ok.
 */
export type WriteStart = { readonly ok: true } | { readonly ok: false; readonly message: string }

export interface WriteRecordParts {
  readonly records: ProjectRecords
  readonly texts: RecordTexts
  readonly owner: () => string | null
  readonly manifests: Pick<ManifestStore, 'currentBootId'>
  readonly log: Pick<Logger, 'info'>
  readonly now: () => number
}

const otherMemberMessage =
  '이 작업 폴더는 다른 PD 의 프로젝트예요 — 새로 맡기면 새 폴더에서 써요(비용은 나가지 않았어요).'
const backupMessage =
  '대본을 다시 쓰기 전에 지금 대본을 백업하지 못했어요 — OneDrive·백신이 폴더를 잡고 있을 수 있어요. 잠시 뒤 다시 맡겨 주세요(비용은 나가지 않았어요).'

/**
 * Holds for the summary of a finished write and for the message of a failed or aborted one.
 */
const summaryLimit = 1_000

/** Follows one script write. Only its start can say no; every other event does its work and never fails. */
export class LongformWriteRecord {
  readonly #request: LongformWriteRequest
  readonly #parts: WriteRecordParts
  readonly #inQueue: ReturnType<ProjectRecords['recordEventQueue']>
  readonly #createdAt: number
  readonly #started: Promise<WriteStart>
  /** Null where there is no project to record it in. */
  #context: RecordContext | null = null
  /** The script from before, where there was one. */
  #backupRev: number | null = null
  /**
   * Set once the script files are reported as written. A bad end reads it to choose between
   * 'scripted' and 'created'.
   */
  #filesAt: string | null = null
  /**
   * Stands in when a closing event brings no cost of its own.
   */
  #usdSoFar: number | null = null
  /**
   * Kept in memory until the write ends well; only then does it reach the manifest's ledger.
   */
  #jobId: string | null = null
  #isFinished = false

  /** Begins at once. */
  constructor(request: LongformWriteRequest, parts: WriteRecordParts) {
    this.#request = request
    this.#parts = parts
    this.#inQueue = parts.records.recordEventQueue('write')
    this.#createdAt = parts.now()
    // A member whose kind has no recent projects gets ok at once, without loading or backup. The
    // context stays null, so the later events do nothing.
    const keepsRecords = hasRecentProjects(memberKinds[request.member])
    const begun = keepsRecords
      ? this.#inQueue(() => this.#begin(), { ok: false, message: backupMessage })
      : Promise.resolve({ ok: true } as const)
    // Queued right behind the first step, whose context it needs. If the write was refused, there
    // is none and this does nothing.
    const recorded = this.#event((context) => this.#recordStart(context))
    // Waits for the start record too, so a caller that awaits the answer goes on after the
    // manifest was marked as being written, or after that attempt ended.
    this.#started = Promise.all([begun, recorded]).then(([answer]) => answer)
  }

  start(): Promise<WriteStart> {
    return this.#started
  }

  /** The runner has prepared the source material. */
  prepared(result: unknown): Promise<void> {
    return this.#event(async (context) => {
      // A result of another shape is ignored, and the stored source stays.
      if (!isRecord(result)) return
      const source = preparedSource(result)
      const { records } = this.#parts
      await records.patchRecord(context, 'write.prepared', (manifest) => withLongformState(manifest, { source }))
    })
  }

  noteJobId(jobId: unknown): void {
    // Takes 1 to 80 letters, digits, underscores or hyphens. Anything else is ignored, and an id
    // noted earlier stays.
    if (typeof jobId === 'string' && /^[\w-]{1,80}$/.test(jobId)) this.#jobId = jobId
  }

  /** The script files are on the disk. What they have cost must be known also when nobody lives to see the end. */
  filesWritten(costUsd?: number): Promise<void> {
    return this.#event(async (context) => {
      const { records } = this.#parts
      const filesAt = this.#isoNow()
      const usd = numberOrNull(costUsd)
      // Noted in memory before the patch, so the closing event knows of the files even if writing
      // the record fails.
      this.#filesAt = filesAt
      this.#usdSoFar = usd
      const title = await projectTitleOf(this.#request.dir)
      Object.assign(context, { title, stage: 'scripted' })
      // An unknown cost is left out rather than stored as null, which would wipe the amount from
      // earlier writes.
      await records.patchRecord(context, 'write.files', (manifest) => ({
        ...withLongformState(manifest, {
          write: { filesAt, ...(usd !== null && { usd: this.#costWith(context, usd) }) },
        }),
        title,
        stage: 'scripted',
      }))
      await records.refreshRecentEntry(context, { force: true })
    })
  }

  ok({ written, profile }: { readonly written: JsonRecord; readonly profile: JsonRecord | null }): Promise<void> {
    return this.#finalEvent(async (context) => {
      const { records, texts } = this.#parts
      const { dir } = this.#request
      const endedAt = this.#isoNow()
      // If nobody reported the files, the folder is checked for a whole script and the end time is
      // used. If there is none, filesAt is left out and stays null from the start record.
      const filesAt = this.#filesAt ?? ((await hasWholeScript(dir)) ? endedAt : null)
      // The project's status becomes 'stopped' although the write itself is marked 'ok'; the two
      // are separate fields.
      const outcome = { title: await projectTitleOf(dir), stage: 'scripted', status: 'stopped' } as const
      Object.assign(context, outcome)
      await records.patchRecord(context, 'write.ok', (manifest) => {
        // Settings that are already pinned survive a rewrite; the profile fills them only where
        // there are none.
        const hasPinned = isRecord(recordOf(manifest.state).pinned)
        const changed = withLongformState(manifest, {
          write: {
            status: 'ok',
            endedAt,
            ...(filesAt !== null && { filesAt }),
            usd: this.#costWith(context, written.costUsd),
            tokensIn: numberOrNull(written.tokensIn),
            tokensOut: numberOrNull(written.tokensOut),
            turns: numberOrNull(written.turns),
            model: textOrNull(written.model)?.slice(0, 80) ?? null,
            writeMs: this.#writeMs(),
            summary: texts.recordText(written.summary, summaryLimit),
            ...(profile && {
              names: { channelName: name(profile.channelName), personaName: name(profile.personaName) },
            }),
          },
          ...(profile && !hasPinned && { pinned: pinnedFromProfile(profile) }),
        })
        const writeJobId = this.#jobId
        // The other ledger entries are kept. Without a job id the ledger is not touched at all.
        const ledger = writeJobId === null ? {} : { ledger: { ...recordOf(manifest.ledger), writeJobId } }
        return { ...changed, ...ledger, ...outcome }
      })
      await records.refreshRecentEntry(context, { force: true })
    })
  }

  /** What was spent counts, whatever became of the script. */
  ended(outcome: 'failed' | 'aborted', message: unknown, costUsd?: number): Promise<void> {
    return this.#finalEvent(async (context) => {
      const { records, texts, log } = this.#parts
      // Without a backup no restore is tried. A restore that fails counts as not restored, and the
      // project is then marked by what this write reached.
      const isRestored = this.#backupRev !== null && (await restoreScript(this.#request.dir, this.#backupRev, log))
      // A project that was 'made' and 'done' gets both back after a restore. Otherwise an abort
      // after the files were written gives 'scripted' and 'stopped', and a failure before them
      // 'created' and 'failed'.
      const { stage, status } = isRestored
        ? withoutRunningMark(context.before)
        : {
            stage: this.#filesAt === null ? 'created' : 'scripted',
            status: outcome === 'aborted' ? ('stopped' as const) : ('failed' as const),
          }
      Object.assign(context, { stage, status })
      const summary = texts.recordText(message, summaryLimit)
      // The write is marked failed or aborted, with its cost, even when the old script is back;
      // only the project's stage and status return.
      await records.patchRecord(context, `write.${outcome}`, (manifest) => ({
        ...withLongformState(manifest, {
          write: {
            status: outcome,
            endedAt: this.#isoNow(),
            usd: this.#costWith(context, costUsd),
            writeMs: this.#writeMs(),
            summary,
          },
        }),
        stage,
        status,
      }))
      await records.refreshRecentEntry(context, { force: false })
    })
  }

  async #begin(): Promise<WriteStart> {
    const { records, owner, log } = this.#parts
    const { dir, member } = this.#request
    const loaded = await records.loadRecordContext(dir, member, owner())
    if (loaded === 'mismatch') return { ok: false, message: otherMemberMessage }
    // An unreadable manifest may belong to a project with a script: without a backup that must not be written over.
    if (loaded === 'io_error') return { ok: false, message: backupMessage }
    // With no project to record in, the write may go ahead, and the context stays null.
    if (loaded === null) return { ok: true }
    try {
      // Has to be done before start answers, since the answer is what lets the caller write over
      // the script.
      this.#backupRev = await backupScriptFiles(dir, loaded.rev)
    } catch (error) {
      log.info('main', '[recent] 대본 백업 실패 — 집필 전에 멈춤', { code: errorCode(error) })
      return { ok: false, message: backupMessage }
    }
    // Set only after the backup succeeded. After a refusal it stays null, so later events cannot
    // mark a project whose write never began.
    this.#context = loaded
    return { ok: true }
  }

  async #recordStart(context: RecordContext): Promise<void> {
    const { records, manifests } = this.#parts
    const { url, mode, sourceFile } = this.#request
    const videoId = url === '' ? null : videoIdFromUrl(url)
    // A rewrite has no address and keeps the video id that the context was loaded with.
    if (url !== '') context.videoId = videoId
    context.stage = 'writing'
    context.status = 'running'
    await records.patchRecord(context, 'write.start', (manifest) => {
      // Counts the rewrites: a missing count is 0, so the first rewrite stores 1. A write from an
      // address leaves the stored count alone.
      const revisions = wholeNumberOrNull(recordOf(recordOf(manifest.state).write).revisions) ?? 0
      // The end and file times are cleared because the merge would otherwise leave those of the
      // previous write standing beside 'running'. The earlier cost is not named here, so it stays
      // until a new one is noted.
      const write = {
        status: 'running',
        mode,
        startedAt: this.#isoNow(),
        endedAt: null,
        bootId: manifests.currentBootId,
        filesAt: null,
        backupRev: this.#backupRev,
      } as const
      // A rewrite leaves the stored source untouched; a write from an address merges its own into
      // it.
      const changed =
        url === ''
          ? withLongformState(manifest, { write: { ...write, revisions: revisions + 1 } })
          : withLongformState(manifest, {
              write,
              source: { url, videoId, origin: sourceFile === null ? 'youtube' : 'user_file' },
            })
      return { ...changed, stage: 'writing', status: 'running' }
    })
    await records.refreshRecentEntry(context, { force: false })
  }

  /** A script that is written anew has cost what it did before as well. */
  #costWith({ manifest }: RecordContext, cost: unknown): number | null {
    // As it stood before this write, whose own cost is noted more than once.
    const earlier = this.#request.url === '' ? numberOrNull(recordOf(recordOf(manifest.state).write).usd) : null
    // If a rewrite starts at 0.40 and the files are noted at 0.25, 0.65 is stored. A final cost of
    // 0.30 then gives 0.70, not 0.95, because the sum starts again from 0.40.
    const costUsd = numberOrNull(cost) ?? this.#usdSoFar
    // A cost that is not known stays null instead of posing as 0, unless there is an earlier
    // amount to keep.
    return earlier === null ? costUsd : earlier + (costUsd ?? 0)
  }

  #isoNow(): string {
    return new Date(this.#parts.now()).toISOString()
  }

  #writeMs(): number {
    // Counts from the creation of this record, backup included, and never falls below 0 if the
    // clock is set back.
    return Math.max(0, Math.round(this.#parts.now() - this.#createdAt))
  }

  /** Runs the event while there is a project to record it in. */
  #event(run: (context: RecordContext) => Promise<void>): Promise<void> {
    return this.#inQueue(async () => {
      // Looked up inside the queued step, because an event can be called before the first step has
      // set the context.
      if (this.#context) await run(this.#context)
    }, undefined)
  }

  #finalEvent(run: (context: RecordContext) => Promise<void>): Promise<void> {
    return this.#event(async (context) => {
      if (this.#isFinished) return
      // Set before the work, so a late second ending cannot overwrite the first, even if that one
      // fails halfway.
      this.#isFinished = true
      await run(context)
    })
  }
}

/** What the runner says of the material; what it does not say leaves the stored values alone. */
function preparedSource(result: JsonRecord): JsonRecord {
  const { fingerprint } = result
  // A value that fails its check becomes null: a size or length must be above 0, a fingerprint
  // must be 16 to 128 lower-case hex digits.
  const source = {
    file: isProjectFileName('sourceFile', result.source),
    sizeBytes: positiveNumber(result.sourceSize),
    durationSec: positiveNumber(result.durationSec),
    height: positiveNumber(result.sourceHeight),
    fingerprint: typeof fingerprint === 'string' && /^[0-9a-f]{16,128}$/.test(fingerprint) ? fingerprint : null,
  }
  // The nulls must go, since the merge would write them over good values. A sourceSize of 0, for
  // example, leaves the stored sizeBytes in place.
  return Object.fromEntries(Object.entries(source).filter(([, value]) => value !== null))
}

/** Where the project stood before. A write that a crash cut short may have left it marked as being written. */
function withoutRunningMark({ stage, status }: RecordContext['before']): RecordContext['before'] {
  // 'writing' and 'running' become 'scripted' and 'stopped'; 'made' and 'done' pass through
  // unchanged.
  return { stage: stage === 'writing' ? 'scripted' : stage, status: status === 'running' ? 'stopped' : status }
}

async function restoreScript(dir: string, rev: number, log: Pick<Logger, 'info'>): Promise<boolean> {
  try {
    return await restoreScriptFiles(dir, rev)
  } catch (error) {
    // The failure is logged and answered with false, so the caller can still record how the write
    // ended.
    log.info('main', '[recent] 대본 되돌리기 실패', { code: errorCode(error) })
    return false
  }
}

function name(value: unknown): string {
  // A value that is not text becomes an empty string, and a long one is cut to 120 characters.
  return (textOrNull(value) ?? '').slice(0, 120)
}
