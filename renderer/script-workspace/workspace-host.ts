import type { ExportPayload, ExportTarget } from '../../common/production/export-progress.ts'
import type { Store } from '../../common/store.ts'
import { useStore } from '../kit/use-store.ts'
import type { LibraryPick, MemberProductionState } from '../office/state/member-state.ts'
import { useScriptSession } from './script-session.ts'

export type WorkspaceStage = 'compose' | 'export'
export type WorkspaceTarget = Exclude<ExportTarget, 'capcut'>

/** What the workspace reads of a desk's record, under the record's own names. */
type HostedWork = Pick<
  MemberProductionState,
  | 'srcUrl'
  | 'jobId'
  | 'original'
  | 'origMatching'
  | 'origRematch'
  | 'origError'
  | 'origPickMiss'
  | 'matchStartedAt'
  | 'matchPct'
  | 'matchDetail'
  | 'exp'
  | 'prewarm'
  | 'prodTimes'
  | 'autoPilot'
  | 'rmRestoredFrom'
  | 'rmMatchStalled'
  | 'rmLastResult'
  | 'rmExportError'
>

/** What a desk does for the workspace. It leaves out what it has nothing of. */
export interface HostActions {
  /** Shows the other stage; a desk with an export of its own starts that instead. */
  readonly onTo: (stage: WorkspaceStage) => void
  /** Back to the start of the desk. */
  readonly onReset: () => void
  readonly onConfirmDraft?: (script: ConfirmedScript) => void
  readonly onResumeMatch?: () => void
  readonly onRematch?: (choice: 'auto' | LibraryPick) => void
  /** Has the archive find out which film the reference is from. */
  readonly onFindOriginal?: () => void
  readonly onExport?: (target: WorkspaceTarget, payload: ExportPayload) => void
  readonly onStopExport?: () => void
  /** A stopped export still ends. */
  readonly isStoppingExport?: () => boolean
  readonly onOpenPath?: (path: string) => void
  readonly onAutoPilotOff?: () => void
}

/** What a desk says to the script workspace on it. */
export interface WorkspaceHost extends HostedWork, HostActions {
  readonly stage: WorkspaceStage
}

export type HostStore = Pick<Store<WorkspaceHost>, 'get' | 'subscribe'>

/** The final script as the user confirmed it. */
export interface ConfirmedScript {
  readonly topText: string
  /** Each line with its second in the reference. */
  readonly lines: readonly { readonly text: string; readonly sec: number | null }[]
}

/** What the desk says, drawn anew whenever it says something else. */
export function useWorkspaceHost(): WorkspaceHost {
  return useStore(useScriptSession().host)
}
