import type { JsonRecord } from '../json-fields.ts'
import type { LongformRun } from './longform-state.ts'

/** What the manifest of a movie-review project keeps of the production. */
export type MovieReviewState = {
  /** The original video. It stays where the user keeps it; these tell whether another lies in its place later. */
  readonly source: {
    readonly name: string | null
    readonly sizeBytes: number | null
    readonly fingerprint: string | null
  }
  readonly referenceUrl: string
  /** copy: follows the reference closely. vary: goes its own way. */
  readonly remakeMode: RemakeMode
  readonly reviewStyle: string
  /** The style settings as the screen sent them. */
  readonly style: JsonRecord | null
  readonly voiceId: string
  readonly channelName: string
  readonly ttsSpeed: number | null
  /** Newest first. */
  readonly runs: readonly LongformRun[]
  /** Versions of the runner's work files. */
  readonly runnerArtifacts: {
    readonly scriptV: number | null
    readonly mapV: number | null
    readonly guideV: number | null
  }
}

export type RemakeMode = 'copy' | 'vary'

export function defaultMovieReviewState(): MovieReviewState {
  return {
    source: { name: null, sizeBytes: null, fingerprint: null },
    referenceUrl: '',
    remakeMode: 'copy',
    reviewStyle: '',
    style: null,
    voiceId: '',
    channelName: '',
    ttsSpeed: null,
    runs: [],
    runnerArtifacts: { scriptV: null, mapV: null, guideV: null },
  }
}

/** What making a review again would redo. */
export interface MovieReviewRerunPlan {
  /** The script must be written anew, which costs. */
  readonly rewrite: boolean
  readonly reasons: readonly { readonly code: string; readonly message: string }[]
  /** A newer version made the folder: it can't be made again here. */
  readonly newerArtifact: boolean
  /** Narration lines that would be recorded anew. */
  readonly ttsLines: number | null
  readonly mode: string
  readonly guide: boolean
  readonly estClaudeUsd?: number
}
