import { lazy } from 'react'
import type { DeskKind } from '../../office/desk/desk-kind.ts'

/** Where the company's money goes. */
export const financeDesk: DeskKind = { Screen: lazy(() => import('./finance-desk.tsx')) }
