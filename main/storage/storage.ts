/*
 * Measures, clears and opens the folders the application fills, with one ReachableRoots shared by
 * measuring, clearing and opening. Usage requests share a running measurement, while clears go
 * through a queue and end with a usage reading of their own. The census and the clean-ups are only
 * prepared here; they begin when the caller invokes what is returned.
 */
import { join } from 'node:path'
import type { ClearScope, StorageAxis, StorageClearResult, StorageUsage } from '../../common/projects/storage-usage.ts'
import { SerialQueue, SingleFlight } from '../../common/races.ts'
import type { Core } from '../app-core/core.ts'
import { exists } from '../files/file-presence.ts'
import type { JsonStore } from '../files/json-store.ts'
import type { Call } from '../operations.ts'
import type { Projects } from '../projects/projects.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { WorkspaceCensusTaker } from './census/workspace-census.ts'
import { clearStorage } from './clear-storage.ts'
import { type MeasuredUsage, measureStorageUsage } from './measure-usage.ts'
import { ReachableRoots } from './reachable-roots.ts'
import { removeLegacyTtsCache, removeOrderMarks, removePremiereBridge } from './retired-data.ts'

export interface StorageParts {
  readonly json: JsonStore
  readonly projects: Pick<
    Projects,
    'workRoots' | 'workFolders' | 'locks' | 'isStorageBusy' | 'prepareClearedFolderPurge'
  >
}

/** What the application has filled the disk with: measured, cleared, and watched for losses. */
export function createStorage({ platform, log }: Pick<Core, 'platform' | 'log'>, { json, projects }: StorageParts) {
  const { system, timers } = platform
  const { workRoots, workFolders, locks, isStorageBusy: isBusy, prepareClearedFolderPurge } = projects
  const allWorkRoots = () => workFolders.allWorkRoots()
  const roots = new ReachableRoots({ system: system.id, timers, log, allWorkRoots })
  const shared = { platform, log, roots, allWorkRoots }
  const clears = new SerialQueue()
  const measurement = new SingleFlight<MeasuredUsage>()
  const workspaceCensus = new WorkspaceCensusTaker({
    file: join(system.folders.userData, 'workspace-census.json'),
    system: system.id,
    timers,
    json,
    log,
    // Passed as a function, so the census can ask for the roots when it runs instead of fixing the
    // list at creation, when the work root may not be known yet.
    roots: () => workRoots.knownRoots(),
  })

  const storageFolderFor = (axis: StorageAxis): string => {
    if (axis === 'workdirs') return workFolders.workspaceDir()
    // Besides the two axes that live in the work root, every axis opens the runner's data folder.
    return axis === 'exports' ? workFolders.exportRootDir() : runnerDataDir(system)
  }

  /** One measurement serves everybody who asks while it runs. */
  const usage = async (): Promise<StorageUsage> => {
    const measured = await measurement.run(() => measureStorageUsage(shared))
    // Read after the wait and outside the shared measurement, so callers who joined the same run
    // still get the busy state as it is at the end.
    return { busy: isBusy(), ...measured }
  }

  const operations = {
    storageGetUsage: (_call: Call) => usage(),

    storageClear: (_call: Call, axis: StorageAxis, scope: ClearScope = 'all'): Promise<StorageClearResult> =>
      clears.run(async () => {
        const cleared = await clearStorage(axis, scope, { ...shared, locks, isBusy, prepareClearedFolderPurge })
        if (cleared === 'busy') {
          return { ok: false, reason: 'busy', clearedBytes: 0, failedPaths: [], usage: await usage() }
        }
        // One that began before the end of the clear has seen what is gone by now.
        await measurement.running
        const { clearedBytes, failedPaths, linkedPaths } = cleared
        // Linked paths are reported but don't spoil the result; only a failed path does. A clear
        // that frees 3 MB and fails on one path gives ok: false with the 3 MB still in
        // clearedBytes.
        return { ok: failedPaths.length === 0, clearedBytes, failedPaths, linkedPaths, usage: await usage() }
      }),

    storageOpenFolder: async (_call: Call, axis: StorageAxis): Promise<void> => {
      const folder = storageFolderFor(axis)
      const isInWorkRoot = axis === 'workdirs' || axis === 'exports'
      // Comes before the check for existence, so that a disconnected drive gets the text about the
      // connection and not the one about a folder that was never made. The other axes skip the
      // probe.
      if (isInWorkRoot && !(await roots.reachableWorkRoots()).currentReachable) {
        throw new Error('작업 폴더 자리가 지금 응답하지 않아요 — 드라이브나 네트워크 연결을 확인해 주세요.')
      }
      if (!(await exists(folder))) throw new Error('아직 이 폴더가 없어요 — 작업을 한 번 하면 생겨요.')
      // The shell hands back a failure as text instead of rejecting, so the text has to be thrown
      // for the caller to notice it.
      const error = await platform.shell.openPath(folder)
      if (error !== '') throw new Error(error)
    },
  }

  return {
    operations,
    /** Start-up step, once the work root is known. */
    startCensus: () => workspaceCensus.start(),
    /** Start-up clean-ups of what earlier versions installed. */
    cleanUps: [removePremiereBridge, removeLegacyTtsCache, removeOrderMarks].map((remove) => () => remove(system)),
  }
}
