/*
 * Turns the folders that the application fills into one set of byte figures, for caches, models,
 * work folders and exports. It first asks which work roots answer, since work rows and export
 * markers are looked up from that answer. The folders of all groups then go through a single
 * folderSizes call, and its result, keyed by folder, supplies the sums.
 */
import type { StorageUsage } from '../../common/projects/storage-usage.ts'
import type { Logger } from '../app-core/core.ts'
import type { Platform } from '../platform/platform.ts'
import { runnerDataDir } from '../projects/work-root/work-folders.ts'
import { exportKeepPerKind, readExportMarkers, staleExports } from './export-entries.ts'
import { folderSizes, sum } from './folder-sizes.ts'
import type { ReachableRoots } from './reachable-roots.ts'
import { inventoryDirs } from './storage-inventory.ts'
import { workDirRows } from './work-folder-rows.ts'

export interface UsageParts {
  readonly platform: Pick<Platform, 'system' | 'webCache'>
  readonly log: Pick<Logger, 'info'>
  readonly roots: Pick<ReachableRoots, 'reachableWorkRoots'>
  readonly allWorkRoots: () => readonly string[]
}

export type MeasuredUsage = Omit<StorageUsage, 'busy'>

/** Measures everything in one go. Never fails: what can't be read counts nothing, and places that don't answer are named. */
export async function measureStorageUsage(parts: UsageParts): Promise<MeasuredUsage> {
  const { system, webCache } = parts.platform
  // Started before the roots are probed, so the two waits overlap. The catch is attached at once,
  // so a failure during the later awaits counts as 0 and does not become an unhandled rejection.
  const pageCache = webCache.size().catch(() => 0)
  const reachable = await parts.roots.reachableWorkRoots()
  const [rows, exports] = await Promise.all([workDirRows(reachable, system), readExportMarkers(reachable, parts.log)])

  const caches = inventoryDirs('cache', system)
  const models = inventoryDirs('models', system)
  const exported = exports.map(({ dir }) => dir)
  const stale = staleExports(exports).map(({ dir }) => dir)
  // Stale exports are not added here, because they are already among the exported folders. With
  // capcut exports of 100, 200 and 900 bytes, newest first, exportBytes is 1200 and
  // exportStaleBytes 900.
  const folders = [...caches, ...models, ...exported, ...rows.flatMap(({ dirs }) => dirs)]
  const sizes = await folderSizes(folders)
  // folderSizes answers in the order of its input, so the index pairs each folder with its bytes.
  const sizeOf = new Map(folders.map((folder, at) => [folder, sizes[at] ?? 0]))
  for (const [dir, bytes] of sizeOf) parts.log.info('main', '[storage] measured', { dir, bytes })
  const bytesOf = (dirs: readonly string[]) => sum(dirs.map((dir) => sizeOf.get(dir) ?? 0))

  const workRoots = rows.map(({ id, label, dirs, count }) => ({
    id,
    label,
    desc: '',
    path: dirs[0] ?? '',
    bytes: bytesOf(dirs),
    count,
  }))
  const pageCacheBytes = await pageCache
  const usage: MeasuredUsage = {
    cacheBytes: bytesOf(caches) + pageCacheBytes,
    modelBytes: bytesOf(models),
    workDirBytes: sum(workRoots.map(({ bytes }) => bytes)),
    workDirCount: sum(workRoots.map(({ count }) => count)),
    workRoots,
    exportBytes: bytesOf(exported),
    exportCount: exports.length,
    exportStaleBytes: bytesOf(stale),
    exportStaleCount: stale.length,
    exportKeepPerKind,
    ...(reachable.silent.length > 0 && { silentRoots: reachable.silent }),
  }
  const tallowinRoots = parts.allWorkRoots()
  parts.log.info('main', '[storage] usage', { root: runnerDataDir(system), tallowinRoots, pageCacheBytes, ...usage })
  return usage
}
