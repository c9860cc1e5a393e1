import type { OpenedProject } from '../../../common/projects/open-result.ts'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import { explainBusyMember } from '../actions/busy-member.ts'
import type { DeskContext } from '../actions/desk-context.ts'
import { closeChoice, tell } from '../actions/desk-questions.ts'
import { dropMemberWork } from '../actions/hand-off.ts'
import { isAtWork } from '../desk/desk-kind.ts'
import { showMember } from '../state/workspace-state.ts'
import { openWarningsDialog } from './reopen-texts.ts'

/** A stored project on its way to its member's desk. */
export interface ProjectOpening {
  readonly context: DeskContext
  readonly opened: OpenedProject
  /** The user has asked for nothing else since. */
  readonly isCurrent: () => boolean
}

/** What a desk makes of a stored project: how it takes it over, or why there is nothing to show on it. */
export type Landing =
  | { readonly kind: 'refuse'; readonly title: string; readonly message: string; readonly reason?: string }
  | { readonly kind: 'land'; readonly takeOver: () => void }

/** The way of most projects onto their desk: after the user knows what is lost, and never over work that goes on. */
export async function landOnDesk(
  { context, opened, isCurrent }: ProjectOpening,
  decide: () => Landing,
): Promise<boolean> {
  const { member, status, compat, projectId } = opened
  // One press more has begun it anew, and that one asks.
  if (!isCurrent()) return false
  if (status === 'needs_confirm' && !(await context.confirm(openWarningsDialog(compat.reasons)))) return false
  if (!isCurrent()) return false
  const landing = decide()
  if (landing.kind === 'refuse') {
    void showRefusal(context, landing, projectId)
    return false
  }
  if (isAtWork(context, member)) {
    void explainBusyMember(context, member)
    return false
  }
  dropMemberWork(context, member)
  landing.takeOver()
  showDesk(context, member)
  return true
}

export function showDesk(context: DeskContext, member: string): void {
  context.change(showMember(member))
}

async function showRefusal(
  context: DeskContext,
  { title, message, reason }: Extract<Landing, { readonly kind: 'refuse' }>,
  projectId: string,
): Promise<void> {
  const answer = await context.choose({
    title,
    body: message,
    choices: [...(reason === 'files_missing' ? [{ key: 'reveal', label: '폴더 열기' }] : []), closeChoice],
  })
  if (answer !== 'reveal') return
  const shown = await context.bridge
    .projectsReveal({ projectId })
    .catch((failure: unknown) => ({ ok: false as const, message: failureSentence(failure, 'company') }))
  if (!shown.ok) tell(context, '폴더를 열지 못했어요', shown.message)
}
