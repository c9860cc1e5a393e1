import { isRecord, listOf, textsOf } from '../../../common/json-fields.ts'

/** What every work root's "workspace" folder held when it was last looked at. */
export interface WorkspaceCensus {
  readonly v: 1
  /** Milliseconds since the epoch. */
  readonly at: number
  readonly on: CensusOccasion
  readonly roots: readonly RootCensus[]
}

export type CensusOccasion = 'start' | 'periodic'

export interface RootCensus {
  readonly root: string
  /** missing: not there now. unknown: no answer now. The rest is then what the last look at it found. */
  readonly status: 'ok' | 'missing' | 'unknown'
  readonly at: number
  readonly members: readonly string[]
  readonly projects: readonly ProjectCensus[]
}

/** Short names: a work root can hold hundreds of these. */
export interface ProjectCensus {
  /** Name of the folder above. */
  readonly m: string
  readonly n: string
  readonly files: number
  /** Files by extension, the most frequent first. */
  readonly ext: readonly ExtensionCount[]
  /** There is more in the folder than was counted. */
  readonly capped?: true
  readonly manifestMs: number | null
  /** Why the folder could not be listed. */
  readonly err?: string
}

export type ExtensionCount = readonly [extension: string, files: number]

/** Null for what is no census of this version. */
export function parseCensus(value: unknown): WorkspaceCensus | null {
  if (!isRecord(value) || value.v !== 1 || typeof value.at !== 'number' || !Array.isArray(value.roots)) return null
  const roots = value.roots.flatMap((root) => parseRoot(root) ?? [])
  return { v: 1, at: value.at, on: value.on === 'periodic' ? 'periodic' : 'start', roots }
}

function parseRoot(value: unknown): RootCensus | null {
  if (!isRecord(value)) return null
  const { root, status, at, members, projects } = value
  if (typeof root !== 'string' || typeof at !== 'number' || !Array.isArray(members) || !Array.isArray(projects)) {
    return null
  }
  return {
    root,
    status: status === 'missing' || status === 'unknown' ? status : 'ok',
    at,
    members: textsOf(members),
    projects: projects.flatMap((project) => parseProject(project) ?? []),
  }
}

function parseProject(value: unknown): ProjectCensus | null {
  if (!isRecord(value)) return null
  const { m, n, files, ext, capped, manifestMs, err } = value
  if (typeof m !== 'string' || typeof n !== 'string' || typeof files !== 'number' || !Array.isArray(ext)) return null
  return {
    m,
    n,
    files,
    ext: ext.flatMap((pair) => parseExtension(pair)),
    ...(capped === true && { capped }),
    manifestMs: typeof manifestMs === 'number' ? manifestMs : null,
    ...(typeof err === 'string' && { err }),
  }
}

function parseExtension(value: unknown): readonly ExtensionCount[] {
  const [extension, files] = listOf(value)
  return typeof extension === 'string' && typeof files === 'number' ? [[extension, files]] : []
}
