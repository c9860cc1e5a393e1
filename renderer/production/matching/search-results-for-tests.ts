import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'

/** A piece of a short that comes from the same second of the film "film". */
export function pieceOf(shorts_range: readonly [number, number], more: Partial<MatchSegment> = {}): MatchSegment {
  return {
    source: 'private',
    video_id: 'film',
    shorts_range,
    original_range: shorts_range,
    confidence: 0.9,
    matched_chunks: 2,
    file_path: '/films/film.mp4',
    file_name: 'film.mp4',
    source_duration_seconds: 3_600,
    ...more,
  }
}

export function matchOf(segments: readonly MatchSegment[], more: Partial<SearchResult> = {}): SearchResult {
  return {
    segments,
    match_coverage: 1,
    unmatched_ranges: [],
    verdict: 'confident',
    found_by: 'audio',
    duration_ms: 0,
    ...more,
  }
}
