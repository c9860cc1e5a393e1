import { randomBytes } from 'node:crypto'
import { closeSync, fsyncSync, openSync, renameSync, unlinkSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename, unlink } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { sleep, type Timers } from '../../common/races.ts'
import { nodeTimers } from '../platform/node-timers.ts'
import { busyCodes, errorCode, patienceMs, patientlySync } from './patience.ts'

export { errorCode } from './patience.ts'

/**
 * Replaces a small file so that a crash, a full disk or a second writer never leaves half of it behind: the content
 * goes to a temporary sibling, is flushed to the disk and takes the file's place by a rename. Virus scanners and sync
 * programs hold files open for moments, so a busy rename is tried again.
 */
export async function atomicWrite(
  path: string,
  content: Uint8Array | string,
  options: AtomicWriteOptions & AtomicWriteWatch = {},
  tools: WriteTools = nodeWriteTools,
): Promise<'written' | 'superseded'> {
  const bytes = typeof content === 'string' ? Buffer.from(content) : content
  let temporary: string | null = null
  let failure: unknown = null
  try {
    for (const delayMs of patienceMs) {
      await pause(delayMs, tools)
      if (options.isSuperseded?.()) return 'superseded'
      try {
        temporary ??= await writeTemporary(path, bytes, options, tools.files)
        if (options.isSuperseded?.()) return 'superseded'
        options.onReplacing?.(temporary)
        await replace(temporary, path, options, tools)
        temporary = null
        return 'written'
      } catch (error) {
        failure = error
        if (hopelessCodes.has(errorCode(error))) break
      }
    }
  } finally {
    if (temporary !== null) await tools.files.remove(temporary).catch(leftForPruning)
  }
  throw failure
}

/** Writes atomically in one go, for settings and for what must be on the disk before the process ends. */
export function atomicWriteSync(
  path: string,
  content: Uint8Array | string,
  options: AtomicWriteOptions = {},
  tools: WriteTools = nodeWriteTools,
): void {
  const bytes = typeof content === 'string' ? Buffer.from(content) : content
  const { files } = tools
  const temporary = temporaryPath(path, options)
  try {
    if (options.temporaryName !== undefined) removeQuietly(temporary, files)
    files.writeNewSync(temporary, bytes, options.mode ?? defaultMode)
    if (options.quarantineExisting) {
      patientlySync(() => swapIn(temporary, path, 'corrupt', tools))
      return
    }
    try {
      patientlySync(() => files.renameSync(temporary, path))
    } catch (error) {
      if (!options.movesAside || !busyCodes.has(errorCode(error))) throw error
      swapIn(temporary, path, 'old', tools)
    }
  } catch (error) {
    if (errorCode(error) !== 'EEXIST') removeQuietly(temporary, files)
    throw error
  }
}

export interface AtomicWriteOptions {
  /** Rights of the new file, 0o600 for what only this user may read. */
  readonly mode?: number
  /** Name of the temporary sibling, for stores whose clean-up looks for a fixed one. Its writes must not overlap. */
  readonly temporaryName?: string
  /** The current file is damaged: keep it beside the new one under its ".corrupt-" name. */
  readonly quarantineExisting?: boolean
  /**
   * A busy file may be moved aside to make room. Only for files whose readers look for such a version: whoever dies
   * between the two steps leaves no other.
   */
  readonly movesAside?: boolean
}

export interface AtomicWriteWatch {
  /** Asked before the file is replaced; true gives this write up in favour of a newer one. */
  readonly isSuperseded?: () => boolean
  /** The temporary file is about to take the target's place. */
  readonly onReplacing?: (temporary: string) => void
}

/** What a safe write is made of. Tests hand in calls that fail at a chosen step. */
export interface WriteTools {
  readonly files: FileCalls
  readonly timers: Timers
  /** From 0 to below 1. */
  readonly random: () => number
}

export interface FileCalls {
  /** Creates the file (fails when the name exists), writes it and flushes it to the disk. */
  writeNew(path: string, bytes: Uint8Array, mode: number): Promise<void>
  writeNewSync(path: string, bytes: Uint8Array, mode: number): void
  rename(from: string, to: string): Promise<void>
  renameSync(from: string, to: string): void
  remove(path: string): Promise<void>
  removeSync(path: string): void
  makeFolder(path: string): Promise<void>
}

