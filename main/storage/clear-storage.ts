import { mkdir, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import type { ClearScope, StorageAxis } from '../../common/projects/storage-usage.ts'
import type { Logger } from '../app-core/core.ts'
import { canonicalPathKey, placeWithin, realPathOf, samePath } from '../files/local-paths.ts'
import type { Platform, SystemId } from '../platform/platform.ts'
import type { ClearedFolderPurge } from '../projects/recent/cleared-folder-purge.ts'
import type { RunLocks } from '../projects/running/run-locks.ts'
import { workspaceOf } from '../projects/work-root/work-folders.ts'
import { readExportMarkers, staleExports } from './export-entries.ts'
import { folderBytes } from './folder-sizes.ts'
import type { ReachableRoots } from './reachable-roots.ts'
import { inventoryDirs } from './storage-inventory.ts'
import { workDirRows } from './work-folder-rows.ts'

export interface ClearParts {
  readonly platform: Pick<Platform, 'system' | 'webCache'>
  readonly log: Pick<Logger, 'info' | 'warn'>
  readonly roots: Pick<ReachableRoots, 'reachableWorkRoots'>
  readonly locks: Pick<RunLocks, 'takeClearingLock'>
  /** Heavy work of the runner, or a job in a project. */
  readonly isBusy: () => boolean
  readonly prepareClearedFolderPurge: (targets: readonly string[]) => Promise<ClearedFolderPurge>
}

export interface Cleared {
  readonly clearedBytes: number
  /** Folders of which something is left. */
  readonly failedPaths: readonly string[]
  /** Failed folders of which nothing was removed. */
  readonly sparedPaths: readonly string[]
  /** Where the links among the folders lead. */
  readonly linkedPaths: readonly string[]
}

interface ClearPlan {
  readonly targets: readonly string[]
  /** Empty folders that are there afterwards. */
  readonly emptyFolders: readonly string[]
}

/** Clears one kind of data. "busy": work is under way, and nothing was touched. */
export async function clearStorage(axis: StorageAxis, scope: ClearScope, parts: ClearParts): Promise<Cleared | 'busy'> {
  if (parts.isBusy()) return 'busy'
  if (axis !== 'workdirs') return clear(axis, await planClear(axis, scope, parts), parts)

  // Taken before anything is waited for: from here on no job can begin in a project.
  const release = parts.locks.takeClearingLock([])
  if (release === null) return 'busy'
  try {
    return await clearWorkFolders(await planClear(axis, scope, parts), parts)
  } finally {
    release()
  }
}

async function planClear(axis: StorageAxis, scope: ClearScope, parts: ClearParts): Promise<ClearPlan> {
  const { platform, log, roots } = parts
  if (axis === 'workdirs') {
    const reachable = await roots.reachableWorkRoots()
    const rows = await workDirRows(reachable, platform.system)
    const emptyFolders = reachable.currentReachable ? [workspaceOf(reachable.current)] : []
    return { targets: rows.flatMap(({ dirs }) => dirs), emptyFolders }
  }
  if (axis === 'exports') {
    const reachable = await roots.reachableWorkRoots()
    const exports = await readExportMarkers(reachable, log)
    const chosen = scope === 'stale' ? staleExports(exports) : exports
    log.info('main', '[storage] export 정리 대상', { scope, 전체: exports.length, 지울것: chosen.length })
    const emptyFolders = reachable.currentReachable ? [join(reachable.current, 'export')] : []
    return { targets: chosen.map(({ dir }) => dir), emptyFolders }
  }
  const targets = inventoryDirs(axis, platform.system)
  return { targets, emptyFolders: targets }
}

/** Clears project folders, and takes the projects that were in them off the lists of recent ones. */
async function clearWorkFolders(plan: ClearPlan, parts: ClearParts): Promise<Cleared | 'busy'> {
  const { log, locks, platform } = parts
  const keys = plan.targets.map((target) => canonicalPathKey(target, platform.system.id))
  const release = locks.takeClearingLock(keys)
  if (release === null) return 'busy'
  try {
    let purge: ClearedFolderPurge | null = null
    try {
      purge = await parts.prepareClearedFolderPurge(plan.targets)
    } catch (error) {
      log.info('main', '[storage] 최근 프로젝트 연동 준비 실패', { message: messageOf(error) })
    }
    const cleared = await clear('workdirs', plan, parts)
    // What was spared is as good as before.
    const torn = cleared.failedPaths.filter((dir) => !cleared.sparedPaths.includes(dir))
    await purge?.(torn).catch((error: unknown) => {
      log.info('main', '[storage] 최근 프로젝트 연동 실패', { message: messageOf(error) })
    })
    return cleared
  } finally {
    release()
  }
}

async function clear(axis: StorageAxis, { targets, emptyFolders }: ClearPlan, parts: ClearParts): Promise<Cleared> {
  const failedPaths: string[] = []
  const sparedPaths: string[] = []
  const linkedPaths: string[] = []
  const { id } = parts.platform.system
  let clearedBytes = 0
  for (const dir of targets) {
    if (await isLinkedElsewhere(dir, id)) {
      linkedPaths.push(realPathOf(dir, id))
      sparedPaths.push(dir)
      failedPaths.push(dir)
      parts.log.info('main', '[storage] 다른 곳으로 연결된 폴더 — 그대로 둔다', { dir })
      continue
    }
    const before = await folderBytes(dir)
    // A runner job may have begun since the last look; what is left keeps for the next clear.
    const spared = parts.isBusy()
    const failed = spared || !(await removeFolder(dir))
    if (spared) sparedPaths.push(dir)
    if (failed) failedPaths.push(dir)
    const after = await folderBytes(dir)
    clearedBytes += Math.max(0, before - after)
    parts.log.info('main', '[storage] cleared', { dir, before, after, failed })
  }
  // The next job makes its folder itself when this fails.
  await Promise.allSettled(emptyFolders.map((folder) => mkdir(folder, { recursive: true })))
  if (axis === 'cache') clearedBytes += await clearPageCache(parts.platform.webCache)
  return { clearedBytes, failedPaths, sparedPaths, linkedPaths }
}

/**
 * A user whose disk is small links such a folder to another drive. Removing it would take away the link and free nothing,
 * and from then on the small disk would fill up.
 */
async function isLinkedElsewhere(dir: string, system: SystemId): Promise<boolean> {
  const place = await placeWithin(dirname(dir), basename(dir), system)
  return place === null || !samePath(place, basename(dir), system)
}

function removeFolder(dir: string): Promise<boolean> {
  return rm(dir, { recursive: true, force: true, maxRetries: 2, retryDelay: 120 }).then(
    () => true,
    () => false,
  )
}

async function clearPageCache(webCache: Platform['webCache']): Promise<number> {
  try {
    const before = await webCache.size()
    await webCache.clear()
    return Math.max(0, before - (await webCache.size()))
  } catch {
    // The browser holds its cache; it bounds it itself.
    return 0
  }
}
