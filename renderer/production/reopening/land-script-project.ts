import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { ConfirmOptions } from '../../kit/dialogs/confirm.tsx'
import { explainBusyMember } from '../../office/actions/busy-member.ts'
import { tell } from '../../office/actions/desk-questions.ts'
import { dropMemberWork } from '../../office/actions/hand-off.ts'
import { isAtWork } from '../../office/desk/desk-kind.ts'
import { type ProjectOpening, showDesk } from '../../office/projects/project-opening.ts'
import { openWarningsDialog } from '../../office/projects/reopen-texts.ts'
import { composeDegraded } from '../draft/production-draft.ts'

const composeLossConfirm: ConfirmOptions = {
  title: '조합 대본이 사라져요 — 그래도 열까요?',
  description: '저장된 조합이 지금 대본판과 맞지 않아 레퍼런스 대본부터 다시 보여 드려요.',
  confirmLabel: '그래도 열기',
  danger: false,
}

interface StoredScript {
  readonly extract: ReferenceExtract | null
  /** The script as it was stored. */
  readonly compose: unknown
}

/**
 * Puts a stored project whose heart is a script on its member's desk, once the user knows what of it is lost, and never
 * over work that goes on. Without a record there is nothing that could be shown. Tells whether it lies there now.
 */
export async function landScriptProject<Stored extends StoredScript>(
  { context, opened, isCurrent }: ProjectOpening,
  stored: Stored | null,
  restore: (stored: Stored) => void,
): Promise<boolean> {
  const { member, status, compat, openToken } = opened
  const isBusy = () => {
    if (!isAtWork(context, member)) return false
    void explainBusyMember(context, member)
    return true
  }
  // One press more has begun it anew, and that one asks.
  if (!isCurrent() || isBusy()) return false
  if (!stored) {
    tell(context, '이 프로젝트는 열 수 없어요', '프로젝트 정보가 손상돼 대본 화면을 되살릴 수 없어요.')
    return false
  }
  if (status === 'needs_confirm') {
    const warnings = compat.reasons.filter((reason) => reason !== 'degraded')
    if (!(await context.confirm(openWarningsDialog(warnings))) || !isCurrent()) return false
  }
  if (composeDegraded(stored) && !(await context.confirm(composeLossConfirm))) return false
  if (!isCurrent() || isBusy()) return false
  // Nothing is awaited from here on, so the desk never stands without a project that it can save into.
  dropMemberWork(context, member)
  // Lets go of the project before, whose last save is made from the desk as it still is.
  context.tokens.hold(member, openToken)
  restore(stored)
  showDesk(context, member)
  return true
}
