import type { ScreenText, ScriptVariants } from '../../../common/production/remake-script.ts'
import type { LineKind } from '../script-lines.ts'

/** The script that the user is putting together from a reference short. */
export interface WorkspaceDraft {
  /** Proposed scripts, once there are any. */
  readonly scripts: ScriptVariants | null
  /** The final script, line by line. */
  readonly slots: readonly DraftSlot[]
  /** What each line of the reference is. */
  readonly refKinds: readonly LineKind[] | null
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  /** The reference's lines as the user edited them. */
  readonly refLines: readonly RefLine[] | null
  readonly refDirty: boolean
}

export interface DraftSlot {
  /** Its second in the reference, now and before any line was put in front of it. */
  readonly sec: number | null
  readonly origSec: number | null
  readonly line: { readonly text: string; readonly kind: LineKind } | null
}

export interface RefLine {
  readonly text: string
  readonly sec: number | null
  readonly origSec: number | null
  readonly origin: 'extract' | 'user'
  /** Seconds by which this line pushed back the lines after it. */
  readonly delta: number
  /** The time code as the reference gave it. */
  readonly tcRaw?: string
}

/** What one undo step brings back. The lists are never changed in place, so holding them is enough. */
export interface WorkspaceSnapshot {
  readonly slots: readonly DraftSlot[]
  readonly refKinds: readonly LineKind[]
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  readonly refLines: readonly RefLine[]
}

export interface UndoHistory {
  /** Oldest first. */
  readonly past: readonly WorkspaceSnapshot[]
  /** What undo took back, the latest last. */
  readonly future: readonly WorkspaceSnapshot[]
}

export const undoHistoryCap = 50

/** How one desk wants its scripts written. */
export interface ScriptOverride {
  readonly style_id?: string
  readonly extra?: Readonly<Record<string, unknown>>
}
