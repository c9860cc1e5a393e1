import type { UnderRunToken } from '../app/run-token.ts'
import type { JsonRecord } from '../json-fields.ts'
import type { LongformProfile } from './longform-profile.ts'

/** What the page, the service process and the runner tell each other about a longform job. Absent and null mean the same. */

/** "kembo" is the chat PD; everything else means the longform PD. */
interface HeroChoice {
  readonly hero?: string
  /** The user has agreed to work on a received error report with their own keys. */
  readonly reproduce?: boolean
}

export interface LongformWriteArgs extends HeroChoice, UnderRunToken {
  readonly dir: string
  /** Empty when the script of the folder is revised. */
  readonly url: string
  /** A video on this computer, used instead of a download. */
  readonly sourceFile?: string | null
  /** What the episode is to be about, in the user's words. */
  readonly note?: string
  /** Rules of the script. With them an agent writes in the folder; without, one answer brings all files. */
  readonly constitution?: string
  /** Names of taste-note skills for this episode only. */
  readonly skillsOnce?: readonly string[]
}

export interface LongformExecuteRequest extends HeroChoice, UnderRunToken {
  readonly dir: string
  readonly draftName: string
  readonly profile: LongformProfile
  readonly ttsSpeed?: number
  /** Characters of new speech that the user agreed to. */
  readonly approvedNewChars?: number
  readonly resume?: boolean
}

export interface LongformTtsPlan {
  readonly planErrors: readonly string[]
  readonly newChars: number
  readonly changedLines: number
  readonly missingLines: number
  readonly estUsd: number
}

/** How an assembly used its speech service. */
export interface LongformInvoice {
  readonly ttsSynthChars: number
  readonly ttsSynthLines: number
  readonly ttsReusedLines: number
  readonly ttsFree: boolean
  readonly ttsEngine: string
  readonly ttsNote: string
  readonly ttsUsd: number
  /** Null when the account of the speech service could not be read. */
  readonly ttsActualUsd: number | null
  readonly ttsWalletBefore: number | null
  readonly ttsWalletAfter: number | null
}

export interface ThumbText {
  readonly top: string
  readonly bottom: string
}

export interface SourceCredit {
  readonly url: string
  readonly channel: string
}

export interface LongformSourceResult {
  /** False when the file's length isn't that of the video the script was written for. */
  readonly matches?: boolean
  /** Another name for the same, which runners may use when they fetch the video. */
  readonly durationMatches?: boolean
  readonly durationSec?: number
  readonly expectedDurationSec?: number
}

export interface LongformPrefetchState {
  readonly state: string
  readonly percent?: number
}

/** What a script writer reports while it works. */
export type WriterEvent =
  | { readonly kind: 'status' | 'text' | 'error'; readonly text: string }
  | { readonly kind: 'tool'; readonly tool: string; readonly detail: string }
  | ({ readonly kind: 'done' } & WriterResult)

export interface WriterResult {
  readonly ok: boolean
  readonly summary: string
  readonly costUsd?: number
  readonly turns?: number
  readonly tokensIn?: number
  readonly tokensOut?: number
  readonly model?: string
}

/** What the runner's preparation left in the folder. */
export interface LongformPrep {
  readonly sheets: readonly string[]
  readonly subsClean: string
  readonly subsTimed: string
  readonly durationSec: number
  readonly title: string
  readonly channel: string
  readonly source: string
  readonly warnings: readonly string[]
}

export interface TeodinProduceRequest {
  readonly sourcePath: string
  readonly openToken?: string
  readonly profile: JsonRecord
  readonly ttsSpeed: number
  readonly ttsProvider?: string
  readonly style?: JsonRecord | null
  readonly referenceUrl: string
  readonly reviewStyle: string
  readonly remakeMode: 'copy' | 'vary'
}
