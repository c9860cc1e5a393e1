import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { ensureDir, errorCode } from '../../files/atomic-write.ts'
import { finishFileSet, replaceFileSet } from '../../files/file-set.ts'
import { isReallyInside } from '../../files/local-paths.ts'
import { projectDataFolder } from '../manifest/manifest-file.ts'
import type { ManifestStore } from '../manifest/manifest-store.ts'
import { withLongformState } from './longform-changes.ts'

/** The files that make up a longform script. */
export const scriptFileNames = ['나레이션_자막.txt', 'plan.json', 'packaging.json', 'thumbs.json'] as const

const setMark = 'script-set.json'
/** Says in the project's folder which script is being replaced by which. */
export const scriptSetMark = join(projectDataFolder, setMark)

const backupFolder = (dir: string, rev: number) => join(dir, projectDataFolder, 'backup', `rev_${rev}`)

export function hasWholeScript(dir: string): Promise<boolean> {
  return scriptFilesIn(dir).then(
    (names) => names.length === scriptFileNames.length,
    () => false,
  )
}

/** Keeps the script as it is now under the revision; null when there is none. Fails when a file can't be copied. */
export async function backupScriptFiles(dir: string, rev: number): Promise<number | null> {
  const names = await scriptFilesIn(dir)
  if (names.length === 0) return null
  const folder = backupFolder(dir, rev)
  // A project may come from somebody else, with a link to other works of the user in this place.
  if (!(await isReallyInside(dir, folder)))
    throw new Error(`the script's backup would lie outside its project: ${folder}`)
  await ensureDir(folder)
  await replaceFileSet(
    folder,
    setMark,
    names.map((name) => ({ name, content: { copyOf: join(dir, name) } })),
  )
  return rev
}

/** Puts the kept script back. False when nothing was kept. */
export async function restoreScriptFiles(dir: string, rev: number): Promise<boolean> {
  const folder = backupFolder(dir, rev)
  if (!(await isReallyInside(dir, folder))) return false
  await finishFileSet(folder, setMark).catch(() => undefined)
  const kept = await readdir(folder).catch((): string[] => [])
  const names = scriptFileNames.filter((name) => kept.includes(name))
  await replaceFileSet(
    dir,
    scriptSetMark,
    names.map((name) => ({ name, content: { copyOf: join(folder, name) } })),
  )
  return names.length > 0
}

async function scriptFilesIn(dir: string): Promise<readonly string[]> {
  const found = await Promise.all(scriptFileNames.map((name) => exists(join(dir, name))))
  return scriptFileNames.filter((_name, at) => found[at])
}

/** Only a file that is surely not there counts as missing: a script that can't be looked at must not be lost. */
async function exists(path: string): Promise<boolean> {
  try {
    await stat(path)
    return true
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return false
    throw error
  }
}

/**
 * A script write that ended with its process, or before a locked file, may have replaced some of the files and left
 * others. The set is made whole, or the script from before put back, before anybody reads or keeps the mixture. Returns
 * the manifest as it is then; fails when files can't be replaced.
 */
export async function recoverInterruptedScript(
  dirKey: string,
  manifest: JsonRecord,
  manifests: Pick<ManifestStore, 'currentBootId' | 'patchProjectManifest'>,
): Promise<JsonRecord> {
  const { status, bootId, filesAt, backupRev } = recordOf(recordOf(manifest.state).write)
  const projectId = textOrNull(manifest.projectId)
  const isBeingWritten = status === 'running' && bootId === manifests.currentBootId
  if (isBeingWritten || projectId === null) return manifest
  await finishFileSet(dirKey, scriptSetMark)
  if (status !== 'running') return manifest
  if (textOrNull(filesAt) || typeof backupRev !== 'number' || !(await restoreScriptFiles(dirKey, backupRev))) {
    return manifest
  }
  const patch = await manifests.patchProjectManifest(
    dirKey,
    (current) => ({
      ...withLongformState(current, { write: { status: 'aborted', endedAt: textOrNull(current.updatedAt) } }),
      // The video that was made from the old script is still there.
      ...(listOf(recordOf(current.state).runs).some((run) => recordOf(run).status === 'ok')
        ? { stage: 'made', status: 'done' }
        : { stage: 'scripted', status: 'stopped' }),
    }),
    { projectId },
  )
  return patch.ok ? patch.manifest : manifest
}
