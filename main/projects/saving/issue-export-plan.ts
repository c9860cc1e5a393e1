import { isRecord, type JsonRecord, listOf } from '../../../common/json-fields.ts'
import { exists } from '../../files/file-presence.ts'

export interface IssueExportPlan {
  /** The runner's plan, or null when it could not make one. */
  readonly plan: unknown
  /** Files of the board that are gone. The screen drops them and tells the user. */
  readonly missing: readonly string[]
}

/** Plans the export of an issue without the files that are gone. */
export async function pruneIssueExportPlan(
  request: JsonRecord,
  plan: (request: JsonRecord) => Promise<unknown>,
  isThere: (path: string) => Promise<boolean> = exists,
): Promise<IssueExportPlan> {
  const paths = issueExportPaths(request)
  const found = await Promise.all(paths.map((path) => isThere(path).catch(() => false)))
  const missing = paths.filter((_path, at) => !found[at])
  const isMissing = (path: unknown) => missing.some((gone) => gone === path)
  const withoutMissing = (items: unknown) =>
    Array.isArray(items) ? listOf(items).filter((item) => !isMissing(isRecord(item) ? item.path : item)) : items
  const { photos, materials, sfx } = request
  const pruned = {
    ...request,
    ...(photos !== undefined && { photos: withoutMissing(photos) }),
    ...(materials !== undefined && { materials: withoutMissing(materials) }),
    ...(sfx !== undefined && { sfx: withoutMissing(sfx) }),
  }
  return { plan: await plan(pruned).catch(() => null), missing }
}

function issueExportPaths({ photos, materials, sfx }: JsonRecord): readonly string[] {
  const media = [...listOf(photos), ...listOf(materials)].map((item) => (isRecord(item) ? item.path : null))
  const sounds = listOf(sfx).filter((sound) => typeof sound === 'string' && !sound.startsWith('builtin:'))
  const paths = [...media, ...sounds].filter((path) => typeof path === 'string' && path !== '')
  return [...new Set(paths.map(String))]
}
