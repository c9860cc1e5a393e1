import { initialMemberState } from '../state/member-state.ts'
import { patchMember, showMember, typeAt, typedAt, unfinishedLink } from '../state/workspace-state.ts'
import type { DeskContext } from './desk-context.ts'

/** Ends whatever the member was doing, so that none of it can reach the desk any more. */
export function dropMemberWork(context: DeskContext, member: string): void {
  context.beginMemberRequest(member)
  context.simulated.stop(member)
}

/** The member's work gives way to other work. A link that nobody has made anything of yet stays in their field. */
export function makeRoomOnDesk(context: DeskContext, member: string): void {
  dropMemberWork(context, member)
  context.change((state) => typeAt(member, unfinishedLink(state, member))(state))
}

/** Gives a member new work, with a note on what it is: their desk opens and begins anew. */
export function handOff(context: DeskContext, member: string, note: string, typed = ''): void {
  makeRoomOnDesk(context, member)
  context.tokens.releaseProjectToken(member)
  context.saving.forget(member)
  context.change((state) => {
    // The reference that the work was picked from has served its purpose.
    const from =
      state.members[state.member]?.openRef == null ? state : patchMember(state.member, { openRef: null })(state)
    return {
      ...showMember(member)(from),
      typed: { ...from.typed, [member]: typed || typedAt(from, member) },
      received: { ...from.received, [member]: note },
      members: { ...from.members, [member]: initialMemberState(member) },
    }
  })
}
