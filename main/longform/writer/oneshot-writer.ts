/*
 * Produces an episode's script from prepared subtitles and scene sheets, and sees it through to
 * files in the job folder. Material is gathered first, then the model is asked once or twice until
 * all four files are in an answer. Those are stored before the self-check starts, which gets the
 * same `runTask` and `store` for its repairs. Each answer that arrives is added to the caller's
 * `answers`, from which the costs of every result are summed. A stop is looked for after each
 * writing call.
 */
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { stampedName } from '../../../common/local-time-stamps.ts'
import type { WriterResult } from '../../../common/longform/job-records.ts'
import { aboutMinutesText, type LengthTarget, lengthTargets } from '../../../common/longform/length-targets.ts'
import { narratorNames } from '../../../common/longform/longform-profile.ts'
import { longformSourceFile } from '../../../common/projects/project-files.ts'
import type { AiGateway } from '../../ai-gateway/ai-gateway.ts'
import { finishHint } from '../../ai-gateway/finish-hints.ts'
import { shrinkImageForModel } from '../../ai-gateway/model-image.ts'
import type { Logger } from '../../app-core/core.ts'
import { atomicWrite } from '../../files/atomic-write.ts'
import { busyCodes, errorCode, readPatiently } from '../../files/patience.ts'
import type { Platform } from '../../platform/platform.ts'
import { selfCheckAndFix } from './fix-pass.ts'
import { runLocalPromptTask } from './local-prompts.ts'
import { type ModelAnswer, type RunTask, streamOneshotTask } from './oneshot-task.ts'
import { isExcerpt } from './script-check.ts'
import { parseFileBlocks, readTextOf, type ScriptFiles, scriptFileNames, writeScriptFiles } from './script-files.ts'
import { findSurprises } from './surprises.ts'
import { abortedSummary, type LongformWriteRequest, originText, targetMinutesOf } from './write-request.ts'

export interface OneshotParts {
  readonly gateway: Pick<AiGateway, 'streamAiTask'>
  readonly images: Pick<Platform['images'], 'convert'>
  readonly log: Logger
  readonly now: () => number
  readonly wait: (delayMs: number) => Promise<void>
  /** Folder of a developer's own prompts. */
  readonly promptFolder: string | null
}

/**
 * Thrown before any material is read or any call is made, for the gateway and the local prompts
 * alike.
 */
export const missingGeminiKey =
  'Marlo PD 대본은 본인 제미나이 키로 써요 — 준비물 카드에서 Gemini API 키를 등록해 주세요.'

const sheetsSent = 4
const aborted: WriterResult = { ok: false, summary: abortedSummary }

/**
 * Writes the whole script in one streamed answer, which is asked for once more when a file is missing. Every answer that
 * has come goes into `answers`: it is paid for, whatever becomes of the script.
 */
