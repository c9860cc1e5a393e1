import { readFileSync, statSync } from 'node:fs'
import { readdir, readFile, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { isRecord, type JsonRecord } from '../../common/json-fields.ts'
import { errorCode, siblingKind } from './atomic-write.ts'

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
    if ((await stat(path)).size > maxBytes) return await damaged('too_large')
    const parsed = parseJsonGuarded(await readFile(path), maxBytes)
    return parsed.ok ? { kind: 'ok', value: parsed.value } : await damaged(parsed.reason)
  } catch (error) {
    const code = errorCode(error)
    if (code !== 'ENOENT') return { kind: 'io_error', code }
    return { kind: 'missing', recovered: await findJsonRecovery(path, maxBytes) }
  }
}

/** For the few files whose owners read at once, such as the settings. Looks for no recovery copy. */
export function readJsonFileSync(path: string, { maxBytes }: { readonly maxBytes: number }): JsonReadResult {
  try {
    if (statSync(path).size > maxBytes) return { kind: 'parse_error', reason: 'too_large', recovered: null }
    const parsed = parseJsonGuarded(readFileSync(path), maxBytes)
    if (parsed.ok) return { kind: 'ok', value: parsed.value }
    return { kind: 'parse_error', reason: parsed.reason, recovered: null }
  } catch (error) {
    const code = errorCode(error)
    return code === 'ENOENT' ? { kind: 'missing', recovered: null } : { kind: 'io_error', code }
  }
}

export async function findJsonRecovery(path: string, maxBytes: number): Promise<JsonRecovery | null> {
  const folder = dirname(path)
  const base = basename(path)
  let names: string[]
  try {
    names = await readdir(folder)
  } catch {
    return null
  }
  let best: JsonRecovery | null = null
  for (const from of names.sort()) {
    const kind = siblingKind(base, from)
    if (kind !== 'old' && kind !== 'temporary') continue
    const value = await readCandidate(join(folder, from), maxBytes)
    if (value && (best === null || isNewerRecovery(value, best.value))) best = { value, from }
  }
  return best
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

async function readCandidate(path: string, maxBytes: number): Promise<JsonRecord | null> {
  try {
    if ((await stat(path)).size > maxBytes) return null
    const parsed = parseJsonGuarded(await readFile(path), maxBytes)
    return parsed.ok ? parsed.value : null
  } catch {
    return null
  }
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
