import { randomBytes } from 'node:crypto'
import { copyFile, readdir, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { ensureDir, errorCode } from '../../files/atomic-write.ts'
import { projectDataFolder } from '../manifest/manifest-file.ts'

/** The files that make up a longform script. */
export const scriptFileNames = ['나레이션_자막.txt', 'plan.json', 'packaging.json', 'thumbs.json'] as const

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
  await ensureDir(folder)
  await replaceByCopies(names.map((name) => [join(dir, name), join(folder, name)]))
  return rev
}

/** Puts the kept script back. False when nothing was kept. */
export async function restoreScriptFiles(dir: string, rev: number): Promise<boolean> {
  const folder = backupFolder(dir, rev)
  const kept = await readdir(folder).catch((): string[] => [])
  const names = scriptFileNames.filter((name) => kept.includes(name))
  await replaceByCopies(names.map((name) => [join(folder, name), join(dir, name)]))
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
 * Each target changes in one step, so that a process that dies here leaves the old file or the new one, and none before
 * everything is copied, so that a full disk leaves them all as they were.
 */
export async function replaceByCopies(files: readonly (readonly [from: string, to: string])[]): Promise<void> {
  const ending = `.${randomBytes(3).toString('hex')}.tmp`
  try {
    for (const [from, to] of files) await copyFile(from, to + ending)
    for (const [, to] of files) await rename(to + ending, to)
  } catch (error) {
    await Promise.allSettled(files.map(([, to]) => rm(to + ending, { force: true })))
    throw error
  }
}
