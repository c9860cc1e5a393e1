import type { CutRecord } from '../../../../common/production/cut-analysis.ts'
import type { FreeNarration } from '../engine/wizard-record.ts'

/** Where things stand on a short's timeline, and where a narration may be put. All in seconds. */

const defaultFreeNarrationSec = 3
const shortestTimelineSec = 1
const gapAfterLastSec = 0.1
const placementPasses = 4

export interface TimelineParts {
  readonly subtitles: readonly CutRecord[]
  readonly freeNarrations: readonly FreeNarration[]
}

/** Until it is spoken, nobody knows how long it takes. */
export const narrationSeconds = ({ tts_duration_sec }: FreeNarration): number =>
  tts_duration_sec || defaultFreeNarrationSec

function latestEnd({ subtitles, freeNarrations }: TimelineParts): number {
  const ends = [
    ...subtitles.map(({ proxy_end_sec }) => proxy_end_sec),
    ...freeNarrations.map((narration) => narration.proxy_time_sec + narrationSeconds(narration)),
  ]
  return Math.max(0, ...ends)
}

export const timelineSeconds = (parts: TimelineParts): number => Math.max(shortestTimelineSec, latestEnd(parts))

export const timeAfterLast = (parts: TimelineParts): number => latestEnd(parts) + gapAfterLastSec

/**
 * The start nearest to the wanted time at which the narration lies over no cut. Between cuts that stand too close together
 * there may be none; then it ends where the last pass has put it.
 */
export function placeFreeNarration(
  wanted: number,
  length: number,
  cuts: readonly (readonly [start: number, end: number])[],
  timelineLength: number,
): number {
  const latestStart = Math.max(0, timelineLength - length)
  const clamp = (time: number) => Math.min(latestStart, Math.max(0, time))
  let place = clamp(wanted)
  for (let pass = 0; pass < placementPasses; pass += 1) {
    let hasMoved = false
    for (const [start, end] of cuts) {
      if (place + length <= start || place >= end) continue
      const before = start - length
      place = clamp(Math.abs(wanted - before) <= Math.abs(wanted - end) ? before : end)
      hasMoved = true
    }
    if (!hasMoved) break
  }
  return place
}
