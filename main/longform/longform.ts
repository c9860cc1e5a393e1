import { join } from 'node:path'
import type { UnderRunToken } from '../../common/app/run-token.ts'
import { messageOf } from '../../common/error-message.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { flag, list, number, numberOrNull, type Reader, shape, text } from '../../common/json-shape.ts'
import type {
  LongformExecuteRequest,
  LongformPrefetchState,
  LongformSourceResult,
  LongformTtsPlan,
  LongformWriteArgs,
  TeodinProduceRequest,
} from '../../common/longform/job-records.ts'
import type { TasteMemoryOp } from '../../common/longform/taste-memory.ts'
import type { MovieReviewRerunPlan } from '../../common/projects/movie-review-state.ts'
import { KeyedSingleFlight } from '../../common/races.ts'
import type { Core } from '../app-core/core.ts'
import { writtenPathKey } from '../files/local-paths.ts'
import type { Call } from '../operations.ts'
import { runLockRefusalMessage } from '../projects/running/run-locks.ts'
import { Assemblies } from './jobs/assembly-job.ts'
import type { LongformJobs, LongformParts } from './jobs/job-parts.ts'
import { MovieReviews } from './jobs/movie-review-job.ts'
import { ScriptWriter } from './jobs/write-job.ts'
import { scriptRulesFile } from './prompts/rules-file.ts'
import { ensureTasteFolders } from './taste/taste-files.ts'
import { createTasteMemory } from './taste/taste-memory.ts'
import { tasteMemoryServer } from './taste/taste-server.ts'

const ttsPlanTimeoutMs = 5 * 60_000

const readTtsPlan: Reader<LongformTtsPlan> = shape<LongformTtsPlan>({
  planErrors: list(text),
  newChars: number,
  changedLines: number,
  missingLines: number,
  estUsd: number,
})

/** What an assembly would need of a folder. */
interface LongformProbe {
  readonly ok: boolean
  readonly missing: readonly string[]
  /** Empty when the folder suggests none. */
  readonly suggestedDraftName: string
}
const readProbe = shape<LongformProbe>({ ok: flag, missing: list(text), suggestedDraftName: text })

const readPrefetch: Reader<LongformPrefetchState> = (value) => {
  const { state, percent } = recordOf(value)
  const known = numberOrNull(percent)
  return { state: text(state), ...(known !== null && { percent: known }) }
}

const sourceVideos = {
  name: '영상',
  extensions: ['mp4', 'mov', 'mkv', 'webm', 'm4v', 'avi', 'ts', 'mts', 'mpg', 'mpeg', 'wmv'],
}

