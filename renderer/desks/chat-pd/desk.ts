import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { followChatPd } from './call-user.ts'
import { getChatPdSession, isChatPdBusy } from './chat-pd-session.ts'
import { stopPiece } from './piece/stop-piece.ts'

/** The room in which long videos are made in a conversation. */
export const chatPdDesk: DeskKind = {
  Screen: lazy(() => import('./room/chat-pd-room.tsx')),
  Panel: lazy(() => import('./chat-pd-panel.tsx')),
  atWork: { title: '한 편 만드는 중', detail: productionDetail },
  isBusy: () => isChatPdBusy(getChatPdSession()),
  howToStop: ({ runs }) => (isChatPdBusy(getChatPdSession()) ? () => stopPiece(runs) : null),
  projectOn: () => getChatPdSession().projectId,
  land: async (opening) => (await import('./land-chat.ts')).landChat(opening),
  follow: followChatPd,
}