export async function runOneshotWriter(
  request: LongformWriteRequest,
  parts: OneshotParts,
  answers: ModelAnswer[],
): Promise<WriterResult> {
  const { dir, abort, onEvent } = request
  const { log, now, promptFolder } = parts
  const startedAt = now()
  const status = (text: string) => onEvent({ kind: 'status', text })
  if (!request.geminiApiKey?.trim()) throw new Error(missingGeminiKey)
  status('재료를 읽고 대본을 설계하고 있어요')
  const target = lengthTargets(targetMinutesOf(request))
  const vars = await oneshotVars(request, target, parts)
  // One id serves all gateway calls of a run. It is announced before the first of them, and also
  // in local prompt mode, where no call carries it.
  const jobId = stampedName('marlo', new Date(startedAt))
  request.onJobId?.(jobId)
  if (promptFolder) status(`로컬 프롬프트로 씁니다(${promptFolder}) — 개인 제미나이 키, 저장 즉시 반영`)

  const runTask: RunTask = async (task, taskVars) => {
    const answer = promptFolder
      ? await runLocalPromptTask(promptFolder, task, taskVars, request)
      : await streamOneshotTask(parts.gateway, task, taskVars, request, jobId)
    // The answer is recorded before the caller can look at it or at the abort signal, so a stopped
    // run still counts its cost. A task that throws adds nothing.
    answers.push(answer)
    return answer
  }
  const drawSeed = () => randomBytes(4).toString('hex')

  const seed = drawSeed()
  status(`이번 편 레퍼토리 #${seed} — 편마다 다른 각도로 씁니다`)
  status(`대본 길이 목표 ${target.minutes}분 — 나레이션 ${target.min}~${target.max}줄`)
  await noteLengthTarget(dir, target)

  let answer = await runTask('longform.oneshot', { ...vars, seed })
  if (abort.signal.aborted) return { ...aborted, ...spent(answers) }
  if (missingFiles(answer).length > 0) {
    const reason = answer.finish ? ` · ${answer.finish}` : ''
    status(`대본이 짧게 끝나서 한 번 더 써요(${answer.text.length}자${reason})`)
    // A fresh seed replaces the first one, while all other variables stay the same.
    const second = await runTask('longform.oneshot', { ...vars, seed: drawSeed() })
    if (abort.signal.aborted) return { ...aborted, ...spent(answers) }
    // A whole second answer wins even when it is shorter. If both lack files, the longer one is
    // kept for the report: with 9,000 letters first and 4,000 after, the first stays.
    if (missingFiles(second).length === 0 || second.text.length > answer.text.length) answer = second
  }
  // Taken from the latest writing answer, whichever of the two was kept, and before the self-check
  // can add answers of its own.
  const model = answers.at(-1)?.model
  const missing = missingFiles(answer)
  // This return comes before anything is stored, so an incomplete answer doesn't overwrite script
  // files already in the folder.
  if (missing.length > 0) {
    log.warn('main', '[marlo/oneshot] 대본이 짧게 끝남', {
      missing,
      finish: answer.finish || 'STOP',
      length: answer.text.length,
      retried: true,
      beginning: answer.text.slice(0, 120).replaceAll(/\s+/g, ' '),
    })
    return { ok: false, summary: shortAnswerSummary(answer.finish), ...spent(answers, model) }
  }

  const { files, rejected } = parseFileBlocks(answer.text)
  if (rejected.length > 0) log.warn('main', '[marlo/files] 허용 안 된 파일 블록을 버림', { rejected })
  const store = (script: ScriptFiles) => writePaidScript(request, script, parts)
  await store(files)
  // The cost up to this point; repairs in the self-check can still raise the final sum.
  request.onFilesWritten?.(spent(answers).costUsd)

  const checked = await selfCheckAndFix(request, target, { runTask, log, store })
  if (checked === 'aborted') return { ...aborted, ...spent(answers, model) }
  // Without matching anchors the scenes have no place, so the run counts as failed although its
  // files are already stored.
  if (checked.anchors.length > 0) {
    const summary = `장면 앵커를 대본 줄에 못 맞췄어요(${checked.anchors.length}건). 다시 시도해 주세요.`
    return { ok: false, summary, ...spent(answers, model) }
  }
  const { preview, remaining } = checked
  const costs = spent(answers, model)
  const length =
    preview && preview.planErrors.length === 0
      ? ` · 예상 완성 길이 ${aboutMinutesText(preview.estSec)}(목표 ${target.minutes}분)`
      : ''
  // Excerpts are material for the model, not faults: three findings with five excerpt blocks count
  // as 3.
  const left = remaining.filter((entry) => !isExcerpt(entry)).length
  const harmless = left > 0 ? ` · 줄·육성 규칙 ${left}건은 조립에 지장 없어요` : ''
  status(`집필 ${((now() - startedAt) / 60_000).toFixed(1)}분 · $${costs.costUsd.toFixed(2)}${length}${harmless}`)
  const result: WriterResult = { ok: true, summary: '완료', ...costs }
  // Stopped and failed runs return above without this event, and their callers learn of it from
  // the result alone.
  onEvent({ kind: 'done', ...result })
  return result
}

/**
 * A block counts as soon as its start mark is there, even without an end mark. This therefore says
 * nothing about whether the contents are complete.
 */
const missingFiles = ({ text }: ModelAnswer) => {
  const { files } = parseFileBlocks(text)
  return scriptFileNames.filter((name) => !files.has(name))
}

