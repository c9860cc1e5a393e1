import type { StageId } from '../../../common/staff/staff-entry.ts'
import type { ExportPayload, ExportProgress, ExportTarget } from '../../production/export/export-progress.ts'
import { isExporting } from '../state/member-busy.ts'
import type { LibraryPick, MemberProductionState, OriginalWork } from '../state/member-state.ts'
import type { DeskMoment } from './desk-view-model.ts'

/** What the desks draw that make shorts after a reference. */
export interface ProductionFields {
  readonly prodError: string | null
  readonly prodExtract: MemberProductionState['extract']
  readonly prodJobId: string | null
  readonly prodSrcUrl: string
  readonly prodOriginal: MemberProductionState['original']
  readonly prodOrigMatching: boolean
  readonly prodOrigError: string | null
  readonly prodMatchPct: number
  readonly prodMatchDetail: string | null
  readonly prodMatchStartedAt: number | null
  readonly prodTimes: MemberProductionState['prodTimes']
  readonly prodRestoredFrom: string | null
  readonly prodLastResult: MemberProductionState['rmLastResult']
  readonly prodExp: ExportProgress
  readonly prodExporting: boolean
  readonly prodPrewarm: MemberProductionState['prewarm']
  /** The note with which the member was handed this work. */
  readonly hasReceived: boolean
  readonly receivedNote: string
  readonly autoPilot: boolean

  readonly prodTo: (stage: StageId) => void
  readonly prodExport: (target: ExportTarget, payload: ExportPayload) => void
  readonly prodOpenPath: (path: string) => void
  /** Asks the archive which film the reference was cut from. */
  readonly prodFindOriginal: () => void
  readonly onCtaAuto: () => void
  readonly onAutoPilotOff: () => void
}

export function productionFields({ member, entry, work, actions }: DeskMoment, received: string): ProductionFields {
  return {
    prodError: work.prodError,
    prodExtract: work.extract,
    prodJobId: work.jobId,
    prodSrcUrl: work.srcUrl ?? '',
    prodOriginal: work.original,
    prodOrigMatching: work.origMatching,
    prodOrigError: work.origError,
    prodMatchPct: work.matchPct,
    prodMatchDetail: work.matchDetail,
    prodMatchStartedAt: work.matchStartedAt,
    prodTimes: work.prodTimes,
    prodRestoredFrom: work.rmRestoredFrom,
    prodLastResult: work.rmLastResult,
    prodExp: work.exp,
    prodExporting: isExporting(work),
    prodPrewarm: work.prewarm,
    hasReceived: received !== '',
    receivedNote: received,
    autoPilot: work.autoPilot,

    prodTo: (stage) => actions.setStage(member, stage),
    prodExport: (target, payload) => actions.prodExport(member, target, payload),
    prodOpenPath: actions.openPath,
    prodFindOriginal: () => {
      const title = work.extract?.title || '리메이크 원본'
      actions.findOriginalViaNolwen(work.srcUrl ?? '', work.extract?.raw ?? '', `${entry.name} 원본 찾기 · ${title}`)
    },
    onCtaAuto: () => actions.runRemakeAuto(member),
    onAutoPilotOff: () => actions.setAutoPilot(member, false),
  }
}

/** What only those draw that take their scenes from an original. */
export interface RemakeFields {
  readonly remakeWork: OriginalWork | null
  readonly remakeSrt: string | null
  readonly origPick: LibraryPick | null
  readonly prodPickMiss: LibraryPick | null
  readonly prodRematchBusy: boolean
  readonly prodMatchStalled: boolean

  readonly onRemakeWorkSet: (work: OriginalWork | null) => void
  readonly onRemakeSrtSet: (path: string | null) => void
  readonly onOrigPickSet: (pick: LibraryPick | null) => void
  readonly prodRematch: (pick: 'auto' | LibraryPick) => void
  readonly prodResumeMatch: () => void
}

export function remakeFields({ member, work, actions }: DeskMoment): RemakeFields {
  return {
    remakeWork: work.remakeWork,
    remakeSrt: work.remakeSrt,
    origPick: work.origPick,
    prodPickMiss: work.origPickMiss,
    prodRematchBusy: work.origRematch,
    prodMatchStalled: work.rmMatchStalled,
    onRemakeWorkSet: (original) => actions.setRemakeWork(member, original),
    onRemakeSrtSet: (path) => actions.setRemakeSrt(member, path),
    onOrigPickSet: (pick) => actions.setOrigPick(member, pick),
    prodRematch: (pick) => actions.rematchOriginal(member, pick),
    prodResumeMatch: () => actions.resumeRemakeMatch(member),
  }
}
