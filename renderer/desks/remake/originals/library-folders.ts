import { byKoreanOrder, type LibraryWork, workFolderLabel } from './library-works.ts'

/** A folder of the library with the works that stand in it. */
export interface LibraryFolderNode {
  readonly name: string
  /** Tells the folder from all others. */
  readonly path: string
  readonly folders: readonly LibraryFolderNode[]
  readonly works: readonly LibraryWork[]
}

interface PlacedWork {
  readonly work: LibraryWork
  /** Folders that are still to be gone through. */
  readonly way: readonly string[]
}

/** The innermost folder that holds the whole library. Works keep their order. */
export function libraryFolderTree(works: readonly LibraryWork[]): LibraryFolderNode {
  const placed = works.map((work) => ({ work, way: workFolderLabel(work).split(/[\\/]/).filter(Boolean) }))
  return innermost(folderWith([], placed))
}

function innermost(folder: LibraryFolderNode): LibraryFolderNode {
  const [only, ...others] = folder.folders
  return only && others.length === 0 && folder.works.length === 0 ? innermost(only) : folder
}

function folderWith(names: readonly string[], placed: readonly PlacedWork[]): LibraryFolderNode {
  const below = Map.groupBy(placed, ({ way: [next] }) => next)
  return {
    name: names.at(-1) ?? '',
    path: names.join('\\'),
    works: (below.get(undefined) ?? []).map(({ work }) => work),
    folders: [...below]
      .flatMap(([name, inside]) =>
        name === undefined
          ? []
          : [
              folderWith(
                [...names, name],
                inside.map(({ work, way }) => ({ work, way: way.slice(1) })),
              ),
            ],
      )
      .toSorted((one, other) => byKoreanOrder(one.name, other.name)),
  }
}

export function countTreeWorks({ works, folders }: LibraryFolderNode): number {
  return folders.reduce((sum, folder) => sum + countTreeWorks(folder), works.length)
}

/** The folders from the given one down to the one with that path; only the given one when it is not there. */
export function wayToFolder(top: LibraryFolderNode, path: string | null): readonly LibraryFolderNode[] {
  return findFolderPath(top, path) ?? [top]
}

function findFolderPath(from: LibraryFolderNode, path: string | null): readonly LibraryFolderNode[] | null {
  if (from.path === path) return [from]
  for (const folder of from.folders) {
    const way = findFolderPath(folder, path)
    if (way) return [from, ...way]
  }
  return null
}
