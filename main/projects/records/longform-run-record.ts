/*
 * Records one assembly run in the project's manifest and in the recent-projects entry. The start
 * is queued as soon as the record is made, and it loads the context that the later events share;
 * while that is null they do nothing. Of the two closing events, ok and ended, the first to run
 * wins. Each of them updates the shared context, patches the manifest and then refreshes the
 * recent entry, and settled sends the closing notice.
 */
import { isRecord, type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import { editorKinds, type LongformRun } from '../../../common/projects/longform-state.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'
import type { LongformHeroId } from '../../../common/staff/member-kinds.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import { editorOf, type LongformChanges, pinnedFromProfile, withLongformState } from './longform-changes.ts'
import { machineLocalOf } from './machine-local.ts'
import type { ProjectRecords, RecordContext } from './project-records.ts'
import type { RecordTexts } from './record-text.ts'
import { runsOf, shapeRunResult, withNewRun, withRuns } from './run-results.ts'

export interface LongformRunRequest {
  readonly dir: string
  readonly member: LongformHeroId
  /** Account key; the signed-in account's when left out. */
  readonly owner?: string | null
  /** The run's token. */
  readonly runId: string
  readonly draftName: string
  readonly profile: JsonRecord | null
  readonly ttsSpeed: number | null
  readonly approvedNewChars: number | null
}

/** Follows one assembly run. No event ever fails. */
export interface LongformRunRecord {
  start(): Promise<void>
  ok(result: JsonRecord): Promise<void>
  ended(outcome: 'failed' | 'aborted', message: unknown): Promise<void>
  /** The run is over, however it ended. */
  settled(): Promise<void>
}

export interface RunRecordParts {
  readonly records: ProjectRecords
  readonly manifests: ManifestStore
  readonly texts: RecordTexts
  readonly owner: () => string | null
  readonly deviceId: () => string
  readonly now: () => number
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

/**
 * Shared with the correction of installed drafts, so that both cut a name at the same length
 * before it is stored or compared.
 */
export const draftNameLimit = 200
const errorLimit = 2_000

/** Begins the record and its start at once. */
export function beginLongformRunRecord(request: LongformRunRequest, parts: RunRecordParts): LongformRunRecord {
  const { records, now } = parts
  const { dir, member, runId, profile } = request
  const inQueue = records.recordEventQueue('run')
  // Taken before anything is queued, so the duration includes the time spent loading the context
  // and writing the start.
  const createdAt = now()
  const isoNow = () => new Date(now()).toISOString()
  // A clock that was set back during the run gives 0, not a negative duration.
  const durationMs = () => Math.max(0, Math.round(now() - createdAt))
  let context: RecordContext | null = null
  let finished = false

  const started = inQueue(async () => {
    // Only a left-out owner falls back to the signed-in account; an explicit null is passed on as
    // null.
    const owner = request.owner === undefined ? parts.owner() : request.owner
    const loaded = await records.loadRecordContext(dir, member, owner)
    // Without a manifest of this member that can be read there is nothing to write into.
    if (loaded === null || typeof loaded === 'string') return
    // From here on the later events have something to write into. On the early return above it
    // stays null, and even settled sends no notice.
    context = loaded
    const run: LongformRun = {
      runId,
      status: 'running',
      startedAt: isoNow(),
      endedAt: null,
      bootId: parts.manifests.currentBootId,
      draftName: (textOrNull(request.draftName) ?? '').slice(0, draftNameLimit),
      editor: editorOf(profile?.editor),
      voiceId: textOrNull(profile?.voiceId) ?? '',
      voiceProvider: profile && profileVoiceProvider(profile),
      ttsSpeed: numberOrNull(request.ttsSpeed),
      approvedNewChars: numberOrNull(request.approvedNewChars),
      result: null,
      error: null,
      durationMs: null,
    }
    const progress = { stage: 'assembling', status: 'running' } as const
    // The context carries the new stage and status as well as the manifest, because the refresh
    // below is given the context.
    Object.assign(loaded, progress)
    await records.patchRecord(loaded, 'run.start', (manifest) => {
      const pinned = profile && { pinned: pinnedFromProfile(profile, run.ttsSpeed) }
      // An interrupted script write is closed in the same patch that begins the run. Without a
      // profile the stored pinned settings stay as they are.
      const changed = withLongformState(manifest, { ...cutOffWrite(manifest, run.bootId), ...pinned })
      return { ...withRuns(changed, (runs) => withNewRun(run, runs)), ...progress }
    })
    await records.refreshRecentEntry(loaded, { force: false })
  }, undefined)

  const finalEvent = (run: (context: RecordContext) => Promise<void>) =>
    inQueue(async () => {
      // Checked when the event's turn comes, not when it is called, since the start may still be
      // waiting at that time.
      if (!context || finished) return
      // Set before the work, so a second closing event stays out even if this one fails halfway.
      finished = true
      await run(context)
    }, undefined)
  const changeRun = (manifest: JsonRecord, changes: Partial<LongformRun> | ((run: JsonRecord) => JsonRecord)) =>
    withRuns(manifest, (runs) =>
      runs.map((run) => {
        // Other runs and malformed entries pass through unchanged. If this run is no longer in the
        // list, nothing is added.
        if (!isRecord(run) || run.runId !== runId) return run
        return typeof changes === 'function' ? changes(run) : { ...run, ...changes }
      }),
    )

  return {
    start: () => started,

    ok: (result) =>
      finalEvent(async (current) => {
        // Taken before the first wait, so the work that follows does not push the end time back.
        const endedAt = isoNow()
        const machineLocal = await machineLocalOf(result, parts.deviceId())
        const outcome = { stage: 'made', status: 'done' } as const
        Object.assign(current, outcome)
        // A result without a name keeps the one noted at the start.
        const draftName = textOrNull(result.draftName)?.slice(0, draftNameLimit)
        // An editor that is not among the known kinds is dropped, and the one from the start
        // stays.
        const editor = editorKinds.find((known) => known === result.editor)
        await records.patchRecord(current, 'run.ok', (manifest) => ({
          ...changeRun(manifest, (run) => ({
            ...run,
            status: 'ok',
            endedAt,
            durationMs: durationMs(),
            ...(draftName && { draftName }),
            ...(editor && { editor }),
            result: shapeRunResult(result),
            error: null,
          })),
          machineLocal,
          ...outcome,
        }))
        await records.refreshRecentEntry(current, { force: true })
      }),

    ended: (outcome, message) =>
      finalEvent(async (current) => {
        // The run itself keeps 'aborted', while the project's status says 'stopped'.
        const status = outcome === 'aborted' ? 'stopped' : 'failed'
        // A first estimate from where the project stood before. It holds for the recent entry if
        // the patch gives back no manifest.
        Object.assign(current, { stage: current.before.stage === 'made' ? 'made' : 'scripted', status })
        const error = parts.texts.recordText(message, errorLimit)
        const written = await records.patchRecord(current, `run.${outcome}`, (manifest) => {
          const changed = changeRun(manifest, { status: outcome, endedAt: isoNow(), durationMs: durationMs(), error })
          // Decided by the runs in the manifest at the time of the patch. With one 'ok' run and
          // this one failed, the project stays 'made'; without an 'ok' run it goes back to
          // 'scripted'.
          const hasMade = runsOf(changed).some((run) => recordOf(run).status === 'ok')
          return { ...changed, stage: hasMade ? 'made' : 'scripted', status }
        })
        // The written manifest replaces the estimate, so the recent entry shows the same title and
        // stage as the project.
        if (written) {
          current.title = textOrNull(written.title) ?? current.title
          current.stage = textOrNull(written.stage) ?? current.stage
        }
        await records.refreshRecentEntry(current, { force: false })
      }),

    settled: () =>
      inQueue(async () => {
        // Needs no ok or ended before it, only a context that was loaded.
        if (context) parts.onChanged({ reason: 'run-done', projectId: context.projectId })
      }, undefined),
  }
}

/** The end of a write that an earlier process began and never ended: its script is taken as it lies there. */
function cutOffWrite(manifest: JsonRecord, bootId: string): LongformChanges {
  const write = recordOf(recordOf(manifest.state).write)
  // A running write with this process's own boot id may still be going on, so it is left alone.
  // One with another id, or with none, is closed.
  if (write.status !== 'running' || write.bootId === bootId) return {}
  // The last time known of that write stands in for its end: filesAt if the files were written,
  // otherwise startedAt, otherwise null. The merge keeps its other fields, such as its cost.
  return { write: { status: 'aborted', endedAt: textOrNull(write.filesAt) ?? textOrNull(write.startedAt) } }
}
