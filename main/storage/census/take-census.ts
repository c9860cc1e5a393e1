/*
 * Builds a census by reading the folder tree under each root's workspace, which is laid out as
 * member, then project, then files. takeCensus visits the roots one after another; lookAt settles
 * whether a root answers, and scanWorkRoot and scanProjectFolder do the counting. The limits below
 * bound the work for each root and project, and a project that hits one is marked capped so that
 * its count is not compared later.
 */
import type { Dirent } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { type Timers, withinLimit } from '../../../common/races.ts'
import { errorCode } from '../../files/atomic-write.ts'
import { isNotFound } from '../../files/file-presence.ts'
import { samePath } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'
import { manifestPath } from '../../projects/manifest/manifest-file.ts'
import { workspaceOf } from '../../projects/work-root/work-folders.ts'
import { distinctRoots } from '../../projects/work-root/work-root-record.ts'
import type { CensusOccasion, ExtensionCount, ProjectCensus, RootCensus, WorkspaceCensus } from './census-record.ts'

/**
 * Covers the first stat of a workspace, not the scan that follows it.
 */
const probeLimitMs = 3_000
/**
 * The project folder has depth 0, so folders down to depth 7 are opened and one at depth 8 only
 * sets capped.
 */
const deepestFolder = 8
/**
 * Counting stops on reaching this number, so a project with exactly 5,000 files is marked capped
 * too.
 */
const mostFiles = 5_000
const mostProjects = 400
const extensionsKept = 12
const longestExtension = 10
const otherExtensions = '기타'

export interface CensusParts {
  readonly system: SystemId
  readonly timers: Timers
}

/** Looks at every root that answers, and keeps the last findings of the others. */
export async function takeCensus(
  roots: readonly string[],
  previous: WorkspaceCensus | null,
  on: CensusOccasion,
  { system, timers }: CensusParts,
): Promise<WorkspaceCensus> {
  // One time serves the whole census, however long the scan takes.
  const at = timers.now()
  const found: RootCensus[] = []
  for (const root of distinctRoots(roots, system)) {
    const look = await lookAt(root, at, timers)
    const before = previous?.roots.find((entry) => samePath(entry.root, root, system))
    // A string means that the root gave no findings. Its earlier time, members and projects are
    // then carried over under the new status, so a drive that returns later is compared with what
    // it last held, and "since" still names the last real look.
    if (typeof look !== 'string') found.push(look)
    else found.push({ ...(before ?? { at, members: [], projects: [] }), root, status: look })
  }
  return { v: 1, at, on, roots: found }
}

async function lookAt(root: string, at: number, timers: Timers): Promise<RootCensus | 'missing' | 'unknown'> {
  try {
    // Running out of time yields null, whereas a stat that fails rejects and goes to the catch.
    const facts = await withinLimit(stat(workspaceOf(root)), probeLimitMs, null, timers)
    if (facts === null) return 'unknown'
    // The await keeps a failing scan inside this try; without it the rejection would pass the
    // catch by. A workspace that is a plain file counts as missing.
    return facts.isDirectory() ? await scanWorkRoot(root, at) : 'missing'
  } catch (error) {
    return isNotFound(error) ? 'missing' : 'unknown'
  }
}

async function scanWorkRoot(root: string, at: number): Promise<RootCensus> {
  const workspace = workspaceOf(root)
  const members = await foldersIn(workspace)
  const projects: ProjectCensus[] = []
  for (const member of members) {
    for (const name of await foldersIn(join(workspace, member)).catch(() => [])) {
      // Leaves only the inner loop. Later members are still listed, but each stops at once, and
      // the members list stays complete.
      if (projects.length >= mostProjects) break
      projects.push({ m: member, n: name, ...(await scanProjectFolder(join(workspace, member, name))) })
    }
  }
  return { root, status: 'ok', at, members, projects }
}

/** Names of the folders that are nobody's private ones, in order. */
export async function foldersIn(folder: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { withFileTypes: true })
  // A Dirent describes a link as a link, so linked folders are not counted as members or projects.
  const isCounted = (entry: Dirent) => entry.isDirectory() && !/^[_.]/.test(entry.name)
  return entries
    .filter(isCounted)
    .map(({ name }) => name)
    .sort()
}

type ProjectScan = Omit<ProjectCensus, 'm' | 'n'>

async function scanProjectFolder(project: string): Promise<ProjectScan> {
  const extensions = new Map<string, number>()
  // A stack of folders still to open, taken from the end. The order affects the result only when
  // the file limit cuts the walk short.
  const open = [{ folder: project, depth: 0 }]
  let files = 0
  let capped = false
  let err: string | null = null
  for (let next = open.pop(); next && files < mostFiles; next = open.pop()) {
    const { folder, depth } = next
    const entries = await readdir(folder, { withFileTypes: true }).catch((error: unknown) => {
      // Only a failure on the project folder itself becomes err; a subfolder that can't be read
      // adds no files.
      if (depth === 0) err = errorCode(error)
      return []
    })
    for (const entry of entries) {
      // Unlike foldersIn, this walk enters folders whose names begin with a dot or underscore.
      // Links are neither directory nor file here, so they are skipped and can't lead the walk in
      // circles.
      if (entry.isDirectory()) {
        if (depth + 1 < deepestFolder) open.push({ folder: join(folder, entry.name), depth: depth + 1 })
        else capped = true
      } else if (entry.isFile()) {
        files += 1
        const extension = extensionOf(entry.name)
        extensions.set(extension, (extensions.get(extension) ?? 0) + 1)
        if (files < mostFiles) continue
        capped = true
        break
      }
    }
  }
  const manifestMs = await stat(manifestPath(project)).then(
    ({ mtimeMs }) => Math.round(mtimeMs),
    () => null,
  )
  return {
    files,
    ext: mostFrequent(extensions),
    ...(capped && { capped: true }),
    manifestMs,
    ...(err !== null && { err }),
  }
}

function extensionOf(name: string): string {
  // "c.SRT" gives "srt", and "README" or ".gitignore" gives "-" because extname finds no extension
  // in them.
  const extension = extname(name).slice(1).toLowerCase()
  return extension.length > longestExtension ? otherExtensions : extension || '-'
}

function mostFrequent(extensions: ReadonlyMap<string, number>): readonly ExtensionCount[] {
  const byName = new Intl.Collator().compare
  // Equal counts are ordered by name, so the same files give the same list whatever order the disk
  // returned them in.
  const sorted = [...extensions].sort(([one, files], [other, more]) => more - files || byName(one, other))
  // With 14 extensions, the first 12 keep their own entries and the counts of the last two are
  // summed into one.
  const rest = sorted.slice(extensionsKept).reduce((sum, [, files]) => sum + files, 0)
  return [...sorted.slice(0, extensionsKept), ...(rest > 0 ? [[otherExtensions, rest] as const] : [])]
}
