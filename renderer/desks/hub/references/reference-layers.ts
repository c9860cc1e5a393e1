import type { ReferenceItemAction } from '../../../../common/monitor/hub-choices.ts'
import type { HubItem } from '../../../../common/monitor/hub-item.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/task-errors.ts'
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
  readonly isBusy: boolean
  readonly problem: string | null
}

const closed: ReferenceLayers = { removal: null, isAdding: false, isFiltering: false }

const layers = new WeakMap<Hub, Store<ReferenceLayers>>()

export function referenceLayersOf(hub: Hub): Store<ReferenceLayers> {
  const known = layers.get(hub) ?? createStore(closed)
  layers.set(hub, known)
  return known
}

export const useReferenceLayers = (): ReferenceLayers => useStore(referenceLayersOf(useHub()))

export const openReferenceFilter = (hub: Hub): void => patchStore(referenceLayersOf(hub), { isFiltering: true })

export function askToRemove(hub: Hub, item: HubItem, action: ReferenceItemAction): void {
  patchStore(referenceLayersOf(hub), { removal: { item, action, isBusy: false, problem: null } })
}

export async function confirmRemoval(hub: Hub): Promise<void> {
  const store = referenceLayersOf(hub)
  const { removal } = store.get()
  if (!removal || removal.isBusy) return
  patchStore(store, { removal: { ...removal, isBusy: true, problem: null } })
  try {
    await removeReference(hub, removal.item, removal.action)
    patchStore(store, { removal: null })
  } catch (error) {
    patchStore(store, { removal: { ...removal, problem: failureSentence(error, 'company') } })
  }
}
