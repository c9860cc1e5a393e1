import { recordOf, textOrNull } from '../json-fields.ts'
import { flag, list, number, numberOrNull, oneOf, type Reader, range, shape, text } from '../json-shape.ts'

/** Where the pieces of a short clip come from. */
export interface SearchResult<Segment = MatchSegment> {
  readonly segments: readonly Segment[]
  /** Share of the clip that the segments cover, 0 to 1. */
  readonly match_coverage: number
  /** Stretches of the clip, in seconds, for which no original was found. */
  readonly unmatched_ranges: readonly (readonly [number, number])[]
  readonly verdict: 'none' | 'tentative' | 'confident'
  /** "visual" when the match was made by picture. */
  readonly found_by: string | null
  readonly duration_ms: number
}

/** One matched piece as the runner finds it. */
export interface FoundSegment {
  /** A film of this computer's library, or a video of a shared channel. */
  readonly source: 'private' | 'shared'
  readonly video_id: string
  readonly shorts_range: readonly [number, number]
  readonly original_range: readonly [number, number]
  readonly confidence: number
  readonly matched_chunks: number
  /** Placed by the original's subtitle file instead of sound or picture. */
  readonly from_subtitle?: boolean
}

/** A piece with what the screens show of its original. */
export interface MatchSegment extends FoundSegment {
  readonly file_path: string | null
  readonly file_name: string | null
  /** Null when the library no longer knows the film. */
  readonly file_missing?: boolean | null
  readonly source_duration_seconds: number | null
  readonly video_title?: string | null
  readonly channel_title?: string | null
  /** The shared video's page, at the second where the piece starts. */
  readonly youtube_url?: string
}

const readFoundSegment = shape<FoundSegment>({
  source: oneOf('shared', 'private'),
  video_id: text,
  shorts_range: range,
  original_range: range,
  confidence: number,
  matched_chunks: number,
  from_subtitle: flag,
})

export const readSearchResult: Reader<SearchResult<FoundSegment>> = shape<SearchResult<FoundSegment>>({
  segments: list(readFoundSegment),
  match_coverage: number,
  unmatched_ranges: list(range),
  verdict: oneOf('tentative', 'none', 'confident'),
  found_by: textOrNull,
  duration_ms: number,
})

/** A match out of a stored record: what the library knew of each film may be missing. */
export const readStoredMatch: Reader<SearchResult> = (value) => {
  const found = readSearchResult(value)
  const segments = found.segments.map((segment) => {
    const { file_path, file_name, source_duration_seconds } = recordOf(segment)
    return {
      ...segment,
      file_path: textOrNull(file_path),
      file_name: textOrNull(file_name),
      source_duration_seconds: numberOrNull(source_duration_seconds),
    }
  })
  return { ...found, segments }
}
