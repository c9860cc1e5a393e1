import { join } from 'node:path'
import type { ThumbnailTokenRefusal } from '../../common/projects/thumbnail-state.ts'
import { isLongformKind } from '../../common/staff/member-kinds.ts'
import { isFolder } from '../files/file-presence.ts'
import { projectDataFolder } from '../projects/manifest/manifest-file.ts'
import type { OpenToken, OpenTokens } from '../projects/opening/open-tokens.ts'
import type { ProjectPlaces } from '../projects/recent/project-places.ts'
import type { RecentIndexes } from '../projects/recent/recent-index.ts'
import type { RunLocks } from '../projects/running/run-locks.ts'

export interface ThumbnailTokenParts {
  readonly tokens: Pick<OpenTokens, 'lookupOpenToken'>
  readonly locks: Pick<RunLocks, 'isClearingWorkFolders'>
  readonly places: Pick<ProjectPlaces, 'isDeleted'>
  readonly recent: Pick<RecentIndexes, 'readRecentIndex'>
  /** Account key of who is signed in. */
  readonly owner: () => string | null
}

/** The open project that a request of the editor names, or why it may not work on it. */
export function checkThumbToken(
  t: unknown,
  { tokens, locks, owner }: ThumbnailTokenParts,
  { writing }: { readonly writing: boolean },
): OpenToken | ThumbnailTokenRefusal {
  const ownerKey = owner()
  const token = ownerKey === null ? null : tokens.lookupOpenToken(t, ownerKey)
  if (token === null) return 'bad_token'
  if (!isLongformKind(token.kind)) return 'bad_kind'
  if (!writing) return token
  if (token.mode !== 'edit') return 'read_only'
  return locks.isClearingWorkFolders() ? 'clearing' : token
}

/**
 * Why the open project takes nothing, or null. A thumbnail has no other place, so it is given up only where the project was
 * taken off the list, too: a folder that was renamed may come back.
 */
export async function missingFolder(
  { dirKey, projectId, ownerKey }: OpenToken,
  { places, recent }: Pick<ThumbnailTokenParts, 'places' | 'recent'>,
): Promise<'deleted' | 'no_folder' | null> {
  if (await isFolder(join(dirKey, projectDataFolder))) return null
  const list = await recent.readRecentIndex(ownerKey)
  const isListed = list?.lock !== 'none' || list.entries.some((entry) => entry.projectId === projectId)
  return !isListed && (await places.isDeleted(dirKey)) ? 'deleted' : 'no_folder'
}
