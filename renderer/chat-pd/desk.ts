import { lazy } from 'react'
import { ignoreFailure } from '../kit/desktop-context.ts'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { getChatPdSession, updateChatPdSession } from './chat-pd-session.ts'

/** The room in which long videos are made in a conversation. */
export const chatPdDesk: DeskKind = {
  Panel: lazy(() => import('./chat-pd-panel.tsx')),
  isBusy: () => ['writing', 'assembling'].includes(getChatPdSession().phase),
  howToStop: ({ bridge }) => {
    const { phase, dir } = getChatPdSession()
    if (phase === 'writing') {
      return () => {
        updateChatPdSession({ cancelRequested: true })
        ignoreFailure(bridge.longformWriteCancel())
      }
    }
    return phase === 'assembling' && dir ? () => ignoreFailure(bridge.longformExecuteCancel({ dir })) : null
  },
  projectOn: () => getChatPdSession().projectId,
}
