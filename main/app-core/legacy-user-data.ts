import { cp, lstat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { exists, isFolder } from '../files/file-presence.ts'

/** Folders of earlier versions, beside the current one; the first that exists counts. */
export const legacyAppDataNames = ['Vellorin', 'Kestrelby'] as const

/** Caches that the new version makes anew. */
const skippedFolders: ReadonlySet<string> = new Set([
  'Cache',
  'Code Cache',
  'GPUCache',
  'DawnGraphiteCache',
  'DawnWebGPUCache',
  'Crashpad',
  'blob_storage',
])

/**
 * Brings the data of an earlier version along, once. Files that are already here stay; the marker is written only after
 * a whole copy, so a copy that was cut off is tried again.
 */
export async function legacyUserDataCopy(folders: {
  readonly userData: string
  readonly applicationData: string
}): Promise<void> {
  const { userData, applicationData } = folders
  for (const name of legacyAppDataNames) {
    const legacy = path.join(applicationData, name)
    if (path.resolve(legacy) === path.resolve(userData) || !(await isFolder(legacy))) continue
    const marker = path.join(userData, `.migrated-from-${name.toLowerCase()}`)
    if (await exists(marker)) return
    await cp(legacy, userData, {
      recursive: true,
      force: false,
      errorOnExist: false,
      // A link may lead to what is gone, or out of the folder.
      filter: async (source) =>
        source === legacy || (!skippedFolders.has(path.basename(source)) && !(await lstat(source)).isSymbolicLink()),
    })
    await writeFile(marker, new Date().toISOString())
    return
  }
}
