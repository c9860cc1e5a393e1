import type { ExportProgress, ExportTargetProgress } from '../../../common/production/export-progress.ts'
import type { FigureSignals } from '../../../common/staff/standing-figure.ts'
import type { DeskViewModel } from '../../office/desk/desk-view-model.ts'
import { isExporting } from '../../office/state/member-busy.ts'

/** What a desk's standing figure is told of the work. */

const quiet: FigureSignals = { error: false, matching: false, exporting: false, processing: false, lastDoneAt: null }

/** For desks of which only one thing is known: whether they are at it. */
export function processingSignals(processing: boolean): FigureSignals {
  return { ...quiet, processing }
}

interface WorkBesideDesk {
  /** Scripts are being written, after the desk has read the reference. */
  readonly writing: boolean
  readonly matching: boolean
}

export function productionSignals(
  { work, busy }: Pick<DeskViewModel, 'work' | 'busy'>,
  { writing, matching }: WorkBesideDesk,
): FigureSignals {
  const lastDoneAt = finishedExports(work.exp)[0]?.doneAt ?? null
  const failedAt = Object.values(work.exp).map(({ error, errorAt = 0 }) => (error ? errorAt : -1))
  return {
    // The figure cheers for nothing that the card beside it calls a failure.
    error: Boolean(work.prodError) || failedAt.some((at) => at >= (lastDoneAt ?? 0)),
    matching,
    exporting: isExporting(work),
    processing: busy || writing,
    lastDoneAt,
  }
}

export type FinishedExport = ExportTargetProgress & { readonly path: string }

/** The exports that left something to open, the newest first. */
export function finishedExports(exp: ExportProgress): readonly FinishedExport[] {
  return Object.values(exp)
    .filter((progress): progress is FinishedExport => progress.phase === 'done' && Boolean(progress.path))
    .toSorted((one, other) => (other.doneAt ?? 0) - (one.doneAt ?? 0))
}
