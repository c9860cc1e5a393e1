import { lazy } from 'react'
import type { ExportProgress } from '../../../common/production/export-progress.ts'
import type { DeskContext } from '../../office/actions/desk-context.ts'
import { dropMemberWork } from '../../office/actions/hand-off.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isBusyStage, isExporting, isMemberBusyOrMatching } from '../../office/state/member-busy.ts'
import { initialMemberState } from '../../office/state/member-state.ts'
import { isDraftGenerating } from '../../production/draft/production-stores.ts'
import { productionDetail } from '../../production/progress/usual-detail.ts'

/** The desks that remake shorts: after a film that they were cut from, or with pictures of their own. */

/** The search for pictures, which goes on while nobody looks. */
const picturesJob = 'merrit_materials'

const remakeWork: DeskKind = {
  isBusy: (context, member) =>
    isMemberBusyOrMatching(context.member(member), isDraftGenerating) || context.runs.isRunning(member, picturesJob),
  howToStop: (context, member) =>
    isMemberBusyOrMatching(context.member(member)) || context.runs.isRunning(member, picturesJob)
      ? () => stopRemake(context, member)
      : null,
  projectOn: (context, member) => context.member(member).rmProjectId,
  land: async (opening) => (await import('./project/land-remake.ts')).landRemake(opening),
}

export const remakeDesk: DeskKind = {
  ...remakeWork,
  Screen: lazy(() => import('./start/remake-start.tsx')),
  Panel: lazy(() => import('./remake-panel.tsx')),
  layout: { anewFor: ['member'] },
  atWork: { title: '레퍼런스 뜯고 원본 맞추는 중', detail: productionDetail },
}

export const shortsDesk: DeskKind = {
  ...remakeWork,
  Screen: lazy(() => import('./subtitle-shorts/shorts-desk-page.tsx')),
  Panel: lazy(() => import('./subtitle-shorts/shorts-panel.tsx')),
  atWork: { title: '영상 분석하는 중', detail: productionDetail },
}

/** Back to where the work can be taken up again: the link, or the script without its original yet. */
function stopRemake(context: DeskContext, member: string): void {
  const { stage, exp, origMatching, rmMatchStalled } = context.member(member)
  dropMemberWork(context, member)
  context.patch(member, {
    ...(isBusyStage(stage) && { stage: initialMemberState(member).stage, pct: 0 }),
    // Nothing goes on by itself from where it was stopped.
    autoPilot: false,
    ...(stage === 'export' && { stage: 'compose' }),
    ...(isExporting({ exp }) && { exp: withoutRunningExports(exp) }),
    origMatching: false,
    origRematch: false,
    rmMatchStalled: origMatching || rmMatchStalled,
  })
}

function withoutRunningExports(exp: ExportProgress): ExportProgress {
  return Object.fromEntries(Object.entries(exp).filter(([, progress]) => progress.phase !== 'exporting'))
}
