import { lazy } from 'react'
import type { DeskKind } from '../../../office/desk/desk-kind.ts'

/** Two kinds of desk that no member of the staff has now: one collects references, the other watches channels. */
export const referenceDesk: DeskKind = { Screen: lazy(() => import('./reference-desk.tsx')) }
export const monitorDesk: DeskKind = { Screen: lazy(() => import('./monitor-desk.tsx')) }
