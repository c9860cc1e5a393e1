import type { StageId } from '../../../../common/staff/staff-entry.ts'

/** When a desk goes on by itself. A reopened project waits for the user. */

interface DeskMoment {
  readonly stage: StageId
  readonly restoredFrom: string | null
}

export function autoStartScripts(autopilotDefault: boolean, restoredFrom: string | null): boolean {
  return autopilotDefault && !restoredFrom
}

export function shouldAutoExportVariety(moment: DeskMoment & { readonly member: string }): boolean {
  return moment.member === 'vadivuv' && moment.stage === 'export' && !moment.restoredFrom
}

export function shouldAutoExportPassOne(
  moment: DeskMoment & { readonly passOneAuto: boolean; readonly gather: string; readonly fired: boolean },
): boolean {
  const { passOneAuto, stage, restoredFrom, gather, fired } = moment
  return passOneAuto && stage === 'export' && !restoredFrom && gather === 'done' && !fired
}

/** A reopened project whose scripts were not kept, so that they have to be written again. */
export function restoredWithoutScripts(project: {
  readonly restoredFrom: string | null
  readonly hasScripts: boolean
  readonly genBusy: boolean
}): boolean {
  return Boolean(project.restoredFrom) && !project.hasScripts && !project.genBusy
}
