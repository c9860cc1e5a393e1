import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/** The secretary greets, and knows who does what. */
export const secretaryDesk: DeskKind = {
  Screen: lazy(() => import('./secretary-screen.tsx')),
  layout: { ownTopLine: true },
}
