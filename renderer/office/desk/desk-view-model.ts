import { isPreviewGated } from '../../../common/staff/preview-gate.ts'
import {
  type CopyOverrides,
  entryOnTab,
  type ScreenOverrides,
  type StaffEntry,
  type StaffKind,
  type StageId,
} from '../../../common/staff/staff-entry.ts'
import { activeStaff } from '../../../common/staff/staff-roster.ts'
import { type MonitorFields, monitorFields } from '../../hub/dormant/monitor-fields.ts'
import { type ReferenceFields, referenceFields } from '../../hub/dormant/reference-fields.ts'
import { type StepperItem, stepStates } from '../../kit/desk-steps.tsx'
import { type LongformFields, longformFields } from '../../longform/longform-fields.ts'
import { type SearchFields, searchFields } from '../../search/search-fields.ts'
import type { DeskActions } from '../actions/desk-actions.ts'
import { isBusyStage } from '../state/member-busy.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import { memberStateOf, type TeamWorkspaceState } from '../state/workspace-state.ts'
import { type ProductionFields, productionFields, type RemakeFields, remakeFields } from './production-fields.ts'

/**
 * Everything that a desk draws: the member in the words of the open tab, where the work stands, and what can be done.
 * Made anew from the office's state, so a screen that reads only this is always right.
 */
export type DeskViewModel = DeskCommon & DeskFieldsOfKind

/** The view model of one kind of desk, with the fields that only this kind has. */
export type DeskOf<Kind extends StaffKind> = DeskViewModel & { readonly kind: Kind }

interface DeskCommon {
  /** Whose desk it is. The member's own record is found under this id. */
  readonly active: string
  readonly cur: DeskMember
  readonly stage: StageId
  /** The member works by themself; the user waits. */
  readonly busy: boolean
  readonly stepper: readonly StepperItem[]
  /** What the user does, in order. */
  readonly steps: readonly CoachStep[]
  readonly coachLine: string
  readonly coachStatus: string
  readonly hideTopSteps: boolean
  readonly hideCoachSteps: boolean
  readonly hideCoachPanel: boolean
  readonly hideSrtStep: boolean
  readonly procTitle: string
  readonly procDetail: string
  readonly procPct: number

  /** The desk's input line. */
  readonly draft: string
  readonly setDraft: (text: string) => void
  readonly lfSourceFile: string | null
  readonly onPickSourceFile: () => void
  readonly onSetSourceFile: (path: string | null) => void
  readonly lfNote: string
  readonly onSetNote: (note: string) => void
  /** The one thing that the desk is there for. */
  readonly onCta: () => void
  readonly onReset: () => void
  readonly openRecentProject: DeskActions['openRecentProject']
  readonly adoptRecentFolder: DeskActions['adoptRecentFolder']
}

type KindWithoutFields = Exclude<StaffKind, 'longform' | 'prod' | 'remake' | 'search' | 'monitor' | 'ref'>

type DeskFieldsOfKind =
  | ({ readonly kind: 'longform' } & LongformFields)
  | ({ readonly kind: 'prod' } & ProductionFields)
  | ({ readonly kind: 'remake' } & ProductionFields & RemakeFields)
  | ({ readonly kind: 'search' } & SearchFields)
  | ({ readonly kind: 'monitor' } & MonitorFields)
  | ({ readonly kind: 'ref' } & Partial<ReferenceFields>)
  | { readonly kind: KindWithoutFields }

/** The member as the open tab presents them. */
export interface DeskMember extends StaffEntry {
  /** The desk is still being developed. */
  readonly adminOnly: boolean
}

export interface CoachStep extends StepperItem {
  readonly desc?: string
}

/** What the builders of the single kinds work with. */
export interface DeskMoment {
  readonly member: string
  readonly entry: StaffEntry
  readonly work: MemberProductionState
  readonly actions: DeskActions
}

