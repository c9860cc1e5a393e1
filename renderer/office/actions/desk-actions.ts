import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import { adoptRecentFolder, openRecentProject } from '../projects/project-actions.ts'
import { typeAt } from '../state/typed-link.ts'
import { showMember } from '../state/workspace-state.ts'
import type { DeskContext } from './desk-context.ts'

/**
 * What the office itself can set off. What only one desk's screen does is a plain function beside that screen, over the
 * same context. None gives an answer: what comes of it shows in the members' records or in a question to the user.
 */
export interface DeskActions {
  select(member: string): void
  /** What the user types into the open desk's input line. */
  setTyped(text: string): void
  /** With a member, when that member's own desk asks for it. */
  openRecentProject(projectId: string, member?: string): void
  adoptRecentFolder(member: DeskMemberId): void
}

export function createDeskActions(context: DeskContext): DeskActions {
  const { change } = context
  return {
    select: (member) => change(showMember(member)),
    setTyped: (text) => typeAt(context.state().member, text),
    openRecentProject: (projectId, member) => openRecentProject(context, projectId, member),
    adoptRecentFolder: (member) => adoptRecentFolder(context, member),
  }
}
