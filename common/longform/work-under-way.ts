import type { DeskMemberId, LongformHeroId } from '../staff/member-kinds.ts'
import type { WriterEvent } from './job-records.ts'

/** What a page that was loaded anew needs to know of work that the one before it had ordered. */
export interface WorkUnderWayFacts {
  readonly member: DeskMemberId
  readonly run_token: string
  readonly startedAt: number
}

interface InProject extends WorkUnderWayFacts {
  readonly member: LongformHeroId
  readonly dir: string
  readonly project: { readonly projectId: string; readonly openToken: string }
}

export interface ScriptUnderWay extends InProject {
  readonly kind: 'script'
  /** Empty where nothing was said of it. Without an address the script of a finished video is changed. */
  readonly order: {
    readonly url: string
    readonly note: string
    readonly sourceFile: string
    readonly skillsOnce: readonly string[]
  }
  /** What the writer has said last: why it waits, perhaps. */
  readonly lastNews?: WriterEvent | null
  /** By the user, while it still takes a moment to end: only what it has cost is of interest. */
  readonly isStopped?: boolean
}

export interface AssemblyUnderWay extends InProject {
  readonly kind: 'assembly'
  /** What the script has cost and when, and how long it took to write; null where nobody knows. */
  readonly script: { readonly usd: number | null; readonly at: string | null; readonly writeMs: number | null }
}

export type LongformUnderWay = ScriptUnderWay | AssemblyUnderWay

/** What became of the member's orders while no page was there. */
export interface LeftOrders {
  readonly works: readonly LongformUnderWay[]
  /** The application's end has cut off an earlier one. */
  readonly isCutOff: boolean
}