function shortAnswerSummary(finish: string): string {
  // The hint follows a full stop directly, which is why the fallback text begins with a space.
  const hint = finishHint(finish, 'longform') || ' 가끔 이런 일이 있는데, 같은 링크로 다시 맡기면 보통 정상으로 나와요.'
  return `AI가 대본을 쓰다가 중간에 멈췄어요 — 두 번 시도했는데 두 번 다 짧게 끝났어요.${hint} 그래도 또 이러면 Ctrl+Shift+D 를 눌러 「파일로 저장」한 지원 로그를 보내 주세요.`
}

const storeRetryMs = 5_000
/**
 * No wait follows the last try, so 120 tries make 119 pauses of 5 s, a little under ten minutes
 * besides the writing itself.
 */
const storeTries = 120

/** The script is paid for: a folder that is locked or full for some minutes is waited out. */
async function writePaidScript(
  { dir, abort, onEvent }: LongformWriteRequest,
  files: ScriptFiles,
  { wait }: Pick<OneshotParts, 'wait'>,
): Promise<void> {
  for (let tries = 1; ; tries += 1) {
    try {
      // The `await` is needed: a bare `return` of the promise would carry its rejection past the
      // `catch`.
      return await writeScriptFiles(dir, files)
    } catch (error) {
      const code = errorCode(error)
      const mayPass = busyCodes.has(code) || code === 'ENOSPC'
      // Looked at only after a failed write, so even a stopped run gets one try at saving. Errors
      // other than a busy file or a full disk are thrown at once.
      if (!mayPass || abort.signal.aborted || tries === storeTries) throw error
      // Each time, for a page that was loaded anew.
      onEvent({ kind: 'status', text: notStored })
      await wait(storeRetryMs)
    }
  }
}

const notStored =
  '대본은 다 썼는데 작업 폴더에 저장하지 못하고 있어요 — 디스크에 남은 공간이 있는지, 다른 프로그램이 폴더를 잡고 있는지 확인해 주세요. 저장되면 이어서 만들어요.'

/** What all answers cost together, whatever became of them. */
export function spent(answers: readonly ModelAnswer[], model = answers[0]?.model) {
  const sum = (of: (answer: ModelAnswer) => number) => answers.reduce((total, answer) => total + of(answer), 0)
  return {
    costUsd: sum(({ cost }) => cost),
    turns: 1,
    tokensIn: sum(({ tokensIn }) => tokensIn),
    tokensOut: sum(({ tokensOut }) => tokensOut),
    ...(model && { model }),
  }
}

/** Later tools read how long the episode was meant to be. The script doesn't depend on it. */
async function noteLengthTarget(dir: string, { minutes, min, max }: LengthTarget): Promise<void> {
  const text = JSON.stringify({ targetMinutes: minutes, lines: { min, max } })
  await atomicWrite(join(dir, '길이목표.json'), text).catch(() => {})
}

/**
 * These keys are looked up by name in the local prompt code, where a missing one turns into empty
 * text or a default. A renamed key therefore fails silently there.
 */
async function oneshotVars(
  request: LongformWriteRequest,
  { min, max, minutes }: LengthTarget,
  { images }: Pick<OneshotParts, 'images'>,
): Promise<JsonRecord> {
  const { dir, prep, profile, note, url } = request
  const { persona, channel } = narratorNames(profile)
  // A sheet that can't be read rejects and ends the run before the first paid call, whereas an
  // unreadable subtitle file becomes empty text. `Promise.all` keeps the sheets in their given
  // order.
  const sheets = await Promise.all(
    prep.sheets.slice(0, sheetsSent).map(async (name) => {
      const data = (await readPatiently(join(dir, name))).toString('base64')
      return shrinkImageForModel({ mime: 'image/jpeg', data }, images)
    }),
  )
  // Read once for two uses: it is sent in full and also searched for surprises.
  const timed = await readTextOf(dir, prep.subsTimed)
  return {
    persona,
    channel_name: channel,
    narration_lines: `${min}~${max}`,
    narration_min: String(min),
    target_minutes: String(minutes),
    origin: originText(request),
    note,
    source: prep.source || longformSourceFile,
    source_channel: prep.channel,
    url,
    subs_clean: await readTextOf(dir, prep.subsClean),
    subs_timed: timed,
    surprise_hints: await findSurprises(timed),
    sheets,
  }
}
