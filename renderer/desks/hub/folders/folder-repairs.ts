import { endAll } from '../../../../common/end-all.ts'
import { categoryBaseFolder, inferFolderCategory } from '../../../../common/monitor/hub-folders.ts'
import type { HubState } from '../../../../common/monitor/hub-state.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import {
  defaultSinkCategory,
  isOfficeConfigSettled,
  productionCategories,
} from '../../../../common/staff/office-config.ts'
import { patchStore } from '../../../../common/store.ts'
import type { Hub } from '../state/hub.ts'
import { canEditHub, type HubRecord } from '../state/hub-record.ts'
import { registerInto, selectFolder } from '../state/stored-choices.ts'
import { whenChanged } from '../state/when-changed.ts'
import { placeChannels } from './folder-changes.ts'
import { folderOf, selectedFolder } from './folder-choice.ts'

/** While it runs, channels without a folder are left alone: the new one is about to get its own. */
export async function whileRegistering<T>({ store }: Hub, work: () => Promise<T>): Promise<T> {
  const count = (step: number) => patchStore(store, { registrations: store.get().registrations + step })
  count(1)
  try {
    return await work()
  } finally {
    count(-1)
  }
}

/** Only what the server has confirmed since the desk was opened may be judged, and put right. */
const confirmedFolders = (record: HubRecord): HubState | null =>
  record.isConfirmed && record.sync === 'ready' ? (record.accepted?.state ?? null) : null

/** Puts right what earlier versions and other computers leave behind: folders and channels that belong nowhere. */
export function repairFolders(hub: Hub): () => void {
  const { store, folders } = hub
  const repair = (change: (state: HubState) => HubState) => folders.change(change).catch(() => undefined)
  const editable = (record: HubRecord) =>
    canEditHub(record) && isOfficeConfigSettled() ? confirmedFolders(record) : null
  const ends = [
    whenChanged(
      store,
      (record) => [editable(record)],
      (state) => {
        if (state?.folders.some(({ category }) => !category)) void repair(giveCategories)
      },
    ),
    whenChanged(
      store,
      (record) => [editable(record), record.channels, record.registrations],
      (state, channels, registrations) => {
        const isLost = ({ id }: MonitoredChannel) => state && folderOf(state, id) === undefined
        if (registrations === 0 && channels.some(isLost)) void repair((latest) => placeLostChannels(latest, channels))
      },
    ),
    whenChanged(
      store,
      (record) => [confirmedFolders(record), selectedFolder(record), record.folderChoice, record.registrationFolder],
      (state, shown, chosen, registrationFolder) => {
        if (!state) return
        if (shown !== chosen) selectFolder(hub, shown)
        if (registrationFolder && !state.folders.some(({ id }) => id === registrationFolder)) registerInto(hub, '')
      },
    ),
  ]
  return () => endAll(ends)
}

export function giveCategories(state: HubState): HubState {
  const sink = defaultSinkCategory()
  if (!sink) return state
  const categories = productionCategories()
  const folders = state.folders.map((folder) => {
    const category = inferFolderCategory(folder, categories, sink.id)
    return category ? { ...folder, category } : folder
  })
  return { ...state, folders }
}

export function placeLostChannels(state: HubState, channels: readonly MonitoredChannel[]): HubState {
  const sink = defaultSinkCategory()
  const home = sink && categoryBaseFolder(state, sink)
  if (!home) return state
  const lost = channels.filter(({ id }) => folderOf(state, id) === undefined)
  return placeChannels(
    state,
    lost.map(({ id }) => id),
    home.id,
  )
}
