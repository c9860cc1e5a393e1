import { statfs } from 'node:fs/promises'
import { canonicalPathKey, isPathInside } from '../files/local-paths.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { oneDriveEnvRoots } from '../projects/work-root/cloud-folders.ts'

export interface ExportTargetFacts {
  readonly system: Pick<SystemFacts, 'id' | 'environment'>
  /** No bundle may land in these: the project's folder, and every folder that holds projects. */
  readonly projectFolders: readonly string[]
}

export function checkExportTarget(
  folder: string,
  { system, projectFolders }: ExportTargetFacts,
): 'bad_target' | 'in_onedrive' | 'ok' {
  const keyOf = (path: string) => canonicalPathKey(path, system.id)
  const key = keyOf(folder)
  const isBelow = (outer: string) => isPathInside(keyOf(outer), key, system.id)
  if (projectFolders.some(isBelow)) return 'bad_target'
  return oneDriveEnvRoots(system.environment).some(isBelow) ? 'in_onedrive' : 'ok'
}

export interface Volume {
  /** Null where the system does not tell. */
  readonly freeBytes: number | null
  readonly isFat: boolean
}

/** What Linux calls the older drives of Windows. The other systems number theirs anew with each start, or not at all. */
const fatType = 0x4d44

export async function readVolume(folder: string): Promise<Volume> {
  try {
    const { bavail, bsize, type } = await statfs(folder)
    return { freeBytes: bavail * bsize, isFat: process.platform === 'linux' && type === fatType }
  } catch {
    return { freeBytes: null, isFat: false }
  }
}

const largestFatFile = 2 ** 32 - 1
const spareBytes = 64 * 1024 * 1024

export function checkVolumeRoom(
  { freeBytes, isFat }: Volume,
  archiveBytes: number,
  largestFile: number,
): 'no_space' | 'fat32' | 'ok' {
  if (freeBytes !== null && freeBytes < archiveBytes * 1.02 + spareBytes) return 'no_space'
  return isFat && Math.max(archiveBytes, largestFile) > largestFatFile ? 'fat32' : 'ok'
}
