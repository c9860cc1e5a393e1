import { join } from 'node:path'
import { messageOf } from '../../../common/error-message.ts'
import { recordOf } from '../../../common/json-fields.ts'
import { list, number, type Reader, shape, text, words } from '../../../common/json-shape.ts'
import type {
  LongformPrep,
  LongformWriteArgs,
  WriterEvent,
  WriterResult,
} from '../../../common/longform/job-records.ts'
import { defaultLongformProfile, longformProfileOf } from '../../../common/longform/longform-profile.ts'
import { tasteMemorySelection } from '../../../common/longform/taste-memory.ts'
import { importedScriptLock } from '../../../common/projects/imported-script-lock.ts'
import { sleep } from '../../../common/races.ts'
import { profileVoiceProvider } from '../../../common/speech/voice-provider.ts'
import { longformHeroId } from '../../../common/staff/member-kinds.ts'
import { atomicWrite } from '../../files/atomic-write.ts'
import { removePatiently } from '../../files/patience.ts'
import { runLockRefusalMessage } from '../../projects/running/run-locks.ts'
import { cancelledErrorCode, runnerErrorCode } from '../../runner/runner-errors.ts'
import { loadAgentQuery } from '../writer/agent-library.ts'
import { missingGeminiKey } from '../writer/oneshot-writer.ts'
import { abortedSummary } from '../writer/write-request.ts'
import { heroReadinessProblem, type WriterParts, writeLongformScript } from '../writer/write-script.ts'
import type { LongformJobs } from './job-parts.ts'
import { longformToolPaths } from './tool-paths.ts'

const minute = 60_000
const prepareTimeoutMs = 60 * minute
const lengthPreviewTimeoutMs = minute

const readPrep: Reader<LongformPrep> = shape<LongformPrep>({
  sheets: list(text),
  subsClean: text,
  subsTimed: text,
  durationSec: number,
  title: words,
  channel: words,
  source: text,
  warnings: list(text),
})

const messages = {
  stillEnding:
    '앞서 받던 영상을 마저 정리하고 있어요 — 잠시 뒤(보통 1~2분) 다시 눌러주세요. 앱을 껐다 켤 필요는 없어요.',
  alreadyWriting: 'Marlo PD 가 이미 다른 대본을 쓰고 있어요.',
  noMaterial: '영상의 자막과 장면을 받지 못했어요 — 잠시 뒤 다시 맡겨 주세요(대본 값은 나가지 않았어요).',
  noRoom:
    '작업 폴더에 대본을 저장할 수 없어요 — 디스크에 남은 공간이 있는지, 다른 프로그램이 폴더를 잡고 있는지 확인한 뒤 다시 맡겨 주세요(대본 값은 나가지 않았어요).',
  oldProcessor: [
    '이 컴퓨터의 CPU 는 AVX2 를 지원하지 않아 무료 목소리(자체 무료 엔진)로는 만들 수 없어요 — 피시오디오 목소리로 바꾸면 만들 수 있어요(기본 엔진은 무료예요).',
    '① 녹음실 → 피시오디오 탭에서 목소리를 고르고 「☆ 즐겨찾기」를 눌러 담아 주세요(API 키가 없으면 그 탭에서 먼저 넣어 주세요).',
    '② 「🎨 API 등록 및 스타일」의 「바꾸기」 → 맨 위 「⭐ 내 즐겨찾기」에서 그 목소리를 고른 뒤 다시 맡겨 주세요.',
  ].join('\n'),
} as const

/**
 * The video platform refuses in the same words as an AI, so what failed is named as the downloader does. What was written
 * for the user stays as it is, and so does their own stop.
 */
function namingTheDownload(error: unknown): never {
  const message = messageOf(error)
  if (runnerErrorCode(error) === cancelledErrorCode || /[가-힣]/.test(message)) throw error
  throw new Error(`[download] ${message}`, { cause: error })
}

/** A script that is written from nothing would cost like any other. */
const hasMaterial = ({ subsClean, subsTimed, sheets }: LongformPrep) =>
  subsClean !== '' || subsTimed !== '' || sheets.length > 0

const scriptBytes = 1024 * 1024

/** Asked before a script is paid for: the video that has just been fetched may have filled the disk. */
async function hasRoomForScript(dir: string): Promise<boolean> {
  const path = join(dir, 'room-for-script.tmp')
  try {
    await atomicWrite(path, Buffer.alloc(scriptBytes))
    await removePatiently(path)
    return true
  } catch {
    return false
  }
}

