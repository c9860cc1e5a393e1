import { lazy } from 'react'
import { recordOf } from '../../../common/json-fields.ts'
import { tell } from '../../office/actions/desk-questions.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { showDesk } from '../../office/projects/project-opening.ts'
import { openWarningsDialog } from '../../office/projects/reopen-texts.ts'
import { closeProjectToken } from '../../office/state/project-tokens.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'
import { sendPendingDemotes } from './session/outgoing-work.ts'
import { plotSession } from './session/plot-session.ts'
import { isPlotBusy } from './session/plot-state.ts'

/** The desk that plans shorts out of a film's or series' plot. */
export const plotDesk: DeskKind = {
  Screen: lazy(() => import('./screen/plot-planner-screen.tsx')),
  atWork: { title: '쇼츠 기획 중', detail: productionDetail },
  isBusy: () => isPlotBusy(plotSession.state.get()),
  howToStop: () => (plotSession.state.get().plotBusyAt > 0 ? () => plotSession.stopPlotFetch() : null),
  projectOn: () => plotSession.state.get().projectId,
  follow: (context) => {
    plotSession.enterAccount()
    sendPendingDemotes(context.bridge)
    return () => {}
  },
  land: async ({ context, opened, isCurrent }) => {
    const { status, compat, manifest, member, projectId, openToken } = opened
    if (status === 'needs_confirm' && !(await context.confirm(openWarningsDialog(compat.reasons)))) return false
    if (!isCurrent()) return false
    const answer = plotSession.openProject({
      projectId,
      state: recordOf(manifest).state,
      bridge: context.bridge,
    })
    if (!answer.ok) {
      tell(context, '이 작품은 열 수 없어요', answer.message)
      return false
    }
    // The planner files its work by the project's name, so it needs no open project.
    closeProjectToken(context.bridge, openToken)
    showDesk(context, member)
    return true
  },
}
