import type { ProgressStage } from './progress-stages.ts'
import {
  expectedPhaseSeconds,
  expectedTrackSeconds,
  secondsBeforePhase,
  type WaitPhase,
  type WaitTrack,
} from './wait-history.ts'

/** Which wait of which production a card stands for. */
export interface WaitTiming {
  readonly track: WaitTrack
  readonly phase: WaitPhase
}

export interface WaitExpectation {
  readonly phaseSec: number
  readonly trackSec: number
  /** What the phases before this one take. */
  readonly leadInSec: number
}

/** Null once there is nothing left to wait for. */
export function timingOf(stage: ProgressStage, timing: WaitTiming | undefined): WaitTiming | null {
  if (stage === 'done') return null
  return timing ?? { track: 'default', phase: stage }
}

export function expectWait({ track, phase }: WaitTiming): WaitExpectation {
  return {
    phaseSec: expectedPhaseSeconds(phase),
    trackSec: expectedTrackSeconds(track),
    leadInSec: secondsBeforePhase(phase, track),
  }
}

/** The real percent where the work reports one, moved on a little by the time that has passed. */
export function shownPercent(real: number | null, elapsedSec: number, phaseSec: number): number {
  const byTime = phaseSec > 0 ? Math.min(96, (elapsedSec / phaseSec) * 100) : 0
  const estimate = real === null ? byTime : Math.min(byTime, real + 8)
  return Math.min(100, Math.max(real ?? 0, estimate))
}

const stallNoticeMs = 7 * 60_000
const longStallNoticeMs = 20 * 60_000

/** Said when nothing has moved for minutes. */
export function stallText(stillMs: number, note?: string, longNote?: string): string | null {
  if (!note || stillMs < stallNoticeMs) return null
  const more = longNote && stillMs >= longStallNoticeMs ? ` ${longNote}` : ''
  return `⚠ ${Math.floor(stillMs / 60_000)}분째 같은 자리예요. ${note}${more}`
}
