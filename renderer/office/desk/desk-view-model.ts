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
import { type StepperItem, stepStates } from '../../kit/desk-steps.tsx'
import { isBusyStage } from '../state/member-busy.ts'
import type { MemberProductionState } from '../state/member-state.ts'
import { isSameVideo } from '../state/typed-link.ts'
import { memberStateOf, type TeamWorkspaceState } from '../state/workspace-state.ts'
import type { DeskTable } from './desk-kind.ts'

/**
 * Everything that a desk draws: the member in the words of the open tab, their record, and what follows from it for every
 * desk. Made anew from the office's state, so a screen that reads only this is always right. What the screen sets off are
 * plain functions over the office's context.
 */
export interface DeskViewModel {
  /** Which screen the open tab shows for the member. */
  readonly kind: StaffKind
  /** Whose desk it is. */
  readonly member: string
  readonly persona: DeskMember
  /** What the member works on, as it is kept. */
  readonly work: MemberProductionState
  /** The note with which the member was handed the link in the field; empty when nobody did. */
  readonly received: string
  /** What the user has typed into the desk's input line. */
  readonly typed: string
  /** The member works by themself; the user waits. */
  readonly busy: boolean
  readonly stepper: readonly StepperItem[]
  /** What the user does, in order. */
  readonly steps: readonly CoachStep[]
  readonly coachLine: string
  readonly coachStatus: string
  readonly procTitle: string
  readonly procDetail: string
}

/** The member as the open tab presents them. */
export interface DeskMember extends StaffEntry {
  /** The desk is still being developed. */
  readonly adminOnly: boolean
}

export interface CoachStep extends StepperItem {
  readonly desc?: string
}

export function buildDeskViewModel(
  state: Pick<TeamWorkspaceState, 'member' | 'members' | 'received'> & { readonly typed: string },
  desks: DeskTable,
  copy: CopyOverrides = {},
  screens: ScreenOverrides = {},
): DeskViewModel {
  const member = state.member
  const entry = entryOnTab(activeStaff(member), copy, screens)
  const work = memberStateOf(state, member)
  const { stage } = work
  const handed = state.received[member]
  const { atWork } = desks[entry.kind]
  const stages = entry.stepper.map(([id]) => id)
  const place = stages.includes(stage) ? stages.indexOf(stage) : stages.indexOf(entry.procStage)
  const busy = isBusyStage(stage)
  const firstStage: StageId | undefined = stages[0]
  const stepperStates = stepStates(entry.stepper.length, place)
  const stepStatesOfCoach = stepStates(entry.steps.length, place)
  return {
    kind: entry.kind,
    member,
    persona: { ...entry, adminOnly: isPreviewGated(member) },
    work,
    received: handed && (!handed.link || isSameVideo(handed.link, state.typed)) ? handed.note : '',
    typed: state.typed,
    busy,
    stepper: entry.stepper.map(([, label], index) => ({ label, state: stepperStates[index] ?? 'ahead' })),
    steps: entry.steps.map((label, index) => {
      const desc = entry.stepsDesc?.[index]
      return { label, state: stepStatesOfCoach[index] ?? 'ahead', ...(desc && { desc }) }
    }),
    coachLine: entry.coach[stage] ?? (firstStage && entry.coach[firstStage]) ?? '',
    coachStatus: busy ? '작업 중…' : stage === firstStage ? '대기 중' : '대표님 확인 대기',
    procTitle: busy ? (atWork?.title ?? '') : '',
    procDetail: work.procDetail || atWork?.detail(work) || '',
  }
}
