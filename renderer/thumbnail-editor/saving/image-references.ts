import { isThumbAssetPath, isThumbFramePath } from '../../../common/projects/thumbnail-state.ts'

/** Pictures are saved by their place in the project, so that its folder can move. */

export const isImageReference = (value: unknown): value is string => isThumbFramePath(value) || isThumbAssetPath(value)

/** The reference of a scene that was taken from the film; null for a file that lies elsewhere. */
export function frameRefFromPath(path: string): string | null {
  const name = /[\\/]thumbframes[\\/](t\d{7}\.jpg)$/.exec(path)?.[1]
  return name ? `thumbframes/${name}` : null
}

export function projectPathOf(dir: string, reference: string): string {
  const separator = dir.includes('\\') ? '\\' : '/'
  return dir.replace(/[\\/]+$/, '') + separator + reference.replaceAll('/', separator)
}
