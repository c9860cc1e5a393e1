import { derived } from '../../../../common/derived.ts'
import { categoryBaseFolder, folderShortName, isFolderInCategoryTab } from '../../../../common/monitor/hub-folders.ts'
import { allChannels, type HubFolder, type HubState, unassignedChannels } from '../../../../common/monitor/hub-state.ts'
import type { MonitoredChannel } from '../../../../common/monitor/monitor-records.ts'
import { hubScopeCategoryIds, productionCategories } from '../../../../common/staff/office-config.ts'
import type { HubRecord } from '../state/hub-record.ts'
import type { HubCategory } from './folder-changes.ts'

/** Which folders the open desk shows, and which of them is selected. */

/** Selected on a category's tab that has no folder yet. No channel can be in it. */
export const categoryPendingFolder = '__category_pending__'

const knownCategoryIds = (): ReadonlySet<string> =>
  new Set([...productionCategories().map(({ id }) => id), ...hubScopeCategoryIds])

/** The folders and channels within reach of the desk. */
export interface CategoryView {
  readonly category: HubCategory | null
  /** False on a category's tab that has no folder yet. */
  readonly isReady: boolean
  readonly folders: readonly HubFolder[]
  readonly channels: readonly MonitoredChannel[]
  /** As the tab shows the name: without the category's own before it. */
  readonly nameOf: (folder: HubFolder) => string
}

export const categoryView: (record: HubRecord) => CategoryView = derived(
  ({ place, hub, channels }: HubRecord) => [place?.category ?? null, hub, channels],
  (category, hub, channels) => {
    if (!category) return { category, isReady: true, folders: hub.folders, channels, nameOf: ({ name }) => name }
    const known = knownCategoryIds()
    const folders = hub.folders.filter((folder) => isFolderInCategoryTab(folder, category, known))
    const ids = new Set(folders.map(({ id }) => id))
    const isReady = categoryBaseFolder(hub, category) !== null
    return {
      category,
      isReady,
      folders,
      channels: isReady ? channels.filter(({ id }) => ids.has(folderOf(hub, id) ?? '')) : [],
      nameOf: ({ name }) => folderShortName(name, category.hubFolder),
    }
  },
)

export const folderOf = ({ channelFolder }: HubState, channelId: string): string | undefined =>
  Object.hasOwn(channelFolder, channelId) ? channelFolder[channelId] : undefined

/**
 * The selected folder as it can be shown now. The user's choice is kept beside it, for a folder that seems to be missing
 * may only not have been read yet.
 */
export function selectedFolder(record: HubRecord): string {
  const { folderChoice } = record
  const { category, folders } = categoryView(record)
  if (folders.some(({ id }) => id === folderChoice)) return folderChoice
  if (category) return categoryBaseFolder(record.hub, category)?.id ?? categoryPendingFolder
  return folderChoice === unassignedChannels ? unassignedChannels : allChannels
}

/** Whether a channel belongs to what is selected. */
export function isInFolder(hub: HubState, folderId: string, channelId: string | undefined): boolean {
  if (folderId === allChannels) return true
  const placed = channelId === undefined ? undefined : folderOf(hub, channelId)
  return folderId === unassignedChannels ? placed === undefined : placed === folderId
}

/** "전체", "미분류", or the folder's own name; on a tab without folders that of the one it is going to have. */
export function folderLabel(record: HubRecord): string {
  const id = selectedFolder(record)
  if (id === allChannels) return '전체'
  if (id === categoryPendingFolder) return record.place?.category?.hubFolder ?? '미분류'
  return record.hub.folders.find((folder) => folder.id === id)?.name ?? '미분류'
}
