import path from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { Reader } from '../../common/json-shape.ts'
import type { ExportTarget } from '../../common/production/export-progress.ts'
import {
  type PremiereExportResult,
  type PremiereProject,
  type RemakeExportRequest,
  type RemakeExportResult,
  type RemakeInstallResult,
  readPremiereProject,
  readRemakeExport,
  readRemakeInstall,
} from '../../common/production/remake-export.ts'
import type { RemakeExportEntry } from '../../common/projects/remake-state.ts'
import type { Call } from '../operations.ts'
import { cancelledByUserError, StallError } from '../runner/runner-errors.ts'
import type { RunnerMethod } from '../runner/runner-methods.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { exportTtsKey } from '../speech/speech-key.ts'
import { writeExportMarker } from './export-marker.ts'
import { type ProductionParts, type RemakeParts, shortUnderWay } from './production-parts.ts'

const minute = 60_000
const remakeIdleMs = 60 * minute
const remakeMaxMs = 4 * 60 * minute

const remakeStallMessage = {
  idle: '내보내기가 60분 동안 한 걸음도 나아가지 않아 멈췄어요 — 이미 녹음한 목소리는 남아 있어서 다시 내보내면 나머지만 만들어요.',
  max: '내보내기가 4시간을 넘겨 멈췄어요 — 이미 녹음한 목소리는 남아 있어서 다시 내보내면 나머지만 만들어요.',
}

const nothingMade = '내보내기가 끝났다는데 만들어진 파일이 없어요 — 다시 내보내 주세요.'

type RemakeExportOutcome = RemakeExportResult | RemakeInstallResult | PremiereExportResult

/** One short can be remade more than once, and each remake has a job of its own. */
const remakeKey = ({ agent_id = '', url, job_id = '' }: RemakeExportRequest): string =>
  JSON.stringify([agent_id, url, job_id])

/** The ways of a finished remake into CapCut and Premiere. */
export function remakeExportOperations(parts: RemakeParts) {
  const { runner, runs, platform, log } = parts
  const alone = soleOrders(shortUnderWay)

  /** The channel monitor moves the video to what has been made. The shorts wizard tells it by rules of its own. */
  const tellMonitor = async (call: Call, { agent_id, url }: RemakeExportRequest, email: string) => {
    if (!agent_id || !email) return
    await parts.markRemade(call, url, email).catch((error: unknown) => {
      log.warn('monitor', 'a remade video was not noted', { message: messageOf(error) })
    })
  }

  /** Makes it once at a time for each editor. `t` is the desk's project. */
  const order = async <Outcome extends RemakeExportOutcome>(
    call: Call,
    target: ExportTarget,
    request: RemakeExportRequest,
    t: string | undefined,
    make: () => Promise<Outcome>,
  ): Promise<Outcome> => {
    const { run_token = '' } = request
    const record = parts.beginExportRecord(t)
    const { email } = parts.account.session()
    const made = await alone(`${target} ${remakeKey(request)}`, make, () => runs.wasCancelled(run_token))
    void tellMonitor(call, request, email)
    const at = new Date(platform.timers.now()).toISOString()
    void record({ target, dest: madeAt(made), at, warnings: made.warnings, style: exportStyle(request) })
    return made
  }

  const runWithRunToken = <Result extends RemakeExportResult | PremiereProject>(
    method: RunnerMethod,
    read: Reader<Result>,
    request: RemakeExportRequest,
  ): Promise<Result> =>
    runs.run(request, async (runToken, wasCancelled) => {
      const params = { ...(await remakeExportParams(parts, request)), run_token: runToken }
      const idle = { jobIds: [method.replace('.', '_')], idleMs: remakeIdleMs, maxMs: remakeMaxMs, runToken }
      const answer = await runner.call(method, params, { idle, wasCancelled }).catch((error: unknown) => {
        throw error instanceof StallError ? new Error(remakeStallMessage[error.stall.kind]) : error
      })
      const result = read(answer)
      // Not awaited, and also for a cancelled export: its files exist and must be found by the clean-up.
      void writeExportMarker(
        {
          ...('project_path' in result
            ? { kind: 'premiere', outputPath: result.project_path }
            : { kind: 'capcut', outputPath: result.draft_path }),
          workFolder: request.work_dir,
          title: request.draft_name,
          appVersion: platform.system.version,
          now: platform.timers.now(),
        },
        log,
      )
      if (wasCancelled()) throw cancelledByUserError()
      if (madeAt(result) === null) throw new Error(nothingMade)
      return result
    })

  return {
    modeCRemakeExport: (call: Call, request: RemakeExportRequest, t?: string) =>
      order(call, 'capcut', request, t, () => runWithRunToken('mode_c.remake_export', readRemakeExport, request)),
    modeCRemakeInstall: (call: Call, request: RemakeExportRequest, t?: string) =>
      order(call, 'install', request, t, () => runWithRunToken('mode_c.remake_install', readRemakeInstall, request)),
    modeCRemakePremiereExport: (call: Call, request: RemakeExportRequest, t?: string) =>
      order(call, 'premiere', request, t, async (): Promise<PremiereExportResult> => {
        const project = await runWithRunToken('mode_c.remake_export_premiere', readPremiereProject, request)
        const opened = await parts.openProject(project.project_path)
        return opened.ok
          ? { ...project, native_status: 'opened' }
          : { ...project, native_status: 'error', native_error: opened.error }
      }),
    modeCRemakeCancel: async (_call: Call, request?: { readonly agentId?: string }) => {
      const tokens = runs.cancelMember(request?.agentId ?? '')
      // An export whose call has not been sent yet is unknown to the runner; its mark alone stops it.
      await Promise.allSettled(tokens.map((token) => runner.call('runner.cancel', { target_run_token: token })))
      return { requested: tokens.length > 0 }
    },
  }
}

