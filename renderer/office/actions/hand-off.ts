import { deskOf } from '../desk/desk-kind.ts'
import { initialMemberState } from '../state/member-state.ts'
import { typeAt } from '../state/typed-link.ts'
import { patchMember, showMember } from '../state/workspace-state.ts'
import type { DeskContext } from './desk-context.ts'

/** Ends whatever the member was doing, so that none of it can reach the desk any more. */
export function dropMemberWork(context: DeskContext, member: string): void {
  context.beginMemberRequest(member)
  context.simulated.stop(member)
}

/** Gives a member new work, with a note on what it is: their desk opens and begins anew. */
export function handOff(context: DeskContext, member: string, note: string, typed = ''): void {
  const { makeRoom } = deskOf(context, member)
  if (!makeRoom) {
    dropMemberWork(context, member)
    context.tokens.releaseProjectToken(member)
    context.saving.forget(member)
  }
  if (typed) typeAt(member, typed)
  context.change((state) => {
    // The reference that the work was picked from has served its purpose.
    const from =
      state.members[state.member]?.openRef == null ? state : patchMember(state.member, { openRef: null })(state)
    return {
      ...showMember(member)(from),
      received: { ...from.received, [member]: { note, link: typed } },
      members: makeRoom ? from.members : { ...from.members, [member]: initialMemberState(member) },
    }
  })
  makeRoom?.(context, member)
}
