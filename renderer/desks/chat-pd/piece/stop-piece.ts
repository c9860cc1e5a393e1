import { chatPd } from '../../../../common/staff/desk-roles.ts'
import { type Desktop, ignoreFailure } from '../../../kit/desktop-context.ts'
import { getChatPdSession, updateChatPdSession } from '../chat-pd-session.ts'

/** A writer ends at its next step, and tells how. What has not begun yet finds the mark, and doesn't begin. */
export function stopPiece(bridge: Pick<Desktop, 'longformWriteCancel' | 'longformExecuteCancel'>): void {
  const { phase, dir } = getChatPdSession()
  updateChatPdSession({ cancelRequested: true })
  if (phase === 'writing') ignoreFailure(bridge.longformWriteCancel({ hero: chatPd }))
  else if (dir) ignoreFailure(bridge.longformExecuteCancel({ dir }))
}
