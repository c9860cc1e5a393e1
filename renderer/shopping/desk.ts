/*
 * Describes the shopping desks to the office: a panel whose code loads when first rendered, and a
 * busy test that reads the member's live state.
 */
import { lazy } from 'react'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { shoppingLive, shoppingMemberOf } from './shopping-desks.ts'

/** The desks that make shorts about products. */
export const shoppingDesk: DeskKind = {
  Panel: lazy(() => import('./shopping-panel.tsx')),
  layout: { anewFor: ['member'] },
  // Ids other than 'shoppd2' read the first desk's state.
  isBusy: (_context, member) => shoppingLive[shoppingMemberOf(member)].get().phase !== 'idle',
}
