import { parentFolder, pathBaseName } from '../../common/path-parts.ts'
import type { ListedLibraryVideo } from '../../common/search/library-video.ts'

export interface FilmFolder {
  readonly path: string
  readonly name: string
  readonly films: readonly ListedLibraryVideo[]
}

const { compare } = new Intl.Collator('ko')

/** The films by the folders that they lie in. */
export function filmFolders(films: readonly ListedLibraryVideo[]): readonly FilmFolder[] {
  const folders = Map.groupBy(films, ({ file_path }) => parentFolder(file_path) || file_path)
  return [...folders]
    .map(([path, inside]) => ({
      path,
      name: pathBaseName(path),
      films: inside.toSorted((one, other) => compare(one.file_name, other.file_name)),
    }))
    .toSorted((one, other) => compare(one.path, other.path))
}

export type FilmListRow =
  | { readonly kind: 'film'; readonly film: ListedLibraryVideo }
  | { readonly kind: 'folder'; readonly folder: FilmFolder; readonly isFolded: boolean }

/** One line for each folder, and under it its films unless it is folded. */
export const filmListRows = (folders: readonly FilmFolder[], folded: ReadonlySet<string>): readonly FilmListRow[] =>
  folders.flatMap((folder): readonly FilmListRow[] => {
    const isFolded = folded.has(folder.path)
    const head: FilmListRow = { kind: 'folder', folder, isFolded }
    return isFolded ? [head] : [head, ...folder.films.map((film) => ({ kind: 'film' as const, film }))]
  })
