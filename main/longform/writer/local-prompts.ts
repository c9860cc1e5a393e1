/*
 * Runs a writing or fixing task straight against the Gemini API, with prompts read from a local
 * folder instead of the gateway's own. The prompt files become the system instruction, with their
 * placeholders filled from `vars`, and the episode's material becomes the user turn. The reply is
 * brought into the same `ModelAnswer` that the gateway path yields, so that a caller can treat
 * both alike. A failed call throws, while a stop by the user comes back as an empty answer.
 */
import { join } from 'node:path'
import { type JsonRecord, listOf, parseJson, recordOf, textOrNull, textsOf } from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import { clipBudget, defaultTargetMinutes, lengthTargets } from '../../../common/longform/length-targets.ts'
import { drawRepertoireCard, planHintText, repertoireCardText } from '../../../common/longform/repertoire-card.ts'
import { overloadMessage } from '../../ai-gateway/gateway-errors.ts'
import { postToGateway, readText } from '../../ai-gateway/gateway-request.ts'
import { readPatiently } from '../../files/patience.ts'
import { type ModelAnswer, modelAnswer, type OneshotTaskId } from './oneshot-task.ts'
import type { LongformWriteRequest } from './write-request.ts'

/** For whoever works on the writer's prompts: they lie in a folder, and each call reads them anew. */

const model = 'gemini-3.8-flash'
/**
 * The timeout message below names these 20 minutes in words, so the two have to change together.
 */
const answerLimitMs = 20 * 60_000

export async function runLocalPromptTask(
  folder: string,
  task: OneshotTaskId,
  vars: JsonRecord,
  { geminiApiKey, abort }: Pick<LongformWriteRequest, 'geminiApiKey' | 'abort'>,
): Promise<ModelAnswer> {
  const key = geminiApiKey?.trim()
  if (!key) throw new Error('로컬 프롬프트 모드에는 제미나이 개인 키가 필요해요 — 준비물 카드에서 등록해 주세요.')
  const read = async (name: string) => {
    const path = join(folder, name)
    return readPatiently(path, 'utf8').catch(() => {
      throw new Error(`로컬 프롬프트 파일이 없어요: ${path}`)
    })
  }
  // All three files are read for either task, so one that can't be read fails both.
  const [contract, rules, fixes] = await Promise.all(['계약.md', '헌법.md', '수정지시.md'].map(read))
  // A fix gets only its own instructions; the contract, card and rules go to the first writing.
  // Placeholders are filled in the contract and the fix instructions, but the rules go out as they
  // stand.
  const [system, parts] =
    task === 'longform.fix'
      ? [filled(fixes ?? '', vars), fixTurn(vars)]
      : [systemText(filled(contract ?? '', vars), rules ?? '', text(vars.seed)), scriptTurn(vars)]
  const body = {
    systemInstruction: { parts: [{ text: system }] },
    contents: [{ role: 'user', parts }],
    generationConfig: { maxOutputTokens: 65_000, thinkingConfig: { thinkingLevel: 'medium' } },
  }
  const query = new URLSearchParams({ key })
  const limit = AbortSignal.timeout(answerLimitMs)
  try {
    const response = await postToGateway(
      `https://generativelanguage.googleapis.com/v1beta/models/${model}:generateContent?${query}`,
      body,
      AbortSignal.any([abort.signal, limit]),
    )
    return readAnswer(response.statusCode ?? 0, await readText(response))
  } catch (error) {
    // The user's stop is looked at before the time limit, so that it wins when both have fired.
    // The empty answer has no text, and the caller has to look at the abort signal before it
    // judges that.
    if (abort.signal.aborted) return readAnswer(200, '{}')
    throw limit.aborted
      ? new Error('제미나이가 20분 안에 응답하지 않았어요 — 잠시 후 다시 시도해 주세요.', { cause: error })
      : error
  }
}

/**
 * The card drawn here and the plan hint in `scriptTurn` come from the same `vars.seed`. A
 * different seed in one of them could set the system text against the user turn.
 */
function systemText(contract: string, rules: string, seed: string): string {
  const card = repertoireCardText(drawRepertoireCard(seed))
  return [contract, card, '---', '# 대본 헌법 (전 규칙 준수)', rules].join('\n\n')
}

/**
 * The sheets go first as inline images, followed by one text part. Without surprise hints their
 * section is left out, so no blank paragraph remains.
 */
