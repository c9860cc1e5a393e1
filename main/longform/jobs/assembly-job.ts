import { join } from 'node:path'
import { isRunToken } from '../../../common/app/run-token.ts'
import { messageOf } from '../../../common/error-message.ts'
import {
  isRecord,
  type JsonRecord,
  listOf,
  parseJson,
  recordOf,
  textOrNull,
  textsOf,
} from '../../../common/json-fields.ts'
import { text } from '../../../common/json-shape.ts'
import type { LongformExecuteRequest } from '../../../common/longform/job-records.ts'
import { editorLabel } from '../../../common/longform/longform-profile.ts'
import { type LongformResult, readLongformResult, voiceUsd } from '../../../common/longform/longform-result.ts'
import { withinLimit } from '../../../common/races.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'
import { longformHeroId } from '../../../common/staff/member-kinds.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { readPatiently } from '../../files/patience.ts'
import { writeExportMarker } from '../../production/export-marker.ts'
import { runLockRefusalMessage } from '../../projects/running/run-locks.ts'
import { setTaskbarProgress } from '../../runner/progress-relay.ts'
import { cancelledByUserError, cancelledErrorCode, runnerErrorCode, StallError } from '../../runner/runner-errors.ts'
import { notifyIfUnfocused } from '../../windows/notify-if-unfocused.ts'
import { deliveredResult } from './delivered-result.ts'
import type { LongformJobs } from './job-parts.ts'

const minute = 60_000
const longformIdleMs = 20 * minute
const longformMaxMs = 4 * 60 * minute
const previousRunWaitMs = 3 * minute

const resumeHint =
  ' — 이미 만든 목소리 줄은 남아 있어서, 이어서 만들면 나머지만 만들어요. 같은 자리에서 또 멈추면 앱을 완전히 껐다 켠 뒤 이어서 만들어 주세요.'
const stallMessage = {
  idle: `제작이 ${longformIdleMs / minute}분 동안 한 걸음도 나아가지 않아 멈췄어요${resumeHint}`,
  max: `제작이 ${longformMaxMs / minute / 60}시간을 넘겨 멈췄어요${resumeHint}`,
}
const stillStopping =
  '앞서 멈춘 제작이 아직 정리되지 않았어요 — 앱을 완전히 껐다 켠 뒤 이어서 만들어 주세요(이미 만든 목소리 줄은 그대로 써요).'

interface Assembly {
  readonly token: string
  /** Settles when the runner is truly done, however the call ended. */
  readonly done: Promise<void>
}

/** Turns written scripts into finished drafts: several at once, but never two in one folder. */
export class Assemblies {
  readonly #parts: LongformJobs
  readonly #running = new Map<string, Assembly>()
  #count = 0

  constructor(parts: LongformJobs) {
    this.#parts = parts
  }

