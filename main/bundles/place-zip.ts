import { link, lstat, open, rename } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { sleep, type Timers } from '../../common/races.ts'
import { errorCode } from '../files/atomic-write.ts'
import { patiently, removePatiently } from '../files/patience.ts'
import { numberedZipName } from './bundle-names.ts'

/** An archive carries this ending until it is whole. */
const partEnding = '.tlw-part'
const zipSignature = Buffer.from([0x50, 0x4b, 0x03, 0x04])

export function partPathOf(zip: string): string {
  return zip + partEnding
}

/** The name of a bundle alone is no reason to delete a file: it must be one, or the mere beginning of one. */
async function isBundlePart(path: string): Promise<boolean> {
  if (!path.endsWith(partEnding)) return false
  try {
    const file = await patiently(() => open(path, 'r'))
    try {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(zipSignature.length), 0, zipSignature.length, 0)
      return buffer.subarray(0, bytesRead).equals(zipSignature.subarray(0, bytesRead))
    } finally {
      await file.close()
    }
  } catch {
    // Gone, or not ours to read.
    return false
  }
}

export async function removeBundlePart(path: string): Promise<void> {
  if (!(await isBundlePart(path))) return
  await removePatiently(path).catch(() => {
    // Held by another program. It stays recognisable as unfinished.
  })
}

const namesTried = 20

export function candidatePaths(zip: string): readonly string[] {
  return Array.from({ length: namesTried }, (_, at) => join(dirname(zip), numberedZipName(basename(zip), at + 1)))
}

const busyCodes = ['EBUSY', 'EPERM', 'EACCES', 'UNKNOWN']
const deadlineMs = 30_000
const firstWaitMs = 100
const longestWaitMs = 2_000

/** Gives the finished archive its name, or the next free one. Never copies it, and never replaces a file. */
export async function placeFinalZip(part: string, zip: string, timers: Timers): Promise<string | null> {
  const deadline = timers.now() + deadlineMs
  for (const candidate of candidatePaths(zip)) {
    for (let waitMs = firstWaitMs; ; waitMs = Math.min(waitMs * 2, longestWaitMs)) {
      const outcome = await linkOrRename(part, candidate)
      if (outcome === 'placed') return candidate
      if (outcome === 'taken' || !busyCodes.includes(outcome) || timers.now() >= deadline) break
      await sleep(waitMs, timers)
    }
  }
  return null
}

/** A link can't replace a file that appears at the last moment, as a rename would. Returns the code of a failure. */
async function linkOrRename(part: string, zip: string): Promise<string> {
  try {
    await link(part, zip)
  } catch (error) {
    if (errorCode(error) === 'EEXIST') return 'taken'
    return renameWhereFree(part, zip)
  }
  await removePatiently(part).catch(() => {
    // The archive has its name; the second one does no harm.
  })
  return 'placed'
}

/** For drives without links. */
async function renameWhereFree(part: string, zip: string): Promise<string> {
  try {
    await lstat(zip)
    return 'taken'
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') return errorCode(error)
  }
  try {
    await rename(part, zip)
    return 'placed'
  } catch (error) {
    return errorCode(error)
  }
}
