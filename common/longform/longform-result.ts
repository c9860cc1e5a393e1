import { recordOf, textOrNull } from '../json-fields.ts'
import { flag, list, number, numberOrNull, oneOf, orNull, type Reader, shape, text, words } from '../json-shape.ts'
import { type EditorKind, editorKinds } from '../projects/longform-state.ts'
import type { LongformInvoice, SourceCredit, ThumbText } from './job-records.ts'

/** A delivered video, as an assembly gives it and as projects keep it. */
export interface LongformResult {
  readonly editor: EditorKind
  readonly draftName: string
  /** CapCut: the draft's folder. Premiere: the folder that holds the project. Empty when neither is on this computer. */
  readonly draftPath: string
  readonly projectPath: string | null
  readonly durationSec: number
  readonly blocks: number
  readonly subtitles: number
  readonly titles: readonly string[]
  /** First lines of the upload description. */
  readonly lead: readonly string[]
  readonly source: SourceCredit
  readonly thumbTexts: readonly ThumbText[]
  readonly thumbnails: readonly string[]
  readonly packagingPath: string | null
  readonly warnings: readonly string[]
  readonly invoice: LongformInvoice | null
  /** Only where the script was written within the same run. */
  readonly scriptUsd: number | null
}

export const readLongformResult: Reader<LongformResult> = shape<LongformResult>({
  editor: oneOf(...editorKinds),
  draftName: text,
  draftPath: text,
  projectPath: textOrNull,
  durationSec: number,
  blocks: number,
  subtitles: number,
  titles: list(words),
  lead: list(text),
  source: (value) => {
    const { url, channel } = recordOf(value)
    return { url: text(url), channel: words(channel) }
  },
  thumbTexts: list(shape<ThumbText>({ top: text, bottom: text })),
  thumbnails: list(text),
  packagingPath: textOrNull,
  warnings: list(text),
  invoice: orNull(
    shape<LongformInvoice>({
      ttsSynthChars: number,
      ttsSynthLines: number,
      ttsReusedLines: number,
      ttsFree: flag,
      ttsEngine: text,
      ttsNote: text,
      ttsUsd: number,
      ttsActualUsd: numberOrNull,
      ttsWalletBefore: numberOrNull,
      ttsWalletAfter: numberOrNull,
    }),
  ),
  scriptUsd: numberOrNull,
})

/** What a video's voice has cost: as the account was charged, where that is known. */
export function voiceUsd(invoice: LongformInvoice | null): number {
  if (!invoice || invoice.ttsFree) return 0
  const { ttsUsd, ttsActualUsd, ttsWalletBefore, ttsWalletAfter } = invoice
  return ttsWalletBefore === null || ttsWalletAfter === null ? ttsUsd : (ttsActualUsd ?? ttsUsd)
}
