import { createContext, useContext, useDeferredValue } from 'react'
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import type { AccountSession } from '../../../../common/account/account-session.ts'
import { emptyUploadsCache, type UploadsCache } from '../../../../common/monitor/uploads-cache.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { useStore } from '../../../kit/use-store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { FolderDocument } from '../folders/folder-document.ts'
import { KeptRows } from '../items/kept-rows.ts'
import { emptyHubRecord, type HubAccount, type HubRecord } from './hub-record.ts'
import { HubStorage } from './hub-storage.ts'

/**
 * The hub of one account: everything that its desks show lives in one record, which stays when a desk is left. What the
 * user sets off are plain functions over this.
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
}

const hubs = new WeakMap<DeskContext, Hub>()

/** Each office has one hub, which ends with it. */
export function hubOf(office: DeskContext): Hub {
  const known = hubs.get(office)
  if (known) return known
  const session = office.session()
  const { bridge, timers } = office
  const store = createStore<HubRecord>({ ...emptyHubRecord, account: accountOf(session), now: office.now() })
  const storage = new HubStorage(accountScopeId(session))
  const folders = new FolderDocument({ store, storage, bridge, timers })
  const hub: Hub = {
    office,
    store,
    storage,
    folders,
    rows: new KeptRows(),
    refreshes: new Generation(),
    uploads: emptyUploadsCache(),
  }
  hubs.set(office, hub)
  office.onClose(() => {
    hubs.delete(office)
    folders.end()
    hub.refreshes.begin()
  })
  return hub
}

function accountOf({ status, email }: AccountSession): HubAccount {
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
