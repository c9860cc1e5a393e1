import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { editionOfDesk } from './desk-editions.ts'
import { assistantStore } from './store/assistant-state.ts'

/** The desks at which an agent takes tasks in a conversation. */
export const assistantDesk: DeskKind = {
  Screen: lazy(() => import('./assistant-screen.tsx')),
  layout: { anewFor: ['member'] },
  isBusy: (_context, member) => {
    const edition = editionOfDesk(member)
    return assistantStore.get().threads.some(({ active, preset }) => active && preset === edition)
  },
}
