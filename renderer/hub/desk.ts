import { lazy } from 'react'
import type { DeskKind } from '../office/desk/desk-kind.ts'

/** The desks that collect videos, by hand and out of the user's channels. */
export const hubDesk: DeskKind = {
  Screen: lazy(() => import('./frame/hub-screen.tsx')),
  layout: { alone: true, anewFor: ['tab', 'member'] },
}
