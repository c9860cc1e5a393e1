import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/** The desks that look at what others publish: hot clips, how long clips survive, and the scout. */

const market: DeskKind = { Panel: lazy(() => import('./trend-scout-panel.tsx')) }

export const hotClipDesk: DeskKind = {
  ...market,
  Screen: lazy(() => import('./hot-clips/hot-clip-panel.tsx')),
  layout: { ownTopLine: true, anewFor: ['tab'] },
}
export const rightsDesk: DeskKind = {
  ...market,
  Screen: lazy(() => import('./rights-screen.tsx')),
  layout: { ownTopLine: true, anewFor: ['tab'] },
}
export const scoutDesk: DeskKind = {
  ...market,
  Screen: lazy(() => import('./scout/scout-feed-screen.tsx')),
  layout: { ownTopLine: true, anewFor: ['tab', 'member'] },
}
