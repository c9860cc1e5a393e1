/*
 * Gives each office its hub: built on the first request, handed back on later ones, and taken down
 * when the office closes. A map from office to hub is the only state kept here. The new hub's
 * record starts with the account of the current session and the office's time, and the folder
 * document works on the same store and storage as the hub itself.
 */
import { accountScopeId } from '../../../../common/account/account-scope.ts'
import { emptyUploadsCache } from '../../../../common/monitor/uploads-cache.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore } from '../../../../common/store.ts'
import type { DeskContext } from '../../../office/actions/desk-context.ts'
import { noBriefings } from '../briefing/channel-briefing.ts'
import { newManager } from '../channels/manager-state.ts'
import { noDispatches } from '../dispatch/dispatch-folder.ts'
import { FolderDocument } from '../folders/folder-document.ts'
import { KeptRows } from '../items/kept-rows.ts'
import { newAddForm } from '../references/add-references.ts'
import { noReferenceLayers } from '../references/reference-layers.ts'
import { noChannelChanges } from '../registration/channel-settings.ts'
import { newRegistration } from '../registration/registration-state.ts'
import { accountOf, type Hub } from './hub.ts'
import { emptyHubRecord, type HubRecord } from './hub-record.ts'
import { HubStorage } from './hub-storage.ts'

/**
 * Held weakly, so an entry here doesn't by itself keep an office in memory.
 */
const hubs = new WeakMap<DeskContext, Hub>()

/** Each office has one hub, which ends with it. */
export function hubOf(office: DeskContext): Hub {
  const known = hubs.get(office)
  if (known) return known
  const hub = makeHub(office)
  hubs.set(office, hub)
  office.onClose(() => {
    hubs.delete(office)
    // Work still under way may hold on to the hub after it has left the map; this flag tells it
    // that the account is gone.
    hub.isOver = true
    hub.folders.end()
    // Nobody follows this run. Beginning it makes a refresh that is still waiting stale, so
    // refreshHubData returns before it writes late answers into the record.
    hub.refreshes.begin()
  })
  return hub
}

function makeHub(office: DeskContext): Hub {
  const session = office.session()
  const { bridge, timers } = office
  const store = createStore<HubRecord>({ ...emptyHubRecord, account: accountOf(session), now: office.now() })
  // The storage's scope and the record's account come from the same session, read once above.
  const storage = new HubStorage(accountScopeId(session))
  return {
    office,
    store,
    storage,
    folders: new FolderDocument({ store, storage, bridge, timers }),
    rows: new KeptRows(),
    refreshes: new Generation(),
    uploads: emptyUploadsCache(),
    lookups: { stats: new Set(), uploads: new Set(), forgottenChannels: new Set() },
    registration: newRegistration(),
    channelChanges: noChannelChanges(),
    manager: newManager(),
    dispatches: noDispatches(),
    briefings: noBriefings(),
    referenceLayers: noReferenceLayers(),
    addForm: newAddForm(),
    noteProblem: createStore(null),
    desk: { seenVideos: null, preview: null, filter: null },
    isOver: false,
  }
}
