import type { CutAnalysis } from '../../../../common/production/cut-analysis.ts'
import type { HistoryEntry } from '../../../../common/production/edit-history.ts'
import { HistoryRecord, type RecordParts } from './history-record.ts'
import { countCuts, historyTitle, thumbnailUrlFromLink } from './history-texts.ts'
import type { CutEdits } from './wizard-record.ts'

/** Analysed cuts, or of the variants of an earlier kind of remake. */
export class CutsRecord extends HistoryRecord<CutEdits> {}

/** The history's entry of a new analysis, made with the first write. */
export function newCutsRecord(parts: RecordParts, analysis: CutAnalysis, link: string): CutsRecord {
  const thumb_url = thumbnailUrlFromLink(link)
  const entryOf = (edits: CutEdits) => ({
    mode: analysis.mode,
    title: historyTitle(analysis, link),
    source_url: link,
    ...(thumb_url && { thumb_url }),
    short_count: analysis.mode === 'B' ? analysis.shorts.length : 1,
    cut_count: countCuts(edits),
    analysis,
    edits,
  })
  return new CutsRecord(parts, { entryOf }, { entry: null, edits: null })
}

/** An entry that is opened again. */
export function reopenedCutsRecord(
  parts: RecordParts,
  entry: HistoryEntry,
  analysis: unknown,
  edits: CutEdits,
): CutsRecord {
  const entryOf = (newest: CutEdits) => ({ ...entry, analysis, edits: newest })
  return new CutsRecord(parts, { entryOf }, { entry: { id: entry.id, isOwn: false }, edits })
}
