import { staffById } from '../../../common/staff/staff-roster.ts'
import { deskOf } from '../desk/desk-kind.ts'
import { showMember } from '../state/workspace-state.ts'
import type { DeskContext } from './desk-context.ts'
import { runningWorkChoices } from './desk-questions.ts'

/** Tells the user that the member is busy, and lets them watch or stop it. */
export async function explainBusyMember(context: DeskContext, member: string): Promise<void> {
  const { isNameless = false, howToStop: waysOut } = deskOf(context, member)
  const howToStop = () => waysOut?.(context, member) ?? null
  const made = isNameless ? '' : ` — 「${context.member(member).lfRestore?.title || '지금 영상'}」`
  const answer = await context.choose({
    title: `${staffById(member)?.name ?? '담당자'}가 만드는 중이에요${made}`,
    body: '끝나거나 멈춘 뒤 열 수 있어요.',
    choices: runningWorkChoices(howToStop() !== null),
  })
  if (answer === 'watch') context.change(showMember(member))
  // It may have ended, or become something else, while the question was open.
  if (answer === 'stop') howToStop()?.()
}
