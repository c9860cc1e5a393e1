import { archiveManager } from '../../../../common/staff/desk-roles.ts'
import { staffById } from '../../../../common/staff/staff-roster.ts'
import { explainBusyMember } from '../../../office/actions/busy-member.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { handOff } from '../../../office/actions/hand-off.ts'
import { deskOf, isAtWork } from '../../../office/desk/desk-kind.ts'
import { typedAt } from '../../../office/state/typed-link.ts'
import { showMember } from '../../../office/state/workspace-state.ts'
import { findWork } from '../../search/trace-clip.ts'

/** Whether the archive's desk can answer. */
export const canAskArchive = (context: Pick<DeskContext, 'desks'>): boolean =>
  deskOf(context, archiveManager).Screen !== undefined

/** Asks the archive which film the member's reference was cut from. What it is at already is not thrown away for that. */
export function askArchive(context: DeskContext, member: string): void {
  const { srcUrl, extract } = context.member(member)
  if (isAtWork(context, archiveManager)) {
    const { findPhase, findUrl } = context.member(archiveManager)
    if (findPhase === 'finding' && findUrl === srcUrl) context.change(showMember(archiveManager))
    else void explainBusyMember(context, archiveManager)
    return
  }
  const typed = typedAt(archiveManager)
  const note = `${staffById(member)?.name ?? ''} 원본 찾기 · ${extract?.title || '리메이크 원본'}`
  handOff(context, archiveManager, note, typed)
  void findWork(context, srcUrl ?? '', extract?.raw ?? '')
}
