import { endAll } from '../../../../common/end-all.ts'
import { takeAllCriteria } from '../../../../common/monitor/collection-criteria.ts'
import { categoryBaseFolder, inferFolderCategory, newFolderId } from '../../../../common/monitor/hub-folders.ts'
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
import { ensureCategoryFolder, placeChannels } from './folder-changes.ts'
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
      (record) => [editable(record), record.channels, record.registrations, Boolean(record.place?.category)],
      (state, channels, registrations, isOnCategoryTab) => {
        const isLost = ({ id }: MonitoredChannel) => state && folderOf(state, id) === undefined
        if (registrations > 0 || !channels.some(isLost)) return
        // Only a category's tab hides those without a folder, so only there a missing home is made for them.
        const newId = isOnCategoryTab ? () => newFolderId(hub.office.now()) : null
        void repair((latest) => placeLostChannels(latest, channels, newId))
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

function giveCategories(state: HubState): HubState {
  const sink = defaultSinkCategory()
  if (!sink) return state
  const categories = productionCategories()
  const folders = state.folders.map((folder) => {
    const category = inferFolderCategory(folder, categories, sink.id)
    return category ? { ...folder, category } : folder
  })
  return { ...state, folders }
}

/** Without a way to name a new folder, nothing happens while there is no home for them. */
function placeLostChannels(
  state: HubState,
  channels: readonly MonitoredChannel[],
  newId: (() => string) | null,
): HubState {
  const sink = defaultSinkCategory()
  const lost = channels.flatMap(({ id }) => (folderOf(state, id) === undefined ? [id] : []))
  if (!sink || lost.length === 0) return state
  const home = categoryBaseFolder(state, sink)
  if (home) return placeChannels(state, lost, home.id)
  if (!newId) return state
  const made = ensureCategoryFolder(state, sink, newId, takeAllCriteria)
  return placeChannels(made.state, lost, made.folderId)
}
