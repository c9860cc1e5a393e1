import { archiveManager } from '../../../../common/staff/desk-roles.ts'
import { staffById } from '../../../../common/staff/staff-roster.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { handOff } from '../../../office/actions/hand-off.ts'
import { deskOf } from '../../../office/desk/desk-kind.ts'
import { findWork } from '../../search/trace-clip.ts'

/** Whether the archive's desk can answer. */
export const canAskArchive = (context: Pick<DeskContext, 'desks'>): boolean =>
  deskOf(context, archiveManager).Screen !== undefined

/** Asks the archive which film the member's reference was cut from. */
export function askArchive(context: DeskContext, member: string): void {
  const { srcUrl, extract } = context.member(member)
  handOff(context, archiveManager, `${staffById(member)?.name ?? ''} 원본 찾기 · ${extract?.title || '리메이크 원본'}`)
  void findWork(context, srcUrl ?? '', extract?.raw ?? '')
}
