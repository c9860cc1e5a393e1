import { derived } from '../../../../common/derived.ts'
import {
  applyFolderFilterPatch,
  type FolderFilterPatch,
  folderFilterPatch,
  sameJson,
} from '../../../../common/monitor/folder-filter-patch.ts'
import { defaultFolderFilter, type FolderFilter, type HubState } from '../../../../common/monitor/hub-state.ts'
import type { Timer } from '../../../../common/races.ts'
import { patchStore } from '../../../../common/store.ts'
import { showToast } from '../../../kit/notices/toast.tsx'
import type { Hub } from '../state/hub.ts'
import { canEditHub, type HubRecord } from '../state/hub-record.ts'
import { whenChanged } from '../state/when-changed.ts'
import { without } from './folder-changes.ts'
import { categoryPendingFolder, selectedFolder } from './folder-choice.ts'

/**
 * Each folder has a view filter of its own on all computers. The lists follow the user's changes at once; a pause sends
 * them, and so does leaving the folder or the desk.
 */

const pauseMs = 600

const storedFilter = ({ folderFilters }: HubState, folderId: string): FolderFilter =>
  Object.hasOwn(folderFilters, folderId) ? { ...defaultFolderFilter, ...folderFilters[folderId] } : defaultFolderFilter

/** The selected folder's filter as the user has it now. */
export const shownFilter: (record: HubRecord) => FolderFilter = derived(
  (record: HubRecord) => {
    const folderId = selectedFolder(record)
    return [record.hub.folderFilters, folderId, record.filterEdits[folderId], record.hub]
  },
  (_filters, folderId, edits, hub) => applyFolderFilterPatch(storedFilter(hub, folderId), edits ?? {}),
  (filter, before) => (sameJson(filter, before) ? before : filter),
)

/** A changed filter that is sent after a pause. */
export interface WaitingFilter {
  readonly folderId: string
  readonly timer: Timer
}

export function changeFilter(hub: Hub, change: FolderFilterPatch): void {
  const { store, office } = hub
  const record = store.get()
  const folderId = selectedFolder(record)
  setEdits(hub, folderId, { ...record.filterEdits[folderId], ...change })
  hub.desk.filter?.timer.cancel()
  hub.desk.filter = { folderId, timer: office.timers.after(pauseMs, () => sendFilter(hub)) }
}

/** Sends what still waits for a pause. */
export function sendFilter(hub: Hub): void {
  const { filter } = hub.desk
  if (!filter) return
  filter.timer.cancel()
  hub.desk.filter = null
  void saveFilter(hub, filter.folderId)
}

async function saveFilter(hub: Hub, folderId: string): Promise<void> {
  const { store, folders } = hub
  const record = store.get()
  const edits = record.filterEdits[folderId]
  if (!edits || !canEditHub(record) || folderId === categoryPendingFolder) return
  const stored = storedFilter(record.hub, folderId)
  const patch = folderFilterPatch(stored, applyFolderFilterPatch(stored, edits))
  if (Object.keys(patch).length === 0) return setEdits(hub, folderId, null)
  try {
    await folders.change((state) => ({
      ...state,
      folderFilters: {
        ...state.folderFilters,
        [folderId]: applyFolderFilterPatch(storedFilter(state, folderId), patch),
      },
    }))
    const newer = Object.entries(store.get().filterEdits[folderId] ?? {})
    // What the user changed meanwhile is still to be sent.
    setEdits(
      hub,
      folderId,
      Object.fromEntries(newer.filter(([name, value]) => !sameJson(value, Reflect.get(edits, name)))),
    )
  } catch {
    if (store.get().filterEdits[folderId] !== edits) return
    setEdits(hub, folderId, null)
    showToast({ kind: 'error', text: '보기 필터를 서버에 저장하지 못해 마지막 서버 값으로 되돌렸어요.' })
  }
}

function setEdits({ store }: Hub, folderId: string, edits: FolderFilterPatch | null): void {
  const { filterEdits } = store.get()
  const isEmpty = !edits || Object.keys(edits).length === 0
  patchStore(store, {
    filterEdits: isEmpty ? without(filterEdits, folderId) : { ...filterEdits, [folderId]: edits },
  })
}

/** Nothing that the user chose is lost when they go to another folder or desk. */
export function followFilter(hub: Hub): () => void {
  const leave = whenChanged(
    hub.store,
    (record) => [selectedFolder(record)],
    (folderId) => () => {
      sendFilter(hub)
      // What can't be sent holds only as long as the folder is looked at.
      if (!canEditHub(hub.store.get())) setEdits(hub, folderId, null)
    },
  )
  return leave
}
