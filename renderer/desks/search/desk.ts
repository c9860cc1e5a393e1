import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isBusyStage } from '../../office/state/member-busy.ts'

/** The archive's desk, which finds where a clip comes from and keeps the originals. */
export const searchDesk: DeskKind = {
  Screen: lazy(() => import('./source-library-desk.tsx')),
  Panel: lazy(() => import('./archive-panel.tsx')),
  isBusy: (context, member) => {
    const { stage, findPhase } = context.member(member)
    return isBusyStage(stage) || findPhase === 'finding'
  },
}
