import { lstat, readdir, realpath, rm, rmdir, unlink } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { messageOf } from '../../common/error-message.ts'
import { legacyAppDataNames } from '../app-core/legacy-user-data.ts'
import { isPathInside, writtenPathKey } from '../files/local-paths.ts'
import type { SystemFacts } from '../platform/platform.ts'

/** What earlier versions left on the computer and nothing uses any more. Each start looks for it again. */

/** Data of the video platform that earlier versions kept in their own user-data folders. */
const legacyDataFiles = [
  { name: 'monitor.json', kind: 'file' },
  { name: 'hotclip-pool.json', kind: 'file' },
  { name: 'monitor-snapshots', kind: 'folder' },
] as const

export interface RetiredTarget {
  /** An earlier version's user-data folder. */
  readonly root: string
  readonly target: string
  readonly kind: 'file' | 'folder'
}

/** Nothing in or around the folder that is in use now is ever a target. */
export function legacyDataTargets(
  applicationData: string,
  names: readonly string[],
  userData: string,
): readonly RetiredTarget[] {
  return names
    .filter((name) => name !== '' && name !== '.' && name !== '..' && !/[\\/]/.test(name))
    .map((name) => join(applicationData, name))
    .filter((root) => !pathsOverlap(root, userData))
    .flatMap((root) => legacyDataFiles.map(({ name, kind }) => ({ root, target: join(root, name), kind })))
}

function pathsOverlap(one: string, other: string): boolean {
  const [a, b] = [writtenPathKey(one), writtenPathKey(other)]
  return isPathInside(a, b) || isPathInside(b, a)
}

/** Returns what was removed whole. Links are neither followed nor removed. */
export async function clearLegacyYoutubeData(
  targets: readonly RetiredTarget[],
  userData: string,
  warn: (message: string, data: object) => void,
): Promise<readonly string[]> {
  const realUserData = await realpath(userData).catch(() => null)
  const safeRoots = new Map<string, Promise<boolean>>()
  const isSafe = (root: string) => {
    const known = safeRoots.get(root) ?? isSafeLegacyRoot(root, realUserData)
    safeRoots.set(root, known)
    return known
  }
  const removed: string[] = []
  for (const { root, target, kind } of targets) {
    if (writtenPathKey(dirname(target)) !== writtenPathKey(root) || pathsOverlap(root, userData)) continue
    try {
      if (!(await isSafe(root))) continue
      const facts = await lstat(target).catch(() => null)
      if (kind === 'file' && facts?.isFile()) {
        await unlink(target)
        removed.push(target)
      } else if (kind === 'folder' && facts?.isDirectory()) {
        if (await removeTreeNoLinks(target)) removed.push(target)
        else warn('legacy youtube data folder kept partly (links or unknown entries inside)', { target })
      }
    } catch (error) {
      warn('legacy youtube data cleanup failed', { target, message: messageOf(error) })
    }
  }
  return removed
}

async function isSafeLegacyRoot(root: string, realUserData: string | null): Promise<boolean> {
  const facts = await lstat(root).catch(() => null)
  if (!facts?.isDirectory()) return false
  const real = await realpath(root).catch(() => null)
  return real !== null && (realUserData === null || !pathsOverlap(real, realUserData))
}

/** False when something in the folder stayed, and the folder with it. */
async function removeTreeNoLinks(folder: string): Promise<boolean> {
  let isEmpty = true
  for (const name of await readdir(folder)) {
    const path = join(folder, name)
    const facts = await lstat(path)
    if (facts.isFile()) await unlink(path)
    else if (!facts.isDirectory() || !(await removeTreeNoLinks(path))) isEmpty = false
  }
  if (isEmpty) await rmdir(folder)
  return isEmpty
}

/** Runs before anything else reads the user data. */
export function clearRetiredUserData({ folders }: Pick<SystemFacts, 'folders'>): Promise<readonly string[]> {
  const targets = legacyDataTargets(folders.applicationData, legacyAppDataNames, folders.userData)
  return clearLegacyYoutubeData(targets, folders.userData, (message, data) => {
    console.warn(`[retention] ${message}`, data)
  })
}

const captionBridgeId = 'com.kestrelby.premiere-caption-bridge'

/** The extension that once carried captions into Premiere. */
function captionBridgeDirs({ id, folders }: Pick<SystemFacts, 'id' | 'folders'>): readonly string[] {
  const extensions = ['Adobe', 'CEP', 'extensions', captionBridgeId]
  return [
    ...(id === 'linux' ? [] : [join(folders.applicationData, ...extensions)]),
    join(folders.home, '.kestrelby', 'premiere-bridge'),
  ]
}

export function removePremiereBridge(system: Pick<SystemFacts, 'id' | 'folders'>): Promise<void> {
  return removeAll(captionBridgeDirs(system))
}

/** What an earlier speech engine had downloaded. */
export function removeLegacyTtsCache({ folders }: Pick<SystemFacts, 'folders'>): Promise<void> {
  return removeAll(['supertonic3', '.supertonic3.tmp'].map((name) => join(folders.home, '.cache', name)))
}

/** Where earlier versions marked what was ordered, each desk by itself. */
export function removeOrderMarks({ folders }: Pick<SystemFacts, 'folders'>): Promise<void> {
  return removeAll(['longform-orders', 'remake-exports'].map((name) => join(folders.userData, name)))
}

async function removeAll(folders: readonly string[]): Promise<void> {
  // The next start tries again whatever could not be removed now.
  await Promise.allSettled(folders.map((folder) => rm(folder, { recursive: true, force: true })))
}
