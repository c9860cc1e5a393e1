import { realpath as realpathByLinks, realpathSync } from 'node:fs'
import { lstat, realpath } from 'node:fs/promises'
import { basename, dirname, join, posix, relative, resolve, win32 } from 'node:path'
import { promisify } from 'node:util'
import type { SystemId } from '../platform/platform.ts'
import { errorCode } from './patience.ts'

/**
 * How paths of this computer are compared and judged. Four questions look alike and are not:
 * - which folder is it? `canonicalPathKey` follows links; locks, caches and maps are keyed by it, `isPathInside` compares
 *   such keys;
 * - did the user name the same place? `samePath` and `isInsidePath` compare the texts and never touch the disk;
 * - may a path that came from outside be used at all? `validateLocalPath` and `isPlainAbsolutePath`;
 * - does it lie in the folder that it has to keep to? `isReallyInside`, to be asked before anything is written, deleted or
 *   handed to others where somebody else could have put a link.
 *
 * Each takes the system whose rules hold, this computer's own when left out.
 */
export const hostSystem: SystemId =
  process.platform === 'win32' || process.platform === 'darwin' ? process.platform : 'linux'

/** One text for each folder, however its path was written. Paths that don't exist are only made absolute. */
export function canonicalPathKey(path: string, system: SystemId = hostSystem): string {
  return keyOf(realPathOf(path, system), system)
}

/** The key of a place on a drive that may not answer: nobody else waits for it meanwhile. */
export async function findPathKey(path: string, system: SystemId = hostSystem): Promise<string> {
  return keyOf(await realpath(path).catch(() => pathRulesOf(system).resolve(path)), system)
}

/** The key of a place as its path names it: links stay, and the disk is not asked. */
export function writtenPathKey(path: string, system: SystemId = hostSystem): string {
  return keyOf(pathRulesOf(system).resolve(path), system)
}

function keyOf(path: string, system: SystemId): string {
  return system === 'win32' ? path.toLowerCase() : path
}

/** The path without links, as the folders themselves are written. */
export function realPathOf(path: string, system: SystemId = hostSystem): string {
  try {
    return realpathSync.native(path)
  } catch {
    return pathRulesOf(system).resolve(path)
  }
}

/** Is the folder `inner` the folder `outer` or below it? Both are canonical keys. */
export function isPathInside(outer: string, inner: string, system: SystemId = hostSystem): boolean {
  const { sep } = pathRulesOf(system)
  const base = outer.endsWith(sep) ? outer.slice(0, -1) : outer
  return inner === base || inner === outer || inner.startsWith(base + sep)
}

export function samePath(one: string, other: string, system: SystemId = hostSystem): boolean {
  return comparable(one, system) === comparable(other, system)
}

/** Does `inner` name a place below `outer`? A folder is not inside itself. */
export function isInsidePath(outer: string, inner: string, system: SystemId = hostSystem): boolean {
  const { sep } = pathRulesOf(system)
  const [base, path] = [comparable(outer, system), comparable(inner, system)]
  return path !== base && path.startsWith(base.endsWith(sep) ? base : base + sep)
}

/** Does the path lead to a place below the folder, whatever links are on the way? False when nobody can tell. */
export async function isReallyInside(folder: string, path: string, system: SystemId = hostSystem): Promise<boolean> {
  return (await placeWithin(folder, path, system)) !== null
}

/**
 * The path from the folder to where `path` really leads, also for what is still to be written. A relative path starts in
 * the folder. Null when it leads to the folder itself or out of it, or when nobody can tell.
 */
export async function placeWithin(folder: string, path: string, system: SystemId = hostSystem): Promise<string | null> {
  // Behind a link a step upwards leads elsewhere than its text says.
  if (path.split(/[\\/]/).includes('..')) return null
  const home = await realPlaceOf(folder)
  const place = await realPlaceOf(resolve(folder, path))
  if (home === null || place === null || !isInsidePath(home, place, system)) return null
  return relative(home, place)
}

async function realPlaceOf(path: string): Promise<string | null> {
  const missing: string[] = []
  for (let existing = path; ; existing = dirname(existing)) {
    try {
      return join(await followLinks(existing), ...missing)
    } catch {
      // A link to nowhere is there itself, and what is written to it appears where it leads.
      const isFree = await lstat(existing).then(
        () => false,
        (error: unknown) => errorCode(error) === 'ENOENT',
      )
      if (!isFree || dirname(existing) === existing) return null
      missing.unshift(basename(existing))
    }
  }
}

const followOneByOne = promisify(realpathByLinks)

/** Windows can't name the real path on the drives of some programs; there each part is looked at by itself. */
function followLinks(path: string): Promise<string> {
  return realpath(path).catch(() => followOneByOne(path))
}

/** A folder shared by another computer: \\server\share, also in its long form. */
export function isNetworkPath(path: string): boolean {
  const text = path.replaceAll('/', '\\')
  if (/^\\\\\?\\UNC\\/i.test(text)) return true
  return !/^\\\\[.?]\\/.test(text) && /^\\\\[^\\]+\\[^\\]+/.test(text)
}

/** A full path on a drive of this computer, neither relative nor on the network. */
export function isPlainAbsolutePath(path: string, system: SystemId = hostSystem): boolean {
  if (path.includes('\0')) return false
  return system === 'win32' ? /^[A-Za-z]:[\\/]/.test(path) : /^\/(?!\/)/.test(path)
}

export type LocalPathVerdict =
  | { readonly ok: true; readonly unc: boolean; readonly normalized: string }
  | { readonly ok: false; readonly reason: string }

/**
 * Accepts only what names one ordinary file or folder on its face. Anything that the system would read in another way
 * than a person does is refused: devices, hidden streams, trailing dots and blanks, steps upwards, addresses.
 */
export function validateLocalPath(path: unknown, system: SystemId = hostSystem): LocalPathVerdict {
  if (typeof path !== 'string' || path.trim() === '') return refused
  if (/[\x00-\x1f\x7f]/.test(path) || /^[a-z][a-z\d+.-]+:/i.test(path)) return refused
  return system === 'win32' ? validateWindowsPath(path.replaceAll('/', '\\')) : validatePosixPath(path)
}

const refused: LocalPathVerdict = { ok: false, reason: '열 수 없는 경로예요.' }

function validatePosixPath(path: string): LocalPathVerdict {
  if (!path.startsWith('/') || path.split('/').some((segment) => segment === '.' || segment === '..')) return refused
  return { ok: true, unc: false, normalized: path }
}

function validateWindowsPath(path: string): LocalPathVerdict {
  if (/^\\\\[.?](\\|$)/.test(path) || path.startsWith('\\??\\') || /[<>"|?*]/.test(path)) return refused
  const unc = path.startsWith('\\\\')
  if (!unc && !/^[a-z]:\\/i.test(path)) return refused
  // After the two backslashes or the drive a colon would name a hidden stream.
  const rest = path.slice(2)
  const segments = rest.split('\\').filter((segment) => segment !== '')
  if (rest.includes(':') || segments.some((segment) => /[. ]$/.test(segment))) return refused
  if (unc && segments.length < 2) return refused
  return { ok: true, unc, normalized: path }
}

/** Node's path functions as the system has them. */
export function pathRulesOf(system: SystemId): typeof posix {
  return system === 'win32' ? win32 : posix
}

function comparable(path: string, system: SystemId): string {
  const resolved = pathRulesOf(system).resolve(path)
  return system === 'linux' ? resolved : resolved.toLowerCase()
}
