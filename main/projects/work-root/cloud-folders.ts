/*
 * Judges by the text of a path alone, without touching the disk, which sync service carries a
 * folder. Roots from the OneDrive variables are tried first, then the path's segments from the top
 * down against the two name tables, and the first match wins. Null means that the path gives no
 * sign, not that the folder is local.
 */
import { posix, win32 } from 'node:path'
import type { SystemFacts } from '../../platform/platform.ts'

export type CloudProvider = 'OneDrive' | 'Dropbox' | 'Google Drive' | 'iCloud'

type CloudSurroundings = Pick<SystemFacts, 'id' | 'environment'>

/** The folders that OneDrive itself says it keeps in step. */
export function oneDriveEnvRoots(environment: SystemFacts['environment']): readonly string[] {
  const roots = ['OneDrive', 'OneDriveConsumer', 'OneDriveCommercial'].map((name) => environment[name] ?? '')
  return [...new Set(roots.filter((root) => root !== ''))]
}

/** The service that carries the folder to other computers, as far as its path tells. */
export function cloudSyncProvider(path: unknown, { id, environment }: CloudSurroundings): CloudProvider | null {
  if (typeof path !== 'string' || path.trim() === '') return null
  if (!win32.isAbsolute(path) && !posix.isAbsolute(path)) return null
  const folded = (text: string) => (id === 'linux' ? text : text.toLowerCase())
  const segments = segmentsOf(path)
  const isBelow = (root: string) => {
    // Whole segments are compared, so a root ending in OneDrive doesn't cover a neighbour called
    // OneDrive2. A root of "/" has no segments and would otherwise match every path, hence the
    // length check.
    const rootSegments = segmentsOf(root)
    return (
      rootSegments.length > 0 && rootSegments.every((segment, at) => folded(segment) === folded(segments[at] ?? ''))
    )
  }
  if (oneDriveEnvRoots(environment).some(isBelow)) return 'OneDrive'
  for (const [at, segment] of segments.entries()) {
    const next = segments[at + 1]
    // macOS gathers the folders of all services in one place and names each after its service and account.
    const mounted =
      segment.toLowerCase() === 'cloudstorage' && next !== undefined ? firstMatch(mountedNames, next) : null
    const provider = mounted ?? firstMatch(folderNames, segment)
    if (provider) return provider
  }
  return null
}

type NameRules = readonly (readonly [RegExp, CloudProvider])[]

const mountedNames: NameRules = [
  [/^onedrive/i, 'OneDrive'],
  [/^dropbox/i, 'Dropbox'],
  [/^googledrive/i, 'Google Drive'],
  [/^icloud/i, 'iCloud'],
]

/**
 * Anchored at both ends, because these names may stand anywhere in a path: "Dropbox (Team)"
 * matches, "dropbox-tools" does not.
 */
const folderNames: NameRules = [
  [/^onedrive(\s+-\s+\S.*)?$/i, 'OneDrive'],
  [/^dropbox(\s+\(.+\))?$/i, 'Dropbox'],
  [/^(my drive|내 드라이브|google ?drive)$/i, 'Google Drive'],
  [/^(icloud ?drive|mobile documents)$/i, 'iCloud'],
]

function firstMatch(rules: NameRules, name: string): CloudProvider | null {
  return rules.find(([pattern]) => pattern.test(name))?.[1] ?? null
}

function segmentsOf(path: string): readonly string[] {
  // Splits at both kinds of slash on every system and drops empty parts, so a doubled or trailing
  // slash changes nothing.
  return path.split(/[\\/]/).filter((segment) => segment !== '')
}
