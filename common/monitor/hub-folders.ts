import type { HubFolder, HubState } from './hub-state.ts'

/** Which category tab a folder belongs to. Folders from before categories are told by their name. */

export interface FolderCategory {
  readonly id: string
  /** The category's home folder. */
  readonly hubFolder: string
  /** Takes the folders whose category nobody knows any more. */
  readonly defaultSink?: boolean
}

const separator = ' · '

function matchesHubFolderName(name: string, hubFolder: string): boolean {
  const home = hubFolder.trim()
  const own = name.trim()
  return home !== '' && (own === home || own.startsWith(`${home}${separator}`))
}

/** The name without the home folder before it, as the category's own tab shows it. */
export function folderShortName(name: string, hubFolder: string): string {
  const own = name.trim()
  const lead = `${hubFolder.trim()}${separator}`
  return hubFolder.trim() && own.startsWith(lead) ? own.slice(lead.length) : own
}

export const isFolderInCategory = (folder: HubFolder, categoryId: string, hubFolder: string): boolean =>
  folder.category ? folder.category === categoryId : matchesHubFolderName(folder.name, hubFolder)

export function isFolderInCategoryTab(
  folder: HubFolder,
  tab: FolderCategory,
  knownCategories: ReadonlySet<string>,
): boolean {
  if (isFolderInCategory(folder, tab.id, tab.hubFolder)) return true
  return tab.defaultSink === true && folder.category !== undefined && !knownCategories.has(folder.category)
}

/** The category that a folder without one should get; null for a folder that has one. */
export function inferFolderCategory(
  folder: HubFolder,
  categories: readonly FolderCategory[],
  fallbackId: string,
): string | null {
  if (folder.category) return null
  const isNumbered = ({ hubFolder }: FolderCategory) => {
    const home = hubFolder.trim()
    const own = folder.name.trim()
    return home !== '' && own.startsWith(home) && /^\d+$/.test(own.slice(home.length).trim())
  }
  const named = categories.find(({ hubFolder }) => matchesHubFolderName(folder.name, hubFolder))
  return (named ?? categories.find(isNumbered))?.id ?? fallbackId
}

export const newFolderId = (now = Date.now(), random: () => number = Math.random): string =>
  `f${now.toString(36)}${Math.floor(random() * 10_000).toString(36)}`

export const categoryFolders = (state: HubState, { id, hubFolder }: FolderCategory): readonly HubFolder[] =>
  state.folders.filter((folder) => isFolderInCategory(folder, id, hubFolder))

/** Where the category's channels go that have no folder of their own. */
export function categoryBaseFolder(state: HubState, category: FolderCategory): HubFolder | null {
  const folders = categoryFolders(state, category)
  return folders.find(({ name }) => name.trim() === category.hubFolder.trim()) ?? folders[0] ?? null
}

export type ChannelPlacement =
  { readonly kind: 'unassigned' } | { readonly kind: 'category' | 'other'; readonly folder: HubFolder }

export function channelPlacement(state: HubState, channelId: string, category: FolderCategory): ChannelPlacement {
  const folderId = Object.hasOwn(state.channelFolder, channelId) ? state.channelFolder[channelId] : undefined
  const folder = state.folders.find(({ id }) => id === folderId)
  if (!folder) return { kind: 'unassigned' }
  return { kind: isFolderInCategory(folder, category.id, category.hubFolder) ? 'category' : 'other', folder }
}

/** What earlier versions kept of the hub in local storage, before accounts had a document for it. */
export const legacyHubKeys = [
  'kivra.chFolders.v1',
  'kivra.chFolderSel.v1',
  'kivra.chSort.v2',
  'kivra.chAddTo.v1',
  'kivra.chAddLog.v1',
  'kivra.chFilter.v1',
  'kivra.chNotify.v1',
  'kivra.chFirstSent.v1',
  'kivra.chCrit.v1',
  'kivra.chFolderMembers.v1',
  'kivra.chChanFolder.v1',
  'kivra.trackAt.v2',
] as const

export const legacyHubMapKeys = [
  'kivra.chFolderMembers.v1',
  'kivra.chChanFolder.v1',
  'kivra.chCrit.v1',
  'kivra.chFolderPd.v1',
  'kivra.trackAt.v2',
] as const

/** Under the account's own scope: the user has said what becomes of the earlier folders. */
export const hubLegacyResolvedKey = 'kivra.hubLegacyResolved.v1'
