import type { FigureSignals } from '../../../common/staff/standing-figure.ts'
import type { ExportProgress, ExportTargetProgress } from '../../production/export/export-progress.ts'
import type { LiveState } from '../state/live-states.ts'
import type { DeskOf } from './desk-view-model.ts'

/** What a desk's standing figure is told of the work. */

const quiet: FigureSignals = { error: false, matching: false, exporting: false, processing: false, lastDoneAt: null }

/** For desks of which only one thing is known: whether they are at it. */
export function processingSignals(processing: boolean): FigureSignals {
  return { ...quiet, processing }
}

export function liveSignals(live: LiveState): FigureSignals {
  const { phase, error, lastDoneAt } = live
  return {
    error,
    matching: phase === 'collecting' || phase === 'photos' || phase === 'clips' || phase === 'scenes',
    exporting: phase === 'exporting',
    processing: phase === 'preparing',
    lastDoneAt,
  }
}

interface WorkBesideDesk {
  /** Scripts are being written, after the desk has read the reference. */
  readonly writing: boolean
  readonly matching: boolean
}

export function productionSignals(
  desk: DeskOf<'prod' | 'remake'>,
  { writing, matching }: WorkBesideDesk,
): FigureSignals {
  return {
    error: Boolean(desk.prodError),
    matching,
    exporting: desk.prodExporting,
    processing: desk.busy || writing,
    lastDoneAt: finishedExports(desk.prodExp)[0]?.doneAt ?? null,
  }
}

export type FinishedExport = ExportTargetProgress & { readonly path: string }

/** The exports that left something to open, the newest first. */
export function finishedExports(exp: ExportProgress): readonly FinishedExport[] {
  return Object.values(exp)
    .filter((progress): progress is FinishedExport => progress.phase === 'done' && Boolean(progress.path))
    .toSorted((one, other) => (other.doneAt ?? 0) - (one.doneAt ?? 0))
}
