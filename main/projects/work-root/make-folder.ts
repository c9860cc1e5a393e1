import { mkdir } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { messageOf } from '../../../common/error-message.ts'
import { sleep, type Timers, withinLimit } from '../../../common/races.ts'
import { errorCode } from '../../files/atomic-write.ts'

/** Scanners and sync programs hold a folder for moments after something in it changed. */
const passingCodes = new Set(['EPERM', 'EACCES', 'EBUSY', 'UNKNOWN'])
const retryDelayMs = 150

async function retryTransient<T>(step: () => Promise<T>, retries: number, timers: Timers): Promise<T> {
  for (let retry = 0; ; retry += 1) {
    try {
      return await step()
    } catch (error) {
      if (retry >= retries || !passingCodes.has(errorCode(error))) throw error
      await sleep(retryDelayMs, timers)
    }
  }
}

export type FolderResult =
  { readonly ok: true } | { readonly ok: false; readonly reason: string; readonly code: string | null }

/** Creates the folder and its parents, but waits for no drive longer than the limit. A late attempt ends by itself. */
export function mkdirWithTimeout(path: string, limitMs: number, timers: Timers): Promise<FolderResult> {
  const attempt = retryTransient(() => mkdir(path, { recursive: true }), 3, timers).then(
    (): FolderResult => ({ ok: true }),
    (error: unknown): FolderResult => {
      const code = errorCode(error)
      const message = messageOf(error)
      return { ok: false, reason: `${code === 'UNKNOWN' ? 'ERROR' : code}: ${message}`, code }
    },
  )
  const late: FolderResult = { ok: false, reason: `${Math.round(limitMs / 1000)}초 안에 끝나지 않음`, code: null }
  return withinLimit(attempt, limitMs, late, timers)
}

/** The name of a folder for a job: only what every system and the runner accept. */
export function jobFolderName(job: string): string {
  return job.replace(/[^A-Za-z0-9_-]/g, '_').slice(0, 64) || 'job'
}

class FolderNameTakenError extends Error {
  readonly code = 'EEXIST'

  constructor(path: string) {
    super(`새 작업 폴더를 만들 수 없어요 — 같은 이름이 너무 많아요: ${path}`)
    this.name = 'FolderNameTakenError'
  }
}

const namesTried = 50

/**
 * Creates a folder that nobody had before and returns its path: the name itself, else with "_2" to "_50" behind it. Two
 * callers never get the same one. The name may hold sub-folders.
 */
export async function createUniqueWorkFolder(
  parent: string,
  name: string,
  timers: Timers,
  makeFolder: (path: string) => Promise<unknown> = mkdir,
): Promise<string> {
  const target = join(parent, name)
  const folder = dirname(target)
  await retryTransient(() => mkdir(folder, { recursive: true }), 4, timers)
  for (let count = 1; count <= namesTried; count += 1) {
    const candidate = join(folder, count === 1 ? basename(target) : `${basename(target)}_${count}`)
    try {
      await retryTransient(() => makeFolder(candidate), 4, timers)
      return candidate
    } catch (error) {
      if (errorCode(error) !== 'EEXIST') throw error
    }
  }
  throw new FolderNameTakenError(target)
}
