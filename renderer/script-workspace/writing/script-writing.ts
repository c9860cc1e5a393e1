import type { PartialVariant } from '../../../common/production/remake-script.ts'

/** How the writing of new scripts stands. */
export interface ScriptWriting {
  /** The scripts in the making; null while there are none. */
  readonly run: { readonly startedAt: number } | null
  /** Why the last ones did not come. */
  readonly error: string | null
  /** Asked for while the original is still being searched; begins when that has ended. */
  readonly parked: { readonly force: boolean } | null
  /** The user is asked whether to go on without narration. */
  readonly asksForNarration: boolean
  /** What has been written so far, and which of it the user reads. */
  readonly partial: readonly PartialVariant[]
  readonly partialTab: number
  /** Seconds that the last scripts of a run without the user took. */
  readonly tookSec: number | null
}

export const noWriting: ScriptWriting = {
  run: null,
  error: null,
  parked: null,
  asksForNarration: false,
  partial: [],
  partialTab: 0,
  tookSec: null,
}
