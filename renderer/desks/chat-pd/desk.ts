import { lazy } from 'react'
import { chatPd } from '../../../common/staff/desk-roles.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { cutOffText } from '../longform/run/cut-off-work.ts'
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
    void joinEarlierPiece(context)
    return followChatPd(context)
  },
}

/** What was ordered before the page was loaded anew is still being made, and she says what comes of it. */
async function joinEarlierPiece(context: DeskContext): Promise<void> {
  const left = await context.bridge.longformTakeUp({ member: chatPd }).catch(() => null)
  if (left?.isCutOff) appendChatPdMessage({ who: 'sys', text: cutOffText })
  const [work] = left?.works ?? []
  if (!work) return
  const { joinChatWork } = await import('./piece/join-piece.ts')
  await joinChatWork(context, work)
}
