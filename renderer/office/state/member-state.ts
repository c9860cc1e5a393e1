import type { LongformResult } from '../../../common/longform/longform-result.ts'
import type { ScriptCost } from '../../../common/longform/piece-facts.ts'
import type { ExportProgress, ExportTarget, PhaseSeconds } from '../../../common/production/export-progress.ts'
import type { OriginalClip } from '../../../common/production/remake-export.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { RemakeWork as StoredWork, WorkFile } from '../../../common/projects/remake-state.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'
import type { StageId } from '../../../common/staff/staff-entry.ts'
import { initialStage } from '../../../common/staff/staff-roster.ts'
import type { ProductionTimes } from '../../../common/staff/standing-figure.ts'
import type { LongformPhase, LongformProbe, LongformRestore } from './longform-piece.ts'

/** Everything that one member of the staff is working on. The groups belong to kinds of desks; the rest stay empty. */
export interface MemberProductionState
  extends DeskWork,
    LongformWork,
    RemakeWork,
    RemakeProjectWork,
    SearchWork,
    MonitorWork {}

interface DeskWork {
  /** By it the whole office sees whether the member is at work. With each new one the desk is shown from its top. */
  readonly stage: StageId
  /** How far the stage is, 0 to 100. */
  readonly pct: number
  readonly procDetail: string | null
  readonly exp: ExportProgress
}

interface LongformWork {
  readonly lfDir: string | null
  readonly lfPhase: LongformPhase
  readonly lfProbe: LongformProbe | null
  readonly lfResult: LongformResult | null
  readonly lfError: string | null
  readonly lfAgentLog: readonly string[]
  readonly lfPrepPct: number | null
  readonly lfPrepDetail: string | null
  readonly lfStartedAt: number | null
  readonly lfWriteCost: ScriptCost | null
  /** Seconds that the whole piece took, and its script. */
  readonly lfMadeSec: number | null
  readonly lfWriteSec: number | null
  readonly lfProjectId: string | null
  readonly lfOpenToken: string | null
  readonly lfRestoredAt: number | null
  readonly lfRestore: LongformRestore | null
}

interface RemakeWork {
  /** Link of the reference short. */
  readonly srcUrl: string | null
  /** What the reference says and shows. The record itself is the key of everything kept for it, so never copy it. */
  readonly extract: ReferenceExtract | null
  readonly original: SearchResult | null
  readonly origClips: readonly OriginalClip[] | null
  readonly origMatching: boolean
  readonly origRematch: boolean
  readonly origPick: LibraryPick | null
  /** The picked film again when it held no match. */
  readonly origPickMiss: LibraryPick | null
  readonly origError: string | null
  readonly origMode: string | null
  readonly remakeWork: OriginalWork | null
  /** Subtitle file of the original. */
  readonly remakeSrt: string | null
  readonly jobId: string | null
  readonly autoPilot: boolean
  /** Whether the runner has the matched pieces ready. */
  readonly prewarm: 'warming' | 'ready' | null
  readonly prodError: string | null
  readonly prodTimes: MeasuredTimes | null
  readonly matchPct: number
  readonly matchDetail: string | null
  readonly matchStartedAt: number | null
}

interface RemakeProjectWork {
  readonly rmProjectId: string | null
  readonly rmOpenToken: string | null
  /** The project that the desk was restored from. */
  readonly rmRestoredFrom: string | null
  /** A newer application wrote it: nothing of what is done on the desk is saved. */
  readonly rmViewOnly: boolean
  /** The project was saved in the middle of a match that nobody has taken up again. */
  readonly rmMatchStalled: boolean
  readonly rmLastResult: { readonly target: ExportTarget; readonly dest: string; readonly at: string } | null
  /** Why nothing came of the last export of a reopened project. */
  readonly rmExportError: string | null
}

