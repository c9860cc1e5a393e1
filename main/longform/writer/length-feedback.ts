/*
 * Turns a length preview of the video into instructions by which the model can mend its script.
 * `lengthFeedback` asks for more voice clips when they fall short of the budget, and for a rewrite
 * of narration lines that echo a clip. `mergeFeedback` then joins both to the findings of the
 * script check. The subtitle excerpts are fetched only once a voice finding needs them.
 */
import { list, number, type Reader, shape, text } from '../../../common/json-shape.ts'
import { clipBudget } from '../../../common/longform/length-targets.ts'
import { cut, isExcerpt } from './script-check.ts'

/** What the runner foretells of the finished video. */
export interface LengthPreview {
  readonly planErrors: readonly string[]
  readonly estSec: number
  readonly clips: number
  readonly voiceSec: number
  /** Narration lines that only repeat the voice clip beside them. */
  readonly echo: readonly { readonly line: number; readonly text: string; readonly voice: string }[]
  readonly echoDropped: number
}

export const readLengthPreview: Reader<LengthPreview> = shape<LengthPreview>({
  planErrors: list(text),
  estSec: number,
  clips: number,
  voiceSec: number,
  echo: list(shape<LengthPreview['echo'][number]>({ line: number, text, voice: text })),
  echoDropped: number,
})

export interface LengthFeedback {
  readonly voice: readonly string[]
  readonly echo: readonly string[]
}

const secondsPerClip = 4.5
const mostEntries = 100

export async function lengthFeedback(
  preview: LengthPreview,
  targetMinutes: number,
  excerpts: () => Promise<readonly string[]>,
): Promise<LengthFeedback> {
  if (preview.planErrors.length > 0) return { voice: [], echo: [] }
  return { voice: await voiceFinding(preview, targetMinutes, excerpts), echo: preview.echo.map(echoFinding) }
}

async function voiceFinding(
  { voiceSec, clips }: LengthPreview,
  targetMinutes: number,
  excerpts: () => Promise<readonly string[]>,
): Promise<readonly string[]> {
  const { clipsMin, clipsMax, minutesMin, minutesMax, minutes } = clipBudget(targetMinutes)
  const floor = minutesMin * 60
  if (voiceSec >= 0.9 * floor) return []
  const blocks = await excerpts()
  // The instruction points to excerpts below it, so it isn't given without them.
  if (blocks.length === 0) return []
  // With a floor of 120 s, 90 s of voice and room for four clips, 30 / 4.5 rounds up to 7, but 4
  // is asked for. `Math.max` still asks for one when the clips already fill the budget.
  const extra = Math.max(1, Math.min(Math.ceil((floor - voiceSec) / secondsPerClip), clipsMax - clips))
  return [
    `육성 시간이 이번 편 예산에 못 미친다 — 지금 ${clips}곳·${Math.round(voiceSec)}초인데 이번 편(목표 ${minutes}분) 예산은 ${clipsMin}~${clipsMax}곳·${minutesMin}~${minutesMax}분이다. 아래 발췌에서 반응이 터지는 실제 발화를 골라 육성을 최대 ${extra}곳 더하라. 발췌에 있는 만큼만 더하고(지어내지 말고, 설명하는 말은 빼고) 하나에 이 초에서 육 초로 잡아라. 나레이션 줄 수 범위는 그대로 둔다.`,
    ...blocks,
  ]
}

function echoFinding({ line, text: narration, voice }: LengthPreview['echo'][number]): string {
  return `${line}행 「${cut(narration, 60)}」 — 붙은 육성과 같은 말이다(육성: 「${cut(voice, 60)}」). 이대로면 조립 때 이 줄이 빠져 영상이 짧아진다 — 지우지 말고 그 육성의 말을 옮기지 않는 줄로 다시 써라`
}

/** Adds what the preview found to the script's own findings, and keeps the request small. */
export function mergeFeedback(found: readonly string[], { voice, echo }: LengthFeedback): readonly string[] {
  const own = found.filter((entry) => !isExcerpt(entry))
  // The voice finding goes in whole with its excerpts or not at all, and displaces the excerpts in
  // `found`. Echoes fill the rest: after 97 entries three fit, after 100 none.
  const base = voice.length > 0 && own.length + voice.length <= mostEntries ? [...own, ...voice] : found
  return [...base, ...echo.slice(0, Math.max(0, mostEntries - base.length))]
}
