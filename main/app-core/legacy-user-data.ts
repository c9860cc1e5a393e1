import { copyFile, mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { exists, isFolder } from '../files/file-presence.ts'
import { isPathInside } from '../files/local-paths.ts'
import { patiently } from '../files/patience.ts'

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
  // The browser that shows the splash is writing there.
  const inUse = path.join(userData, 'browser')
  for (const name of legacyAppDataNames) {
    const legacy = path.join(applicationData, name)
    if (isPathInside(path.resolve(legacy), path.resolve(userData)) || !(await isFolder(legacy))) continue
    const marker = path.join(userData, `.migrated-from-${name.toLowerCase()}`)
    if (await exists(marker)) return
    await copyMissing(legacy, userData, inUse)
    await writeFile(marker, new Date().toISOString())
    return
  }
}

/** Copies whatever can be copied, and fails afterwards when something couldn't. */
async function copyMissing(from: string, to: string, inUse: string): Promise<void> {
  await mkdir(to, { recursive: true })
  const copies = (await readdir(from, { withFileTypes: true })).map(async (entry) => {
    const [source, target] = [path.join(from, entry.name), path.join(to, entry.name)]
    if (skippedFolders.has(entry.name) || target === inUse) return
    // A link may lead to what is gone, or out of the folder.
    if (entry.isDirectory()) await copyMissing(source, target, inUse)
    else if (entry.isFile() && !(await exists(target))) await copyWhole(source, target)
  })
  const failed = (await Promise.allSettled(copies)).find((copy) => copy.status === 'rejected')
  if (failed) throw failed.reason
}

/** Whoever ends the application meanwhile must not leave half a file, which would count as one that is already here. */
async function copyWhole(source: string, target: string): Promise<void> {
  const unfinished = path.join(path.dirname(target), `.${path.basename(target)}.legacy.tmp`)
  try {
    await patiently(() => copyFile(source, unfinished))
    await patiently(() => rename(unfinished, target))
  } catch (error) {
    await rm(unfinished, { force: true }).catch(() => undefined)
    throw error
  }
}
