import { defaultFolderFilter, type FolderFilter } from './hub-state.ts'

/** A folder's view filter is saved as what changed, so that two computers can change different parts of it. */
export type FolderFilterPatch = Partial<FolderFilter>

const folderFilterKeys = [
  'view',
  'form',
  'formView',
  'sort',
  'grade',
  'tier',
  'tags',
  'lang',
  'subMin',
  'subMax',
  'viewMin',
  'viewMax',
  'withinH',
  'popX',
] as const satisfies readonly (keyof FolderFilter)[]

export const sameJson = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/** What differs from the base, and what an earlier save that isn't confirmed yet had changed. */
export function folderFilterPatch(
  base: FolderFilter,
  next: FolderFilter,
  pending: FolderFilterPatch = {},
): FolderFilterPatch {
  const changed = folderFilterKeys.filter((key) => !sameJson(base[key], next[key]))
  const keys = new Set([...folderFilterKeys.filter((key) => Object.hasOwn(pending, key)), ...changed])
  return Object.fromEntries([...keys].map((key) => [key, next[key]]))
}

export const applyFolderFilterPatch = (filter: FolderFilter, patch: FolderFilterPatch): FolderFilter => ({
  ...filter,
  ...patch,
})

/** The settings before accounts had a hub document had no choice of form for the list. */
const { formView: _formView, ...legacyDefaults } = defaultFolderFilter
export const legacyFolderFilterDefaults: Omit<FolderFilter, 'formView'> = legacyDefaults
