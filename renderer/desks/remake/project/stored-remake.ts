import { isRecord, listOf, recordOf, textOrNull, textsOf } from '../../../../common/json-fields.ts'
import { flag, list, number, numberOrNull, oneOf, orNull, shape, text } from '../../../../common/json-shape.ts'
import { type ReferenceExtract, readReferenceExtract } from '../../../../common/production/remake-script.ts'
import {
  type MerritBoard,
  matchStatuses,
  type RemakeExportEntry,
  type RemakeState,
  remakeExportTargets,
} from '../../../../common/projects/remake-state.ts'
import { readStoredMatch, type SearchResult } from '../../../../common/search/search-result.ts'
import type { LibraryPick, OriginalWork } from '../../../office/state/member-state.ts'

/** A remake as its project keeps it, with the records that only the desk knows. The script is as it was stored. */
export type StoredRemake<Script = unknown> = Omit<RemakeState, 'extract' | 'compose' | 'match' | 'originals'> & {
  readonly extract: ReferenceExtract
  readonly compose: Script
  readonly match: Omit<RemakeState['match'], 'original'> & { readonly original: SearchResult | null }
}

const readFilm = shape<LibraryPick>({ video_id: text, file_name: text, file_path: text })

export const readOriginalWork = shape<OriginalWork>({ title: text, fileCount: number, files: list(readFilm) })

const readBoard = shape<MerritBoard>({
  status: oneOf('idle', 'running', 'done', 'error'),
  items: list(recordOf),
  queries: textsOf,
  warnings: textsOf,
  cut: list((pair) => {
    const [line, item] = listOf(pair)
    return [number(line), recordOf(item)] as const
  }),
  lineQueries: list(number),
  basis: textsOf,
})

const readFields = shape<StoredRemake>({
  srcUrl: text,
  remakeWork: orNull(readOriginalWork),
  remakeSrt: textOrNull,
  extract: readReferenceExtract,
  compose: (value) => value,
  match: shape<StoredRemake['match']>({
    status: oneOf(...matchStatuses),
    original: orNull(readStoredMatch),
    origPickMiss: orNull(readFilm),
    error: textOrNull,
  }),
  exports: list(
    shape<RemakeExportEntry>({
      target: oneOf(...remakeExportTargets),
      dest: textOrNull,
      at: text,
      warnings: textsOf,
      style: shape<RemakeExportEntry['style']>({
        ttsProvider: textOrNull,
        ttsVoice: textOrNull,
        ttsSpeed: numberOrNull,
        naLines: number,
        cutMedia: number,
        hasLayout: flag,
      }),
    }),
  ),
  exportError: textOrNull,
  merrit: orNull(readBoard),
})

/** Null for a project whose script can't be shown any more. */
export function readStoredRemake(state: unknown): StoredRemake | null {
  const { extract, match, exports } = recordOf(state)
  const isWhole = isRecord(extract) && Array.isArray(extract.segments) && isRecord(match) && Array.isArray(exports)
  return isWhole ? readFields(state) : null
}
