import type { ExportPayload } from '../../../common/production/export-progress.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { decorCache } from '../../production/draft/production-stores.ts'
import type { RefLine } from '../../production/draft/working-draft.ts'
import { mediaCutList, spareImages } from '../../production/media-match/media-match.ts'
import { type FinalLine, finalLines, narrationIndices } from '../final-script.ts'
import type { ScriptSession } from '../script-session.ts'

/** The final script with everything that its export needs. Only the voice is the caller's choice. */
export function exportPayload(
  { extract, rules, draft }: Pick<ScriptSession, 'extract' | 'rules' | 'draft'>,
  tts: ExportPayload['tts'],
): ExportPayload {
  const { slots, refLines, screenTexts, topText } = draft.get()
  const lines = finalLines(slots)
  return {
    lines: lines.map(({ text }) => text),
    lineRefSecs: lines.map(({ origSec }) => origSec),
    ...(rules.usesAnalysis &&
      extract.analysis.trim() &&
      !rules.freeSlots && { lineRefTexts: lines.map((line) => referenceText(line, refLines)) }),
    naLineIndices: narrationIndices(lines),
    screenTexts,
    topText,
    tts,
    layout: decorCache.get(extract) ?? null,
    ...(rules.exports === 'withPictures' && materials(extract)),
  }
}

function referenceText({ slot }: FinalLine, refLines: readonly RefLine[]): string {
  const line = refLines[slot]
  return line?.origin === 'extract' ? line.text : ''
}

const materials = (extract: ReferenceExtract) => ({ cutMedia: mediaCutList(extract), spareMedia: spareImages(extract) })
