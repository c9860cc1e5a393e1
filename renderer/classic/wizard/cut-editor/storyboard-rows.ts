/*
 * Turns the cuts and free narrations of a short into one list of rows in order of start time, and
 * writes seconds as a timecode. Cuts and narrations are mapped separately to the same row shape,
 * then merged and sorted, so a reader of the rows needs only isFree to tell them apart.
 */
import type { CutRecord } from '../../../../common/production/cut-analysis.ts'
import { narrationSeconds, type TimelineParts } from './short-timeline.ts'

/** What is heard and seen in a short, one row after the other. */
export interface StoryboardRow {
  readonly id: string
  readonly isFree: boolean
  readonly mode: CutRecord['mode']
  readonly narration: string
  readonly effect: string
  /**
   * For a cut this is the spoken length once there is one, so it can differ from end minus start.
   */
  readonly seconds: number
  readonly direction: string
  readonly start: number
  readonly end: number
}

export function storyboardRows({ subtitles, freeNarrations }: TimelineParts): readonly StoryboardRow[] {
  const cuts = subtitles.map((cut): StoryboardRow => {
    const { proxy_start_sec: start, proxy_end_sec: end } = cut
    return {
      id: cut.cut_id,
      isFree: false,
      mode: cut.mode,
      narration: cut.user_text || cut.suggested_text || cut.original_text,
      effect: cut.effect_subtitle ?? '',
      seconds: cut.tts_duration_sec || end - start,
      direction: cut.screen_direction ?? '',
      start,
      end,
    }
  })
  const narrations = freeNarrations.map((narration): StoryboardRow => {
    const seconds = narrationSeconds(narration)
    const start = narration.proxy_time_sec
    return {
      id: narration.id,
      isFree: true,
      mode: 'N',
      narration: narration.user_text,
      effect: '',
      seconds,
      direction: '(자유 내레이션)',
      start,
      end: start + seconds,
    }
  })
  // The sort is stable: a cut stands before a narration that starts at the same time.
  return [...cuts, ...narrations].toSorted((a, b) => a.start - b.start)
}

/** "62:05.250" */
export function formatMmSsMs(seconds: number): string {
  // Rounding to whole milliseconds comes first, so 59.9996 becomes 60000 ms and reads 01:00.000,
  // not 00:59.1000. Minutes run on past 59, as there is no hour field.
  const ms = Math.max(0, Math.round(seconds * 1000))
  const padded = (value: number, digits: number) => String(value).padStart(digits, '0')
  return `${padded(Math.floor(ms / 60_000), 2)}:${padded(Math.floor(ms / 1000) % 60, 2)}.${padded(ms % 1000, 3)}`
}