/** One script is written at a time, whichever desk asks: the slot stays taken until the writer and its download are over. */
export class ScriptWriter {
  readonly #parts: LongformJobs
  #current: AbortController | null = null

  constructor(parts: LongformJobs) {
    this.#parts = parts
  }

  /** A script is being written, and nobody has stopped it. */
  get isWriting(): boolean {
    return this.#current !== null && !this.#current.signal.aborted
  }

  /** False when nothing is stopped. */
  cancel(): boolean {
    if (!this.isWriting) return false
    this.#current?.abort()
    return true
  }

  async write(args: LongformWriteArgs): Promise<WriterResult> {
    this.#parts.account.requireCurrentAppVersion()
    if (this.#current) throw new Error(this.isWriting ? messages.alreadyWriting : messages.stillEnding)
    if (this.#parts.projects.locks.isClearingWorkFolders()) throw new Error(runLockRefusalMessage('clearing'))
    const readiness = heroReadinessProblem(args.hero, args.constitution ?? '')
    if (readiness) throw new Error(readiness)

    // Taken before anything is waited for: two desks that ask at once must not both get through.
    const abort = new AbortController()
    this.#current = abort
    const { run_token = '' } = args
    const { runs, orders } = this.#parts
    // Wherever it was stopped, the next start has nothing to say of it, though its download may go on until then.
    abort.signal.addEventListener('abort', () => orders.stopped(run_token))
    runs.stopOf(run_token)?.addEventListener('abort', () => abort.abort())
    if (runs.wasCancelled(run_token)) abort.abort()
    const free = () => {
      if (this.#current === abort) this.#current = null
    }
    try {
      await this.#refuseBeforeCosts(args)
    } catch (error) {
      free()
      throw error
    }
    if (abort.signal.aborted) {
      free()
      return { ok: false, summary: abortedSummary }
    }
    return this.#run(args, abort, free)
  }

  async #refuseBeforeCosts({ dir, url, hero, constitution, reproduce }: LongformWriteArgs): Promise<void> {
    const { projects, settings, runner, reportReproduceWarning } = this.#parts
    const isImported = await projects.recent.isImportedProjectFolder(projects.owner(), dir).catch(() => false)
    const refusal = importedScriptLock({ url, dir }, () => isImported)
    if (refusal) throw new Error(refusal)
    const question = await reportReproduceWarning(dir, reproduce === true)
    if (question) throw new Error(question)
    if (!constitution && !settings.readSavedKey('longform-gemini')?.trim()) throw new Error(missingGeminiKey)
    const profile = settings.readLongformProfile(longformHeroId(hero))
    if (profileVoiceProvider(profile ?? {}) !== 'local') return
    const engine = recordOf(await runner.call('tts.local_status', {}).catch(() => null))
    if (engine.cpu_supported === false) throw new Error(messages.oldProcessor)
  }

  async #run(args: LongformWriteArgs, abort: AbortController, free: () => void): Promise<WriterResult> {
    const { projects, heavyJobs, platform, orders } = this.#parts
    const { dir, url, sourceFile, constitution = '', hero } = args
    const member = longformHeroId(hero)
    const { run_token: token = `lfw-${platform.timers.now()}` } = args
    const lock = projects.locks.acquireMemberLock(member, 'write', token, () => abort.signal.aborted)
    const costs = orders.costsOf(member, token)
    const spent = (usd = 0) => costs({ script: usd })
    const record = projects.records.beginLongformWrite({
      dir,
      member,
      url,
      sourceFile: sourceFile ?? null,
      mode: constitution ? 'agent' : 'oneshot',
    })
    const onEvent = (event: WriterEvent) => orders.tell(token, 'onLongformAgent', event)
    heavyJobs.heavyJobStarted('longform.write')
    /** The download that may go on after the write has failed. */
    let download: Promise<unknown> = Promise.resolve()
    try {
      const start = await record.start()
      if (!start.ok) throw new Error(start.message)
      const prep = await this.#prepare(args, { abort, onEvent, startDownload: (running) => (download = running) })
      if (!abort.signal.aborted && !hasMaterial(prep.prep)) throw new Error(messages.noMaterial)
      if (!abort.signal.aborted && !(await hasRoomForScript(dir))) throw new Error(messages.noRoom)
      void record.prepared(prep.answer)
      for (const warning of prep.prep.warnings) onEvent({ kind: 'status', text: `참고: ${warning}` })
      onEvent({ kind: 'status', text: '재료 준비 완료 — 대본 집필을 시작해요' })
      const result = await this.#writeScript(args, prep.prep, { abort, onEvent, record, spent })
      spent(result.costUsd)
      if (result.ok) {
        // The assembly follows at once, and its own record must find this one closed.
        await record.ok({ written: { ...result }, profile: this.#parts.settings.readLongformProfile(member) })
      } else if (!platform.application.quitting) {
        await record.ended(abort.signal.aborted ? 'aborted' : 'failed', result.summary, result.costUsd)
      }
      return result
    } catch (error) {
      // What the application's own end cuts off stays marked as being written, so that the next start can say so.
      if (!platform.application.quitting) await record.ended('failed', messageOf(error))
      throw error
    } finally {
      heavyJobs.heavyJobEnded('longform.write')
      void download
        .catch(() => {})
        .then(() => {
          free()
          if (lock.ok) lock.release()
        })
    }
  }

  /** Fetches the source. A key that Google refuses ends the write at once, while the download goes on for the next one. */
  async #prepare(
    { dir, url, sourceFile, constitution }: LongformWriteArgs,
    run: {
      readonly abort: AbortController
      readonly onEvent: (event: WriterEvent) => void
      readonly startDownload: (running: Promise<unknown>) => void
    },
  ): Promise<{ readonly prep: LongformPrep; readonly answer: unknown }> {
    const { runner, settings, keyCheck } = this.#parts
    run.onEvent({ kind: 'status', text: '재료 준비 중 — 영상·자막을 받고 있어요' })
    const params = { dir, url, subsRequired: !constitution, ...(sourceFile && { sourceFile }) }
    const download = runner.call('longform.prepare', params, { timeoutMs: prepareTimeoutMs }).catch(namingTheDownload)
    run.startDownload(download)
    const keyProblem = constitution
      ? Promise.resolve(null)
      : keyCheck.quickKeyCheck(settings.readSavedKey('longform-gemini') ?? '').catch(() => null)
    const refuse = (problem: string) => {
      const text = `Marlo PD 대본용 Gemini 키를 구글이 받지 않았어요 — ${problem} 준비물 카드에서 키를 바꾼 뒤 다시 맡겨 주세요(받던 영상은 뒤에서 마저 받아 두어 다시 받지 않아요).`
      run.abort.abort()
      run.onEvent({ kind: 'error', text })
      throw new Error(text)
    }
    const downloaded = download.then(
      () => null,
      () => null,
    )
    const early = await Promise.race([keyProblem, downloaded])
    if (early) refuse(early)
    const answer = await download
    const late = await keyProblem
    if (late) refuse(late)
    return { prep: readPrep(answer), answer }
  }

  async #writeScript(
    { dir, url, note = '', constitution = '', hero, skillsOnce = [] }: LongformWriteArgs,
    prep: LongformPrep,
    run: {
      readonly abort: AbortController
      readonly onEvent: (event: WriterEvent) => void
      readonly record: { filesWritten(costUsd?: number): Promise<void>; noteJobId(jobId: unknown): void }
      readonly spent: (usd?: number) => void
    },
  ): Promise<WriterResult> {
    const { settings, runner, tasteMemory, platform, devEnv } = this.#parts
    const member = longformHeroId(hero)
    const memory = member === 'kembo' ? tasteMemorySelection(await tasteMemory.get(), skillsOnce) : null
    const request = {
      dir,
      url,
      note,
      constitution,
      prep,
      profile: longformProfileOf(settings.readLongformProfile(member)) ?? defaultLongformProfile,
      memory,
      geminiApiKey: settings.readSavedKey('longform-gemini'),
      apiKey: settings.readSavedKey('anthropic'),
      ffmpegPath: longformToolPaths(platform.system, devEnv('KESTRELBY_YTDLP')).ffmpegPath,
      onEvent: run.onEvent,
      abort: run.abort,
      onFilesWritten: (costUsd?: number) => {
        run.spent(costUsd)
        void run.record.filesWritten(costUsd)
      },
      onJobId: (jobId: string) => run.record.noteJobId(jobId),
      previewLength: (folder: string) =>
        runner.call('longform.length_preview', { dir: folder }, { timeoutMs: lengthPreviewTimeoutMs }),
    }
    return writeLongformScript(request, this.#writerParts())
  }

  #writerParts(): WriterParts {
    const { platform, log, gateway, devEnv } = this.#parts
    return {
      gateway,
      log,
      images: platform.images,
      system: platform.system,
      now: platform.timers.now,
      wait: (delayMs) => sleep(delayMs, platform.timers),
      promptFolder: devEnv('KESTRELBY_MARLO_LOCAL') ?? null,
      loadAgentQuery: () => loadAgentQuery(devEnv('KESTRELBY_AGENT_LIBRARY')),
    }
  }
}
