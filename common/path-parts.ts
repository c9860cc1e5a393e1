/** The last segment of a path of either system that is not empty; null when there is none. */
export function pathLastPart(path: string | null | undefined): string | null {
  return path?.split(/[\\/]/).findLast(Boolean) ?? null
}

/** The last segment of a path, for showing; a text without any stays as it is. */
export function pathBaseName(path: string): string {
  return pathLastPart(path) ?? path
}

/** The folder that the path lies in; empty when it names none. */
export function parentFolder(path: string): string {
  return path.slice(0, Math.max(0, path.search(/[\\/][^\\/]*$/)))
}
