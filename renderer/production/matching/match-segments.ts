import { gapsBetween, type Interval, mergeIntervals, totalLength } from '../../../common/intervals.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'

const overlapSlackSec = 0.25

function rangesOverlap([start, end]: Interval, [otherStart, otherEnd]: Interval): boolean {
  return otherEnd - start > overlapSlackSec && end - otherStart > overlapSlackSec
}

export interface MergeOptions {
  /**
   * Within a piece that is matched already, another place of the same film counts when it lies at least this far from
   * where the piece puts it. Without it, whatever is matched already stays as it is.
   */
  readonly keepInteriorDeviationSec?: number
}

/** Adds script lines that were found in the original to the pieces that were matched before. */
export function mergeSegments(
  kept: readonly MatchSegment[],
  extra: readonly MatchSegment[],
  { keepInteriorDeviationSec }: MergeOptions = {},
): readonly MatchSegment[] {
  if (extra.length === 0) return kept
  const merged = [...kept]
  for (const segment of extra.toSorted(byStart)) {
    const around = merged.filter((other) => rangesOverlap(segment.shorts_range, other.shorts_range))
    const deviates =
      keepInteriorDeviationSec !== undefined &&
      around.every(({ from_subtitle, file_path }) => !from_subtitle && file_path === segment.file_path) &&
      Math.min(...around.map((other) => deviation(segment, other))) >= keepInteriorDeviationSec
    if (around.length === 0 || deviates) merged.push(segment)
  }
  return merged.sort(byStart)
}

const byStart = (one: MatchSegment, other: MatchSegment) => one.shorts_range[0] - other.shorts_range[0]

/** Seconds between where the segment lies in the film and where the other one would put it. */
function deviation(segment: MatchSegment, other: MatchSegment): number {
  const implied = other.original_range[0] + segment.shorts_range[0] - other.shorts_range[0]
  return Math.abs(segment.original_range[0] - implied)
}

/** The length of the short, as far as a match tells it. */
export function shortSeconds({ segments, unmatched_ranges }: SearchResult): number {
  const ranges = [...segments.map((segment) => segment.shorts_range), ...unmatched_ranges]
  return Math.max(0, ...ranges.map(endOf))
}

const endOf = ([, end]: Interval) => end

export function withSegments(match: SearchResult, segments: readonly MatchSegment[]): SearchResult {
  const known = shortSeconds(match)
  if (known === 0) return { ...match, segments }
  const covered = mergeIntervals(segments.map((segment) => segment.shorts_range))
  const total = Math.max(known, ...covered.map(endOf))
  return {
    ...match,
    segments,
    match_coverage: Math.min(1, Math.max(0, totalLength(covered) / total)),
    unmatched_ranges: gapsBetween(covered, total),
  }
}
