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
  isThere?: (path: string) => Promise<boolean>,
): Promise<IssueExportPlan> {
  const { present, missing } = await withoutMissingFiles(request, isThere)
  return { plan: await plan(present).catch(() => null), missing }
}

/** What an export is made of, where it lies on this computer. */
const fileLists = ['photos', 'materials', 'scene_plan', 'sfx'] as const

/** The export without what is gone from the disk since it was chosen. */
export async function withoutMissingFiles(
  request: JsonRecord,
  isThere: (path: string) => Promise<boolean> = exists,
): Promise<{ readonly present: JsonRecord; readonly missing: readonly string[] }> {
  const paths = [...new Set(fileLists.flatMap((name) => listOf(request[name]).flatMap(filePathOf)))]
  const found = await Promise.all(paths.map((path) => isThere(path).catch(() => false)))
  const missing = paths.filter((_path, at) => !found[at])
  const isPresent = (item: unknown) => !filePathOf(item).some((path) => missing.includes(path))
  const lists = fileLists.flatMap((name) => {
    const items = request[name]
    return Array.isArray(items) ? [[name, listOf(items).filter(isPresent)] as const] : []
  })
  return { present: { ...request, ...Object.fromEntries(lists) }, missing }
}

/** Nothing for what comes with the application or has no file. */
function filePathOf(item: unknown): readonly string[] {
  const path = isRecord(item) ? item.path : item
  return typeof path === 'string' && path !== '' && !path.startsWith('builtin:') ? [path] : []
}
