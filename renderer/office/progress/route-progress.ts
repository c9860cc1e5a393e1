import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import { wholePercent } from '../../kit/whole-percent.ts'
import { exportPhaseLabel, phasesUntil } from '../../production/export/export-phases.ts'
import {
  type ExportProgress,
  type ExportTarget,
  type ExportTargetProgress,
  exportTargets,
} from '../../production/export/export-progress.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import { type JobRoutes, jobRoutes, remakeExportJobs } from './job-routes.ts'

/** What the routing reads and changes of the office. */
export interface RoutedState {
  readonly active: string
  readonly st: Readonly<Record<string, MemberProductionState>>
}

type ProgressPatch = Partial<MemberProductionState>

/** Puts the news of a job into the record of the member whose job it is; the same state when it is nobody's. */
export function routeProgress<State extends RoutedState>(
  state: State,
  event: RunnerProgress,
  now: number,
  routes: JobRoutes = jobRoutes,
): State {
  const member = event.member ?? routes.memberFor(event.job_id, state.active)
  const current = member === undefined ? undefined : state.st[member]
  if (member === undefined || !current) return state
  const patch = progressPatch(current, event, now)
  return patch ? { ...state, st: { ...state.st, [member]: { ...current, ...patch } } } : state
}

function progressPatch(member: MemberProductionState, event: RunnerProgress, now: number): ProgressPatch | null {
  const percent = wholePercent(event.percent)
  const detail = typeof event.detail === 'string' ? event.detail : null
  if (event.job_id === 'longform_prepare') {
    if (member.lfPhase !== 'writing') return null
    return { lfPrepPct: percent, lfPrepDetail: detail ?? member.lfPrepDetail }
  }
  // The search for the original runs beside the reading of the reference, and only the reading keeps the desk busy.
  if (member.stage === 'analyzing' && event.job_id === 'library_search') return null
  // Whatever else a working desk does, its own bar shows it.
  if (member.stage === 'searching' || member.stage === 'analyzing' || member.stage === 'making') {
    return { pct: percent, procDetail: detail ?? member.procDetail }
  }
  if (event.job_id === 'mode_c_stt_locate') {
    return { matchPct: percent, matchDetail: detail ?? member.matchDetail }
  }
  if (member.stage !== 'export' && !remakeExportJobs.includes(event.job_id)) return null
  const target = exportingTarget(member.exp)
  if (!target) return null
  return { exp: { ...member.exp, [target.name]: withNews(target.progress, event, percent, detail, now) } }
}

function exportingTarget(
  exp: ExportProgress,
): { readonly name: ExportTarget; readonly progress: ExportTargetProgress } | null {
  // In the order in which the exports were begun.
  for (const [key, progress] of Object.entries(exp)) {
    const name = exportTargets.find((target) => target === key)
    if (name && progress.phase === 'exporting') return { name, progress }
  }
  return null
}

function withNews(
  progress: ExportTargetProgress,
  event: RunnerProgress,
  pct: number,
  detail: string | null,
  now: number,
): ExportTargetProgress {
  const shownDetail = detail ?? progress.detail
  const news = { ...progress, pct, stage: event.stage, ...(shownDetail === undefined ? {} : { detail: shownDetail }) }
  // The rounded percent may already belong to the next phase.
  const label = exportPhaseLabel(event.percent, event.stage, detail)
  if (label === progress.phaseKey) return news
  return { ...news, phaseKey: label, phaseAt: now, phases: phasesUntil(now, progress) }
}
