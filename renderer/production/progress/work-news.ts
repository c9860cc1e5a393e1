import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import type { ExportTarget, ExportTargetProgress } from '../../../common/production/export-progress.ts'
import { wholePercent } from '../../kit/texts/whole-percent.ts'
import type { MemberProductionState } from '../../office/state/member-state.ts'
import { exportPhaseLabel, phasesUntil } from '../export/export-phases.ts'

/** How the news of a member's work shows in their record, by the kind of work. */

type Changes = Partial<MemberProductionState>

const detailOf = ({ detail }: RunnerProgress) => (typeof detail === 'string' ? detail : null)

/** What keeps the whole desk busy. */
export function workNews(news: RunnerProgress, { procDetail }: MemberProductionState): Changes {
  return { pct: wholePercent(news.percent), procDetail: detailOf(news) ?? procDetail }
}

/** The lines of the reference being located in its original. */
export function matchNews(news: RunnerProgress, { matchDetail }: MemberProductionState): Changes {
  return { matchPct: wholePercent(news.percent), matchDetail: detailOf(news) ?? matchDetail }
}

export function exportNews(
  target: ExportTarget,
  news: RunnerProgress,
  { exp }: MemberProductionState,
  now: number,
): Changes | null {
  const progress = exp[target]
  return progress?.phase === 'exporting' ? { exp: { ...exp, [target]: withNews(progress, news, now) } } : null
}

function withNews(progress: ExportTargetProgress, news: RunnerProgress, now: number): ExportTargetProgress {
  const shownDetail = detailOf(news) ?? progress.detail
  const shown = {
    ...progress,
    pct: wholePercent(news.percent),
    stage: news.stage,
    ...(shownDetail === undefined ? {} : { detail: shownDetail }),
  }
  // The rounded percent may already belong to the next phase.
  const label = exportPhaseLabel(news.percent, news.stage, detailOf(news))
  if (label === progress.phaseKey) return shown
  return { ...shown, phaseKey: label, phaseAt: now, phases: phasesUntil(now, progress) }
}
