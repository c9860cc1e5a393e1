import { landOnDesk, type ProjectOpening } from '../office/projects/project-opening.ts'
import { chatProjectLanding } from './chat-landing.ts'
import { resetChatPdSession } from './chat-pd-session.ts'

/** Takes a stored long video up again in the chat PD's room. */
export function landChat(opening: ProjectOpening): Promise<boolean> {
  const { context, opened } = opening
  return landOnDesk(opening, () => {
    const landing = chatProjectLanding(opened)
    if (landing.kind === 'refuse') return landing
    return { kind: 'land', takeOver: () => resetChatPdSession(context.bridge, landing.session) }
  })
}
