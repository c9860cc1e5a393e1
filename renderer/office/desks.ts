import { lazy } from 'react'
import type { WizardOrderKind } from '../../common/production/wizard-orders.ts'
import { assistantDesk } from '../desks/assistant/desk.ts'
import { chatPdDesk } from '../desks/chat-pd/desk.ts'
import { classDesk, keysDesk } from '../desks/company/desk.ts'
import { financeDesk } from '../desks/finance/desk.ts'
import { hubDesk } from '../desks/hub/desk.ts'
import { monitorDesk, referenceDesk } from '../desks/hub/dormant/desk.ts'
import { issueDesk } from '../desks/issue/desk.ts'
import { longformDesk } from '../desks/longform/desk.ts'
import { hotClipDesk, rightsDesk, scoutDesk } from '../desks/market/desk.ts'
import { plotDesk } from '../desks/plot/desk.ts'
import { remakeDesk, shortsDesk } from '../desks/remake/desk.ts'
import { searchDesk } from '../desks/search/desk.ts'
import { secretaryDesk } from '../desks/secretary/desk.ts'
import { shoppingDesk } from '../desks/shopping/desk.ts'
import { clearRemakeSrt } from '../production/draft/production-stores.ts'
import { costOrder } from '../production/ledger/cost-order.ts'
import {
  catchUpProject,
  saveBeforeClose,
  saveScriptChanges,
  settleProject,
} from '../production/saving/project-saving.ts'
import type { ProjectSaving } from './actions/desk-context.ts'
import type { OrderTable } from './actions/orders.ts'
import type { DeskTable } from './desk/desk-kind.ts'

/** Every kind of desk. This is the only place where the office names them. */
export const desks: DeskTable = {
  concierge: secretaryDesk,
  hub: hubDesk,
  hotclip: hotClipDesk,
  rights: rightsDesk,
  scout: scoutDesk,
  prod: shortsDesk,
  remake: remakeDesk,
  issue: issueDesk,
  shopping: shoppingDesk,
  plot: plotDesk,
  search: searchDesk,
  api: keysDesk,
  manual: classDesk,
  finance: financeDesk,
  chatpd: chatPdDesk,
  longform: longformDesk,
  pobbin: assistantDesk,
  ref: referenceDesk,
  monitor: monitorDesk,
}

/** Orders of the shorts wizard, which is one of the older screens. */
const leftBy =
  <Kind extends WizardOrderKind>(kind: Kind) =>
  async () =>
    (await import('../classic/wizard/engine/left-orders.ts')).leftOrders[kind]

/** How each member makes shorts out of a link. */
const shortKinds = async () => {
  const { issueKind } = await import('../desks/issue/issue-kind.ts')
  const { shoppingKinds } = await import('../desks/shopping/shopping-kind.ts')
  return (member: string) => Object.values(shoppingKinds).find(({ desk }) => desk.member === member) ?? issueKind
}

/** Every kind of order, and who carries it out. */
export const orders: OrderTable = {
  remake: async () => (await import('../desks/remake/run/run-remake.ts')).remakeOrder,
  match: async () => (await import('../desks/remake/run/find-again.ts')).matchOrder,
  scripts: async () => (await import('../script-workspace/writing/write-scripts.ts')).scriptsOrder,
  pictures: async () => (await import('../script-workspace/pictures/find-pictures.ts')).picturesOrder,
  production: async () => (await import('../script-workspace/autopilot/carry-on.ts')).productionOrder,
  export: async () => (await import('../desks/remake/run/export-remake.ts')).exportOrder,
  review: async () => (await import('../desks/longform/review/produce-review.ts')).reviewOrder,
  vlogPiece: async () => (await import('../desks/longform/run/write-longform.ts')).vlogPieceOrder,
  chatPiece: async () => (await import('../desks/chat-pd/piece/write-piece.ts')).chatPieceOrder,
  clipSource: async () => (await import('../desks/search/trace-clip.ts')).clipSourceOrder,
  plot: async () => (await import('../desks/plot/session/plot-session.ts')).plotSession.plotWays,
  plotPlan: async () => (await import('../desks/plot/session/plot-session.ts')).plotSession.planWays,
  plotNarration: async () => (await import('../desks/plot/session/plot-session.ts')).plotSession.narrations.ways,
  // Loaded with the page, which reads the ledger right after this order.
  cost: async () => costOrder,
  wizardExtract: leftBy('wizardExtract'),
  wizardCuts: leftBy('wizardCuts'),
  wizardSource: leftBy('wizardSource'),
  wizardScripts: leftBy('wizardScripts'),
  wizardCutDrafts: leftBy('wizardCutDrafts'),
  wizardVariantDrafts: leftBy('wizardVariantDrafts'),
  wizardRemakeDraft: leftBy('wizardRemakeDraft'),
  wizardExport: leftBy('wizardExport'),
  wizardRetelling: leftBy('wizardRetelling'),
  recording: async () => (await import('../voice/recorder/recording-order.ts')).recordingOrder,
  studioRecording: async () => (await import('../desks/studio/workshop/recording/recordings.ts')).studioRecordingOrder,
  indexing: async () => (await import('../library/index-batch.ts')).indexingOrder,
  shortReading: async () =>
    (await import('../retelling/making/prepare-reference.ts')).shortReadingOrder(await shortKinds()),
  shortWork: async () => (await import('../retelling/making/short-orders.ts')).shortWorkOrder(await shortKinds()),
}

/** How the desks' work gets into its projects. */
export const projectSaving: ProjectSaving = {
  beforeClose: saveBeforeClose,
  follow: saveScriptChanges,
  settle: settleProject,
  catchUp: catchUpProject,
  forget: clearRemakeSrt,
}

/** A room of the office that is no member's desk. */
export const StudioRoom = lazy(() => import('../desks/studio/studio-room.tsx'))
