import { copyCriteria } from '../../../../common/monitor/collection-criteria.ts'
import {
  categoryBaseFolder,
  channelPlacement,
  type FolderCategory,
  isFolderInCategory,
} from '../../../../common/monitor/hub-folders.ts'
import type { FolderForm, HubFolder, HubState } from '../../../../common/monitor/hub-state.ts'
import type { FolderCriterion } from '../../../../common/monitor/monitor-records.ts'

/**
 * How folders and placements change. Each change may run again on a document that another computer has changed
 * meanwhile, so it checks everything against the state it is given, and refuses with a sentence for the user.
 */

export interface HubCategory extends FolderCategory {
  /** What its new folders collect; shorts when absent. */
  readonly folderForm?: FolderForm
}

export interface PlacedFolder {
  readonly state: HubState
  readonly folderId: string
}

/** The category's home folder, found, adopted or made. */
export function ensureCategoryFolder(
  state: HubState,
  category: HubCategory,
  newId: () => string,
  initialRules: readonly FolderCriterion[] = [],
): PlacedFolder {
  const home = categoryBaseFolder(state, category)
  if (home?.category === category.id) return { state, folderId: home.id }
  if (home) return { state: withFolder(state, home.id, { category: category.id }), folderId: home.id }
  const folder: HubFolder = {
    id: newId(),
    name: category.hubFolder.trim(),
    form: category.folderForm ?? 'shorts',
    category: category.id,
  }
  return { state: appendFolder(state, folder, initialRules), folderId: folder.id }
}

export interface PlacementOptions {
  /** Leaves a channel where it is when it has a folder, whichever that is. */
  readonly preserveExisting?: boolean
  readonly preferredFolderId?: string
  readonly initialRules?: readonly FolderCriterion[]
}

export function placeChannelInCategory(
  state: HubState,
  channelId: string,
  category: HubCategory,
  newId: () => string,
  { preserveExisting = true, preferredFolderId, initialRules = [] }: PlacementOptions = {},
): HubState {
  if (preserveExisting && channelPlacement(state, channelId, category).kind !== 'unassigned') return state
  const preferred = state.folders.find(({ id }) => id === preferredFolderId)
  if (preferred && isFolderInCategory(preferred, category.id, category.hubFolder)) {
    return placeChannels(state, [channelId], preferred.id)
  }
  const home = ensureCategoryFolder(state, category, newId, initialRules)
  return placeChannels(home.state, [channelId], home.folderId)
}

/** On a category's tab, channels only move between its folders. */
export function moveChannels(
  state: HubState,
  channelIds: readonly string[],
  target: string | null,
  category: HubCategory | null,
): HubState {
  const folder = state.folders.find(({ id }) => id === target)
  if (target !== null && !folder) throw new Error('대상 폴더가 다른 PC에서 삭제됐습니다.')
  if (category) {
    if (!folder || !isFolderInCategory(folder, category.id, category.hubFolder)) {
      throw new Error('이 탭의 폴더 안에서만 채널을 이동할 수 있습니다.')
    }
    if (channelIds.some((id) => channelPlacement(state, id, category).kind !== 'category')) {
      throw new Error('채널 위치가 다른 PC에서 바뀌어 이동을 취소했습니다.')
    }
  }
  return placeChannels(state, channelIds, target)
}

/** Its channels go to the home folder of its category, and out of all folders where there is none. */
export function deleteHubFolder(state: HubState, folderId: string, categories: readonly FolderCategory[]): HubState {
  const folder = state.folders.find(({ id }) => id === folderId)
  if (!folder) throw new Error('이 폴더가 다른 PC에서 이미 삭제됐습니다.')
  const category = categories.find(({ id, hubFolder }) => isFolderInCategory(folder, id, hubFolder))
  const home = category ? categoryBaseFolder(state, category) : null
  if (category && (!home || home.id === folderId)) throw new Error('카테고리의 기준 폴더는 삭제할 수 없습니다.')
  const channels = Object.keys(state.channelFolder).filter((id) => state.channelFolder[id] === folderId)
  return {
    ...placeChannels(state, channels, home?.id ?? null),
    folders: state.folders.filter(({ id }) => id !== folderId),
    folderCriteria: without(state.folderCriteria, folderId),
    folderFilters: without(state.folderFilters, folderId),
    folderAssignee: without(state.folderAssignee, folderId),
    trackAt: without(state.trackAt, folderId),
  }
}

export function placeChannels(state: HubState, channelIds: readonly string[], folderId: string | null): HubState {
  const placements = new Map(Object.entries(state.channelFolder))
  for (const id of channelIds) {
    if (folderId === null) placements.delete(id)
    else placements.set(id, folderId)
  }
  return { ...state, channelFolder: Object.fromEntries(placements) }
}

/** Changes one folder; returns the state as it is when no folder has that id. */
export const withFolder = (state: HubState, folderId: string, change: Partial<HubFolder>): HubState => ({
  ...state,
  folders: state.folders.map((folder) => (folder.id === folderId ? { ...folder, ...change } : folder)),
})

export const appendFolder = (state: HubState, folder: HubFolder, rules: readonly FolderCriterion[]): HubState => ({
  ...state,
  folders: [...state.folders, folder],
  ...(rules.length > 0 && { folderCriteria: { ...state.folderCriteria, [folder.id]: copyCriteria(rules) } }),
})

/** Puts the dragged folder where the other one stood. */
export function reorderFolders(state: HubState, draggedId: string, targetId: string): HubState {
  const dragged = state.folders.find(({ id }) => id === draggedId)
  const place = state.folders.findIndex(({ id }) => id === targetId)
  if (!dragged || place < 0 || draggedId === targetId) return state
  return { ...state, folders: state.folders.filter((folder) => folder !== dragged).toSpliced(place, 0, dragged) }
}

export const without = <T>(record: Readonly<Record<string, T>>, key: string): Readonly<Record<string, T>> =>
  Object.fromEntries(Object.entries(record).filter(([name]) => name !== key))
