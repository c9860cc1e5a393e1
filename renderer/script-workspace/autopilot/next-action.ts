import type { MediaMatchEntry } from '../../production/media-match/media-match.ts'
import type { ProductionWork } from '../production-work.ts'
import type { ScriptRules } from '../script-rules.ts'
import type { WorkspaceHost } from '../workspace-host.ts'

/** What a workspace does without being asked. */
export type ProductionAction = 'write' | 'adopt' | 'find-pictures' | 'load-voices' | 'export'

export interface ProductionMoment
  extends Pick<WorkspaceHost, 'stage' | 'autoPilot' | 'rmRestoredFrom' | 'origMatching'> {
  readonly rules: Pick<ScriptRules, 'onePass' | 'adoptsWhileMatching' | 'exports'>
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

export function nextAction(now: ProductionMoment): ProductionAction | null {
  if (now.autoPilot && now.step !== 'export') return now.hasScripts ? adoption(now) : writing(now)
  if (wantsPictures(now)) return 'find-pictures'
  if (!now.canExport || now.hasBeenSent || !exportsByItself(now)) return null
  return now.autoPilot && now.lacksVoices ? 'load-voices' : 'export'
}

/** Only once: what fails or is stopped is the user's to repeat. */
function writing({ step, stage, waitsForSubtitles }: ProductionMoment): ProductionAction | null {
  return step === 'write' && stage === 'compose' && !waitsForSubtitles ? 'write' : null
}

function adoption({ rules, isHeld, origMatching }: ProductionMoment): ProductionAction | null {
  const waitsForMatch = origMatching && !rules.adoptsWhileMatching
  return isHeld || waitsForMatch ? null : 'adopt'
}

function wantsPictures({ rules, stage, materials, hasText }: ProductionMoment): boolean {
  return rules.exports === 'withPictures' && stage === 'export' && materials === 'idle' && hasText
}

/** A reopened project waits for the user on desks that otherwise send a script as soon as it is confirmed. */
function exportsByItself(now: ProductionMoment): boolean {
  const { rules, stage, autoPilot, rmRestoredFrom, materials } = now
  const isConfirmed = stage === 'export' && !rmRestoredFrom
  if (rules.exports === 'eachTime') return isConfirmed && !now.origMatching && !now.isHeld
  if (rules.exports === 'withPictures') return autoPilot && isConfirmed && materials === 'done'
  if (autoPilot) return now.hasText
  return stage === 'export' && !now.origMatching && !now.isHeld
}
