import type { ExportTargetProgress, PhaseSeconds } from '../../../common/production/export-progress.ts'

/** What a remake export does, in this order, as the user reads it. */
export const exportPhaseNames = [
  '목소리 준비',
  '원본 정렬',
  '미매칭 재정렬',
  '화면 대조',
  '풀본 재탐색',
  '받아 적기',
  '조립',
  '프로젝트 만들기',
] as const

export type ExportPhaseName = (typeof exportPhaseNames)[number]

/** Each phase with the percent at which the next one begins. */
const phaseEnds: readonly (readonly [ExportPhaseName, number])[] = [
  ['원본 정렬', 53],
  ['미매칭 재정렬', 61],
  ['화면 대조', 67],
  ['풀본 재탐색', 68],
  ['받아 적기', 75],
  ['조립', 86],
]

export function exportPhaseLabel(percent: number, stage: string, detail: string | null): ExportPhaseName {
  // While voices are made, the export reports under their stage and counts from the start.
  if (stage && stage !== 'export') return '목소리 준비'
  const phase = phaseEnds.find(([, end]) => percent < end)?.[0] ?? '프로젝트 만들기'
  return phase === '풀본 재탐색' && !detail?.includes('풀본') ? '화면 대조' : phase
}

export function addPhaseSeconds(phases: PhaseSeconds | undefined, label: string, seconds: number): PhaseSeconds {
  if (!(seconds > 0)) return phases ?? {}
  const total = (phases?.[label] ?? 0) + seconds
  return { ...phases, [label]: Math.round(total * 10) / 10 }
}

/** Seconds of each phase, with the one that is still open. */
export function phasesUntil(
  now: number,
  { phases = {}, phaseKey, phaseAt }: Partial<ExportTargetProgress> = {},
): PhaseSeconds {
  if (phaseKey === undefined || phaseAt === undefined) return phases
  return addPhaseSeconds(phases, phaseKey, (now - phaseAt) / 1_000)
}
