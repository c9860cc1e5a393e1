import { readdir, stat } from 'node:fs/promises'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import type { Logger } from '../../app-core/core.ts'
import { errorCode } from '../../files/atomic-write.ts'
import { canonicalPathKey, findPathKey, isPathInside, writtenPathKey } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import type { RecentFolderCheck } from './folder-check.ts'
import type { ProjectPlaces } from './project-places.ts'
import type { RecentEntry } from './recent-entry.ts'
import type { RecentIndex, RecentIndexes } from './recent-index.ts'
import { accountKeyOfFile } from './recent-index-file.ts'

export interface PurgeParts {
  readonly system: SystemId
  /** The folder that holds the indexes of all accounts. */
  readonly folder: string
  readonly indexes: RecentIndexes
  readonly places: Pick<ProjectPlaces, 'possiblePlaces'>
  readonly check: Pick<RecentFolderCheck, 'failedClearFolders'>
  readonly log: Pick<Logger, 'info'>
  readonly onChanged: (event: ProjectsChangedEvent) => void
}

/** Runs after a clear of work folders, given the targets that could not be cleared. */
export type ClearedFolderPurge = (failedTargets: readonly string[]) => Promise<void>

/**
 * Takes the projects whose folders are about to be deleted off all accounts' lists, once they are gone. The targets are
 * looked up now, while links still lead to them.
 */
export async function prepareClearedFolderPurge(
  targets: readonly string[],
  parts: PurgeParts,
): Promise<ClearedFolderPurge> {
  const { system, places } = parts
  const keyedTargets = targets.map((target) => ({
    target,
    keys: [canonicalPathKey(target, system), writtenPathKey(target, system)],
  }))

  const isBelow = async (folder: string, targetKeys: readonly string[]) => {
    const keys = [await findPathKey(folder, system), writtenPathKey(folder, system)]
    return keys.some((key) => targetKeys.some((target) => isPathInside(target, key, system)))
  }

  /**
   * After the work folder has moved, the list may still name the place before. Seen only now: once all is cleared, a
   * project that lay here looks like one on a drive that isn't connected.
   */
  const movedHere = new Map<string, string>()
  const allKeys = keyedTargets.flatMap(({ keys }) => keys)
  for (const index of await readableIndexes(parts)) {
    for (const { loc } of index.entries) {
      const [written = '', ...elsewhere] = places.possiblePlaces(loc)
      for (const folder of elsewhere) {
        // By its text alone: a network drive that hangs must not hold up the clear of another one.
        const key = writtenPathKey(folder, system)
        const isTarget = allKeys.some((target) => isPathInside(target, key, system))
        if (isTarget && !(await isGone(folder))) movedHere.set(written, folder)
      }
    }
  }

  const isCleared = async (entry: RecentEntry, clearedKeys: readonly string[]) => {
    const folders = places.possiblePlaces(entry.loc)
    const [written = ''] = folders
    const isTarget = await isBelow(movedHere.get(written) ?? written, clearedKeys)
    return isTarget && (await Promise.all(folders.map(isGone))).every(Boolean)
  }

  return async (failedTargets) => {
    const hasFailed = ({ target }: { readonly target: string }) => failedTargets.includes(target)
    const clearedKeys = keyedTargets.filter((target) => !hasFailed(target)).flatMap(({ keys }) => keys)
    parts.check.failedClearFolders = keyedTargets.filter(hasFailed).flatMap(({ keys }) => keys)

    const removedIds: string[] = []
    for (const index of await readableIndexes(parts)) {
      const gone = await Promise.all(
        index.entries.map(async (entry) => ((await isCleared(entry, clearedKeys)) ? [entry.projectId] : [])),
      )
      const goneIds = new Set(gone.flat())
      if (goneIds.size === 0) continue
      index.entries = index.entries.filter((entry) => !goneIds.has(entry.projectId))
      removedIds.push(...goneIds)
      const result = await parts.indexes.writeRecentIndex(index)
      if (!result.ok) parts.log.info('main', '[recent] 지우기 뒤 색인 저장 실패', { code: result.code })
    }
    parts.log.info('main', '[recent] 작업 폴더 지우기 연동', {
      removed: removedIds.length,
      removedIds: removedIds.slice(0, 20),
      failedTargets: failedTargets.length,
    })
    if (removedIds.length > 0 || failedTargets.length > 0) parts.onChanged({ reason: 'cleared' })
  }
}

/** The lists of all accounts of this computer that may be changed. */
async function readableIndexes({ folder, indexes }: PurgeParts): Promise<readonly RecentIndex[]> {
  const accountKeys = (await readdir(folder).catch((): string[] => [])).map(accountKeyOfFile)
  const read = accountKeys.map((key) => (key === null ? null : indexes.readRecentIndex(key)))
  return (await Promise.all(read)).flatMap((index) => (index?.lock === 'none' ? [index] : []))
}

async function isGone(path: string): Promise<boolean> {
  try {
    await stat(path)
    return false
  } catch (error) {
    return errorCode(error) === 'ENOENT'
  }
}
