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

export type WriteStart = { readonly ok: true } | { readonly ok: false; readonly message: string }

/** Follows one script write. Only its start can say no; every other event does its work and never fails. */
export interface LongformWriteRecord {
  start(): Promise<WriteStart>
  /** The runner has prepared the source material. */
  prepared(result: unknown): Promise<void>
  noteJobId(jobId: unknown): void
  /** The script files are on the disk. What they have cost must be known also when nobody lives to see the end. */
  filesWritten(costUsd?: number): Promise<void>
  ok(outcome: { readonly written: JsonRecord; readonly profile: JsonRecord | null }): Promise<void>
  /** What was spent counts, whatever became of the script. */
  ended(outcome: 'failed' | 'aborted', message: unknown, costUsd?: number): Promise<void>
}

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

const summaryLimit = 1_000

/** Begins the record and its start at once. */
export function beginLongformWriteRecord(request: LongformWriteRequest, parts: WriteRecordParts): LongformWriteRecord {
  const { records, texts, log, now } = parts
  const { dir, member, url } = request
  const inQueue = records.recordEventQueue('write')
  const createdAt = now()
  const isoNow = () => new Date(now()).toISOString()
  const writeMs = () => Math.max(0, Math.round(now() - createdAt))

  let context: RecordContext | null = null
  let backupRev: number | null = null
  let filesAt: string | null = null
  let usdSoFar: number | null = null
  let jobId: string | null = null
  let finished = false

  let earlier: { readonly usd: number | null } | null = null
  /** A script that is written anew has cost what it did before as well. */
  const costWith = (manifest: JsonRecord, cost: unknown): number | null => {
    // Only as the first record finds it: later ones hold what this script has cost so far.
    earlier ??= { usd: url === '' ? numberOrNull(recordOf(recordOf(manifest.state).write).usd) : null }
    const costUsd = numberOrNull(cost) ?? usdSoFar
    return earlier.usd === null ? costUsd : earlier.usd + (costUsd ?? 0)
  }

  /** Runs the event while there is a project to record it in. */
  const event = (run: (context: RecordContext) => Promise<void>) =>
    inQueue(async () => {
      if (context) await run(context)
    }, undefined)
  const finalEvent = (run: (context: RecordContext) => Promise<void>) =>
    event(async (current) => {
      if (finished) return
      finished = true
      await run(current)
    })

  const begin = async (): Promise<WriteStart> => {
    const loaded = await records.loadRecordContext(dir, member, parts.owner())
    if (loaded === 'mismatch') return { ok: false, message: otherMemberMessage }
    // An unreadable manifest may belong to a project with a script: without a backup that must not be written over.
    if (loaded === 'io_error') return { ok: false, message: backupMessage }
    if (loaded === null) return { ok: true }
    try {
      backupRev = await backupScriptFiles(dir, loaded.rev)
    } catch (error) {
      log.info('main', '[recent] 대본 백업 실패 — 집필 전에 멈춤', { code: errorCode(error) })
      return { ok: false, message: backupMessage }
    }
    context = loaded
    return { ok: true }
  }

  const recordStart = async (current: RecordContext) => {
    const videoId = url === '' ? null : videoIdFromUrl(url)
    if (url !== '') current.videoId = videoId
    current.stage = 'writing'
    current.status = 'running'
    await records.patchRecord(current, 'write.start', (manifest) => {
      const revisions = wholeNumberOrNull(recordOf(recordOf(manifest.state).write).revisions) ?? 0
      const write = {
        status: 'running',
        mode: request.mode,
        startedAt: isoNow(),
        endedAt: null,
        bootId: parts.manifests.currentBootId,
        filesAt: null,
        backupRev,
      } as const
      const changed =
        url === ''
          ? withLongformState(manifest, { write: { ...write, revisions: revisions + 1 } })
          : withLongformState(manifest, {
              write,
              source: { url, videoId, origin: request.sourceFile === null ? 'youtube' : 'user_file' },
            })
      return { ...changed, stage: 'writing', status: 'running' }
    })
    await records.refreshRecentEntry(current, { force: false })
  }

  const keepsRecords = hasRecentProjects(memberKinds[member])
  const begun = keepsRecords
    ? inQueue(begin, { ok: false, message: backupMessage })
    : Promise.resolve({ ok: true } as const)
  const recorded = event(recordStart)
  const started = Promise.all([begun, recorded]).then(([answer]) => answer)

  return {
    start: () => started,

    prepared: (result) =>
      event(async (current) => {
        if (!isRecord(result)) return
        const source = preparedSource(result)
        await records.patchRecord(current, 'write.prepared', (manifest) => withLongformState(manifest, { source }))
      }),

    noteJobId: (value) => {
      if (typeof value === 'string' && /^[\w-]{1,80}$/.test(value)) jobId = value
    },

    filesWritten: (costUsd) =>
      event(async (current) => {
        filesAt = isoNow()
        usdSoFar = numberOrNull(costUsd)
        const title = await projectTitleOf(dir)
        Object.assign(current, { title, stage: 'scripted' })
        await records.patchRecord(current, 'write.files', (manifest) => ({
          ...withLongformState(manifest, {
            write: { filesAt, ...(usdSoFar !== null && { usd: costWith(manifest, usdSoFar) }) },
          }),
          title,
          stage: 'scripted',
        }))
        await records.refreshRecentEntry(current, { force: true })
      }),

    ok: ({ written, profile }) =>
      finalEvent(async (current) => {
        const endedAt = isoNow()
        if (filesAt === null && (await hasWholeScript(dir))) filesAt = endedAt
        const outcome = { title: await projectTitleOf(dir), stage: 'scripted', status: 'stopped' } as const
        Object.assign(current, outcome)
        await records.patchRecord(current, 'write.ok', (manifest) => {
          const hasPinned = isRecord(recordOf(manifest.state).pinned)
          const changed = withLongformState(manifest, {
            write: {
              status: 'ok',
              endedAt,
              ...(filesAt === null ? {} : { filesAt }),
              usd: costWith(manifest, written.costUsd),
              tokensIn: numberOrNull(written.tokensIn),
              tokensOut: numberOrNull(written.tokensOut),
              turns: numberOrNull(written.turns),
              model: textOrNull(written.model)?.slice(0, 80) ?? null,
              writeMs: writeMs(),
              summary: texts.recordText(written.summary, summaryLimit),
              ...(profile && {
                names: { channelName: name(profile.channelName), personaName: name(profile.personaName) },
              }),
            },
            ...(profile && !hasPinned && { pinned: pinnedFromProfile(profile) }),
          })
          const ledger = jobId === null ? {} : { ledger: { ...recordOf(manifest.ledger), writeJobId: jobId } }
          return { ...changed, ...ledger, ...outcome }
        })
        await records.refreshRecentEntry(current, { force: true })
      }),

    ended: (outcome, message, costUsd) =>
      finalEvent(async (current) => {
        const restored = backupRev !== null && (await restoreScript(dir, backupRev, log))
        const { stage, status } = restored
          ? atRest(current.before)
          : {
              stage: filesAt === null ? 'created' : 'scripted',
              status: outcome === 'aborted' ? ('stopped' as const) : ('failed' as const),
            }
        Object.assign(current, { stage, status })
        const summary = texts.recordText(message, summaryLimit)
        await records.patchRecord(current, `write.${outcome}`, (manifest) => ({
          ...withLongformState(manifest, {
            write: {
              status: outcome,
              endedAt: isoNow(),
              usd: costWith(manifest, costUsd),
              writeMs: writeMs(),
              summary,
            },
          }),
          stage,
          status,
        }))
        await records.refreshRecentEntry(current, { force: false })
      }),
  }
}

