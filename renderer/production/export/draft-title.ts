import { pathLastPart } from '../../../common/path-parts.ts'

/**
 * The short's title, with the number that its draft got because CapCut had one of that name: whoever looks for the newest
 * would otherwise go on with the older one.
 */
export function draftTitle(title: string, folder: string | null | undefined): string {
  const number = / \(\d+\)$/.exec(pathLastPart(folder) ?? '')?.[0]
  return title && number && !title.endsWith(number) ? title + number : title
}
