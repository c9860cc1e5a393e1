import type { Stats } from 'node:fs'
import { stat } from 'node:fs/promises'
import type { FilePresence } from '../../common/projects/open-result.ts'
import { errorCode } from './atomic-write.ts'

/** Is there something under the path now? What can't be looked at counts as absent. */
export function exists(path: string): Promise<boolean> {
  return stat(path).then(
    () => true,
    () => false,
  )
}

export function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (facts) => facts.isDirectory(),
    () => false,
  )
}

export function isFile(path: string): Promise<boolean> {
  return stat(path).then(
    (facts) => facts.isFile(),
    () => false,
  )
}

/** Any other failure comes from a drive that may hold the file all the same. */
export function isNotFound(error: unknown): boolean {
  return ['ENOENT', 'ENOTDIR'].includes(errorCode(error))
}

/** "unknown" for what can't be looked at now. */
export function lookForFolder(path: string): Promise<FilePresence> {
  return lookFor(path, (facts) => facts.isDirectory())
}

export function lookForFile(path: string): Promise<FilePresence> {
  return lookFor(path, (facts) => facts.isFile())
}

async function lookFor(path: string, isWanted: (facts: Stats) => boolean): Promise<FilePresence> {
  try {
    return isWanted(await stat(path)) ? 'present' : 'missing'
  } catch (error) {
    return isNotFound(error) ? 'missing' : 'unknown'
  }
}
