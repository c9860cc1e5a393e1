import { readdir, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { kindSchema } from '../../../common/projects/kind-versions.ts'
import type { FilePresence } from '../../../common/projects/open-result.ts'
import type { RecentCheck } from '../../../common/projects/recent-card.ts'
import { KeyedSingleFlight, type Timers, withinLimit } from '../../../common/races.ts'
import { isNotFound, lookForFolder } from '../../files/file-presence.ts'
import { canonicalPathKey, isPathInside } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import { isManifestCopy, manifestPath, projectDataFolder } from '../manifest/manifest-file.ts'
import type { ProjectPlaces } from './project-places.ts'
import type { RecentEntry } from './recent-entry.ts'

export interface FolderCheckParts {
  readonly system: SystemId
  readonly timers: Timers
  readonly places: Pick<
    ProjectPlaces,
    'defaultWorkspaceDir' | 'knowsDefaultWorkspace' | 'resolveRecentLocation' | 'workspaceAround' | 'findMoved'
  >
}

const cardWaitMs = 2_000

/** Looks whether a listed project can be opened, without ever holding up a list for a drive that sleeps. */
export class RecentFolderCheck {
  readonly #parts: FolderCheckParts
  readonly #rootProbes = new KeyedSingleFlight<FilePresence>()
  readonly #checks = new KeyedSingleFlight<RecentCheck>()
  /** Folders that the last clean-up could not delete whole: what is left there is not to be trusted. */
  failedClearFolders: readonly string[] = []

  constructor(parts: FolderCheckParts) {
    this.#parts = parts
  }

  async checkRecentFolder(entry: Pick<RecentEntry, 'kind' | 'loc' | 'minReader'>): Promise<RecentCheck> {
    if (entry.minReader > kindSchema(entry.kind)) return 'newer'
    const { places, system } = this.#parts
    const place = await this.#look(entry.loc)
    const isLost = place === 'root_missing' || place === 'missing'
    if (place !== 'present' && !(isLost && (await places.findMoved(entry.loc)))) return place
    const folder = places.resolveRecentLocation(entry.loc)
    if (this.failedClearFolders.length > 0) {
      const key = canonicalPathKey(folder, system)
      if (this.failedClearFolders.some((failed) => isPathInside(failed, key, system))) return 'unreadable'
    }
    return checkManifest(folder)
  }

  async #look(
    loc: RecentEntry['loc'],
  ): Promise<'present' | Extract<RecentCheck, 'root_missing' | 'missing' | 'unreadable'>> {
    const { places } = this.#parts
    if (loc.root === 'workspace' && !places.knowsDefaultWorkspace()) return 'root_missing'
    const root = loc.root === 'workspace' ? places.defaultWorkspaceDir() : parse(loc.path).root
    const rootProbe = await this.#probeFolderRoot(root)
    if (rootProbe !== 'present') return rootProbe === 'missing' ? 'root_missing' : 'unreadable'
    const folderProbe = await lookForFolder(places.resolveRecentLocation(loc))
    if (folderProbe !== 'missing') return folderProbe === 'unknown' ? 'unreadable' : folderProbe
    // Only Windows has a root for each drive. Elsewhere one that was unplugged takes the whole work folder with it.
    const workspace = places.workspaceAround(loc)
    const isUnplugged = workspace !== undefined && (await this.#probeFolderRoot(workspace)) === 'missing'
    return isUnplugged ? 'root_missing' : 'missing'
  }

  /** A drive that sleeps is woken once, however many of its projects are listed. */
  #probeFolderRoot(root: string): Promise<FilePresence> {
    const key = this.#parts.system === 'win32' ? root.toLowerCase() : root
    return this.#rootProbes.run(key, () => lookForFolder(root))
  }

  /** Checks a folder for a list: "checking" when the answer takes long. Who asks again meanwhile shares it. */
  checkRecentFolderRaced(entry: Pick<RecentEntry, 'kind' | 'loc' | 'minReader' | 'projectId'>): Promise<RecentCheck> {
    const key = JSON.stringify([entry.projectId, entry.loc])
    const check = this.#checks.run(key, () => this.checkRecentFolder(entry)).catch((): RecentCheck => 'unreadable')
    return withinLimit(check, cardWaitMs, 'checking', this.#parts.timers)
  }
}

async function checkManifest(folder: string): Promise<RecentCheck> {
  try {
    await stat(manifestPath(folder))
    return 'ok'
  } catch (error) {
    if (!isNotFound(error)) return 'unreadable'
  }
  // The manifest can be restored from a copy beside it.
  const names = await readdir(join(folder, projectDataFolder)).catch((): string[] => [])
  return names.some(isManifestCopy) ? 'ok' : 'no_manifest'
}
