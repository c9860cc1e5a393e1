import { readFile, rm } from 'node:fs/promises'
import { sleep, type Timers } from '../../common/races.ts'
import { nodeTimers } from '../platform/node-timers.ts'

/** Virus scanners and sync programs hold a file for a moment, most of all on Windows. Whoever waits gets it. */

/** What the system says then. */
export const busyCodes: ReadonlySet<string> = new Set(['EPERM', 'EACCES', 'EBUSY', 'UNKNOWN', 'EMFILE', 'ENFILE'])
export const patienceMs: readonly number[] = [0, 100, 250, 500, 1_000, 2_000]

/** The file system's name for a failure, such as "ENOENT". */
export function errorCode(error: unknown): string {
  if (typeof error === 'object' && error !== null && 'code' in error && typeof error.code === 'string')
    return error.code
  return 'UNKNOWN'
}

/** Reads, renames or removes, and again as long as the file is only busy. */
export async function patiently<T>(work: () => Promise<T>, timers: Timers = nodeTimers): Promise<T> {
  let failure: unknown = null
  for (const delayMs of patienceMs) {
    if (delayMs > 0) await sleep(delayMs, timers)
    try {
      return await work()
    } catch (error) {
      failure = error
      if (!busyCodes.has(errorCode(error))) throw error
    }
  }
  throw failure
}

export function readPatiently(path: string): Promise<Buffer>
export function readPatiently(path: string, encoding: 'utf8'): Promise<string>
export function readPatiently(path: string, encoding?: 'utf8'): Promise<Buffer | string> {
  return patiently(() => readFile(path, encoding ?? null))
}

/** Removes a file, or a folder with everything in it. What is gone already is fine. */
export function removePatiently(path: string): Promise<void> {
  // A folder refuses while a file in it is still going; only the removal itself knows that as a reason to try again.
  return patiently(() => rm(path, { recursive: true, force: true, maxRetries: 3, retryDelay: 100 }))
}

const shortPatienceMs = [0, 30, 60, 120]
const nobodyWakes = new Int32Array(new SharedArrayBuffer(4))

/** Tries again without letting go, for what must be read or on the disk before anything else happens. */
export function patientlySync<T>(work: () => T): T {
  let failure: unknown = null
  for (const delayMs of shortPatienceMs) {
    if (delayMs > 0) Atomics.wait(nobodyWakes, 0, 0, delayMs)
    try {
      return work()
    } catch (error) {
      failure = error
      if (!busyCodes.has(errorCode(error))) throw error
    }
  }
  throw failure
}
