import { useStore } from '../../kit/use-store.ts'
import type { ProgressStage } from '../../production/progress/progress-stages.ts'
import { type ShownExport, useExport } from '../export-stage/use-export.ts'
import { hasFinalText } from '../final-script.ts'
import { useMissingOriginal } from '../original/proceed-without-original.ts'
import { useScriptSession } from '../script-session.ts'
import { useWorkspaceHost } from '../workspace-host.ts'
import { useNextAction } from './carry-on.ts'

/** A production without the user, as its view shows it. */
export interface Run {
  readonly stage: ProgressStage
  /** It can't end without the user. */
  readonly isStopped: boolean
  readonly shown: ShownExport
  readonly isWriting: boolean
  readonly startedAt: number | null
}

export function useRun(): Run {
  const { draft, writing } = useScriptSession()
  const { origMatching, matchStartedAt } = useWorkspaceHost()
  const scripts = useStore(writing, ({ run }) => run)
  const goesOn = useNextAction() !== null
  const shown = useExport()
  const { isHeld } = useMissingOriginal()
  const hasScript = useStore(draft, ({ slots }) => hasFinalText(slots))
  const common = { shown, isWriting: scripts !== null, isStopped: false, startedAt: null }
  if (shown.situation === 'done') return { ...common, stage: 'done' }
  if (shown.situation === 'exporting') {
    return { ...common, stage: 'export', startedAt: shown.progress.startedAt ?? null }
  }
  if (origMatching) return { ...common, stage: 'match', startedAt: matchStartedAt }
  if (!isHeld && (scripts || goesOn)) return { ...common, stage: 'script', startedAt: scripts?.startedAt ?? null }
  return { ...common, isStopped: true, stage: isHeld ? 'match' : hasScript ? 'export' : 'script' }
}
