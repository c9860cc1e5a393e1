import type { FrameLayout } from './remake-export.ts'
import type { ScreenText } from './remake-script.ts'

/** Where a finished short goes: a draft folder, the same put into CapCut, or a Premiere project. */
export const exportTargets = ['capcut', 'install', 'premiere'] as const
export type ExportTarget = (typeof exportTargets)[number]

/** How the export to one target stands. A failure leaves it idle, with the error. */
export interface ExportTargetProgress {
  readonly phase: 'idle' | 'exporting' | 'done'
  readonly pct: number
  readonly startedAt?: number
  readonly doneAt?: number
  readonly error?: string
  readonly errorAt?: number
  /** The draft folder or project that came out. */
  readonly path?: string
  readonly stage?: string
  readonly detail?: string
  readonly warnings?: readonly string[]
  /** Whether the editor has it: Premiere could open its project, or CapCut took the draft. */
  readonly nativeStatus?: 'opened' | 'error'
  /** The phase that runs now and since when; seconds of the phases before it. */
  readonly phaseKey?: string
  readonly phaseAt?: number
  readonly phases?: PhaseSeconds
}

export type ExportProgress = Readonly<Partial<Record<ExportTarget, ExportTargetProgress>>>

/** Export phase to the seconds it took. */
export type PhaseSeconds = Readonly<Record<string, number>>

/** The final script with everything that its export needs, as the script workspace hands it over. */
export interface ExportPayload {
  readonly lines: readonly string[]
  /** For each line its second in the reference short. */
  readonly lineRefSecs?: readonly (number | null)[]
  readonly lineRefTexts?: readonly string[]
  /** Which lines are narration. */
  readonly naLineIndices: readonly number[]
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  /** Null for a short without a narrator. */
  readonly tts: { readonly provider: string; readonly voice: string; readonly speed: number } | null
  readonly layout: FrameLayout | null
  readonly cutMedia?: readonly object[]
  readonly spareMedia?: readonly object[]
}
