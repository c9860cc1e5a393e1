/*
 * Gathers the work folders into rows by place: the current workspace, the other roots, the legacy
 * root and the earlier places named in the storage inventory. A folder that can't be read counts
 * as having nothing in it, so one lost place doesn't fail the whole list.
 */
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { samePath } from '../files/local-paths.ts'
import type { SystemFacts } from '../platform/platform.ts'
import { legacyWorkRoot, workspaceOf } from '../projects/work-root/work-folders.ts'
import { documentsWorkRoot } from '../projects/work-root/work-root-store.ts'
import type { ReachableWorkRoots } from './reachable-roots.ts'
import { inventoryDir, storageInventory } from './storage-inventory.ts'

/** The work folders of one place, as they are shown and cleared together. */
export interface WorkDirRow {
  readonly id: string
  readonly label: string
  readonly dirs: readonly string[]
  /**
   * Not always the length of dirs: an earlier place has a single dir, the folder itself, and
   * counts the entries inside it.
   */
  readonly count: number
}

type System = Pick<SystemFacts, 'id' | 'folders'>

/** Names that job folders of earlier versions begin with. */
const legacyJobPrefixes = ['capcut_', 'premiere_', 'job_', 'issue_', 'remake_', 'merrit_', 'voiceclone_']

/** Only places that hold something. */
export async function workDirRows(roots: ReachableWorkRoots, system: System): Promise<readonly WorkDirRow[]> {
  const { current, currentReachable, others } = roots
  const documentsRoot = documentsWorkRoot(system)
  const labelOf = (root: string) => (samePath(root, documentsRoot, system.id) ? '내 문서' : root)
  const legacyRoot = legacyWorkRoot(system)
  // Promise.all keeps the order of its input, so the rows stay in this order whichever read ends
  // first. An unreachable current root isn't read at all.
  const rows = await Promise.all([
    rowOf('workspace', '작업 폴더', currentReachable ? await foldersOf(workspaceOf(current)) : []),
    ...others.map(async (root) =>
      rowOf(`root:${root}`, `예전 작업 폴더(${labelOf(root)})`, await foldersOf(workspaceOf(root))),
    ),
    rowOf('legacy:main', '예전 작업 폴더(Kestrelby)', await foldersOf(legacyRoot, legacyJobPrefixes)),
  ])
  return [...rows.filter(({ count }) => count > 0), ...(await earlierPlaces(system))]
}

const rowOf = (id: string, label: string, dirs: readonly string[]): WorkDirRow => ({
  id,
  label,
  dirs,
  count: dirs.length,
})

/** Listed also when they are empty, so that they can be cleared away. */
async function earlierPlaces(system: System): Promise<readonly WorkDirRow[]> {
  const places = storageInventory.filter(({ axis, rowLabel }) => axis === 'workdirs' && !rowLabel)
  const rows = await Promise.all(
    places.map(async (place) => {
      const folder = inventoryDir(place, system)
      // Null marks a folder that can't be read and drops its row below. An empty folder gives an
      // empty array, which is truthy, so its row stays with count 0.
      const entries = await readdir(folder).catch(() => null)
      const { root, name } = place
      return entries && { id: `${root}/${name}`, label: `예전 자리(${name})`, dirs: [folder], count: entries.length }
    }),
  )
  return rows.filter((row) => row !== null)
}

/**
 * The default prefix is the empty text, which every name starts with, so all folders are taken.
 * With the legacy prefixes, job_12 is taken and notes is not. Links to folders are left out,
 * because their entries don't count as directories.
 */
async function foldersOf(parent: string, prefixes: readonly string[] = ['']): Promise<readonly string[]> {
  const entries = await readdir(parent, { withFileTypes: true }).catch(() => [])
  return entries
    .filter((entry) => entry.isDirectory() && prefixes.some((prefix) => entry.name.startsWith(prefix)))
    .map(({ name }) => join(parent, name))
}
