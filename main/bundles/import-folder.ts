import { mkdir, readdir, rmdir, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { longformSourceFile } from '../../common/projects/project-files.ts'
import { errorCode, nodeFileCalls } from '../files/atomic-write.ts'
import { isFolder } from '../files/file-presence.ts'
import { patiently, readPatiently, removePatiently } from '../files/patience.ts'
import { projectDataFolder } from '../projects/manifest/manifest-file.ts'

/** A new project's folder while a bundle is unpacked into it. */

/** Holds the import's token: the folder isn't a project yet. */
const importingMarker = 'importing'
/** Keeps the source video in the folder from serving other projects. */
const noReuseMarker = 'no-source-reuse'

export async function markImporting(dir: string, importId: string): Promise<void> {
  const dataFolder = join(dir, projectDataFolder)
  await mkdir(dataFolder, { recursive: true })
  await nodeFileCalls.writeNew(join(dataFolder, importingMarker), Buffer.from(importId), 0o666)
  await nodeFileCalls.writeNew(join(dataFolder, noReuseMarker), Buffer.from(''), 0o666)
}

/** False when a marker could not be removed. */
export async function unmarkImporting(dir: string): Promise<boolean> {
  const markers = [importingMarker, noReuseMarker].map((name) => join(dir, projectDataFolder, name))
  const removals = await Promise.allSettled(markers.map(removePatiently))
  return removals.every(({ status }) => status === 'fulfilled')
}

/** Only that import may delete what the folder holds. */
export async function isImportInto(dir: string, importId: string): Promise<boolean> {
  const marker = await readPatiently(join(dir, projectDataFolder, importingMarker), 'utf8').catch(() => null)
  return marker?.trim() === importId
}

/**
 * Deletes a half-filled folder. What makes it look like a project goes first and the markers last, so that nobody takes up
 * what a crash leaves of it, and the next start goes on deleting. False when something stayed.
 */
export async function rollbackImportFolder(dir: string): Promise<boolean> {
  const dataFolder = join(dir, projectDataFolder)
  const clear = async (folder: string, kept: readonly string[]) => {
    for (const name of await readdir(folder)) if (!kept.includes(name)) await removePatiently(join(folder, name))
  }
  try {
    await removePatiently(join(dir, 'meta.json'))
    await removePatiently(join(dir, longformSourceFile))
    await clear(dir, [projectDataFolder])
    if (await isFolder(dataFolder)) {
      await clear(dataFolder, [importingMarker, noReuseMarker])
      await clear(dataFolder, [noReuseMarker])
      await removePatiently(dataFolder)
    }
    await patiently(() => rmdir(dir))
    return true
  } catch {
    return false
  }
}

/** Makes the workspace folder where only that is missing; a work root that is gone may come back with its drive. */
export async function ensureWorkspaceFolder(workspace: string): Promise<'ok' | 'no_workspace' | 'unreadable'> {
  try {
    return (await stat(workspace)).isDirectory() ? 'ok' : 'no_workspace'
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') return 'unreadable'
  }
  if (!(await isFolder(dirname(dirname(workspace))))) return 'no_workspace'
  return mkdir(workspace, { recursive: true }).then(
    () => 'ok',
    () => 'unreadable',
  )
}
