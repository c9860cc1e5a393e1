import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/** The desks at which an agent takes tasks in a conversation. */
export const assistantDesk: DeskKind = {
  Screen: lazy(() => import('./assistant-screen.tsx')),
  layout: { anewFor: ['member'] },
}
