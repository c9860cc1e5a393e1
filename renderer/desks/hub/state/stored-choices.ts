/*
 * Keeps the user's choices in the hub's storage and in its record. Opening a desk reads them all
 * back through readStoredChoices; after that, each change writes the new value to storage and
 * patches the same value into the store, so that the screen and the next opening agree. Stored
 * values are checked as they are read, and missing ones fall back to defaults.
 */
import { recordOf, textsOf } from '../../../../common/json-fields.ts'
import { type ChannelSortKey, channelSortOptions, sortOptionGroup } from '../../../../common/monitor/hub-choices.ts'
import { allChannels } from '../../../../common/monitor/hub-state.ts'
import { isoDay } from '../../../../common/monitor/life-records.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from './hub.ts'
import type { HubChoices } from './hub-record.ts'
import type { HubStorage } from './hub-storage.ts'

/** The choices that the next opening of a desk finds again. */

const readySortKeys = channelSortOptions.flatMap(({ items }) => items.flatMap(({ key, ready }) => (ready ? [key] : [])))

export function readStoredChoices(
  storage: HubStorage,
  now: number,
): Pick<
  HubChoices,
  | 'folderChoice'
  | 'channelSort'
  | 'registrationFolder'
  | 'registrationsToday'
  | 'notifies'
  | 'rightsFoldersOff'
  | 'hiddenKeywords'
> {
  // The value is wrapped in a list so that textsOf can sift it; when no text comes out, the result
  // is empty.
  const text = (name: string) => textsOf([storage.read(name)])[0] ?? ''
  // Keys that aren't among the ready sort options are dropped below, so an outdated one can't come
  // back into force.
  const chosen = textsOf(storage.read('chSort.v2'))
  return {
    folderChoice: text('chFolderSel.v1') || allChannels,
    channelSort: chosen.flatMap((key) => readySortKeys.find((ready) => ready === key) ?? []),
    registrationFolder: text('chAddTo.v1'),
    registrationsToday: registrationsOfDay(storage, now),
    notifies: storage.read('chNotify.v1') !== false,
    rightsFoldersOff: textsOf(storage.read('chRightsOff.v1')),
    hiddenKeywords: textsOf(storage.read('chKwHide.v1')),
  }
}

/** How many channels the user has registered on the day of that time. */
export function registrationsOfDay(storage: HubStorage, now: number): number {
  // A stored count of 4 reads as 4 on its own day and as 0 on the next, so nothing has to be
  // cleared at midnight.
  const { d, n } = recordOf(storage.read('chAddLog.v1'))
  return d === isoDay(now) && typeof n === 'number' ? n : 0
}

export function selectFolder({ store, storage }: Hub, folderId: string): void {
  storage.write('chFolderSel.v1', folderId)
  patchStore(store, { folderChoice: folderId })
}

/** Of each group of options only one is in force. */
export function toggleChannelSort({ store, storage }: Hub, key: ChannelSortKey): void {
  const { channelSort } = store.get()
  const others = channelSort.filter((other) => sortOptionGroup(other) !== sortOptionGroup(key))
  // Choosing the key in force switches it off and leaves the other groups alone. Choosing another
  // of its group replaces it, with the new key at the end.
  const next = channelSort.includes(key) ? channelSort.filter((other) => other !== key) : [...others, key]
  storage.write('chSort.v2', next)
  patchStore(store, { channelSort: next })
}

/** Empty for nowhere in particular. */
export function registerInto({ store, storage }: Hub, folderId: string): void {
  storage.write('chAddTo.v1', folderId)
  patchStore(store, { registrationFolder: folderId })
}

export function countRegistration({ store, storage, office }: Hub): void {
  const now = office.now()
  // Counted from storage, not from the record, whose number may still be yesterday's until the
  // clock in openHub ticks. The first registration of a day thus gives 1.
  const registrationsToday = registrationsOfDay(storage, now) + 1
  storage.write('chAddLog.v1', { d: isoDay(now), n: registrationsToday })
  patchStore(store, { registrationsToday })
}

export function toggleAlerts({ store, storage }: Hub): void {
  // Alerts are on until false has been stored, since reading takes a missing value as on.
  const notifies = !store.get().notifies
  storage.write('chNotify.v1', notifies)
  patchStore(store, { notifies })
}

export function toggleRightsFolder({ store, storage }: Hub, folderId: string): void {
  const { rightsFoldersOff: off } = store.get()
  // The list holds the folders that are switched off, so a folder it doesn't name is on.
  const rightsFoldersOff = off.includes(folderId) ? off.filter((id) => id !== folderId) : [...off, folderId]
  storage.write('chRightsOff.v1', rightsFoldersOff)
  patchStore(store, { rightsFoldersOff })
}

/**
 * Replaces the whole list; the caller passes every keyword that is to stay hidden.
 */
export function hideKeywords({ store, storage }: Hub, hiddenKeywords: readonly string[]): void {
  storage.write('chKwHide.v1', hiddenKeywords)
  patchStore(store, { hiddenKeywords })
}
