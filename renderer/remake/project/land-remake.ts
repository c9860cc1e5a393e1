import { stampedName } from '../../../common/local-time-stamps.ts'
import { explainBusyMember } from '../../office/actions/busy-member.ts'
import { tell } from '../../office/actions/desk-questions.ts'
import { dropMemberWork } from '../../office/actions/hand-off.ts'
import { isAtWork } from '../../office/desk/desk-kind.ts'
import { type ProjectOpening, showDesk } from '../../office/projects/project-opening.ts'
import { beginProduction } from '../run/production.ts'
import { openRemakeProject, restoreRemakeProject } from './remake-reopening.ts'

/** Puts a stored remake on its member's desk. Tells whether it lies there now. */
export async function landRemake({ context, opened, isCurrent }: ProjectOpening): Promise<boolean> {
  const { member, openToken } = opened
  const outcome = await openRemakeProject(opened, {
    isCurrent,
    isBusy: () => isAtWork(context, member),
    confirm: context.confirm,
    restore: (stored) => {
      dropMemberWork(context, member)
      // Lets go of the project before, whose last save is made from the desk as it still is.
      context.tokens.hold(member, openToken)
      restoreRemakeProject(context, opened, stored, stampedName(member, new Date(context.now())))
      beginProduction(context, member)
      showDesk(context, member)
    },
  })
  if (outcome === 'busy') void explainBusyMember(context, member)
  if (outcome === 'corrupt') {
    tell(context, '이 프로젝트는 열 수 없어요', '프로젝트 정보가 손상돼 대본 화면을 되살릴 수 없어요.')
  }
  return outcome === 'opened'
}
