import type { ExportTargetProgress } from '../../../common/production/export-progress.ts'

/** What the export stage has to say. */
export type ExportSituation = 'done' | 'exporting' | 'failed' | 'missing' | 'matching' | 'ready'

export function exportSituation(now: {
  readonly progress: ExportTargetProgress
  /** It begins, or is about to begin by itself. */
  readonly isStarting: boolean
  /** The user has to say how to go on without the original. */
  readonly isHeld: boolean
  readonly origMatching: boolean
}): ExportSituation {
  const { phase, error } = now.progress
  if (phase === 'exporting' || now.isStarting) return 'exporting'
  if (phase === 'done') return phase
  if (error) return 'failed'
  if (now.isHeld) return 'missing'
  return now.origMatching ? 'matching' : 'ready'
}

/** The failure that came last; of two at the same moment Premiere's. */
export function latestFailure({
  install,
  premiere,
}: {
  readonly install?: ExportTargetProgress
  readonly premiere?: ExportTargetProgress
}): string | null {
  const failedAt = (progress: ExportTargetProgress | undefined) =>
    progress?.phase === 'idle' && progress.error ? (progress.errorAt ?? 0) : -1
  if (failedAt(premiere) >= 0 && failedAt(premiere) >= failedAt(install))
    return `프리미어 내보내기 실패: ${premiere?.error}`
  return failedAt(install) >= 0 ? (install?.error ?? null) : null
}
