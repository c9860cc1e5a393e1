import { lazy } from 'react'
import { chatPd } from '../../../common/staff/desk-roles.ts'
import { takeUpOrders } from '../../longform/making/earlier-orders.ts'
import { cutOffText } from '../../longform/making/piece-texts.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { followChatPd } from './call-user.ts'
import { appendChatPdMessage, getChatPdSession, isChatPdBusy } from './chat-pd-session.ts'
import { stopPiece } from './piece/stop-piece.ts'

/** The room in which long videos are made in a conversation. */
export const chatPdDesk: DeskKind = {
  Screen: lazy(() => import('./room/chat-pd-room.tsx')),
  Panel: lazy(() => import('./chat-pd-panel.tsx')),
  atWork: { title: '한 편 만드는 중', detail: productionDetail },
  isBusy: () => isChatPdBusy(getChatPdSession()),
  howToStop: ({ bridge }) => (isChatPdBusy(getChatPdSession()) ? () => stopPiece(bridge) : null),
  projectOn: () => getChatPdSession().projectId,
  land: async (opening) => (await import('./land-chat.ts')).landChat(opening),
  follow: (context) => {
    void takeUpOrders(context.bridge, chatPd, {
      cutOff: () => appendChatPdMessage({ who: 'sys', text: cutOffText }),
      // She says what comes of it.
      goOn: async (work) => (await import('./piece/write-piece.ts')).joinChatPiece(context, work),
    })
    return followChatPd(context)
  },
}
