import { lazy } from 'react'
import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The desks that collect videos out of the user's channels. */
export const hubDesk: DeskKind = {
  Panel: lazy(() => import('./hub-panel.tsx')),
  layout: { alone: true, anewFor: ['tab'] },
}
