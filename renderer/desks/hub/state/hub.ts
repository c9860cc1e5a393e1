import { createContext, useContext, useDeferredValue } from 'react'
import type { AccountSession } from '../../../../common/account/account-session.ts'
import type { UploadsCache } from '../../../../common/monitor/uploads-cache.ts'
import type { Generation, Timer } from '../../../../common/races.ts'
import { patchStore, type Store } from '../../../../common/store.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import type { Briefings } from '../briefing/channel-briefing.ts'
import type { ManagerState } from '../channels/manager-state.ts'
import type { DispatchState } from '../dispatch/dispatch-folder.ts'
import type { FolderDocument } from '../folders/folder-document.ts'
import type { WaitingFilter } from '../folders/folder-filter.ts'
import type { KeptRows } from '../items/kept-rows.ts'
import type { AddForm } from '../references/add-references.ts'
import type { ReferenceLayers } from '../references/reference-layers.ts'
import type { NoteProblem } from '../references/saved-references.ts'
import type { ChannelChanges } from '../registration/channel-settings.ts'
import type { RegistrationState } from '../registration/registration-state.ts'
import type { HubAccount, HubRecord } from './hub-record.ts'
import type { HubStorage } from './hub-storage.ts'

/**
 * The hub of one account, with all that it remembers; it stays when a desk is left. Lists and figures lie in one record.
 * What changes with each key that is pressed has a store of its own, so that the long lists aren't drawn anew for it.
 * What the user sets off are plain functions over this.
 */
export interface Hub {
  readonly office: DeskContext
  readonly store: Store<HubRecord>
  readonly storage: HubStorage
  /** The folders, which all computers of the account change. */
  readonly folders: FolderDocument
  readonly rows: KeptRows
  readonly refreshes: Generation
  /** The newest uploads of channels, and how many were looked up unasked. */
  readonly uploads: UploadsCache
  readonly lookups: Lookups
  readonly registration: Store<RegistrationState>
  readonly channelChanges: ChannelChanges
  readonly manager: Store<ManagerState>
  readonly dispatches: Store<DispatchState>
  readonly briefings: Store<Briefings>
  readonly referenceLayers: Store<ReferenceLayers>
  readonly addForm: Store<AddForm>
  readonly noteProblem: Store<NoteProblem | null>
  readonly desk: OpenDesk
  /** The account has left, with everything that could be shown. */
  isOver: boolean
}

/** What is being looked up at the moment, by id. */
export interface Lookups {
  readonly stats: Set<string>
  readonly uploads: Set<string>
  /** Channels that were removed while their uploads were on the way. */
  readonly forgottenChannels: Set<string>
}

/** What matters only as long as a desk is open. */
export interface OpenDesk {
  /** Null until the list has been read: videos that were there then never raise an alert. */
  seenVideos: Set<string> | null
  /** Begins or ends the video that plays in its card. */
  preview: Timer | null
  filter: WaitingFilter | null
}

export function accountOf({ status, email }: AccountSession): HubAccount {
  return { status, owner: status === 'valid' ? email.trim().toLowerCase() : '' }
}

/** Takes over what is newly known of the account. */
export function setHubSession({ store }: Hub, session: AccountSession): void {
  const account = accountOf(session)
  const before = store.get().account
  if (account.status !== before.status || account.owner !== before.owner) patchStore(store, { account })
}

export const HubContext = createContext<Hub | null>(null)

export function useHub(): Hub {
  const hub = useContext(HubContext)
  if (!hub) throw new Error('useHub needs a HubContext above it')
  return hub
}

/** A part of the hub's record, or what follows from it; drawn anew when that changes. */
export function useHubRecord<Part>(select: (record: HubRecord) => Part): Part {
  return useStore(useHub().store, select)
}

/** A part of the hub's record for long lists, which follow as soon as the user's typing leaves time for it. */
export function useHubLists<Part>(select: (record: HubRecord) => Part): Part {
  return select(useDeferredValue(useStore(useHub().store)))
}
