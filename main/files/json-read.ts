import { readdirSync, readFileSync, statSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isRecord, type JsonRecord } from '../../common/json-fields.ts'
import { siblingKind } from './atomic-write.ts'
import { errorCode, patiently, patientlySync, readPatiently } from './patience.ts'

/** Reads the small JSON files that the store writes. Nothing here throws: what went wrong is part of the result. */

export type JsonReadResult =
  | { readonly kind: 'ok'; readonly value: JsonRecord }
  | { readonly kind: 'missing'; readonly recovered: JsonRecovery | null }
  | { readonly kind: 'parse_error'; readonly reason: JsonParseFailure; readonly recovered: JsonRecovery | null }
  /** The file may be fine, it just could not be read now: whoever writes next must not take it for empty. */
  | { readonly kind: 'io_error'; readonly code: string }

export type JsonParseFailure = 'too_large' | 'invalid_json' | 'forbidden_key' | 'not_object' | 'too_deep'

/** The best older or unfinished version found beside a missing or damaged file. */
export interface JsonRecovery {
  readonly value: JsonRecord
  /** The sibling's file name. */
  readonly from: string
}

export const jsonSizeLimits = {
  manifest: 2 * 1024 * 1024,
  index: 256 * 1024,
  thumb: 1024 * 1024,
} as const

export async function readJsonFile(path: string, { maxBytes }: { readonly maxBytes: number }): Promise<JsonReadResult> {
  const damaged = async (reason: JsonParseFailure): Promise<JsonReadResult> => {
    return { kind: 'parse_error', reason, recovered: await findJsonRecovery(path, maxBytes) }
  }
  try {
    if ((await patiently(() => stat(path))).size > maxBytes) return await damaged('too_large')
    const parsed = parseJsonGuarded(await readPatiently(path), maxBytes)
    return parsed.ok ? { kind: 'ok', value: parsed.value } : await damaged(parsed.reason)
  } catch (error) {
    const code = errorCode(error)
    if (code !== 'ENOENT') return { kind: 'io_error', code }
    return { kind: 'missing', recovered: await findJsonRecovery(path, maxBytes) }
  }
}

/** Reads a JSON file in one go, for the few files whose owners need them at once, such as the settings. */
export function readJsonFileSync(path: string, { maxBytes }: { readonly maxBytes: number }): JsonReadResult {
  const damaged = (reason: JsonParseFailure): JsonReadResult => {
    return { kind: 'parse_error', reason, recovered: findJsonRecoverySync(path, maxBytes) }
  }
  try {
    if (patientlySync(() => statSync(path)).size > maxBytes) return damaged('too_large')
    const parsed = parseJsonGuarded(
      patientlySync(() => readFileSync(path)),
      maxBytes,
    )
    return parsed.ok ? { kind: 'ok', value: parsed.value } : damaged(parsed.reason)
  } catch (error) {
    const code = errorCode(error)
    if (code !== 'ENOENT') return { kind: 'io_error', code }
    return { kind: 'missing', recovered: findJsonRecoverySync(path, maxBytes) }
  }
}

/** The value, else the best version that a cut-off write left; empty when there is neither. */
export function readOrRecovered(read: JsonReadResult): JsonRecord {
  if (read.kind === 'ok') return read.value
  return read.kind === 'io_error' ? {} : (read.recovered?.value ?? {})
}

