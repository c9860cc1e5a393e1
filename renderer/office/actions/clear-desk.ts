import { resetMemberState } from '../state/member-state.ts'
import type { DeskContext } from './desk-context.ts'
import { dropMemberWork } from './hand-off.ts'

/** Stops what the member is doing and starts the desk over. What the user chose for the next run stays. */
export function clearDesk(context: DeskContext, member: string): void {
  dropMemberWork(context, member)
  // Its last save is made from the record as it still is.
  context.tokens.releaseProjectToken(member)
  context.patch(member, resetMemberState(member, context.member(member)))
}
