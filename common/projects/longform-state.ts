import type { JsonRecord } from '../json-fields.ts'

/** What the manifest of a longform or chat-PD project keeps of the production. */
export type LongformState = {
  /** The video that the script was written from. */
  readonly source: LongformSource
  /** The last script write. */
  readonly write: LongformWriteState
  /** Assembly runs, newest first. */
  readonly runs: readonly LongformRun[]
  /** Settings that this project keeps whatever the member's profile becomes. */
  readonly pinned: PinnedSettings | null
  /** Saved: the thumbnail editor has kept a state in the folder. */
  readonly thumb: { readonly saved: boolean }
}

export const runsKept = 5

export type LongformSource = {
  readonly url: string | null
  readonly videoId: string | null
  readonly origin: SourceOrigin
  /** Bare name of the prepared file in the project's folder. */
  readonly file: string | null
  readonly sizeBytes: number | null
  readonly durationSec: number | null
  readonly height: number | null
  readonly fingerprint: string | null
}

export const sourceOrigins = ['youtube', 'user_file', 'unknown'] as const
export type SourceOrigin = (typeof sourceOrigins)[number]

export type LongformWriteState = {
  readonly status: WriteStatus | 'unknown'
  readonly mode: WriteMode
  readonly startedAt: string | null
  readonly endedAt: string | null
  /** The run of the application that wrote. A write marked as running by an earlier one has ended with it. */
  readonly bootId: string | null
  readonly filesAt: string | null
  /** Revision under which the script before this write was kept; null when there was none. */
  readonly backupRev: number | null
  readonly usd: number | null
  readonly tokensIn: number | null
  readonly tokensOut: number | null
  readonly turns: number | null
  readonly model: string | null
  readonly writeMs: number | null
  readonly names: { readonly channelName: string; readonly personaName: string } | null
  readonly summary: string | null
  /** Writes that reworked the folder's own material instead of starting from an address. */
  readonly revisions: number
}

export const writeStatuses = ['none', 'running', 'ok', 'failed', 'aborted'] as const
export type WriteStatus = (typeof writeStatuses)[number]

export const writeModes = ['oneshot', 'agent'] as const
export type WriteMode = (typeof writeModes)[number]

export const editorKinds = ['capcut', 'premiere'] as const
export type EditorKind = (typeof editorKinds)[number]

export type PinnedSettings = {
  readonly voiceId: string
  readonly voiceProvider: string | null
  readonly ttsSpeed: number | null
  readonly ttsEngine: string | null
  readonly editor: EditorKind
  readonly targetMinutes: number | null
}

export const runStatuses = ['running', 'ok', 'failed', 'aborted'] as const
export type RunStatus = (typeof runStatuses)[number]

export type LongformRun = {
  readonly runId: string
  readonly status: RunStatus | 'unknown'
  readonly startedAt: string
  readonly endedAt: string | null
  readonly bootId: string
  readonly draftName: string
  readonly editor: EditorKind
  readonly voiceId: string
  readonly voiceProvider: string | null
  readonly ttsSpeed: number | null
  /** Characters of new speech that the user approved before the run. */
  readonly approvedNewChars: number | null
  readonly result: LongformRunResult | null
  readonly error: string | null
  readonly durationMs: number | null
}

export type LongformRunResult = {
  /** Bare names of the pictures in the project's folder. */
  readonly thumbnails: readonly string[]
  readonly packagingRel: string | null
  readonly draftName: string
  readonly durationSec: number
  readonly blocks: number
  readonly subtitles: number
  readonly titles: readonly string[]
  readonly warnings: readonly string[]
  readonly scriptUsd?: number
  readonly editor?: EditorKind
  readonly lead?: readonly string[]
  readonly thumbTexts?: readonly { readonly top: string; readonly bottom: string }[]
  readonly source?: { readonly channel?: string; readonly url?: string } | null
  readonly invoice?: JsonRecord | null
}

export function defaultLongformState(): LongformState {
  return {
    source: {
      url: null,
      videoId: null,
      origin: 'unknown',
      file: null,
      sizeBytes: null,
      durationSec: null,
      height: null,
      fingerprint: null,
    },
    write: {
      status: 'none',
      mode: 'oneshot',
      startedAt: null,
      endedAt: null,
      bootId: null,
      filesAt: null,
      backupRev: null,
      usd: null,
      tokensIn: null,
      tokensOut: null,
      turns: null,
      model: null,
      writeMs: null,
      names: null,
      summary: null,
      revisions: 0,
    },
    runs: [],
    pinned: null,
    thumb: { saved: false },
  }
}
