import type { OriginalClip } from '../../../common/production/remake-export.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'

const partialBelowPct = 60

const weight = ({ confidence, matched_chunks }: MatchSegment) => confidence * matched_chunks

/** The pieces of the original for an export, the surest first where two begin together. The verdict is the caller's. */
export function matchedClips(match: SearchResult | null): readonly OriginalClip[] | null {
  if (!match?.segments.length) return null
  return match.segments
    .toSorted((one, other) => one.shorts_range[0] - other.shorts_range[0] || weight(other) - weight(one))
    .map((segment) => ({
      source: segment.source,
      ...originalOf(segment),
      start_sec: segment.original_range[0],
      end_sec: segment.original_range[1],
      shorts_start: segment.shorts_range[0],
      shorts_end: segment.shorts_range[1],
    }))
}

function originalOf({ source, video_id, file_path }: MatchSegment): Pick<OriginalClip, 'url' | 'file_path'> {
  if (source === 'shared') return { url: `https://www.youtube.com/watch?v=${video_id}` }
  return file_path ? { file_path } : {}
}

/** How much of the short was found, in percent. */
export function matchCoverage(match: Pick<SearchResult, 'match_coverage'> | null): {
  readonly pct: number
  readonly partial: boolean
} {
  const pct = Math.round((match?.match_coverage ?? 0) * 100)
  return { pct, partial: pct < partialBelowPct }
}
