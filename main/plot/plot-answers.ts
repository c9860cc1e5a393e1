/*
 * Turns a model's free text into typed episodes or narration. Both parsers cut the JSON object out
 * of the answer, read its fields as trimmed text, drop entries with too little in them, and only
 * then cap and label the rest. If nothing usable remains, they throw a sentence for the user.
 */
import { isRecord, type JsonRecord, listOf, parseJson, textsOf, trimmedText } from '../../common/json-fields.ts'
import {
  type NarrationBeat,
  type NarrationType,
  type PlotEpisode,
  type PlotNarration,
  storyPartLabels,
  storyParts,
} from '../../common/plot/plot-records.ts'

/** A model's answers, of which nothing but their kind is certain. */

const maxPlotEpisodes = 8
const maxEpisodeTitles = 5
const mostBeats = 4
const mostDrips = 2

/** The one JSON object of an answer, whatever prose stands around it. */
function extractJsonObject(answer: string): JsonRecord | null {
  const [start, end] = [answer.indexOf('{'), answer.lastIndexOf('}')]
  const value = start >= 0 && end > start ? parseJson(answer.slice(start, end + 1)) : null
  return isRecord(value) ? value : null
}

/**
 * Trimming comes before the Set, so "a" and " a" count as one.
 */
const distinctTexts = (value: unknown) => [...new Set(textsOf(value).map((text) => text.trim()))].filter((text) => text)

export function parseEpisodePlan(answer: string): readonly PlotEpisode[] {
  const plan = extractJsonObject(answer)
  if (!plan) throw new Error('8편 기획 결과를 읽지 못했어요 — 다시 뽑아 주세요.')
  // Episodes lacking a story part go before the cut and the numbering, so they use up no place: of
  // twelve entries with two unusable ones, eight remain, numbered 1 to 8 without a gap.
  const episodes = listOf(plan.episodes)
    .filter(isRecord)
    .map((episode) => ({
      theme: withoutBrackets(trimmedText(episode.theme)),
      scenes: trimmedText(episode.scenes),
      gi: trimmedText(episode.gi),
      seung: trimmedText(episode.seung),
      jeon: trimmedText(episode.jeon),
      gyeol: trimmedText(episode.gyeol),
      titles: distinctTexts(episode.titles).slice(0, maxEpisodeTitles),
      caption: trimmedText(episode.caption),
    }))
    .filter((episode) => storyParts.every((part) => episode[part] !== ''))
    .slice(0, maxPlotEpisodes)
    .map((episode, index) => ({ no: index + 1, ...episode }))
  if (episodes.length === 0) throw new Error('8편 기획이 비어서 왔어요 — 다시 뽑아 주세요.')
  return episodes
}

/**
 * Only one pair around the whole theme is taken off. 「가」와 「나」 stays as it is, because the inner
 * part may hold no closing bracket.
 */
const withoutBrackets = (theme: string) => /^「([^」]*)」$/.exec(theme)?.[1]?.trim() ?? theme

export function parseEpisodeNarration(answer: string, type: NarrationType): PlotNarration {
  const narration = extractJsonObject(answer)
  if (!narration) throw new Error('나레이션 결과를 읽지 못했어요 — 다시 써 주세요.')
  const empty = new Error('나레이션이 비어서 왔어요 — 다시 써 주세요.')
  if (type === 'story') {
    const text = trimmedText(narration.narration)
    if (text === '') throw empty
    return { type, text }
  }
  // A label alone doesn't make a beat. Missing labels are filled in by position after the filter,
  // so a dropped beat leaves no hole in their order.
  const beats = listOf(narration.beats)
    .filter(isRecord)
    .map(readBeat)
    .filter((beat) => beat.narration !== '' || beat.main_caption !== '' || beat.drips.length > 0)
    .slice(0, mostBeats)
    .map((beat, index) => ({ ...beat, beat: beat.beat || (beatLabels[index] ?? '') }))
  if (beats.length === 0) throw empty
  return { type, beats }
}

const beatLabels = storyParts.map((part) => storyPartLabels[part])

/**
 * Drips are compared again once dressed, since ㅋㅋ and (ㅋㅋ) differ before and match after. A lone
 * bracket turns into () and is dropped.
 */
const readBeat = ({ beat, narration, main_caption, drips }: JsonRecord): NarrationBeat => ({
  beat: trimmedText(beat),
  narration: trimmedText(narration),
  main_caption: trimmedText(main_caption),
  drips: [...new Set(distinctTexts(drips).map(inParentheses))].filter((drip) => drip !== '()').slice(0, mostDrips),
})

function inParentheses(drip: string): string {
  // Half-width and full-width pairs both count as dressed. A single-sided bracket is stripped
  // first, so "(헐" becomes "(헐)" and not "((헐)".
  if (drip.length > 1 && /^[(（].*[)）]$/s.test(drip)) return drip
  const words = drip.replace(/^[(（]+/, '').replace(/[)）]+$/, '')
  return `(${words.trim()})`
}
