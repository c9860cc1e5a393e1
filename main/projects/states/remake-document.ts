/*
 * Rebuilds a remake document from an unknown value, with texts and lists held to fixed limits, or
 * returns null if its frame doesn't fit. normalizeRemakeDocument checks the frame first and then
 * has helpers shape the parts. Most helpers answer null for something they can't use, and in lists
 * the flatMap with an empty array drops it. Nothing is reported about what was replaced or
 * dropped.
 */
import { isRecord, type JsonRecord, listOf } from '../../../common/json-fields.ts'
import { numberOrNull } from '../../../common/json-shape.ts'
import {
  type MerritBoard,
  matchStatuses,
  type OriginalFileEntry,
  type RemakeDocument,
  type RemakeExportEntry,
  type RemakeState,
  type RemakeWork,
  remakeExportTargets,
  remakeStages,
  type WorkFile,
} from '../../../common/projects/remake-state.ts'
import {
  countOf,
  cutText,
  cutTextOrNull,
  cutTexts,
  errorText,
  hasSegments,
  isDraft,
  recordIf,
  recordsOf,
  type Scrub,
} from './document-fields.ts'

/**
 * Exports are cut from the front and originals from the back: of 25 exports the first 5 in the
 * list go, while of 25 originals the first 16 stay.
 */
export const exportsKept = 20
const originalsKept = 16
const merritLinesMax = 2_000

const asIs: Scrub = (text) => text

/** The remake screen's record in order, or null when it is none. */
export function normalizeRemakeDocument(document: unknown, scrub: Scrub = asIs): RemakeDocument | null {
  if (!isRecord(document) || document.kind !== 'remake' || !isRecord(document.state)) return null
  const { state } = document
  const stage = remakeStages.find((known) => known === document.stage)
  const { match, srcUrl, exports } = state
  const matchStatus = isRecord(match) ? matchStatuses.find((known) => known === match.status) : undefined
  // These fields have no replacement, so one that doesn't fit costs the whole document. Everything
  // checked later falls back to null, an empty list or a default.
  if (!stage || typeof srcUrl !== 'string' || !isRecord(match) || !matchStatus || !Array.isArray(exports)) return null
  const originals = recordIf(state.originals) ?? {}
  const normalized: RemakeState = {
    srcUrl: srcUrl.slice(0, 4_000),
    remakeWork: normalizeWork(state.remakeWork),
    remakeSrt: cutText(state.remakeSrt, 4_000) || null,
    extract: recordIf(state.extract, hasSegments),
    compose: recordIf(state.compose, isDraft),
    match: {
      status: matchStatus,
      original: normalizeOriginal(match.original),
      origPickMiss: normalizeWorkFile(match.origPickMiss),
      error: errorText(match.error, scrub),
    },
    originals: {
      algo: numberOrNull(originals.algo),
      files: listOf(originals.files)
        .flatMap((file) => normalizeOriginalFile(file) ?? [])
        .slice(0, originalsKept),
    },
    exports: listOf(exports)
      .flatMap((entry) => normalizeExport(entry) ?? [])
      .slice(-exportsKept),
    exportError: errorText(state.exportError, scrub),
    merrit: normalizeMerrit(state.merrit),
  }
  return { kind: 'remake', stage, title: cutText(document.title, 2_000), state: normalized }
}

function normalizeWork(value: unknown): RemakeWork | null {
  if (!isRecord(value) || typeof value.title !== 'string') return null
  const files = listOf(value.files).flatMap((file) => normalizeWorkFile(file) ?? [])
  // A stored number goes before the length of the list, so the count may differ from the files
  // that are left. Without one, three files of which one has no video_id count as 2.
  const fileCount = numberOrNull(value.fileCount) === null ? files.length : countOf(value.fileCount)
  return { title: value.title.slice(0, 1_000), fileCount, files }
}

function normalizeWorkFile(value: unknown): WorkFile | null {
  if (!isRecord(value) || typeof value.video_id !== 'string') return null
  const file_path = cutText(value.file_path, 4_000)
  // An entry that leads to no file is of no use, whereas a missing file_name is tolerated.
  if (file_path === '') return null
  return { video_id: value.video_id.slice(0, 200), file_name: cutText(value.file_name, 1_000), file_path }
}

