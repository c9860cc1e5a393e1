import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/**
 * The desks that collect videos, by hand and out of the user's channels.
 *
 *     state/         the one record that everything is drawn from, and what keeps it up to date
 *     folders/       the folders of the channels, which all computers of the account change
 *     figures/       what is looked up beside the lists: views, uploads, daily figures, lifespans
 *     items/         rows, and the lists that are worked out of them
 *     frame/         the screen and its parts; every other folder is a panel in it
 */
export const hubDesk: DeskKind = {
  Screen: lazy(() => import('./frame/hub-screen.tsx')),
  layout: { alone: true, anewFor: ['tab', 'member'] },
}