export function buildDeskViewModel(
  state: Pick<TeamWorkspaceState, 'active' | 'st' | 'draft' | 'received'>,
  actions: DeskActions,
  copy: CopyOverrides = {},
  screens: ScreenOverrides = {},
): DeskViewModel {
  const member = state.active
  const entry = entryOnTab(activeStaff(member), copy, screens)
  const work = memberStateOf(state, member)
  const { stage } = work
  const stages = entry.stepper.map(([id]) => id)
  const place = stages.includes(stage) ? stages.indexOf(stage) : stages.indexOf(entry.procStage)
  const busy = isBusyStage(stage)
  const firstStage = stages[0]
  const stepperStates = stepStates(entry.stepper.length, place)
  const stepStatesOfCoach = stepStates(entry.steps.length, place)
  const moment: DeskMoment = { member, entry, work, actions }

  const common: DeskCommon = {
    active: member,
    cur: { ...entry, adminOnly: isPreviewGated(member) },
    stage,
    busy,
    stepper: entry.stepper.map(([, label], index) => ({ label, state: stepperStates[index] ?? 'ahead' })),
    steps: entry.steps.map((label, index) => {
      const desc = entry.stepsDesc?.[index]
      return { label, state: stepStatesOfCoach[index] ?? 'ahead', ...(desc && { desc }) }
    }),
    coachLine: entry.coach[stage] ?? (firstStage && entry.coach[firstStage]) ?? '',
    coachStatus: busy ? '작업 중…' : stage === firstStage ? '대기 중' : '대표님 확인 대기',
    hideTopSteps: entry.hideTopSteps === true,
    hideCoachSteps: entry.hideCoachSteps === true,
    hideCoachPanel: entry.hideCoachPanel === true,
    hideSrtStep: entry.hideSrtStep === true,
    procTitle: busy ? (busyTitles[entry.kind] ?? '') : '',
    procDetail: work.procDetail || usualDetail(entry.kind, work),
    procPct: work.pct,

    draft: state.draft,
    setDraft: actions.setDraft,
    lfSourceFile: work.lfSourceFile,
    onPickSourceFile: () => actions.pickLfSourceFile(member),
    onSetSourceFile: (path) => actions.setLfSourceFile(member, path),
    lfNote: work.lfNote ?? '',
    onSetNote: (note) => actions.setLfNote(member, note),
    onCta: () => primaryAction(moment, state.draft),
    onReset: () => actions.reset(member),
    openRecentProject: actions.openRecentProject,
    adoptRecentFolder: actions.adoptRecentFolder,
  }
  return { ...common, ...fieldsOfKind(moment, state.received[member] ?? '') }
}

function fieldsOfKind(moment: DeskMoment, received: string): DeskFieldsOfKind {
  const { kind } = moment.entry
  switch (kind) {
    case 'longform':
      return { kind, ...longformFields(moment) }
    case 'prod':
      return { kind, ...productionFields(moment, received) }
    case 'remake':
      return { kind, ...productionFields(moment, received), ...remakeFields(moment) }
    case 'search':
      return { kind, ...searchFields(moment) }
    case 'monitor':
      return { kind, ...monitorFields(moment) }
    case 'ref':
      return { kind, ...referenceFields(moment) }
    default:
      return { kind }
  }
}

const busyTitles: Readonly<Partial<Record<StaffKind, string>>> = {
  ref: '레퍼런스 긁어오는 중',
  monitor: '채널 훑는 중',
  search: '라이브러리 뒤지는 중',
  prod: '영상 분석하는 중',
  remake: '레퍼런스 뜯고 원본 맞추는 중',
  longform: '롱폼 만드는 중',
  chatpd: '한 편 만드는 중',
  issue: '소재 뽑고 대본 쓰는 중',
  shopping: '소재 뽑고 대본 쓰는 중',
  plot: '쇼츠 기획 중',
}

type UsualDetails = readonly (readonly [untilPercent: number, text: string])[]

const usualDetails: Readonly<Partial<Record<StaffKind, UsualDetails>>> = {
  ref: [
    [38, '영상 받아오는 중…'],
    [74, '대본·자막 추출 중…'],
    [Number.POSITIVE_INFINITY, '장면·하이라이트 분석 중…'],
  ],
  monitor: [
    [50, '전 채널 최신 업로드 훑는 중…'],
    [Number.POSITIVE_INFINITY, '떡상 지수 계산 중…'],
  ],
}
const productionDetails: UsualDetails = [
  [32, '원본 영상 받아오는 중…'],
  [62, '자막 뜨고 대사 정리 중…'],
  [88, '하이라이트 뽑는 중…'],
  [Number.POSITIVE_INFINITY, '컷 구성 준비 중…'],
]

/** What a desk is doing as long as nobody says it more exactly. */
function usualDetail(kind: StaffKind, { pct, searchPhase }: MemberProductionState): string {
  if (kind === 'search') {
    return searchPhase === 'visual' ? '영상(화면)으로 원본 대조 중…' : '오디오 지문으로 원본 찾는 중…'
  }
  return (usualDetails[kind] ?? productionDetails).find(([until]) => pct < until)?.[1] ?? ''
}

function primaryAction({ member, entry, work, actions }: DeskMoment, draft: string): void {
  switch (entry.kind) {
    case 'search':
      actions.runSearch(member)
      break
    case 'monitor':
      actions.monCheckNow(member)
      break
    case 'prod':
    case 'remake':
      actions.runRemake(member)
      break
    case 'longform': {
      const link = draft.trim()
      if (!entry.lfFolderOnly && /^https?:\/\//i.test(link)) {
        actions.writeLongform(member, link, work.lfSourceFile, work.lfNote)
      } else {
        actions.runLongform(member)
      }
      break
    }
    case 'hub':
    case 'chatpd':
    case 'pobbin':
    case 'ref':
      actions.startProc(member)
      break
    default:
    // The others have no button of that kind, or do their work within their own screen.
  }
}
