import { pathLastPart } from '../../../common/path-parts.ts'

/** What the runner calls the work in that folder. */
export function jobIdOf(workDir: string | null): string {
  return pathLastPart(workDir) ?? ''
}
