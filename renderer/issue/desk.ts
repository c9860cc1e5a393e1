import { lazy } from 'react'
import type { DeskKind } from '../office/desk/desk-kind.ts'
import { issueLive } from './issue-live.ts'

/** The desk that makes shorts about a person in the news. */
export const issueDesk: DeskKind = {
  Panel: lazy(() => import('./issue-panel.tsx')),
  isBusy: () => issueLive.get().phase !== 'idle',
}