/** Long videos: scripts, assemblies, film reviews, and what the chat PD remembers. */
export function createLongform(core: Core, parts: LongformParts) {
  const { platform, runner, account, log } = core
  const { projects } = parts
  const instructions = join(platform.system.folders.documents, 'TLW 지시서')
  const tasteMemory = createTasteMemory({
    root: instructions,
    email: () => account.session().email || null,
    credential: () => account.deviceCredential(),
    server: (credential) => tasteMemoryServer(account.service, credential),
    warn: (complaint, error) => log.warn('main', `[chatpd-memory] ${complaint}`, { message: messageOf(error) }),
  })
  const jobs: LongformJobs = { ...core, ...parts, tasteMemory }
  const writer = new ScriptWriter(jobs)
  const assemblies = new Assemblies(jobs)
  /** Two downloads into one file would spoil it, as a page that was loaded anew may order them. */
  const sourceFetches = new KeyedSingleFlight<LongformSourceResult>()
  const rules = scriptRulesFile(instructions)
  const reviews = new MovieReviews(jobs)
  parts.accountSwitch.serveProductions(() => ({
    writing: writer.isWriting || reviews.isReviewing,
    assemblingDirs: assemblies.folders,
  }))

  const refuseWhileClearing = () => {
    if (projects.locks.isClearingWorkFolders()) throw new Error(runLockRefusalMessage('clearing'))
  }
  const pickVideo = async (call: Call, title: string) =>
    (await platform.dialogs.open({ title, pick: 'file', filters: [sourceVideos] }, call.window))[0] ?? null

  const operations = {
    longformWrite: (_call: Call, args: LongformWriteArgs) => writer.write(args),
    longformExecute: (_call: Call, request: LongformExecuteRequest) => assemblies.execute(request),
    longformWriteCancel: (_call: Call): void => void writer.cancel(),
    longformExecuteCancel: (_call: Call, request?: { readonly dir?: string }) => assemblies.cancel(request?.dir),
    teodinProduce: (_call: Call, request: TeodinProduceRequest & UnderRunToken) => reviews.produce(request),
    longformProbe: async (_call: Call, request: { readonly dir: string }) => ({
      ...readProbe(await runner.call('longform.probe', { ...request })),
      capcutRunning: await parts.isCapcutRunning(),
    }),
    longformPrefetch: async (_call: Call, { url }: { readonly url: string }) => {
      const parentDir = join(projects.workFolders.workspaceDir(), 'marlo')
      return readPrefetch(await runner.call('longform.prefetch', { url, parentDir }))
    },
    longformTtsPlan: async (
      _call: Call,
      request: { readonly dir: string; readonly provider: string; readonly voiceId: string; readonly speed?: number },
    ) => {
      const { dir, provider, voiceId, speed } = request
      const params = { dir, provider, voiceId, ...(numberOrNull(speed) !== null && { speed }) }
      return readTtsPlan(await runner.call('longform.tts_plan', params, { timeoutMs: ttsPlanTimeoutMs }))
    },
    longformFetchSource: async (_call: Call, { dir }: { readonly dir: string }): Promise<LongformSourceResult> => {
      refuseWhileClearing()
      return sourceFetches.run(writtenPathKey(dir), async () =>
        recordOf(await runner.call('longform.fetch_source', { dir })),
      )
    },
    longformPlaceSource: async (
      call: Call,
      { dir }: { readonly dir: string },
    ): Promise<LongformSourceResult | null> => {
      refuseWhileClearing()
      const sourcePath = await pickVideo(call, '원본 영상 파일 고르기 — 이 프로젝트를 만든 그 영상')
      return sourcePath === null ? null : recordOf(await runner.call('longform.place_source', { dir, sourcePath }))
    },
    longformPickSourceFile: (call: Call) =>
      pickVideo(call, '원본 영상 파일 고르기 — 사제 다운로더로 받은 영상(유튜브에서 받지 않아요)'),

    teodinRerunPlan: (_call: Call, request: JsonRecord): Promise<MovieReviewRerunPlan> => {
      account.requireCurrentAppVersion()
      return projects.records.movieReviews.movieReviewRerunPlan(request, (params) =>
        runner.call('longform.teodin_rerun_plan', params),
      )
    },

    /** The rules by which the chat PD writes; the user may change the file. */
    chatpdSkill: (_call: Call) => rules.read(),
    chatpdOpenSkill: async (_call: Call): Promise<void> => {
      const { path } = await rules.read()
      await platform.shell.openPath(path)
    },
    chatpdMemoryGet: (_call: Call) => tasteMemory.get(),
    chatpdMemoryUpdate: (_call: Call, op: TasteMemoryOp) => tasteMemory.update(op),
    chatpdMemoryOpen: async (_call: Call): Promise<void> => {
      const dir = tasteMemory.dir()
      await ensureTasteFolders(dir)
      await platform.shell.openPath(dir)
    },
  }

  return {
    operations,
    /** The runner's news of an assembly also show in the taskbar. */
    isLongformRunning: () => assemblies.folders.length > 0,
    abortScriptWrite: () => writer.cancel(),
    /** What the user has told the chat PD to remember is on the disk. */
    notesSettled: () => tasteMemory.settled(),
  }
}