interface SearchWork {
  readonly searchPhase: 'audio' | 'visual' | null
  readonly searchFoundBy: 'audio' | 'visual' | null
  readonly searchResult: SearchResult | null
  readonly searchError: string | null
  readonly searchQuery: { readonly name: string; readonly kind: 'url' | 'file' } | null
  readonly searchFile: string | null
  readonly findPhase: 'idle' | 'finding' | 'done' | 'error'
  readonly findDraft: string | null
  readonly findResult: string | null
  readonly findError: string | null
  readonly findUrl: string | null
  readonly chanIndexUrl: string | null
}

interface MonitorWork {
  readonly monConfig: { readonly channels: readonly { readonly id: string; readonly title: string }[] } | null
  readonly monHasKey: boolean
  readonly monMatches: readonly MonitorMatch[]
  readonly monSection: MonitorSection
  readonly monError: string | null
  /** The reference card that is open, by its place. */
  readonly openRef: number | null
}

export type MonitorSection = 'discovered' | 'todo' | 'done'

export interface MonitorMatch {
  readonly videoId: string
  readonly status: MonitorSection
  readonly title: string
  readonly channelTitle: string
  readonly publishedAt: string
  readonly views: number
  readonly url: string
  /** Views that the rule which found the video asks for. */
  readonly minViews: number
}

/** A film of the library, and a film or series whose originals the user chose for a remake. */
export type LibraryPick = WorkFile
export type OriginalWork = StoredWork

export interface MeasuredTimes extends ProductionTimes {
  readonly exportPhases?: PhaseSeconds
}

export const longformStateDefaults: LongformWork = {
  lfDir: null,
  lfPhase: 'idle',
  lfProbe: null,
  lfResult: null,
  lfError: null,
  lfAgentLog: [],
  lfPrepPct: null,
  lfPrepDetail: null,
  lfStartedAt: null,
  lfWriteCost: null,
  lfMadeSec: null,
  lfWriteSec: null,
  lfProjectId: null,
  lfOpenToken: null,
  lfRestoredAt: null,
  lfRestore: null,
}

const noRemake: RemakeWork = {
  srcUrl: null,
  extract: null,
  original: null,
  origClips: null,
  origMatching: false,
  origRematch: false,
  origPick: null,
  origPickMiss: null,
  origError: null,
  origMode: null,
  remakeWork: null,
  remakeSrt: null,
  jobId: null,
  autoPilot: false,
  prewarm: null,
  prodError: null,
  prodTimes: null,
  matchPct: 0,
  matchDetail: null,
  matchStartedAt: null,
}

const noRemakeProject: RemakeProjectWork = {
  rmProjectId: null,
  rmOpenToken: null,
  rmRestoredFrom: null,
  rmViewOnly: false,
  rmMatchStalled: false,
  rmLastResult: null,
  rmExportError: null,
}

const noSearch: SearchWork = {
  searchPhase: null,
  searchFoundBy: null,
  searchResult: null,
  searchError: null,
  searchQuery: null,
  searchFile: null,
  findPhase: 'idle',
  findDraft: null,
  findResult: null,
  findError: null,
  findUrl: null,
  chanIndexUrl: null,
}

const noMonitor: MonitorWork = {
  monConfig: null,
  monHasKey: true,
  monMatches: [],
  monSection: 'discovered',
  monError: null,
  openRef: null,
}

/** A member who has nothing to do yet. */
export function initialMemberState(member: string): MemberProductionState {
  return {
    ...waitingDesk(member),
    ...longformStateDefaults,
    ...noRemake,
    ...noRemakeProject,
    ...noSearch,
    ...noMonitor,
  }
}

function waitingDesk(member: string): DeskWork {
  return { stage: initialStage(member), pct: 0, procDetail: null, exp: {} }
}

/**
 * The desk from the start again. The reference with its extract and the choices for the original stay, so that the next
 * run begins with them; nothing that was running does, for nobody would ever end it.
 */
export function resetMemberState(member: string, current: MemberProductionState): MemberProductionState {
  const stillRunning = { origMatching: false, origRematch: false, prewarm: null }
  return {
    ...current,
    ...waitingDesk(member),
    ...longformStateDefaults,
    ...noRemakeProject,
    ...noSearch,
    ...stillRunning,
  }
}
