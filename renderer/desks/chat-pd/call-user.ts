import { chatPd } from '../../../common/staff/desk-roles.ts'
import { showToast } from '../../kit/notices/toast.tsx'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { getChatPdSession, isChatPdBusy, onChatPdChange } from './chat-pd-session.ts'

const doneText = 'Sabeth PD가 한 편을 마쳤어요 — 결과는 대화창에 올려뒀어요.'
const failedText = 'Sabeth PD가 도중에 막혔어요 — 대화창 안내를 봐 주세요.'

/**
 * Shows the rest of the office how the chat PD's work goes, and calls the user when it ends while they are elsewhere.
 * Returns the function that ends it.
 */
export function followChatPd({ state, patch }: DeskContext): () => void {
  let wasBusy = isChatPdBusy(getChatPdSession())
  return onChatPdChange(() => {
    const session = getChatPdSession()
    const isBusy = isChatPdBusy(session)
    if (isBusy === wasBusy) return
    wasBusy = isBusy
    const hasFailed = !isBusy && session.failedAt > 0
    const isDone = session.phase === 'done' && !hasFailed
    patch(chatPd, {
      lfPhase: isBusy ? 'running' : isDone ? 'done' : 'idle',
      lfError: hasFailed ? failedText : null,
    })
    const { member, view } = state()
    // Who has stopped it themselves knows.
    if ((member === chatPd && view === 'desk') || session.cancelRequested) return
    if (isDone) showToast({ kind: 'success', text: doneText })
    if (hasFailed) showToast({ kind: 'error', text: failedText })
  })
}
