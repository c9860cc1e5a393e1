import type { FactCard, IssueReference, IssueScript } from '../../../common/issue/issue-records.ts'
import { trimmedText } from '../../../common/json-fields.ts'
import { twoDigits } from '../../../common/local-time-stamps.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { ConfirmedScript } from '../../script-workspace/workspace-host.ts'

/** From the reference to what the script is written from, and from the written script to what is made. */

export const maxExtraKeywords = 3

/** The words that the user wants searched for beside the usual ones. */
export function splitExtraKeywords(text: string): readonly string[] {
  return [...new Set(keywordPieces(text))].slice(0, maxExtraKeywords)
}

export function keywordPieces(text: string): readonly string[] {
  return text
    .split(/[,，\r\n]/)
    .map(oneLine)
    .filter(Boolean)
}

/** Texts that were copied on a Mac would find nothing. */
export const oneLine = (text: string) => text.normalize('NFC').replace(/\s+/g, ' ').trim()

const minutesAndSeconds = (seconds: number) => {
  const whole = Math.max(0, Math.floor(seconds))
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`
}

const spoken = (text: string) => text.replace(/[\s.?!…,·]/g, '')

/** What the script workspace edits. A caption that is repeated right after itself counts once. */
export function referenceToScript({ title, top_text, cues }: IssueReference, style_id: string): ReferenceExtract {
  const segments = cues
    .filter(({ text }, index) => index === 0 || spoken(cues[index - 1]?.text ?? '') !== spoken(text))
    .map(({ start, text }) => ({ timecode: minutesAndSeconds(start), text, kind: 'na' }))
  const lines = segments.map(({ timecode, text }) => `[${timecode}] [NA] ${text}`)
  const [head, top] = [title.trim(), top_text.trim()]
  const blocks = [
    ...(head ? [`[제목]\n${head}`] : []),
    ...(top ? [`[상단문구]\n${top}`] : []),
    `[하단문구(대본)]\n${lines.join('\n')}`,
  ]
  return { title, top_text: top, segments, screen_texts: [], raw: blocks.join('\n\n'), style_id, analysis: '' }
}

const longestTopLine = 12

/** The hook stands in two lines; one that is too long is cut where its halves are most alike. */
export function splitTopText(text: string): readonly [string, string] {
  const [first = '', ...rest] = text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
  if (rest.length > 0) return [first, rest.join(' ')]
  const words = first.split(/\s+/)
  if (first.length <= longestTopLine || words.length < 2) return [first, '']
  const cuts = words.slice(1).map((_, index) => {
    const halves = [words.slice(0, index + 1).join(' '), words.slice(index + 1).join(' ')] as const
    return { halves, difference: Math.abs(halves[0].length - halves[1].length) }
  })
  return cuts.reduce((best, cut) => (cut.difference < best.difference ? cut : best)).halves
}

const queryLength = 24

/** The script as it is made; null when no line says anything. */
export function finalScript(
  draft: ConfirmedScript,
  { extract, card, tone }: { readonly extract: ReferenceExtract; readonly card: FactCard; readonly tone: string },
): IssueScript | null {
  const lines = draft.lines.map(({ text }) => text.trim()).filter(Boolean)
  if (lines.length === 0) return null
  const [hook_top, hook_bottom] = splitTopText(draft.topText)
  return {
    title: extract.title || trimmedText(card.title_hint) || trimmedText(card.event_line),
    hook_top,
    hook_bottom,
    tone,
    lines: lines.map((text) => ({
      text,
      visual: { kind: 'scene', query: text.slice(0, queryLength), want: 'image', illustration_prompt: '' },
      fact_refs: [],
    })),
  }
}

/** "1시간 5분", "3분 5초", "20초" */
export function spokenDuration(duration: number): string {
  const seconds = Math.max(0, Math.round(duration))
  const [hours, minutes, rest] = [Math.floor(seconds / 3_600), Math.floor(seconds / 60) % 60, seconds % 60]
  if (hours > 0) return minutes > 0 ? `${hours}시간 ${minutes}분` : `${hours}시간`
  if (minutes > 0) return rest > 0 ? `${minutes}분 ${rest}초` : `${minutes}분`
  return `${rest}초`
}

export const limitMinutes = (limitSec: number) => Math.max(1, Math.round(limitSec / 60))
