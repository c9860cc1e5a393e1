import type { FigurePhase } from './figure-copy.ts'
import { durationText } from './video-texts.ts'

/** What a desk tells its standing figure about the work. */
export interface FigureSignals {
  readonly error: boolean
  readonly matching: boolean
  readonly exporting: boolean
  readonly processing: boolean
  /** When the last piece was finished, in milliseconds since the epoch. */
  readonly lastDoneAt: number | null
}

const doneShownMs = 600_000

export function figurePhaseOf(signals: FigureSignals, now: number): FigurePhase {
  if (signals.error) return 'error'
  if (signals.matching) return 'match'
  if (signals.exporting) return 'export'
  if (signals.processing) return 'script'
  return signals.lastDoneAt !== null && now - signals.lastDoneAt < doneShownMs ? 'done' : 'idle'
}

/** What the chat PD's figure reads of its room. */
export interface ChatPdWork {
  readonly phase: string
  readonly failedAt: number
  readonly prep: unknown
}

/** A running job hides an older failure. */
export function chatPdFigureSignals(work: ChatPdWork, lastDoneAt: number | null): FigureSignals {
  const writing = work.phase === 'writing'
  const exporting = work.phase === 'assembling'
  return {
    error: work.failedAt > 0 && !writing && !exporting,
    matching: writing && work.prep !== null && work.prep !== undefined,
    exporting,
    processing: writing,
    lastDoneAt,
  }
}

/** Seconds that each step of a production took; a step that didn't run is missing. */
export interface ProductionTimes {
  readonly extractSec?: number
  readonly matchSec?: number
  readonly locateSec?: number
  readonly scriptSec?: number
  readonly exportSec?: number
}

const timedSteps = [
  ['extractSec', '자막 읽기'],
  ['matchSec', '원본 찾기'],
  ['locateSec', '장면 찾기'],
  ['scriptSec', '대본'],
  ['exportSec', '시안 만들기'],
] as const satisfies readonly (readonly [keyof ProductionTimes, string])[]

/** "총 1분 47초 — 자막 읽기 12초 · 시안 만들기 1분 35초", of the steps that took a noticeable time. */
export function runTimingSummary(times: ProductionTimes | null | undefined): string {
  const taken = timedSteps.flatMap(([field, label]) => {
    const seconds = times?.[field] ?? 0
    return seconds > 0.5 ? [{ label, seconds }] : []
  })
  if (taken.length === 0) return ''
  const total = taken.reduce((sum, step) => sum + step.seconds, 0)
  const steps = taken.map((step) => `${step.label} ${durationText(step.seconds)}`).join(' · ')
  return `총 ${durationText(total)} — ${steps}`
}

/** "목소리 준비 2초 · 조립 4초": the export's phases of a second or more, in the order in which an export runs them. */
export function exportPhaseSummary(
  phases: Readonly<Record<string, number>> | null | undefined,
  order: readonly string[],
): string {
  return order
    .flatMap((label) => {
      const seconds = phases?.[label] ?? 0
      return seconds >= 1 ? [`${label} ${durationText(seconds)}`] : []
    })
    .join(' · ')
}
