import { recordOf, textOrNull } from '../json-fields.ts'
import { flag, list, numberOrNull, orNull, type Reader, shape, text } from '../json-shape.ts'
import type { LongformExecuteRequest } from './job-records.ts'

/** What a script is to be written from. */
export interface ScriptWish {
  /** Without an address the script that lies in the folder is changed. */
  readonly url: string
  /** In the user's own words. */
  readonly note: string
  /** A video of the user's own, in place of the download. */
  readonly sourceFile: string
  readonly skillsOnce: readonly string[]
}

/** The folder of a piece, with its project and the right to it. */
export interface PiecePlace {
  readonly dir: string
  readonly projectId: string | null
  readonly openToken: string | null
}

export interface ScriptCost {
  readonly usd?: number
  readonly turns?: number
  readonly tokensIn?: number
  readonly tokensOut?: number
  readonly model?: string
  /** When it was paid for, where that was before its piece came to the desk. Null: nobody knows when. */
  readonly paidAt?: string | null
}

/** What is known of how a script came about. */
export interface ScriptStory {
  readonly cost: ScriptCost | null
  readonly writeSec: number | null
}

/** An order for a long piece, as far as it has come. */
export interface PieceFacts {
  /** Null where the script was there already. */
  readonly wish: ScriptWish | null
  /** Null until the piece has a folder. */
  readonly place: PiecePlace | null
  readonly script: ScriptStory
  /** What the video is ordered with. Null until there is a script. */
  readonly request: LongformExecuteRequest | null
  /** The user has agreed to pay for somebody else's error report. */
  readonly isAgreed: boolean
}

/** Nothing has come of it yet. */
export const newPiece: PieceFacts = {
  wish: null,
  place: null,
  script: { cost: null, writeSec: null },
  request: null,
  isAgreed: false,
}

export const readPieceFacts: Reader<PieceFacts> = shape<PieceFacts>({
  wish: orNull(shape<ScriptWish>({ url: text, note: text, sourceFile: text, skillsOnce: list(text) })),
  place: orNull(shape<PiecePlace>({ dir: text, projectId: textOrNull, openToken: textOrNull })),
  script: shape<ScriptStory>({ cost: orNull(recordOf), writeSec: numberOrNull }),
  // Nothing here reads it: it is sent to the service process as it was.
  request: orNull((value) => recordOf(value) as unknown as LongformExecuteRequest),
  isAgreed: flag,
})
