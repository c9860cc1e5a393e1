/*
 * Keeps the folder arrangement of the watched channels under a revision number, and lets one
 * computer at a time reserve a folder. Every accepted change goes through `store`, which raises
 * the revision and finds the channels to collect anew. Bootstrap has to come first, since updates
 * and claims are refused at revision 0. Refused calls still answer with the current document, so
 * the caller can start again from it.
 */
import { type JsonRecord, listOf, recordOf } from '../../common/json-fields.ts'
import type { AccountFunction } from './functions.ts'
import type { Monitor } from './monitor.ts'

/** How the watched channels are sorted into folders. A change counts only when it was made from the newest revision. */
export interface Hub {
  /**
   * 0 means that nothing has been stored yet; each stored change adds one.
   */
  revision: number
  state: JsonRecord
  updated_at: string | null
  /** Until when no other computer may work through a folder. */
  reservations: Record<string, { readonly reserved_at: number; readonly next_allowed_at: number }>
}

export const newHub = (): Hub => ({ revision: 0, state: {}, updated_at: null, reservations: {} })

export function hubDocument({ revision, state, updated_at }: Hub, now: Date) {
  return { initialized: revision > 0, revision, state, updated_at, server_now_ms: now.getTime() }
}

export const hubFunctions: Readonly<Record<string, AccountFunction>> = {
  monitor_hub_state_get: ({ account: { monitor }, now }) => hubDocument(monitor.hub, now),
  monitor_hub_state_bootstrap: ({ account: { monitor }, params, now }) => {
    // Only the first computer's state is taken. Later ones get `created: false` and the state that
    // is already there.
    const created = monitor.hub.revision === 0
    const changes = created ? store(monitor, recordOf(params.p_state), now) : {}
    return { ...hubDocument(monitor.hub, now), created, ...changes }
  },
  monitor_hub_state_update: ({ account: { monitor }, params, now }) => {
    const { revision } = monitor.hub
    // Two computers both send a change made from revision 4: the first is applied and makes 5, the
    // second no longer matches and gets revision 5 back with `applied: false`.
    const applied = revision > 0 && Number(params.p_expected_revision) === revision
    const changes = applied ? store(monitor, recordOf(params.p_state), now) : {}
    return { ...hubDocument(monitor.hub, now), applied, ...changes }
  },
  monitor_hub_track_claim: ({ account: { monitor }, params, now }) => {
    const { hub } = monitor
    const folder = String(params.p_folder_id)
    const running = hub.reservations[folder]
    // With a cooldown of 60 seconds a folder is refused for 60,000 ms after the claim and free
    // again at exactly that moment.
    if (hub.revision === 0 || (running && running.next_allowed_at > now.getTime())) {
      return { ...hubDocument(hub, now), applied: false, next_allowed_at: running?.next_allowed_at ?? null }
    }
    const reserved_at = now.getTime()
    const reservation = { reserved_at, next_allowed_at: reserved_at + Number(params.p_cooldown_seconds) * 1_000 }
    hub.reservations[folder] = reservation
    const trackAt = { ...recordOf(hub.state.trackAt), [folder]: reserved_at }
    // The claim is part of the shared state, so it raises the revision too, and an update made
    // from the state before it is refused. Folder criteria stay the same, so no channel is
    // collected anew.
    store(monitor, { ...hub.state, trackAt }, now)
    return { ...hubDocument(hub, now), applied: true, ...reservation }
  },
  monitor_hub_track_release: ({ account: { monitor }, params, now }) => {
    const { hub } = monitor
    const folder = String(params.p_folder_id)
    // `reserved_at` serves as the ticket. If another computer has claimed the folder since, the
    // times differ and a late release leaves the newer reservation alone.
    const applied = hub.reservations[folder]?.reserved_at === Number(params.p_reserved_at)
    if (applied) {
      delete hub.reservations[folder]
      const { [folder]: _released, ...trackAt } = recordOf(hub.state.trackAt)
      store(monitor, { ...hub.state, trackAt }, now)
    }
    return { ...hubDocument(hub, now), applied }
  },
}

/** Channels whose folder now asks for other videos are collected anew, under a new revision. */
function store({ hub, channels }: Monitor, state: JsonRecord, now: Date) {
  // The old state has to be held before it is replaced, as the loop below compares both.
  const before = hub.state
  hub.state = state
  hub.revision += 1
  hub.updated_at = now.toISOString()
  const rescan_revisions: Record<string, number> = {}
  for (const [id, channel] of Object.entries(channels)) {
    // Only the criteria that apply to the channel count. Renaming a folder, or moving a channel
    // between folders with equal criteria, causes no new collection.
    if (criteriaOf(before, id) === criteriaOf(state, id)) continue
    const collection_revision = Number(channel.collection_revision) + 1
    channels[id] = { ...channel, collection_revision }
    rescan_revisions[id] = collection_revision
  }
  return { criteria_updated: Object.keys(rescan_revisions).length > 0, rescan_revisions }
}

/**
 * Gives the criteria as text so that two states can be compared with `===`. A channel without a
 * folder falls under 'unassigned', and a folder without a form equals one that says 'mixed'.
 */
function criteriaOf(state: JsonRecord, channelId: string): string {
  const folderId = String(recordOf(state.channelFolder)[channelId] ?? 'unassigned')
  const folder = listOf(state.folders)
    .map(recordOf)
    .find(({ id }) => id === folderId)
  return JSON.stringify([recordOf(state.folderCriteria)[folderId] ?? [], folder?.form ?? 'mixed'])
}
