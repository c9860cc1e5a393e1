import type { ExportTargetProgress } from '../../../common/production/export-progress.ts'
import { useStore } from '../../kit/use-store.ts'
import { isExporting } from '../../office/state/member-busy.ts'
import { useNextAction } from '../autopilot/carry-on.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost, type WorkspaceTarget } from '../workspace-host.ts'
import { type ExportSituation, exportSituation } from './export-situation.ts'
import { useExportTarget } from './export-target.ts'

export interface ShownExport {
  readonly target: WorkspaceTarget
  /** Name of the editor. */
  readonly label: string
  readonly progress: ExportTargetProgress
  readonly situation: ExportSituation
  /** Nothing else may be sent. */
  readonly isBusy: boolean
}

const nothingSent: ExportTargetProgress = { phase: 'idle', pct: 0 }

/** How the export to the editor stands that the member's style wants. */
export function useExport(): ShownExport {
  const { member, production } = useScriptSession()
  const { exp, origMatching } = useWorkspaceHost()
  const { isHeld } = useMissingOriginal()
  const startsByItself = useNextAction() === 'export'
  const isStarting = useStore(production, (work) => work.isStarting) || startsByItself
  const target = useExportTarget(member)
  const sent = exp[target] ?? nothingSent
  // What the last export made is told no more once the next one begins.
  const progress = isStarting && sent.phase === 'done' ? nothingSent : sent
  return {
    target,
    label: target === 'premiere' ? '프리미어' : '캡컷',
    progress,
    situation: exportSituation({ progress, isStarting, isHeld, origMatching }),
    isBusy: isExporting({ exp }) || isStarting,
  }
}