/** The fields that are whole in a damaged file that the store wrote: each begins on a line of its own. */
export function readableFields(damaged: string): JsonRecord {
  const fields = damaged.split(/\n(?= {2}")/).slice(1)
  return Object.fromEntries(
    fields.flatMap((field) => {
      const text = field.replace(/\n\}\s*$/, '').replace(/,\s*$/, '')
      const read = parseJsonGuarded(Buffer.from(`{${text}}`), Infinity)
      return read.ok ? Object.entries(read.value) : []
    }),
  )
}

async function findJsonRecovery(path: string, maxBytes: number): Promise<JsonRecovery | null> {
  const names = await readdir(dirname(path)).catch(() => [])
  const versions: JsonRecovery[] = []
  for (const from of recoveryNames(path, names)) {
    const candidate = join(dirname(path), from)
    try {
      if ((await patiently(() => stat(candidate))).size > maxBytes) continue
      const parsed = parseJsonGuarded(await readPatiently(candidate), maxBytes)
      if (parsed.ok) versions.push({ value: parsed.value, from })
    } catch {
      // Gone or locked: the other versions decide.
    }
  }
  return newestVersion(versions)
}

function findJsonRecoverySync(path: string, maxBytes: number): JsonRecovery | null {
  try {
    const names = recoveryNames(path, readdirSync(dirname(path)))
    return newestVersion(names.flatMap((from) => readVersion(join(dirname(path), from), from, maxBytes)))
  } catch {
    return null
  }
}

function readVersion(path: string, from: string, maxBytes: number): readonly JsonRecovery[] {
  try {
    if (patientlySync(() => statSync(path)).size > maxBytes) return []
    const bytes = patientlySync(() => readFileSync(path))
    const parsed = parseJsonGuarded(bytes, maxBytes)
    return parsed.ok ? [{ value: parsed.value, from }] : []
  } catch {
    return []
  }
}

/** Versions that a write left behind. One that was set aside as damaged is none. */
function recoveryNames(path: string, names: readonly string[]): readonly string[] {
  const kinds = ['old', 'temporary']
  return names.filter((name) => kinds.includes(siblingKind(basename(path), name) ?? '')).sort()
}

function newestVersion(versions: readonly JsonRecovery[]): JsonRecovery | null {
  return versions.reduce<JsonRecovery | null>(
    (best, version) => (best === null || isNewerRecovery(version.value, best.value) ? version : best),
    null,
  )
}

export function parseJsonGuarded(
  bytes: Uint8Array,
  maxBytes: number,
): { readonly ok: true; readonly value: JsonRecord } | { readonly ok: false; readonly reason: JsonParseFailure } {
  if (bytes.byteLength > maxBytes) return { ok: false, reason: 'too_large' }
  let value: unknown
  try {
    // The decoder drops one leading byte-order mark.
    value = JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return { ok: false, reason: 'invalid_json' }
  }
  if (!isRecord(value)) return { ok: false, reason: inspect(value).forbiddenKey ? 'forbidden_key' : 'not_object' }
  const reason = jsonShapeFailure(value)
  return reason === null ? { ok: true, value } : { ok: false, reason }
}

/** Why the document would be refused when it is read back, else null. Whoever stores what others sent asks first. */
export function jsonShapeFailure(value: JsonRecord): JsonParseFailure | null {
  const shape = inspect(value)
  if (shape.forbiddenKey) return 'forbidden_key'
  return shape.depth > maxDepth ? 'too_deep' : null
}

const maxDepth = 32
/** Keys that would reach into the prototypes of code that copies the document. */
const forbiddenKeys = ['__proto__', 'constructor', 'prototype']

/** Walks level by level instead of calling itself, so that no nesting is too deep to be refused. */
function inspect(root: unknown): { readonly forbiddenKey: boolean; readonly depth: number } {
  let depth = 0
  let level = [root].filter(isContainer)
  while (level.length > 0) {
    depth += 1
    const next: object[] = []
    for (const container of level) {
      if (!Array.isArray(container) && forbiddenKeys.some((key) => Object.hasOwn(container, key))) {
        return { forbiddenKey: true, depth }
      }
      for (const value of Object.values(container)) if (isContainer(value)) next.push(value)
    }
    level = next
  }
  return { forbiddenKey: false, depth }
}

function isContainer(value: unknown): value is object {
  return typeof value === 'object' && value !== null
}

function isNewerRecovery(candidate: JsonRecord, best: JsonRecord): boolean {
  const ranks = [revisionOf, updateTimeOf] as const
  for (const rank of ranks) {
    if (rank(candidate) !== rank(best)) return rank(candidate) > rank(best)
  }
  return bootIdOf(candidate) > bootIdOf(best)
}

function revisionOf({ rev }: JsonRecord): number {
  return typeof rev === 'number' && Number.isFinite(rev) ? rev : Number.NEGATIVE_INFINITY
}

function updateTimeOf({ updatedAt }: JsonRecord): number {
  const time = typeof updatedAt === 'string' ? Date.parse(updatedAt) : Number.NaN
  return Number.isNaN(time) ? Number.NEGATIVE_INFINITY : time
}

function bootIdOf({ bootId }: JsonRecord): string {
  return typeof bootId === 'string' ? bootId : ''
}
