import { lazy } from 'react'
import { endAll } from '../../../common/end-all.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { keepBoard } from '../../retelling/kept-board.ts'
import { makeRoom } from '../../retelling/making/start-over.ts'
import { isAtWork } from '../../retelling/short-desk.ts'
import { tellOffice } from '../../retelling/tell-office.ts'
import { shoppingBoards } from './shopping-boards.ts'
import { shoppingMemberOf } from './shopping-desks.ts'

/** The desks that make shorts about products. */
export const shoppingDesk: DeskKind = {
  Screen: lazy(() => import('./shopping-screen.tsx')),
  Panel: lazy(() => import('./shopping-panel.tsx')),
  layout: { anewFor: ['member'] },
  atWork: { title: '소재 뽑고 대본 쓰는 중', detail: productionDetail },
  isBusy: (context, member) => isAtWork(context, shoppingBoards[shoppingMemberOf(member)]),
  makeRoom: (context, member) => void makeRoom(context, shoppingBoards[shoppingMemberOf(member)]),
  follow: (context) => {
    const leaves = Object.values(shoppingBoards).flatMap((desk) => [
      keepBoard(context, desk),
      tellOffice(context, desk),
    ])
    return () => endAll(leaves)
  },
}
