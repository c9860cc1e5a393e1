import { type Desktop, ignoreFailure } from '../../kit/desktop-context.ts'
import { updateChatPdSession } from '../chat-pd-session.ts'

/** The writer ends at its next step, and tells how. */
export function stopWriting(bridge: Pick<Desktop, 'longformWriteCancel'>): void {
  updateChatPdSession({ cancelRequested: true })
  ignoreFailure(bridge.longformWriteCancel())
}