  /** Canonical keys of the folders that are worked in. */
  get folders(): readonly string[] {
    return [...this.#running.keys()]
  }

  async execute(request: LongformExecuteRequest): Promise<LongformResult> {
    const { account, settings, projects, platform, runs, orders, reportReproduceWarning } = this.#parts
    account.requireCurrentAppVersion()
    const { hero, resume, reproduce, run_token, ...asked } = request
    const question = await reportReproduceWarning(request.dir, reproduce === true)
    if (question) throw new Error(question)
    const profile: JsonRecord = { ...request.profile }
    const provider = profileVoiceProvider(profile)
    const speech = {
      ttsProvider: provider,
      ttsApiKey: provider === 'local' ? '' : (settings.readSavedKey(`tts-${provider}`) ?? ''),
    }
    const member = longformHeroId(hero)
    const dirKey = canonicalPathKey(request.dir, platform.system.id)
    const earlierRun = () => this.#earlierRun(dirKey, member, resume === true)
    this.#count += 1
    const token = isRunToken(run_token) ? run_token : `lfx-${platform.timers.now()}-${this.#count}`
    // What the assistant makes lies on no desk, and stands in nobody's ledger.
    const spent = orders.isOrdered(token) ? orders.costsOf(member, token) : () => {}
    for (let earlier = earlierRun(); earlier; earlier = earlierRun()) {
      await this.#end(earlier)
      if (runs.wasCancelled(token)) throw cancelledByUserError()
    }

    // Nothing is awaited between that look and the call, so whoever comes next finds this run.
    const owner = projects.owner()
    const lock = projects.locks.acquireProjectLock(dirKey, { op: 'execute', member, owner, runToken: token })
    if (!lock.ok) throw new Error(runLockRefusalMessage(lock.reason))
    const ended = Promise.withResolvers<void>()
    this.#running.set(dirKey, { token, done: ended.promise })
    const record = projects.records.beginLongformRun({
      dir: request.dir,
      member,
      owner,
      runId: token,
      draftName: request.draftName,
      profile,
      ttsSpeed: request.ttsSpeed ?? null,
      approvedNewChars: request.approvedNewChars ?? null,
    })
    const settle = () => {
      ended.resolve()
      lock.release()
      if (this.#running.get(dirKey)?.token === token) this.#running.delete(dirKey)
      void record.settled()
    }
    try {
      const result = deliveredResult(
        await this.#parts.runner.call(
          'longform.execute',
          {
            ...asked,
            ...speech,
            billing: 'byok',
            export_dir_premiere: projects.workFolders.exportDirFor('premiere', request.dir),
            run_token: token,
          },
          {
            idle: { jobIds: ['longform_execute'], idleMs: longformIdleMs, maxMs: longformMaxMs, runToken: token },
            onSettled: settle,
          },
        ),
      )
      const delivered = await this.#deliver(request.dir, result)
      void record.ok(delivered)
      const made = readLongformResult(delivered)
      spent({ voices: voiceUsd(made.invoice) })
      return made
    } catch (error) {
      const wasCancelled = runnerErrorCode(error) === cancelledErrorCode
      const failure = error instanceof StallError ? new Error(stallMessage[error.stall.kind], { cause: error }) : error
      if (!wasCancelled) this.#notify('롱폼 제작을 마치지 못했어요', '앱에서 이유를 확인해 주세요.')
      // What the application's own end cuts off stays marked as running, so that the next start can say so.
      if (!platform.application.quitting) void record.ended(wasCancelled ? 'aborted' : 'failed', messageOf(failure))
      throw failure
    } finally {
      setTaskbarProgress(this.#parts.windows.mainWindow, null)
    }
  }

  /** Returns the runner's answer; the run itself then fails as cancelled. */
  async cancel(dir: unknown): Promise<unknown> {
    const dirKey = typeof dir === 'string' ? canonicalPathKey(dir, this.#parts.platform.system.id) : ''
    const run = this.#running.get(dirKey)
    return run ? this.#stop(run.token) : { requested: false }
  }

  /** A run that the runner has not been told of yet is stopped by its mark alone. */
  #stop(token: string): Promise<unknown> {
    this.#parts.runs.cancel(token)
    return this.#parts.runner.call('runner.cancel', { target_run_token: token })
  }

  /** The member's own run that must end first. Beside anybody else's work the folder is refused. */
  #earlierRun(dirKey: string, member: 'marlo' | 'kembo', resume: boolean): Assembly | null {
    const decision = this.#parts.projects.locks.decideExecuteLock(dirKey, member, { resume })
    if (decision.kind === 'refuse') throw new Error(runLockRefusalMessage(decision.reason))
    return this.#running.get(dirKey) ?? null
  }

  async #end({ token, done }: Assembly): Promise<void> {
    await this.#stop(token).catch(() => {})
    const ended = done.then(() => true)
    if (!(await withinLimit(ended, previousRunWaitMs, false, this.#parts.platform.timers)))
      throw new Error(stillStopping)
  }

  async #deliver(dir: string, result: JsonRecord): Promise<JsonRecord> {
    const { platform, log, openProject } = this.#parts
    const name = text(result.draftName)
    this.#notify(
      '롱폼 초안이 완성됐어요',
      `${name || '초안'} — 앱에서 결과를 확인하고 ${editorLabel(result.editor)}에서 열어 보세요.`,
    )
    const project = result.editor === 'premiere' ? text(result.projectPath) : ''
    const warnings = [...textsOf(result.warnings)]
    if (project) {
      void writeExportMarker(
        {
          kind: 'premiere',
          outputPath: project,
          workFolder: dir,
          title: name || undefined,
          appVersion: platform.system.version,
          now: platform.timers.now(),
        },
        log,
      )
      const opened = await openProject(project)
      if (!opened.ok) {
        warnings.push(
          `프리미어를 자동으로 열지 못했어요(${opened.error || '알 수 없는 오류'}) — 「프리미어에서 열기」를 누르거나 폴더의 .prproj 파일을 직접 열어 주세요`,
        )
      }
    }
    const thumbTexts = await readThumbTexts(dir)
    return { ...result, warnings, ...(thumbTexts.length > 0 && { thumbTexts }) }
  }

  #notify(title: string, body: string): void {
    const { windows, platform } = this.#parts
    void notifyIfUnfocused(windows.mainWindow, { title, body }, platform.notifications)
  }
}

/** Phrases for the thumbnail; a missing or damaged file only costs them. */
async function readThumbTexts(dir: string) {
  const file = await readPatiently(join(dir, 'thumbs.json'), 'utf8').catch(() => '')
  return listOf(recordOf(parseJson(file)).options)
    .filter(isRecord)
    .map(({ top, bottom }) => ({ top: textOrNull(top) ?? '', bottom: textOrNull(bottom) ?? '' }))
    .filter(({ top, bottom }) => top !== '' || bottom !== '')
}
