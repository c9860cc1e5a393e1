import type { LongformPrep, WriterEvent } from '../../../common/longform/job-records.ts'
import type { LongformProfile } from '../../../common/longform/longform-profile.ts'
import type { TasteSelection } from '../../../common/longform/taste-memory.ts'

/** One script to write, with everything that the writers need of the application. */
export interface LongformWriteRequest {
  readonly dir: string
  readonly url: string
  readonly note: string
  /** Rules of the script: an agent writes by them in the folder. */
  readonly constitution: string
  readonly prep: LongformPrep
  readonly profile: LongformProfile
  /** The chat PD's notes for this episode. */
  readonly memory: TasteSelection | null
  readonly geminiApiKey: string | null
  readonly apiKey: string | null
  readonly ffmpegPath: string
  readonly onEvent: (event: WriterEvent) => void
  readonly abort: AbortController
  /** Told what the script has cost so far, where that is known. */
  readonly onFilesWritten?: (costUsd?: number) => void
  readonly onJobId?: (jobId: string) => void
  /** The runner's estimate of the finished video. */
  readonly previewLength?: (dir: string) => Promise<unknown>
}

export function targetMinutesOf({ memory, profile }: Pick<LongformWriteRequest, 'memory' | 'profile'>): number | null {
  return memory?.targetMinutes ?? profile.targetMinutes ?? null
}

/** Which video it is about, for the writer. */
export function originText({ prep, url }: Pick<LongformWriteRequest, 'prep' | 'url'>): string {
  return prep.title ? `"${prep.title}" — ${prep.channel} (${Math.round(prep.durationSec / 60)}분)` : url
}

export const abortedSummary = '중단됨'
export const abortedStatus = '대표님이 중단했어요'