/** What a project remembers of how an export was made. */
function exportStyle(request: RemakeExportRequest): RemakeExportEntry['style'] {
  const { tts_provider = null, tts_voice = null, tts_speed = null, na_line_indices = [], layout, cut_media } = request
  return {
    ttsProvider: tts_provider,
    ttsVoice: tts_voice,
    ttsSpeed: tts_speed,
    naLines: na_line_indices.length,
    hasLayout: layout !== undefined,
    cutMedia: cut_media?.length ?? 0,
  }
}

/** Null when nothing was made, whatever the answer says. */
function madeAt(made: RemakeExportResult | RemakeInstallResult | PremiereProject): string | null {
  if ('project_path' in made) return made.project_path || null
  return ('installed_path' in made && made.installed_path) || made.draft_path || null
}

/** The page's request, completed with what only the service process knows. */
async function remakeExportParams(parts: ProductionParts, request: RemakeExportRequest): Promise<JsonRecord> {
  await parts.voicePresets.refreshVoicePresetsNow()
  const { extra_original_paths: _replaced, ...asked } = request
  const originals = await extraOriginalPaths(parts, request)
  return parts.voicePresets.withPresetModel({
    ...asked,
    ...(await parts.account.deviceTokenParam()),
    billing: 'byok',
    tts_api_key: exportTtsKey(parts.readSavedKey, request.tts_provider),
    ...(originals.length > 0 && { extra_original_paths: originals }),
    ...parts.exportFolders.exportDirParams(request.work_dir),
    export_marker_app_version: parts.platform.system.version,
  })
}

/** The library's films, those beside the originals that were matched first. */
async function extraOriginalPaths(parts: ProductionParts, request: RemakeExportRequest): Promise<readonly string[]> {
  const clips = request.original_clips ?? []
  const folders = new Set(clips.flatMap((clip) => (clip.file_path ? [path.dirname(clip.file_path)] : [])))
  const files = await parts.library.completedFiles()
  const isNear = (file: string) => folders.has(path.dirname(file))
  return [...files.filter(isNear), ...files.filter((file) => !isNear(file))]
}
