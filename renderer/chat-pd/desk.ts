import { lazy } from 'react'
import { ignoreFailure } from '../kit/desktop-context.ts'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { getChatPdSession, isChatPdBusy } from './chat-pd-session.ts'
import { stopWriting } from './piece/stop-writing.ts'

/** The room in which long videos are made in a conversation. */
export const chatPdDesk: DeskKind = {
  Screen: lazy(() => import('./room/chat-pd-room.tsx')),
  Panel: lazy(() => import('./chat-pd-panel.tsx')),
  isBusy: () => isChatPdBusy(getChatPdSession()),
  howToStop: ({ bridge }) => {
    const { phase, dir } = getChatPdSession()
    if (phase === 'writing') return () => stopWriting(bridge)
    return phase === 'assembling' && dir ? () => ignoreFailure(bridge.longformExecuteCancel({ dir })) : null
  },
  projectOn: () => getChatPdSession().projectId,
  land: async (opening) => (await import('./land-chat.ts')).landChat(opening),
}