export const nodeFileCalls: FileCalls = {
  writeNew: async (path, bytes, mode) => {
    const file = await open(path, 'wx', mode)
    try {
      await file.writeFile(bytes)
      await file.sync()
    } finally {
      await file.close()
    }
  },
  writeNewSync: (path, bytes, mode) => {
    const file = openSync(path, 'wx', mode)
    try {
      writeFileSync(file, bytes)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
  },
  rename,
  renameSync,
  remove: unlink,
  removeSync: unlinkSync,
  makeFolder: async (path) => {
    await mkdir(path, { recursive: true })
  },
}

export const nodeWriteTools: WriteTools = { files: nodeFileCalls, timers: nodeTimers, random: Math.random }

/** Creates the folder and its parents. A folder that was just deleted can refuse for a moment on Windows. */
export async function ensureDir(path: string, tools: WriteTools = nodeWriteTools): Promise<void> {
  let failure: unknown = null
  for (const delayMs of patienceMs) {
    await pause(delayMs, tools)
    try {
      await tools.files.makeFolder(path)
      return
    } catch (error) {
      if (!refusedFolderCodes.has(errorCode(error))) throw error
      failure = error
    }
  }
  throw failure
}

let lastStamp = 0

/** The current time, but never the same twice in this process, so that two siblings never share a name. */
export function uniqueTimestampMs(now: number): number {
  lastStamp = Math.max(now, lastStamp + 1)
  return lastStamp
}

export type SiblingKind = 'temporary' | 'old' | 'corrupt'

/** What a file beside `base` is to it: an unfinished write, the version before, or a damaged one that was set aside. */
export function siblingKind(base: string, name: string): SiblingKind | null {
  if (name.startsWith(`.${base}.`) && name.endsWith('.tmp')) return 'temporary'
  if (name.startsWith(`${base}.old-`)) return 'old'
  if (name.startsWith(`${base}.corrupt-`)) return 'corrupt'
  return null
}

const defaultMode = 0o666
const hopelessCodes = new Set(['ENOSPC', 'ENOENT', 'ENOTDIR', 'ENAMETOOLONG', 'EROFS', 'EINVAL'])
const refusedFolderCodes = new Set(['EPERM', 'EACCES', 'UNKNOWN'])

async function writeTemporary(
  path: string,
  bytes: Uint8Array,
  options: AtomicWriteOptions,
  files: FileCalls,
): Promise<string> {
  const temporary = temporaryPath(path, options)
  // A store's own name may still be there from a write that a crash cut short.
  if (options.temporaryName !== undefined) await files.remove(temporary).catch(leftForPruning)
  try {
    await files.writeNew(temporary, bytes, options.mode ?? defaultMode)
  } catch (error) {
    // A name that was taken belongs to another writer.
    if (errorCode(error) !== 'EEXIST') await files.remove(temporary).catch(leftForPruning)
    throw error
  }
  return temporary
}

async function replace(
  temporary: string,
  path: string,
  { quarantineExisting, movesAside }: AtomicWriteOptions,
  tools: WriteTools,
): Promise<void> {
  if (quarantineExisting) {
    swapIn(temporary, path, 'corrupt', tools)
    return
  }
  try {
    await tools.files.rename(temporary, path)
  } catch (error) {
    if (!movesAside || !busyCodes.has(errorCode(error))) throw error
    swapIn(temporary, path, 'old', tools)
  }
}

/**
 * Moves the current file aside and the new one into its place; puts the current one back when the second step fails.
 * Synchronous on purpose: nothing else in this process ever finds the file missing, and nothing can come in between.
 */
function swapIn(temporary: string, path: string, keepAs: 'old' | 'corrupt', { files, timers }: WriteTools): void {
  const aside = `${path}.${keepAs}-${uniqueTimestampMs(timers.now())}`
  let movedAside = true
  try {
    files.renameSync(path, aside)
  } catch (error) {
    if (errorCode(error) !== 'ENOENT') throw error
    movedAside = false
  }
  try {
    files.renameSync(temporary, path)
  } catch (error) {
    if (movedAside) {
      try {
        files.renameSync(aside, path)
      } catch {
        // The version set aside stays readable under its own name, where recovery finds it.
      }
    }
    throw error
  }
}

function temporaryPath(path: string, options: AtomicWriteOptions): string {
  const name = options.temporaryName ?? `.${basename(path)}.${process.pid}-${randomBytes(3).toString('hex')}.tmp`
  return join(dirname(path), name)
}

function removeQuietly(path: string, files: FileCalls): void {
  try {
    files.removeSync(path)
  } catch {
    leftForPruning()
  }
}

/** A temporary file that can't be deleted now does no harm: a later write clears it away. */
function leftForPruning(): void {}

async function pause(delayMs: number, { timers, random }: WriteTools): Promise<void> {
  if (delayMs > 0) await sleep(delayMs + Math.floor(random() * 50), timers)
}
