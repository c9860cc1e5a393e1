import type { DeskMemberId } from '../../../common/staff/member-kinds.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'

type AdoptionAnswer = Awaited<ReturnType<Desktop['projectsAdoptFolder']>>

/**
 * Lets the user take a folder in as one of the member's projects. The service process may have questions about it; each
 * is put to the user, and a no ends it. Returns the last answer, which is still a question when there were too many.
 */
export async function adoptFolder(
  desktop: Pick<Desktop, 'projectsAdoptFolder'>,
  member: DeskMemberId,
  agrees: (question: string) => Promise<boolean>,
  questionsAtMost = Number.POSITIVE_INFINITY,
): Promise<AdoptionAnswer> {
  let answer = await desktop.projectsAdoptFolder({ member })
  for (let question = 0; answer.status === 'confirm' && question < questionsAtMost; question += 1) {
    if (!(await agrees(answer.message))) return { status: 'cancelled' }
    answer = await desktop.projectsAdoptFolder({ confirmToken: answer.confirmToken })
  }
  return answer
}
