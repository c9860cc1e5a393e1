/*
 * Checks a stored script against the rules for narration, scene anchors and voice clips, and words
 * each breach as an instruction for the model. `lintScript` reads the files from the folder, so a
 * script has to be written before it can be checked. Line checks come first, then the plan's
 * anchors and clips, and last the number of clips with subtitle excerpts to choose from. The
 * excerpt sampler, `isForeign` and `cut` are exported for use elsewhere too.
 */
import {
  isRecord,
  type JsonRecord,
  listOf,
  parseJson,
  recordOf,
  textOrNull,
  trimmedText,
} from '../../../common/json-fields.ts'
import { number } from '../../../common/json-shape.ts'
import { clipBudget, type LengthTarget, lengthTargets } from '../../../common/longform/length-targets.ts'
import { narrationFile, planFile, readTextOf } from './script-files.ts'

/** The findings are instructions to the model that mends them. */
export interface ScriptFindings {
  /** In the order of the checks, with slices of the subtitles where a finding needs them. */
  readonly list: readonly string[]
  /** Findings about the places of scenes: without those, nothing can be assembled. */
  readonly anchors: readonly string[]
}

/**
 * Leeway above the maximum only: with a target of 80 to 100 lines, 115 pass and 116 don't, while
 * 79 is already too short.
 */
const mostOverLength = 15
const longestLine = 60
const shortestClip = 1.2
const endTolerance = 2
/**
 * An upper bound for the demand, since a short episode may have a lower minimum in its clip
 * budget.
 */
const fewestClips = 24
const scriptUnreadable = `${narrationFile} 를 읽지 못했어요`
const planUnreadable = 'plan.json 파싱 실패'

export async function lintScript(dir: string, target: LengthTarget = lengthTargets()): Promise<ScriptFindings> {
  const lines = scriptLines(await readTextOf(dir, narrationFile))
  // Without a line there is no place for any scene either, and nothing to assemble.
  if (lines.length === 0) return { list: [scriptUnreadable], anchors: [scriptUnreadable] }
  const plan = readPlan(await readTextOf(dir, planFile))
  const meta = recordOf(parseJson(await readTextOf(dir, 'meta.json')))
  const found = [...lengthFindings(lines.length, target), ...lines.flatMap(lineFindings)]
  // The line findings are still handed over, but the clip checks need a plan that can be walked.
  if (!plan) return { list: [...found, planUnreadable], anchors: [planUnreadable] }
  const anchors = anchorFindings(plan, lines)
  const clips = clipFindings(plan.clips, number(meta.durationSec))
  const tooFew = await fewClipsFindings(dir, plan.clips.length, target.minutes)
  // Anchor findings stand in both lists: the model has to mend them, and the caller has to know
  // that they block assembly. `tooFew` stays last because its text refers to the excerpts below
  // it.
  return { list: [...found, ...anchors, ...clips, ...tooFew], anchors }
}

export function scriptLines(script: string): readonly string[] {
  return script
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '')
}

interface Plan {
  readonly clips: readonly JsonRecord[]
  readonly anchors: readonly string[]
}

/** Null for a plan whose lists can't be walked. */
function readPlan(text: string): Plan | null {
  const plan = parseJson(text)
  if (!isRecord(plan)) return null
  // A list that is absent counts as empty, but one that is no array, or holds a null, makes the
  // whole plan unreadable.
  const lists = [plan.clips, plan.videos, plan.images].map((list) => list ?? [])
  if (!lists.every((list) => Array.isArray(list) && list.every((item) => item !== null))) return null
  // Only the first list, the clips, is needed as records; anchors are gathered from all three.
  const [clips = []] = lists.map((list) => listOf(list).map(recordOf))
  return {
    clips,
    anchors: lists.flatMap((list) => listOf(list).map((item) => textOrNull(recordOf(item).anchor) ?? '')),
  }
}

function lengthFindings(count: number, { min, max }: LengthTarget): readonly string[] {
  if (count < min) return [`대본이 ${count}줄 — ${min}줄 이상이어야 함(${min}~${max} 목표)`]
  return count > max + mostOverLength ? [`대본이 ${count}줄 — 너무 길다(${min}~${max} 목표)`] : []
}

function lineFindings(line: string, index: number): readonly string[] {
  // Counts from 1 among the lines that aren't blank, since `scriptLines` has dropped the others.
  const at = index + 1
  return [
    ...(line.startsWith('[') ? [`${at}행 줄머리 라벨([나래이션] 등) — 녹음용 원고엔 라벨 금지`] : []),
    ...(line.length > longestLine ? [`${at}행 ${longestLine}자 초과`] : []),
    ...(line.includes('!') ? [`${at}행 느낌표`] : []),
    ...(/[0-9]/.test(line) ? [`${at}행 숫자(한글로 바꿔야 함)`] : []),
  ]
}

/** What counts when an anchor is compared with a line: ASCII letters and digits, and Hangul syllables. */
const anchorForm = (text: string) => text.replaceAll(/[^A-Za-z0-9가-힣]/g, '')

