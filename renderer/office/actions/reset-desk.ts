import { staffRoster } from '../../../common/staff/staff-roster.ts'
import { ignoreFailure } from '../../kit/desktop-context.ts'
import { resetRemakeSrt } from '../../production/draft/production-stores.ts'
import { getIssueLive, getShoppingLive, shoppingMembers, studioRendering } from '../state/live-states.ts'
import { isExporting } from '../state/member-busy.ts'
import { resetMemberState } from '../state/member-state.ts'
import { hasWorkUnderWay } from './busy-member.ts'
import type { DeskContext } from './desk-context.ts'
import { dropMemberWork } from './hand-off.ts'

/** Stops what the member is doing and starts the desk over. What the user chose for the next run stays. */
export function resetDesk(context: DeskContext, member: string): void {
  const { bridge } = context
  const work = context.member(member)
  const { stage, lfDir, remakeSrt } = work
  const isExtracting = stage === 'searching' || stage === 'analyzing'
  if ((isExtracting || isExporting(work)) && !isAnybodyElseAtWork(context, member)) ignoreFailure(bridge.runnerCancel())
  if (stage === 'making' && lfDir) ignoreFailure(bridge.longformExecuteCancel({ dir: lfDir }))
  if (isExtracting || isExporting(work) || work.origMatching || work.origRematch) {
    ignoreFailure(bridge.modeCRemakeCancel({ agentId: member }))
  }
  dropMemberWork(context, member)
  resetRemakeSrt(member, remakeSrt)
  context.tokens.releaseProjectToken(member)
  // Scripts that are still being written for the reference keep nobody busy any more.
  context.patch(member, { ...resetMemberState(member, work), extract: null })
}

/** The runner can't be told which search to stop, so it is left alone while others need it. */
function isAnybodyElseAtWork(context: DeskContext, member: string): boolean {
  return (
    staffRoster.some(({ id }) => id !== member && hasWorkUnderWay(context, id)) ||
    context.member('nolwen').findPhase === 'finding' ||
    [getIssueLive(), ...shoppingMembers.map(getShoppingLive)].some(({ phase }) => phase !== 'idle') ||
    studioRendering.get()
  )
}