function scriptTurn(vars: JsonRecord): readonly JsonRecord[] {
  const sheets = listOf(vars.sheets).map(recordOf)
  const surprises = text(vars.surprise_hints)
  return [
    ...sheets.map(({ mime, data }) => ({ inlineData: { mimeType: mime, data } })),
    {
      text: [
        planHintText(drawRepertoireCard(text(vars.seed))),
        ...(surprises ? [surprises] : []),
        '첨부한 장면 시트와 아래 자막으로 지금 바로 네 파일을 블록 형식으로 모두 써라.',
        `## 자막 전문\n\n${text(vars.subs_clean)}`,
        `## 타임코드 자막 (MM:SS 대사)\n\n${text(vars.subs_timed)}`,
      ].join('\n\n'),
    },
  ]
}

/**
 * Neither sheets nor full subtitles go along: subtitle text that a fix needs has to be among the
 * violations.
 */
function fixTurn(vars: JsonRecord): readonly JsonRecord[] {
  const violations = textsOf(vars.violations).map((violation) => `- ${violation}`)
  const sections = [
    `## 위반 목록\n\n${violations.join('\n')}`,
    `## 현재 나레이션_자막.txt\n\n${text(vars.script)}`,
    `## 현재 plan.json\n\n${text(vars.plan)}`,
  ]
  return [{ text: sections.join('\n\n') }]
}

const text = (value: unknown) => textOrNull(value) ?? ''

function filled(document: string, vars: JsonRecord): string {
  // `Number` gives 0 for an empty text and NaN for one that is no number; both become null here.
  const { minutes, clipsMin, clipsMax, minutesMin, minutesMax } = clipBudget(Number(vars.target_minutes) || null)
  const usual = lengthTargets()
  const values: Readonly<Record<string, string>> = {
    targetMinutes: String(minutes),
    voiceClips: `${clipsMin}~${clipsMax}`,
    voiceMinutes: `${minutesMin}~${minutesMax}`,
    voiceBasis:
      minutes === defaultTargetMinutes
        ? '12분 편 기준이며 짧은 편은 비례해서 줄인다'
        : `이번 편 목표 ${minutes}분 기준이다`,
    persona: text(vars.persona),
    channelName: text(vars.channel_name),
    origin: text(vars.origin),
    note: text(vars.note),
    source: text(vars.source),
    sourceChannel: text(vars.source_channel),
    url: text(vars.url),
    narrationLines: text(vars.narration_lines) || `${usual.min}~${usual.max}`,
    narrationMin: text(vars.narration_min) || String(usual.min),
  }
  // A placeholder with an unknown name becomes empty text, and `Object.hasOwn` keeps names such as
  // `constructor` from reaching inherited members. The replacement is a function, so a `$&` in a
  // note or persona goes in literally.
  return document.replaceAll(
    /\{\{(\w+)\}\}/g,
    (_, name: string) => (Object.hasOwn(values, name) ? values[name] : '') ?? '',
  )
}

function readAnswer(status: number, body: string): ModelAnswer {
  if (status !== 200) {
    throw new Error(
      status === 503 || status === 529 || /unavailable|overloaded|high demand/i.test(body)
        ? overloadMessage('제미나이', '잠시 뒤 다시 제작을 눌러주세요', '(비용은 나가지 않았어요)')
        : `제미나이 호출 실패 (HTTP ${status}) — ${body.slice(0, 300)}`,
    )
  }
  const answer = recordOf(parseJson(body))
  const candidate = recordOf(listOf(answer.candidates)[0])
  const usage = recordOf(answer.usageMetadata)
  const finish = text(candidate.finishReason)
  // Thought tokens are handed over apart, and `modelAnswer` adds them to the output: 30,000
  // written and 10,000 thought are priced as 40,000. `STOP` turns into an empty `finish`, which
  // stands for a normal end.
  return modelAnswer({
    text: listOf(recordOf(candidate.content).parts)
      .map((part) => text(recordOf(part).text))
      .join(''),
    usage: {
      input_tokens: number(usage.promptTokenCount),
      output_tokens: number(usage.candidatesTokenCount),
      thought_tokens: number(usage.thoughtsTokenCount),
      cached_tokens: 0,
    },
    model,
    finish: finish === 'STOP' ? '' : finish,
  })
}
