import { type JsonRecord, textsOf } from '../../../common/json-fields.ts'
import { pathRulesOf, samePath } from '../../files/local-paths.ts'
import type { SystemId } from '../../platform/platform.ts'

/** What is remembered of the folders in which the application has worked. */
export interface WorkRootState {
  /** The root that the user chose; null stands for the default one. */
  readonly chosen: string | null
  /** Every root that was ever in use, oldest first. Work left there is still found. */
  readonly known: readonly string[]
  /** Roots that the Windows registry knows already. */
  readonly registered: readonly string[]
  /** What a newer version may have added; kept as it is. */
  readonly rest: JsonRecord
}

export const emptyWorkRootState: WorkRootState = { chosen: null, known: [], registered: [], rest: {} }

const maxKnownRoots = 16
const maxRootsRead = 32
const maxPathLength = 1024

/** The resolved path when the value can name a root. */
function normalizeRootPath(value: unknown, system: SystemId): string | null {
  if (typeof value !== 'string' || value === '' || value.length > maxPathLength || value.includes('\0')) return null
  const paths = pathRulesOf(system)
  return paths.isAbsolute(value) ? paths.resolve(value) : null
}

/** Each place once; the first mention keeps its place. */
export function distinctRoots(roots: readonly string[], system: SystemId): readonly string[] {
  return roots.filter((root, at) => roots.findIndex((other) => samePath(root, other, system)) === at)
}

/** Adds roots to the known ones. `move`: those that are known already go to the end too, as the newest. */
export function mergeKnownRoots(
  known: readonly string[],
  additions: readonly string[],
  { move, system }: { readonly move: boolean; readonly system: SystemId },
): readonly string[] {
  const isAdded = (root: string) => additions.some((addition) => samePath(root, addition, system))
  const kept = move ? known.filter((root) => !isAdded(root)) : known
  return distinctRoots([...kept, ...additions], system).slice(-maxKnownRoots)
}

export function parseWorkRootRecord(record: JsonRecord, system: SystemId): WorkRootState {
  const { v: _version, chosen, known, registered, ...rest } = record
  const roots = (value: unknown) => {
    const sound = textsOf(value).flatMap((entry) => normalizeRootPath(entry, system) ?? [])
    return distinctRoots(sound, system).slice(-maxRootsRead)
  }
  return {
    chosen: normalizeRootPath(chosen, system),
    known: roots(known).slice(-maxKnownRoots),
    registered: roots(registered),
    rest,
  }
}

export function workRootRecordText({ chosen, known, registered, rest }: WorkRootState): string {
  return `${JSON.stringify({ ...rest, v: 1, chosen, known, registered }, null, 2)}\n`
}
