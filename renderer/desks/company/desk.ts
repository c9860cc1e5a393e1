import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/** The desks that keep the company running: keys and storage, and the class. */
export const keysDesk: DeskKind = { Screen: lazy(() => import('./keys/keys-desk.tsx')) }
export const classDesk: DeskKind = {
  Screen: lazy(() => import('./class/class-desk.tsx')),
  layout: { anewFor: ['member'] },
}
