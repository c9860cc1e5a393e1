import { join } from 'node:path'
import type { ProjectsChangedEvent } from '../../common/projects/recent-card.ts'
import { hasRecentProjects, memberKinds } from '../../common/staff/member-kinds.ts'
import type { Core } from '../app-core/core.ts'
import type { JsonStore } from '../app-core/json-store.ts'
import type { Call } from '../operations.ts'
import { ManifestStore } from './manifest/manifest-store.ts'
import { OpenTokens } from './opening/open-tokens.ts'
import { accountOwnerKey } from './recent/account-key.ts'
import { prepareClearedFolderPurge } from './recent/cleared-folder-purge.ts'
import { RecentFolderCheck } from './recent/folder-check.ts'
import { ProjectPlaces } from './recent/project-places.ts'
import { RecentIndexes } from './recent/recent-index.ts'
import { RunLocks } from './running/run-locks.ts'
import { registryWriter } from './work-root/registry-roots.ts'
import { WorkFolders } from './work-root/work-folders.ts'
import { workRootOperations } from './work-root/work-root-choice.ts'
import { WorkRootStore } from './work-root/work-root-store.ts'

export interface ProjectsParts {
  readonly json: JsonStore
  /** A heavy job of the runner is in flight. */
  readonly hasHeavyJobs: () => boolean
}

export type Projects = ReturnType<typeof createProjects>

/**
 * Where creators' work lives: the work root, each project's folder and manifest, and every account's list of recent
 * projects. Gives the page's operations and the services that other areas use.
 */
export function createProjects(core: Pick<Core, 'platform' | 'log' | 'page' | 'account'>, parts: ProjectsParts) {
  const { platform, log, page } = core
  const { system, timers } = platform
  const { json } = parts
  const now = () => timers.now()
  const onChanged = (event: ProjectsChangedEvent) => page.send('onProjectsChanged', event)
  const owner = () => accountOwnerKey(core.account.session())

  const manifests = new ManifestStore({ system, json, now })
  const locks = new RunLocks({ manifests, now })
  const tokens = new OpenTokens()
  const workRoots = new WorkRootStore({ platform, log, writeRegistry: registryWriter(system) })
  const workFolders = new WorkFolders({ platform, log, roots: workRoots })
  const places = new ProjectPlaces({ system: system.id, folders: workFolders, roots: workRoots })
  const recentFolder = join(system.folders.userData, 'recent-projects')
  const recent = new RecentIndexes({ system: system.id, folder: recentFolder, json, places, log, now, onChanged })
  const folderCheck = new RecentFolderCheck({ system: system.id, timers, places })

  const runsListedProject = () => locks.countProjectLocks((lock) => hasRecentProjects(memberKinds[lock.member])) > 0
  /** Work is under way that a clean-up or a move of the work root would tear apart. */
  const isStorageBusy = () => parts.hasHeavyJobs() || runsListedProject()

  const operations = {
    ...workRootOperations({
      platform,
      log,
      roots: workRoots,
      folders: workFolders,
      isBusy: () => isStorageBusy() || locks.isClearingWorkFolders(),
    }),
    getDefaultWorkDir: (_call: Call, job: string) => workFolders.getDefaultWorkDir(String(job)),
  }

  return {
    operations,
    /** Start-up step: settles once the work root of this run is known. */
    checkWorkRoot: () => workRoots.init(),

    manifests,
    locks,
    tokens,
    workRoots,
    workFolders,
    places,
    recent,
    recentFolder,
    folderCheck,
    owner,
    onChanged,
    isStorageBusy,
    /** Before a clear of work folders; gives the step to run after it. */
    prepareClearedFolderPurge: (targets: readonly string[]) =>
      prepareClearedFolderPurge(targets, {
        system: system.id,
        folder: recentFolder,
        indexes: recent,
        places,
        check: folderCheck,
        log,
        onChanged,
      }),
  }
}
