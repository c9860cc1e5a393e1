import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { StageId } from '../../../common/staff/staff-entry.ts'
import type { MemberProductionState } from './member-state.ts'

/** Whether a member is at work, asked in four ways that count more and more as work. */

/** Stages in which a desk works by itself. */
const busyStages: readonly StageId[] = ['analyzing', 'scanning', 'searching', 'making']

export function isBusyStage(stage: StageId): boolean {
  return busyStages.includes(stage)
}

export function isExporting(state: Pick<MemberProductionState, 'exp'>): boolean {
  return Object.values(state.exp).some((progress) => progress.phase === 'exporting')
}

/** Whether new scripts are being written for a reference. */
export type PendingTest = (extract: ReferenceExtract) => boolean

const nothingPending: PendingTest = () => false

export function isProducing(
  state: Pick<MemberProductionState, 'stage' | 'extract' | 'exp'> | undefined,
  isPending: PendingTest = nothingPending,
): boolean {
  if (!state) return false
  return isBusyStage(state.stage) || (state.extract !== null && isPending(state.extract)) || isExporting(state)
}

/** With the phase of a desk that keeps its work elsewhere, as the chat PD does. */
export function isMemberBusy(
  state: MemberProductionState | undefined,
  externalPhase: string | null = null,
  isPending: PendingTest = nothingPending,
): boolean {
  if (isProducing(state, isPending)) return true
  if (state?.lfPhase === 'writing' || state?.lfPhase === 'running') return true
  return externalPhase !== null && externalPhase !== 'idle' && externalPhase !== 'done'
}

/** No project may be opened over this. */
export function isMemberBusyOrMatching(
  state: MemberProductionState | undefined,
  isPending: PendingTest = nothingPending,
): boolean {
  return isMemberBusy(state, null, isPending) || Boolean(state?.origMatching || state?.origRematch)
}