function anchorFindings({ anchors }: Plan, lines: readonly string[]): readonly string[] {
  const forms = lines.map(anchorForm)
  return anchors.flatMap((anchor) => {
    const form = anchorForm(anchor)
    // An anchor has to be the beginning of exactly one line. 「오늘은」 fits both 「오늘은, 비가 온다」 and 「오늘은
    // 맑다」, so it is reported with 2. An anchor with nothing left to compare begins every line and
    // is reported with the full line count.
    const count = forms.filter((line) => line.startsWith(form)).length
    return count === 1 ? [] : [`앵커 "${anchor.slice(0, 18)}" 가 ${count}줄에 매칭(정확히 1줄이어야 함)`]
  })
}

function clipFindings(clips: readonly JsonRecord[], durationSec: number): readonly string[] {
  const spans = clips.map(({ start, end }) => ({ start: number(start), end: number(end) }))
  // Catches minutes written as decimals: 7:50 to 7:54 noted as 7.5 to 7.54 lasts only 0.04 s. The
  // finding repeats the 1.2 in words, so it has to change with `shortestClip`.
  const short = spans.filter(({ start, end }) => end - start < shortestClip).length
  // Without a known duration this check is skipped. For a video of 600 s, an end at 602 still
  // passes.
  const outside =
    durationSec > 0 ? spans.filter(({ start, end }) => end > durationSec + endTolerance || start < 0).length : 0
  const foreign = clips.map(({ text }) => trimmedText(text)).filter(isForeign)
  return [
    ...(short > 0
      ? [
          `육성 구간 ${short}곳이 1.2초 미만 — 분:초를 초로 잘못 적은 것이다(칠분 오십초는 470이지 7.5가 아님). 타임코드 자막을 보고 초로 환산해 start/end 를 다시 적어라`,
        ]
      : []),
    ...(outside > 0
      ? [`육성 구간 ${outside}곳이 영상 길이(${Math.round(durationSec)}초) 밖 — 타임코드 자막의 실제 위치로 다시`]
      : []),
    ...(foreign.length > 0
      ? [
          `육성 자막(clips 의 text) ${foreign.length}곳이 한국어가 아니다(${foreign
            .slice(0, 3)
            .map((text) => `"${cut(text, 40)}"`)
            .join(
              ', ',
            )}). text 는 그 말의 한국어 번역이고 화면 자막으로 나간다 — 그 항목들의 text 를 한국어로 옮기고, 원래 언어의 자막 문구는 고치지 말고 같은 항목의 quote 에 넣어라. start 와 end 는 그대로 둔다`,
        ]
      : []),
  ]
}

/** Words that no Korean reader gets: letters enough to be words, and no Hangul among them. */
export function isForeign(text: string): boolean {
  // Single jamo count as Korean, so 「ㅋㅋㅋ」 passes. "OK" is foreign with its two letters, but "A",
  // "3!" and an empty text are not.
  return !/[가-힣ㄱ-ㅣ]/.test(text) && (text.match(/\p{L}/gu)?.length ?? 0) >= 2
}

export function cut(text: string, limit: number): string {
  return text.length > limit ? `${text.slice(0, limit)}…` : text
}

async function fewClipsFindings(dir: string, count: number, minutes: number): Promise<readonly string[]> {
  // With a budget minimum of 10 clips the floor is 10; with 40 it stays at 24.
  const floor = Math.min(fewestClips, clipBudget(minutes).clipsMin)
  if (count >= floor) return []
  const finding = `육성 인용이 ${count}곳 — 리뷰 형식이 무너진다(전부 나레이션으로 들림). 아래 타임코드 자막 발췌에서 실제 발화를 골라 clips 를 ${floor}곳 이상으로 늘려라(도입 이십오 초 안에 세 곳, 본편은 나레이션 한 줄에 두세 곳).`
  return [finding, ...(await subtitleExcerptChunks(dir))]
}

/**
 * `isExcerpt` knows the blocks by this beginning alone, and both the merging of feedback and the
 * count of remaining findings rely on it.
 */
const excerptHead = '「타임코드 자막 발췌'
const longestBlock = 950
const longestSample = 300

export const isExcerpt = (entry: string) => entry.startsWith(excerptHead)

/** Samples of the timed subtitles in blocks, so that the model can pick real utterances. */
export async function subtitleExcerptChunks(
  dir: string,
  { lines: lineLimit = 120, blocks: blockLimit = 5 }: { readonly lines?: number; readonly blocks?: number } = {},
): Promise<readonly string[]> {
  const lines = scriptLines(await readTextOf(dir, 'subs_timed.txt'))
  // Spreads the samples over the whole video: 500 lines give a step of 5 and so 100 samples.
  const step = Math.max(1, Math.ceil(lines.length / lineLimit))
  const samples = lines.filter((_, index) => index % step === 0).map((line) => line.slice(0, longestSample))
  const blocks: string[][] = []
  let length = 0
  for (const sample of samples) {
    const block = blocks.at(-1)
    // The 1 is the line break between samples; the heading isn't counted. Samples of 60 letters
    // fit 15 to a block, 914 letters in all, as a sixteenth would make 975.
    if (block && length + 1 + sample.length <= longestBlock) {
      block.push(sample)
      length += 1 + sample.length
    } else {
      // Samples past the last block are dropped: of 100 such samples, five blocks hold the first
      // 75.
      if (blocks.length === blockLimit) break
      blocks.push([sample])
      length = sample.length
    }
  }
  return blocks.map((block, index) => `${excerptHead} ${index + 1}」\n${block.join('\n')}`)
}
