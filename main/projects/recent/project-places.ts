import { dirname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { type DeskMemberId, longformMemberOf } from '../../../common/staff/member-kinds.ts'
import { lookForFolder } from '../../files/file-presence.ts'
import { canonicalPathKey, isInsidePath, isPathInside, realPathOf, writtenPathKey } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import { type WorkFolders, workspaceOf } from '../work-root/work-folders.ts'
import type { WorkRootStore } from '../work-root/work-root-store.ts'
import { isWorkspaceRelative, type RecentLocation } from './recent-entry.ts'

export interface ProjectPlaceParts {
  readonly system: SystemId
  readonly folders: Pick<WorkFolders, 'workspaceDir' | 'defaultWorkspaceDir' | 'knowsDefaultWorkspace'>
  readonly roots: Pick<WorkRootStore, 'knownRoots'>
}

/** Where project folders lie, and how the index writes their places down. */
export class ProjectPlaces {
  readonly #parts: ProjectPlaceParts
  /** Projects that were found in another work folder than the index has them in. */
  readonly #moved = new Map<string, string>()

  constructor(parts: ProjectPlaceParts) {
    this.#parts = parts
  }

  defaultWorkspaceDir(): string {
    return this.#parts.folders.defaultWorkspaceDir()
  }

  knowsDefaultWorkspace(): boolean {
    return this.#parts.folders.knowsDefaultWorkspace()
  }

  /** The active workspace folder, the known ones and the default one, each once. */
  workspaceDirs(): readonly string[] {
    const { system, folders, roots } = this.#parts
    const all = [folders.workspaceDir(), ...roots.knownRoots().map(workspaceOf), folders.defaultWorkspaceDir()]
    const keys = all.map((path) => writtenPathKey(path, system))
    return all.filter((_path, at) => keys.indexOf(keys[at] ?? '') === at)
  }

  locateProjectFolder(folder: string): RecentLocation | null {
    const { system } = this.#parts
    const workspace = this.defaultWorkspaceDir()
    const [workspaceKey, key] = [canonicalPathKey(workspace, system), canonicalPathKey(folder, system)]
    if (this.knowsDefaultWorkspace() && key !== workspaceKey && isPathInside(workspaceKey, key, system)) {
      const rel = relative(realPathOf(workspace, system), realPathOf(folder, system)).split(sep).join('/')
      if (isWorkspaceRelative(rel)) return { root: 'workspace', rel }
    }
    return isAbsolute(folder) ? { root: 'abs', path: resolve(folder) } : null
  }

  resolveRecentLocation(loc: RecentLocation): string {
    return this.#moved.get(JSON.stringify(loc)) ?? this.#writtenPlace(loc)
  }

  /** The work folder that the index has the project in. */
  workspaceAround(loc: RecentLocation): string | undefined {
    const written = this.#writtenPlace(loc)
    return this.workspaceDirs().find((workspace) => isInsidePath(workspace, written, this.#parts.system))
  }

  /** Where the project may lie: as the index has it, and at that place in every other work folder. */
  possiblePlaces(loc: RecentLocation): readonly string[] {
    const written = this.#writtenPlace(loc)
    const home = this.workspaceAround(loc)
    if (home === undefined) return [written]
    const elsewhere = this.workspaceDirs().filter((workspace) => workspace !== home)
    return [written, ...elsewhere.map((workspace) => join(workspace, relative(home, written)))]
  }

  /** The project's folder for whoever changes something there, though no list has looked for it before. */
  async findFolder(loc: RecentLocation): Promise<string> {
    if ((await lookForFolder(this.resolveRecentLocation(loc))) === 'missing') await this.findMoved(loc)
    return this.resolveRecentLocation(loc)
  }

  /** Looks for a project that isn't where it was: the user may have moved the whole work folder, or moved it back. */
  async findMoved(loc: RecentLocation): Promise<boolean> {
    for (const folder of this.possiblePlaces(loc)) {
      if ((await lookForFolder(folder)) !== 'present') continue
      this.#moved.set(JSON.stringify(loc), folder)
      return true
    }
    return false
  }

  /** Whether somebody has deleted the project. Where its drive is away, the folder around it is gone, too. */
  async isDeleted(dirKey: string): Promise<boolean> {
    const { system } = this.#parts
    if ((await lookForFolder(dirKey)) !== 'missing') return false
    const home = this.workspaceDirs().find((workspace) =>
      isPathInside(canonicalPathKey(workspace, system), dirKey, system),
    )
    return (await lookForFolder(home ?? dirname(dirKey))) === 'present'
  }

  #writtenPlace(loc: RecentLocation): string {
    return loc.root === 'abs' ? loc.path : join(this.defaultWorkspaceDir(), ...loc.rel.split('/'))
  }

  /** The folder in which the member's new projects are made; the two longform members share one. */
  memberFolder(member: DeskMemberId, workspace: string = this.#parts.folders.workspaceDir()): string {
    return longformMemberOf(member) ? join(workspace, 'marlo') : workspace
  }

  /** Every folder that may hold projects of the member, the likeliest first. */
  memberFolderCandidates(member: DeskMemberId): readonly string[] {
    return this.workspaceDirs().flatMap((workspace) => {
      const folder = this.memberFolder(member, workspace)
      return longformMemberOf(member) ? [folder, this.receivedFolder(workspace)] : [folder]
    })
  }

  /** Where projects go that came from others. */
  receivedFolder(workspace: string = this.#parts.folders.workspaceDir()): string {
    return join(workspace, 'marlo_received')
  }
}
