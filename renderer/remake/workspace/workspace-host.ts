import { createContext, useContext } from 'react'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'
import type { LibraryPick, MeasuredTimes } from '../../office/state/member-state.ts'
import type { ExportPayload, ExportProgress, ExportTarget } from '../../production/export/export-progress.ts'

export type WorkspaceStage = 'compose' | 'export'

/** What every desk gives the script workspace that it shows. */
interface HostedScript {
  readonly member: string
  readonly stage: WorkspaceStage
  /** Shows the other stage; a desk with an export of its own starts that instead. */
  readonly onTo: (stage: WorkspaceStage) => void
  /** Back to the start of the desk. */
  readonly onReset: () => void
  /** What the reference says and shows. The record itself is the key of all the work on it: never a copy. */
  readonly extract: ReferenceExtract
}

/** What only some desks have; a desk leaves out what it has nothing of. */
interface HostedWork {
  /** Link of the reference short. */
  readonly srcUrl: string | null
  readonly jobId: string | null
  readonly onConfirmDraft: ((script: ConfirmedScript) => void) | null
  /** The desk keeps the draft by a road of its own, and the last save on it failed. */
  readonly saveFailed: boolean

  readonly original: SearchResult | null
  readonly origMatching: boolean
  readonly matchStartedAt: number | null
  readonly matchPct: number
  readonly matchDetail: string | null
  readonly origError: string | null
  /** A match of a reopened project broke off. */
  readonly matchStalled: boolean
  readonly onResumeMatch: (() => void) | null
  /** The film that the user picked and that held no match. */
  readonly pickMiss: Pick<LibraryPick, 'file_name'> | null
  readonly rematchBusy: boolean
  readonly onRematch: ((choice: 'auto' | LibraryPick) => void) | null
  /** Has the archive find out which film the reference is from. */
  readonly onFindOriginal: (() => void) | null

  readonly exp: ExportProgress
  readonly busyExport: boolean
  readonly onExport: ((target: WorkspaceTarget, payload: ExportPayload) => void) | null
  /** Whether the runner has the matched pieces ready. */
  readonly prewarm: 'warming' | 'ready' | null
  readonly prodTimes: MeasuredTimes | null
  readonly onOpenPath: ((path: string) => void) | null

  readonly autoPilot: boolean
  readonly onAutoPilotOff: (() => void) | null

  /** The project that the desk was restored from, and what it had exported last. */
  readonly restoredFrom: string | null
  readonly lastResult: { readonly target: ExportTarget; readonly dest: string } | null
}

export type WorkspaceTarget = Exclude<ExportTarget, 'capcut'>

/** The final script as the user confirmed it. */
export interface ConfirmedScript {
  readonly topText: string
  /** Each line with its second in the reference. */
  readonly lines: readonly { readonly text: string; readonly sec: number | null }[]
}

export interface ScriptWorkspaceProps extends HostedScript, Partial<HostedWork> {}

/** The same with nothing left out, as the parts of the workspace read it. */
export interface WorkspaceHost extends HostedScript, HostedWork {}

const nothing: HostedWork = {
  srcUrl: null,
  jobId: null,
  onConfirmDraft: null,
  saveFailed: false,
  original: null,
  origMatching: false,
  matchStartedAt: null,
  matchPct: 0,
  matchDetail: null,
  origError: null,
  matchStalled: false,
  onResumeMatch: null,
  pickMiss: null,
  rematchBusy: false,
  onRematch: null,
  onFindOriginal: null,
  exp: {},
  busyExport: false,
  onExport: null,
  prewarm: null,
  prodTimes: null,
  onOpenPath: null,
  autoPilot: false,
  onAutoPilotOff: null,
  restoredFrom: null,
  lastResult: null,
}

export function workspaceHost(props: ScriptWorkspaceProps): WorkspaceHost {
  return { ...nothing, ...props }
}

export const WorkspaceHostContext = createContext<WorkspaceHost | null>(null)

/** What the desk says, drawn anew whenever it says something else. */
export function useWorkspaceHost(): WorkspaceHost {
  const host = useContext(WorkspaceHostContext)
  if (!host) throw new Error('useWorkspaceHost needs a script workspace around it')
  return host
}
