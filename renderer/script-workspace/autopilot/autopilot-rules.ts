/** When a desk goes on by itself. A reopened project waits for the user. */

export function autoStartScripts(writesUnasked: boolean, restoredFrom: string | null): boolean {
  return writesUnasked && !restoredFrom
}

/** A reopened project whose scripts were not kept, so that they have to be written again. */
export function restoredWithoutScripts(project: {
  readonly restoredFrom: string | null
  readonly hasScripts: boolean
  readonly genBusy: boolean
}): boolean {
  return Boolean(project.restoredFrom) && !project.hasScripts && !project.genBusy
}
