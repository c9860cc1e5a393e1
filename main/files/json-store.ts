import { readdirSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { Timer } from '../../common/races.ts'
import {
  type AtomicWriteOptions,
  atomicWrite,
  atomicWriteSync,
  errorCode,
  nodeWriteTools,
  siblingKind,
  type WriteTools,
} from './atomic-write.ts'

export interface JsonWriteOptions extends Pick<AtomicWriteOptions, 'mode' | 'quarantineExisting'> {
  readonly maxBytes: number
}

export type JsonWriteResult = { readonly ok: true } | JsonWriteFailure

export interface JsonWriteFailure {
  readonly ok: false
  /** The file system's code, "ESERIALIZE" for a value that is no JSON, "ETOOLARGE" for one above its limit. */
  readonly code: string
  /** The store keeps trying in the background. */
  readonly willRetry: boolean
  readonly failures: number
}

/** Returns the value to write. Called when the write starts, so that it always stores the newest state. */
export type JsonProvider = () => unknown

/**
 * Writes JSON files that change often. Each path has at most one write running and one queued; a newer one takes the
 * place of a queued one, and what could not be written is tried again for as long as the process lives. One store
 * serves the whole process, since it alone knows what is still on its way at quit.
 */
export interface JsonStore {
  writeJsonFile(path: string, provider: JsonProvider, options: JsonWriteOptions): Promise<JsonWriteResult>
  /** At quit: writes everything that failed, runs or waits, at once. Returns the number of files written. */
  flushDirtyJsonWrites(): number
}

interface JsonWrite {
  readonly provider: JsonProvider
  readonly options: JsonWriteOptions
}

interface PendingWrite {
  write: JsonWrite
  readonly promise: Promise<JsonWriteResult>
  readonly resolve: (result: JsonWriteResult | Promise<JsonWriteResult>) => void
}

interface RunningWrite {
  readonly write: JsonWrite
  /** The temporary file while it takes the target's place. */
  replacing: string | null
  /** A newer state was written at quit: this write has nothing left to do. */
  overtaken: boolean
}

interface JsonWriteState {
  running: RunningWrite | null
  pending: PendingWrite | null
  dirty: JsonWrite | null
  failures: number
  retryTimer: Timer | null
}

export function createJsonStore(tools: WriteTools = nodeWriteTools): JsonStore {
  const states = new Map<string, JsonWriteState>()

  function writeJsonFile(path: string, provider: JsonProvider, options: JsonWriteOptions): Promise<JsonWriteResult> {
    const state = states.get(path) ?? { running: null, pending: null, dirty: null, failures: 0, retryTimer: null }
    states.set(path, state)
    if (state.pending) {
      state.pending.write = replacing(state.pending.write, { provider, options })
      return state.pending.promise
    }
    const { promise, resolve } = Promise.withResolvers<JsonWriteResult>()
    state.pending = { write: replacing(state.dirty, { provider, options }), promise, resolve }
    if (!state.running) void runJsonWrites(path, state)
    return promise
  }

  async function runJsonWrites(path: string, state: JsonWriteState): Promise<void> {
    for (let taken = takePending(state); taken; taken = takePending(state)) {
      const { write, resolve } = taken
      const running: RunningWrite = { write, replacing: null, overtaken: false }
      state.running = running
      const outcome = await attemptJsonWrite(path, state, running)
      state.running = null
      if (running.overtaken) {
        resolve({ ok: true })
      } else if (outcome !== 'superseded') {
        resolve(settleJsonWrite(path, state, write, outcome))
      } else if (state.pending) {
        state.pending.write = replacing(write, state.pending.write)
        resolve(state.pending.promise)
      }
    }
  }

  async function attemptJsonWrite(
    path: string,
    state: JsonWriteState,
    running: RunningWrite,
  ): Promise<JsonWriteResult | 'superseded'> {
    const { provider, options } = running.write
    let value: unknown
    try {
      value = provider()
    } catch (error) {
      return failed(errorCode(error))
    }
    const bytes = serializeJson(value, options.maxBytes)
    if (typeof bytes === 'string') return failed(bytes)
    try {
      const outcome = await atomicWrite(
        path,
        bytes,
        {
          ...options,
          movesAside: true,
          isSuperseded: () => running.overtaken || state.pending !== null,
          onReplacing: (temporary) => {
            running.replacing = temporary
          },
        },
        tools,
      )
      if (outcome === 'superseded') return outcome
      await pruneJsonSiblings(path, tools)
      return { ok: true }
    } catch (error) {
      const code = errorCode(error)
      return isFolderMissing(code) ? failed('ENOENT') : failed(code, true)
    }
  }

  function settleJsonWrite(
    path: string,
    state: JsonWriteState,
    write: JsonWrite,
    result: JsonWriteResult,
  ): JsonWriteResult {
    state.retryTimer?.cancel()
    state.retryTimer = null
    state.dirty = null
    if (result.ok) {
      state.failures = 0
      return result
    }
    if (!result.willRetry) return { ...result, failures: state.failures }
    state.failures += 1
    state.dirty = write
    const delayMs = backgroundDelaysMs[Math.min(state.failures, backgroundDelaysMs.length) - 1] ?? 0
    state.retryTimer = tools.timers.after(delayMs, () => {
      if (state.dirty && !state.pending) void writeJsonFile(path, state.dirty.provider, state.dirty.options)
    })
    return { ...result, failures: state.failures }
  }

  function flushDirtyJsonWrites(): number {
    let written = 0
    for (const [path, state] of states) {
      const newest = state.pending?.write ?? state.running?.write ?? state.dirty
      if (newest && flushPath(path, state, newest)) written += 1
    }
    return written
  }

  function flushPath(path: string, state: JsonWriteState, newest: JsonWrite): boolean {
    let value: unknown
    try {
      value = newest.provider()
    } catch {
      return false
    }
    if (!writeJsonSync(path, value, newest.options, tools).ok) return false
    const { running, pending } = state
    if (running) {
      running.overtaken = true
      // Its rename may be under way and land after ours. Without its temporary file it can't; when that is gone already,
      // the rename has happened, perhaps over the new content.
      if (running.replacing !== null && !removed(running.replacing)) {
        writeJsonSync(path, value, { ...newest.options, quarantineExisting: false }, tools)
      }
    }
    state.pending = null
    pending?.resolve({ ok: true })
    settleJsonWrite(path, state, newest, { ok: true })
    return true
  }

  function removed(temporary: string): boolean {
    try {
      tools.files.removeSync(temporary)
      return true
    } catch {
      return false
    }
  }

  return { writeJsonFile, flushDirtyJsonWrites }
}

/** Writes at once. Only for files that the store's queued writes never touch. */
export function writeJsonSync(
  path: string,
  value: unknown,
  options: JsonWriteOptions,
  tools: WriteTools = nodeWriteTools,
): JsonWriteResult {
  const bytes = serializeJson(value, options.maxBytes)
  if (typeof bytes === 'string') return failed(bytes)
  try {
    atomicWriteSync(path, bytes, { ...options, movesAside: true }, tools)
    return { ok: true }
  } catch (error) {
    return failed(errorCode(error))
  }
}

export class JsonSaveError extends Error {
  readonly code: string

  constructor(path: string, code: string) {
    super(`${basename(path)} 저장 실패(${code})`)
    this.name = 'JsonSaveError'
    this.code = code
  }
}

export function writeJsonSyncOrThrow(
  path: string,
  value: unknown,
  options: JsonWriteOptions,
  tools: WriteTools = nodeWriteTools,
): void {
  const result = writeJsonSync(path, value, options, tools)
  if (!result.ok) throw new JsonSaveError(path, result.code)
  const folder = dirname(path)
  try {
    const older = readdirSync(folder).filter((name) => siblingKind(basename(path), name) === 'old')
    for (const name of older) tools.files.removeSync(join(folder, name))
  } catch {
    // The new content is safe; an older copy that stays is cleared by the next save.
  }
}

/** Waits after the first, the second, and the third and every later failure in a row. */
const backgroundDelaysMs = [5_000, 30_000, 120_000]
const strayAgeMs = 10 * 60_000
const keptSiblings = { old: 1, corrupt: 3 } as const

function failed(code: string, willRetry = false): JsonWriteFailure {
  return { ok: false, code, willRetry, failures: 0 }
}

/** The bytes to write, or the code of what is wrong with the value. */
function serializeJson(value: unknown, maxBytes: number): Uint8Array | 'ESERIALIZE' | 'ETOOLARGE' {
  let text: string | undefined
  try {
    text = JSON.stringify(value, null, 2)
  } catch {
    return 'ESERIALIZE'
  }
  if (text === undefined) return 'ESERIALIZE'
  const bytes = Buffer.from(text)
  return bytes.byteLength > maxBytes ? 'ETOOLARGE' : bytes
}

function takePending(state: JsonWriteState): PendingWrite | null {
  const { pending } = state
  state.pending = null
  return pending
}

/** The newer write in place of the older, which may still owe the damaged file its place beside the new one. */
function replacing(older: JsonWrite | null, newer: JsonWrite): JsonWrite {
  if (!older?.options.quarantineExisting) return newer
  return { ...newer, options: { ...newer.options, quarantineExisting: true } }
}

/** The folder, or one on the way to it, is gone: there is nowhere to write, now or later. */
function isFolderMissing(code: string): boolean {
  return code === 'ENOENT' || code === 'ENOTDIR'
}

async function pruneJsonSiblings(path: string, { files, timers }: WriteTools): Promise<void> {
  const folder = dirname(path)
  const base = basename(path)
  let names: string[]
  try {
    names = await readdir(folder)
  } catch {
    return
  }
  const remove = (name: string) =>
    files.remove(join(folder, name)).catch(() => {
      // Still held by another program; the next write tries again.
    })
  for (const kind of ['old', 'corrupt'] as const) {
    const siblings = names.filter((name) => siblingKind(base, name) === kind)
    siblings.sort((a, b) => stampOf(b) - stampOf(a))
    await Promise.all(siblings.slice(keptSiblings[kind]).map(remove))
  }
  for (const name of names.filter((name) => siblingKind(base, name) === 'temporary')) {
    const changed = await stat(join(folder, name)).then(
      (facts) => facts.mtimeMs,
      () => null,
    )
    if (changed !== null && timers.now() - changed > strayAgeMs) await remove(name)
  }
}

function stampOf(sibling: string): number {
  const stamp = Number(sibling.slice(sibling.lastIndexOf('-') + 1))
  return Number.isFinite(stamp) ? stamp : 0
}
