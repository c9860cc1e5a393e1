import { type ComponentType, lazy } from 'react'
import type { StaffKind } from '../../../common/staff/staff-entry.ts'
import type { DeskOf, DeskViewModel } from '../desk/desk-view-model.ts'

/** How a kind of desk is shown. */
export interface DeskScreen {
  readonly Screen: ComponentType<{ readonly desk: DeskViewModel }>
  /** Fills the whole room: no line above it, no panel beside it. */
  readonly alone?: true
  /** Says itself what it does and where the work stands, so the line above it stays away. */
  readonly ownTopLine?: true
  /** The screen is built anew whenever one of these changes. */
  readonly anewFor?: readonly ('tab' | 'member')[]
}

/**
 * A screen takes the view model of its own kind and reaches the rest through `useOfficeRoom`. Its module is fetched when
 * such a desk is first opened.
 */
function deskScreen<Kind extends StaffKind>(
  kind: Kind,
  load: () => Promise<{ readonly default: ComponentType<{ readonly desk: DeskOf<Kind> }> }>,
): ComponentType<{ readonly desk: DeskViewModel }> {
  const isOwnDesk = (desk: DeskViewModel): desk is DeskOf<Kind> => desk.kind === kind
  return lazy(async () => {
    const { default: Screen } = await load()
    return { default: ({ desk }: { readonly desk: DeskViewModel }) => isOwnDesk(desk) && <Screen desk={desk} /> }
  })
}

/** A desk whose work can't be done yet shows its member, and what they will do there. */
const InPreparation = lazy(() => import('../desk/desk-in-preparation.tsx'))

/** One row for each kind of desk. */
export const deskScreens: Readonly<Record<StaffKind, DeskScreen>> = {
  concierge: { Screen: InPreparation, ownTopLine: true },
  hub: { Screen: InPreparation, alone: true, anewFor: ['tab'] },
  hotclip: { Screen: InPreparation, ownTopLine: true, anewFor: ['tab'] },
  rights: { Screen: InPreparation, ownTopLine: true, anewFor: ['tab'] },
  scout: { Screen: InPreparation, ownTopLine: true, anewFor: ['tab', 'member'] },
  prod: { Screen: deskScreen('prod', () => import('../../remake/subtitle-shorts/shorts-desk-page.tsx')) },
  remake: { Screen: deskScreen('remake', () => import('../../remake/start/remake-start.tsx')), anewFor: ['member'] },
  issue: { Screen: InPreparation },
  shopping: { Screen: InPreparation, anewFor: ['member'] },
  plot: { Screen: InPreparation },
  search: { Screen: InPreparation },
  api: { Screen: InPreparation },
  manual: { Screen: InPreparation, anewFor: ['member'] },
  finance: { Screen: deskScreen('finance', () => import('../../finance/finance-desk.tsx')) },
  chatpd: { Screen: InPreparation },
  longform: { Screen: InPreparation, anewFor: ['member'] },
  pobbin: { Screen: InPreparation, anewFor: ['member'] },
  ref: { Screen: InPreparation },
  monitor: { Screen: InPreparation },
}
