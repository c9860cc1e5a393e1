import { chatPd } from '../../../../common/staff/desk-roles.ts'
import type { RunnerRuns } from '../../../kit/service/runner-runs.ts'
import { updateChatPdSession } from '../chat-pd-session.ts'

/** A writer ends at its next step, and tells how. What has not begun yet finds the mark, and doesn't begin. */
export function stopPiece(runs: Pick<RunnerRuns, 'drop'>): void {
  updateChatPdSession({ cancelRequested: true })
  for (const job of ['longform_prepare', 'longform_execute']) runs.drop(chatPd, job)
}
