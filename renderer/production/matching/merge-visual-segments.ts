import { gapsBetween, type Interval, mergeIntervals, totalLength } from '../../../common/intervals.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'

const overlapSec = 0.5
const confidentCoverage = 0.2
const confidentSegments = 5

/** Adds what another search found in the stretches of the clip that the first one left open. */
export function mergeVisualSegments(base: SearchResult, extra: SearchResult): SearchResult {
  const taken = base.segments.map((segment) => segment.shorts_range)
  const added = extra.segments.filter(({ shorts_range }) => !taken.some((range) => overlaps(range, shorts_range)))
  if (added.length === 0) return base
  const segments = [...base.segments, ...added].sort((one, other) => one.shorts_range[0] - other.shorts_range[0])
  const clipSec = totalLength(mergeIntervals(taken)) + totalLength(base.unmatched_ranges)
  const covered = mergeIntervals(segments.map((segment) => segment.shorts_range))
  const coverage = clipSec > 0 ? Math.min(1, Math.max(0, totalLength(covered) / clipSec)) : base.match_coverage
  const isConfident = coverage >= confidentCoverage || segments.length >= confidentSegments
  return {
    ...base,
    segments,
    match_coverage: coverage,
    unmatched_ranges: gapsBetween(covered, clipSec),
    verdict: isConfident ? 'confident' : base.verdict,
  }
}

function overlaps(one: Interval, other: Interval): boolean {
  return Math.min(one[1], other[1]) - Math.max(one[0], other[0]) > overlapSec
}
