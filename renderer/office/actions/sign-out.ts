import { saveEverything } from '../../kit/saving/saver.ts'
import { unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { failureSentence } from '../../kit/texts/task-errors.ts'
import type { DeskContext } from './desk-context.ts'
import { tell } from './desk-questions.ts'

const cannotSignOut = '로그아웃하지 못했어요'

/** Leaves the account. The last changes go out first, for afterwards its projects take nothing more. */
export async function signOut(context: Pick<DeskContext, 'bridge' | 'choose' | 'confirm'>): Promise<void> {
  // Nobody is asked whether they would lose work that can't be left anyway.
  const refusal = await context.bridge.accountSwitchRefusal().catch(() => null)
  if (refusal) return tell(context, cannotSignOut, refusal)
  // What was ordered is made all the same, and waits for its account.
  const agreed =
    unsavedWork.get().size === 0 ||
    (await context.confirm({
      title: '로그아웃할까요?',
      description: '아직 저장하지 못한 것이 있어요 — 지금 로그아웃하면 사라져요.',
      confirmLabel: '로그아웃',
    }))
  if (!agreed) return
  saveEverything()
  const answer = await context.bridge
    .accountSignOut()
    .catch((failure: unknown) => ({ ok: false as const, message: failureSentence(failure, 'company') }))
  if (!answer.ok) tell(context, cannotSignOut, answer.message)
}
