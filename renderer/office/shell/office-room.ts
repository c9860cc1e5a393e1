import { createContext, useContext } from 'react'
import type { AccountSession } from '../../../common/account/account-session.ts'
import type { Store } from '../../../common/store.ts'
import type { DeskActions } from '../actions/desk-actions.ts'
import type { DeskContext } from '../actions/desk-context.ts'
import type { Department } from '../state/department.ts'

/** What every screen of the office can reach, whoever's desk it belongs to. */
export interface OfficeRoom {
  readonly session: AccountSession
  /** Hands in the record that a changed profile came back with. */
  readonly replaceSession: (session: AccountSession) => void
  /** What the user calls themself under their name. */
  readonly ownerTitle: string
  readonly setOwnerTitle: (title: string) => void
  /** The open tab, with its production category where it has one. */
  readonly department: Department
  readonly actions: DeskActions
  /** For actions that only one screen has: plain functions over this context. */
  readonly context: DeskContext
  readonly openArchiveDesk: () => void
  readonly openKeysDesk: () => void
  readonly openClassDesk: () => void
  /** The trend scout's screen is fetching videos, which the figure beside it shows. */
  readonly scouting: Store<boolean>
}

export const OfficeRoomContext = createContext<OfficeRoom | null>(null)

export function useOfficeRoom(): OfficeRoom {
  const room = useContext(OfficeRoomContext)
  if (!room) throw new Error('useOfficeRoom needs an OfficeRoomContext above it')
  return room
}