/** What the runner says of the material; what it does not say leaves the stored values alone. */
function preparedSource(result: JsonRecord): JsonRecord {
  const { fingerprint } = result
  const source = {
    file: isProjectFileName('sourceFile', result.source),
    sizeBytes: positiveNumber(result.sourceSize),
    durationSec: positiveNumber(result.durationSec),
    height: positiveNumber(result.sourceHeight),
    fingerprint: typeof fingerprint === 'string' && /^[0-9a-f]{16,128}$/.test(fingerprint) ? fingerprint : null,
  }
  return Object.fromEntries(Object.entries(source).filter(([, value]) => value !== null))
}

/** Where the project stood before. A write that a crash cut short may have left it marked as being written. */
function atRest({ stage, status }: RecordContext['before']): RecordContext['before'] {
  return { stage: stage === 'writing' ? 'scripted' : stage, status: status === 'running' ? 'stopped' : status }
}

async function restoreScript(dir: string, rev: number, log: Pick<Logger, 'info'>): Promise<boolean> {
  try {
    return await restoreScriptFiles(dir, rev)
  } catch (error) {
    log.info('main', '[recent] 대본 되돌리기 실패', { code: errorCode(error) })
    return false
  }
}

function name(value: unknown): string {
  return (textOrNull(value) ?? '').slice(0, 120)
}
