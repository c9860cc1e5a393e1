import type { PinnedSettings } from '../../../common/projects/longform-state.ts'

/** What the longform desks keep of the piece in the making. */

export type LongformPhase = 'idle' | 'writing' | 'running' | 'done' | 'error'

/** What is known of a work folder before it is assembled. */
export interface LongformProbe {
  readonly ok: boolean
  /** Names of the files an assembly needs and doesn't find. */
  readonly missing: readonly string[]
  readonly suggestedDraftName?: string
  readonly capcutRunning?: boolean
}

/** What a reopened project can still do, and what the desk says about it. */
export interface LongformRestore {
  readonly projectId: string
  readonly title: string
  /** view: a newer application made it. */
  readonly mode: 'edit' | 'view'
  readonly notice: RestoreNotice | null
  readonly banner: string | null
  readonly sourceMissing: boolean
  readonly reassembleNote: string | null
  /** The editor's project is not on this computer, so the desk offers to assemble it again. */
  readonly reassembleInstead: boolean
  /** The voice that the project was made with. */
  readonly pinned: PinnedSettings | null
  readonly imported: boolean
  readonly sourceBusy?: boolean
  readonly sourceNote?: string | null
}

export interface RestoreNotice {
  readonly title: string
  readonly body: string | null
  readonly action: 'write_interrupted' | 'resume' | 'assemble'
  readonly actionLabel: string
}
