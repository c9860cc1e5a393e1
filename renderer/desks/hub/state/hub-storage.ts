import { isRecord, listOf, recordOf } from '../../../../common/json-fields.ts'
import { legacyFolderFilterDefaults, sameJson } from '../../../../common/monitor/folder-filter-patch.ts'
import { hubLegacyResolvedKey, legacyHubMapKeys } from '../../../../common/monitor/hub-folders.ts'
import { type HubState, normalizeHubState } from '../../../../common/monitor/hub-state.ts'
import { type Preferences, preferences } from '../../../kit/saving/preferences.ts'

/** What the hub remembers on this computer, for each account apart. */
export class HubStorage {
  readonly #scopeId: string
  readonly #preferences: Preferences

  constructor(scopeId: string, storage: Preferences = preferences) {
    this.#scopeId = scopeId
    this.#preferences = storage
  }

  /** Undefined when there is nothing that can be read. */
  read(name: string): unknown {
    return this.#preferences.readJson(this.#keyOf(name))
  }

  write(name: string, value: unknown): void {
    this.#preferences.writeJson(this.#keyOf(name), value)
  }

  /** A setting from before accounts were told apart. */
  readUnscoped(key: string): unknown {
    return this.#preferences.readJson(key)
  }

  #keyOf(name: string): string {
    return `kivra.hub.${this.#scopeId}.${name.replace(/^kivra\./, '')}`
  }
}

/** The folders as they were last seen on this computer, or as earlier versions kept them. */
export function readStoredHubState(read: (name: string) => unknown): HubState {
  const placements = recordOf(read('kivra.chChanFolder.v1'))
  return normalizeHubState({
    folders: read('kivra.chFolders.v1'),
    channelFolder: Object.keys(placements).length > 0 ? placements : memberPlacements(read('kivra.chFolderMembers.v1')),
    folderCriteria: read('kivra.chCrit.v1'),
    folderFilters: read('kivra.chFilter.v1'),
    folderAssignee: read('kivra.chFolderPd.v1'),
    trackAt: read('kivra.trackAt.v2'),
  })
}

/** Folders once listed their channels; the first that lists one has it. */
function memberPlacements(members: unknown): Readonly<Record<string, string>> {
  const placements = new Map<string, string>()
  for (const [folderId, channels] of Object.entries(recordOf(members))) {
    for (const channel of listOf(channels)) {
      if (typeof channel === 'string' && !placements.has(channel)) placements.set(channel, folderId)
    }
  }
  return Object.fromEntries(placements)
}

/** Keeps a copy for the desks that only look at the folders. */
export function mirrorHubState(storage: HubStorage, state: HubState): void {
  storage.write('chFolders.v1', state.folders)
  storage.write('chChanFolder.v1', state.channelFolder)
  storage.write('chCrit.v1', state.folderCriteria)
  storage.write('chFilter.v1', state.folderFilters)
  storage.write('chFolderPd.v1', state.folderAssignee)
  storage.write('trackAt.v2', state.trackAt)
}

/** Whether folders from before accounts lie here and nobody has said yet what becomes of them. */
export function hasLegacyHubSettings(storage: HubStorage): boolean {
  if (storage.read(hubLegacyResolvedKey) === true) return false
  if (listOf(storage.readUnscoped('kivra.chFolders.v1')).length > 0) return true
  if (legacyHubMapKeys.some((key) => Object.keys(recordOf(storage.readUnscoped(key))).length > 0)) return true
  return Object.values(recordOf(storage.readUnscoped('kivra.chFilter.v1'))).some(isChangedFilter)
}

const isChangedFilter = (filter: unknown): boolean =>
  isRecord(filter) && !sameJson({ ...legacyFolderFilterDefaults, ...filter }, legacyFolderFilterDefaults)
