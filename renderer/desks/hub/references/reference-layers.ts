/*
 * Keeps what lies over the reference list in a store apart from the hub record, and takes a
 * removal from question to end. `askToRemove` stores the item with its action, and
 * `confirmRemoval` carries out what is stored.
 */
import type { ReferenceItemAction } from '../../../../common/monitor/hub-choices.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { useStore } from '../../../kit/use-store.ts'
import { type Hub, useHub } from '../state/hub.ts'
import { removeReference } from './saved-references.ts'

/** What lies over the list of references: one thing at a time. */
export interface ReferenceLayers {
  readonly removal: Removal | null
  readonly isAdding: boolean
  readonly isFiltering: boolean
}

export interface Removal {
  readonly item: HubItem
  readonly action: ReferenceItemAction
  /**
   * True while the request runs. It turns away a second confirmation.
   */
  readonly isBusy: boolean
  readonly problem: string | null
}

export const noReferenceLayers = (): Store<ReferenceLayers> =>
  createStore<ReferenceLayers>({ removal: null, isAdding: false, isFiltering: false })

export const useReferenceLayers = (): ReferenceLayers => useStore(useHub().referenceLayers)

export const openReferenceFilter = (hub: Hub): void => patchStore(hub.referenceLayers, { isFiltering: true })

export function askToRemove(hub: Hub, item: HubItem, action: ReferenceItemAction): void {
  patchStore(hub.referenceLayers, { removal: { item, action, isBusy: false, problem: null } })
}

export async function confirmRemoval(hub: Hub): Promise<void> {
  const store = hub.referenceLayers
  const { removal } = store.get()
  if (!removal || removal.isBusy) return
  // Set before the first await, so a quick second press already finds it.
  patchStore(store, { removal: { ...removal, isBusy: true, problem: null } })
  try {
    await removeReference(hub, removal.item, removal.action)
    patchStore(store, { removal: null })
  } catch (error) {
    // `removal` was read before the busy mark was set, so spreading it puts `isBusy` back to false
    // and the user can try again.
    patchStore(store, { removal: { ...removal, problem: failureSentence(error, 'company') } })
  }
}
