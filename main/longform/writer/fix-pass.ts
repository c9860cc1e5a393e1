import { messageOf } from '../../../common/error-message.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { aboutMinutesText, type LengthTarget } from '../../../common/longform/length-targets.ts'
import type { Logger } from '../../app-core/core.ts'
import { type LengthPreview, lengthFeedback, mergeFeedback, readLengthPreview } from './length-feedback.ts'
import type { ModelAnswer, RunTask } from './oneshot-task.ts'
import { isExcerpt, lintScript, subtitleExcerptChunks } from './script-check.ts'
import { narrationFile, parseFileBlocks, planFile, readTextOf, type ScriptFiles } from './script-files.ts'
import type { LongformWriteRequest } from './write-request.ts'

export interface CheckedScript {
  readonly remaining: readonly string[]
  readonly anchors: readonly string[]
  /** What mending cost, when there was anything to mend. */
  readonly fix: ModelAnswer | null
  readonly preview: LengthPreview | null
}

const voiceExcerpts = { lines: 400, blocks: 16 }

/** Checks the written script, has it mended once, and checks again. "aborted" when the user has stopped the writer. */
export async function selfCheckAndFix(
  request: LongformWriteRequest,
  target: LengthTarget,
  {
    runTask,
    log,
    store,
  }: { readonly runTask: RunTask; readonly log: Logger; readonly store: (script: ScriptFiles) => Promise<void> },
): Promise<CheckedScript | 'aborted'> {
  const { dir, abort, onEvent } = request
  const first = await lintScript(dir, target)
  const preview = await previewScriptLength(request, log)
  if (abort.signal.aborted) return 'aborted'

  let found = first.list
  if (preview) {
    const excerpts = () => subtitleExcerptChunks(dir, voiceExcerpts)
    const feedback = await lengthFeedback(preview, target.minutes, excerpts)
    if (feedback.voice.length + feedback.echo.length > 0) {
      const dropped = preview.echoDropped > 0 ? ` · 육성과 같은 말 ${preview.echoDropped}줄` : ''
      const length = `${aboutMinutesText(preview.estSec)}(목표 ${target.minutes}분)`
      onEvent({ kind: 'status', text: `예상 완성 길이 ${length} — 육성 ${preview.clips}곳${dropped}` })
      found = mergeFeedback(found, feedback)
    }
  }
  if (found.length === 0) return { remaining: [], anchors: [], fix: null, preview }

  onEvent({
    kind: 'status',
    text: `자가검사에서 ${found.filter((entry) => !isExcerpt(entry)).length}건 발견 — 다듬는 중이에요`,
  })
  const before = { script: await readTextOf(dir, narrationFile), plan: await readTextOf(dir, planFile) }
  const fix = await runTask('longform.fix', fixVars(request, target, found, before))
  if (abort.signal.aborted) return 'aborted'
  const mended = parseFileBlocks(fix.text).files
  await store(new Map([...mended].filter(([name]) => name === narrationFile || name === planFile)))

  let result = await lintScript(dir, target)
  if (first.anchors.length === 0 && result.anchors.length > 0 && before.script !== '' && before.plan !== '') {
    const message = '[marlo/fix] 수정본이 장면 자리를 깸 — 고치기 전 대본으로 되돌림'
    log.warn('main', message, { anchors: result.anchors.slice(0, 5) })
    await store(
      new Map([
        [narrationFile, before.script],
        [planFile, before.plan],
      ]),
    )
    onEvent({ kind: 'status', text: '다듬은 대본이 장면 자리를 못 맞춰서, 다듬기 전 대본으로 만들어요' })
    result = await lintScript(dir, target)
  }
  const { list: remaining, anchors } = result
  if (anchors.length > 0) return { remaining, anchors, fix, preview: null }
  const last = preview && (await previewScriptLength(request, log))
  return abort.signal.aborted ? 'aborted' : { remaining, anchors, fix, preview: last }
}

function fixVars(
  { note }: LongformWriteRequest,
  { min, max }: LengthTarget,
  violations: readonly string[],
  before: { readonly script: string; readonly plan: string },
): JsonRecord {
  return { violations, ...before, narration_lines: `${min}~${max}`, narration_min: String(min), note }
}

/** Null when nobody can foretell the length; that never holds the script up. */
async function previewScriptLength(
  { previewLength, abort, dir }: LongformWriteRequest,
  log: Logger,
): Promise<LengthPreview | null> {
  if (!previewLength || abort.signal.aborted) return null
  try {
    const preview = readLengthPreview(await previewLength(dir))
    if (preview.planErrors.length > 0) {
      const message = '[marlo/length] 미리보기 planErrors — 길이 위반 없음'
      log.info('main', message, { planErrors: preview.planErrors.slice(0, 5) })
    }
    return preview
  } catch (error) {
    const message = '[marlo/length] 길이 미리보기 실패 — 종전 자가검사만'
    log.warn('main', message, { message: messageOf(error).slice(0, 200) })
    return null
  }
}
