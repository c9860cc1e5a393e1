import type { MediaMatchEntry } from '../../../production/media-match/media-match.ts'
import type { ProductionWork } from '../production-work.ts'
import type { WorkspaceHost } from '../workspace-host.ts'
import { shouldAutoExportPassOne, shouldAutoExportVariety } from './autopilot-rules.ts'

/** What a workspace does without being asked. */
export type ProductionAction = 'write' | 'adopt' | 'load-voices' | 'export'

export interface ProductionMoment
  extends Pick<WorkspaceHost, 'member' | 'stage' | 'autoPilot' | 'restoredFrom' | 'origMatching'> {
  readonly step: ProductionWork['step']
  readonly hasScripts: boolean
  /** Some line of the final script says something. */
  readonly hasText: boolean
  /** There is narration, and nobody knows yet who could speak it. */
  readonly lacksVoices: boolean
  /** The user's subtitle file is still being matched; scripts wait for it. */
  readonly waitsForSubtitles: boolean
  /** The original is missing, and the user has to say how to go on. */
  readonly isHeld: boolean
  /** How the search for pictures stands that lie over the lines. */
  readonly materials: MediaMatchEntry['status']
  /** No export runs, and the editor that is wanted has got or refused nothing yet. */
  readonly canExport: boolean
  /** The script has been sent once. */
  readonly hasBeenSent: boolean
}

/** Desks whose autopilot shows the stages that it passes; the others show one view of the whole run. */
export function isOnePassDesk(member: string): boolean {
  return member === 'vadivuv' || member === 'merrit'
}

export function nextAction(now: ProductionMoment): ProductionAction | null {
  if (now.autoPilot && now.step !== 'export') return now.hasScripts ? adoption(now) : writing(now)
  if (!now.canExport || now.hasBeenSent || !exportsByItself(now)) return null
  return now.autoPilot && !isOnePassDesk(now.member) && now.lacksVoices ? 'load-voices' : 'export'
}

/** Only once: what fails or is stopped is the user's to repeat. */
function writing({ step, stage, waitsForSubtitles }: ProductionMoment): ProductionAction | null {
  return step === 'write' && stage === 'compose' && !waitsForSubtitles ? 'write' : null
}

function adoption({ member, isHeld, origMatching }: ProductionMoment): ProductionAction | null {
  const waitsForMatch = origMatching && member !== 'vadivuv'
  return isHeld || waitsForMatch ? null : 'adopt'
}

function exportsByItself(now: ProductionMoment): boolean {
  const { member, stage, autoPilot, restoredFrom, materials } = now
  if (member === 'vadivuv') return shouldAutoExportVariety(now)
  if (member === 'merrit') {
    return shouldAutoExportPassOne({ passOneAuto: autoPilot, stage, restoredFrom, gather: materials, fired: false })
  }
  if (autoPilot) return now.hasText
  return stage === 'export' && !now.origMatching && !now.isHeld
}
