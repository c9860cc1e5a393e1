import { chatPd } from '../../../common/staff/desk-roles.ts'
import { landOnDesk, type ProjectOpening } from '../../office/projects/project-opening.ts'
import { ledgerBook } from '../../production/ledger/ledger-book.ts'
import { chatProjectLanding } from './chat-landing.ts'
import { resetChatPdSession } from './chat-pd-session.ts'

/** Takes a stored long video up again in the chat PD's room. */
export function landChat(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  return landOnDesk(opening, () => {
    const landing = chatProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    const takeOver = () => {
      resetChatPdSession(context.bridge, landing.session)
      // What the room adds up from now on belongs to this piece.
      ledgerBook.resetPieceCost(chatPd)
    }
    return { kind: 'land', takeOver }
  })
}