/** The matched original, without what the library tells anew each time it is asked. */
function normalizeOriginal(value: unknown): JsonRecord | null {
  if (!isRecord(value) || !hasSegments(value)) return null
  const segments = recordsOf(value.segments, (segment) => typeof segment.video_id === 'string')
  // The spread keeps all other fields of the original as they were stored; segments must come
  // after it to replace the old list.
  return { ...value, segments: segments.map(withoutLibraryFields) }
}

function withoutLibraryFields(segment: JsonRecord): JsonRecord {
  // Taking the fields apart makes a copy without the named ones, so the caller's segment stays
  // unchanged.
  const { video_title, channel_title, youtube_url, file_missing, ...kept } = segment
  // Only shared segments also lose source_duration_seconds; a private one, or one with no source,
  // keeps it.
  if (kept.source !== 'shared') return kept
  const { source_duration_seconds, ...shared } = kept
  return shared
}

function normalizeOriginalFile(value: unknown): OriginalFileEntry | null {
  if (!isRecord(value) || typeof value.video_id !== 'string') return null
  return {
    video_id: value.video_id.slice(0, 200),
    file_name: cutText(value.file_name, 1_000),
    size: numberOrNull(value.size),
    mtime: numberOrNull(value.mtime),
    headTailSha: cutTextOrNull(value.headTailSha, 64),
  }
}

function normalizeExport(value: unknown): RemakeExportEntry | null {
  if (!isRecord(value)) return null
  const target = remakeExportTargets.find((known) => known === value.target)
  const at = cutText(value.at, 64)
  // An export needs a known target and a time. The destination may be null, and a missing style is
  // read as an empty record.
  if (!target || at === '') return null
  const style = recordIf(value.style) ?? {}
  return {
    target,
    dest: cutText(value.dest, 4_000) || null,
    at,
    warnings: cutTexts(value.warnings),
    style: {
      ttsProvider: cutTextOrNull(style.ttsProvider, 200),
      ttsVoice: cutTextOrNull(style.ttsVoice, 500),
      ttsSpeed: numberOrNull(style.ttsSpeed),
      naLines: countOf(style.naLines),
      cutMedia: countOf(style.cutMedia),
      hasLayout: style.hasLayout === true,
    },
  }
}

function normalizeMerrit(value: unknown): MerritBoard | null {
  if (!isRecord(value)) return null
  const { status, lineQueries, basis } = value
  // In lineQueries and basis the position stands for the line, so a bad entry is replaced and not
  // removed: queries of 3, -1, 7 become 3, 0, 7. Either list stays absent if no array was stored.
  return {
    status: status === 'running' || status === 'done' || status === 'error' ? status : 'idle',
    items: recordsOf(value.items, isMerritItem),
    queries: cutTexts(value.queries),
    warnings: cutTexts(value.warnings),
    cut: listOf(value.cut).flatMap((pair) => {
      const [line, item, ...more] = listOf(pair)
      // Exactly two parts are allowed: a line of 3 with a sound item passes, but a line of -1, a
      // missing item or a third part drops the pair.
      const isPair = isLineIndex(line) && isRecord(item) && isMerritItem(item) && more.length === 0
      return isPair ? [[line, item] as const] : []
    }),
    ...(Array.isArray(lineQueries) && {
      lineQueries: listOf(lineQueries)
        .slice(0, merritLinesMax)
        .map((query) => (isLineIndex(query) && query <= 1_000 ? query : 0)),
    }),
    ...(Array.isArray(basis) && {
      basis: listOf(basis)
        .slice(0, merritLinesMax)
        .map((text) => cutText(text, 2_000)),
    }),
  }
}

function isMerritItem({ id, kind, url }: JsonRecord): boolean {
  return typeof id === 'string' && (kind === 'video' || kind === 'image') && typeof url === 'string'
}

/**
 * Zero is a valid line; fractions, NaN and infinities are not.
 */
function isLineIndex(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 0
}
