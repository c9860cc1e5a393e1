import { gapsBetween, mergeIntervals, totalLength } from '../../../common/intervals.ts'
import { audioCoverageThreshold, hasSearchMatch } from '../../../common/search/search-match.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import { cleanInvokeError } from '../../kit/texts/error-text.ts'
import { longestPrivateSource, searchAudioThenVisual } from './clip-search.ts'
import { shortSeconds } from './match-segments.ts'
import { mergeVisualSegments } from './merge-visual-segments.ts'

/** A film of the library to look in. */
export interface ChosenFilm {
  readonly video_id: string
  readonly file_path: string
}

/** The ways to search for the original of one reference short. */
export interface OriginalMatchers {
  readonly matchFile: (request: ChosenFilm & { readonly url: string }) => Promise<SearchResult>
  readonly searchAudio: () => Promise<SearchResult>
  readonly searchVisual: () => Promise<SearchResult>
}

export interface FoundOriginal {
  /** May be one without a match. */
  readonly result: SearchResult | null
  readonly error: string | null
}

const originalSearchOptions = { fillCoverage: true, dropWeakCloudVisual: true }

/**
 * Looks for the film that a reference short was cut from: in the one that the user chose, else in the whole library, of
 * which only chosen films count. Never fails; the error says why nothing could be found.
 */
export async function findOriginal(
  url: string,
  films: readonly ChosenFilm[],
  { matchFile, searchAudio, searchVisual }: OriginalMatchers,
): Promise<FoundOriginal> {
  try {
    const [film, ...others] = films
    if (film && others.length === 0) return { result: await matchFile(matchRequest(url, film)), error: null }
    const found = await searchAudioThenVisual(searchAudio, searchVisual, undefined, originalSearchOptions)
    const error = hasSearchMatch(found.result) ? null : (found.audioError ?? null)
    return { result: await improveCoverage(url, restrictMatchToFiles(found.result, films), matchFile), error }
  } catch (failure) {
    return { result: null, error: cleanInvokeError(failure) }
  }
}

const matchRequest = (url: string, { video_id, file_path }: ChosenFilm) => ({ url, video_id, file_path })

/** Drops what was found in other films than the chosen ones; none chosen allows all. */
export function restrictMatchToFiles(match: SearchResult, films: readonly ChosenFilm[]): SearchResult {
  if (films.length === 0) return match
  const chosen = new Set(films.map((film) => film.video_id))
  const segments = match.segments.filter((segment) => chosen.has(segment.video_id))
  if (segments.length === match.segments.length) return match
  const matchedSec = totalLength(match.segments.map(rangeInShort))
  const keptRanges = segments.map(rangeInShort)
  return {
    ...match,
    segments,
    match_coverage: matchedSec > 0 ? (match.match_coverage * totalLength(keptRanges)) / matchedSec : 0,
    // The short is still as long as before.
    unmatched_ranges: gapsBetween(mergeIntervals(keptRanges), shortSeconds(match)),
    verdict: segments.length > 0 ? match.verdict : 'none',
  }
}

const rangeInShort = (segment: MatchSegment) => segment.shorts_range

/** Compares a short that is mostly unexplained with the film that explains most of it, second by second. */
export async function improveCoverage(
  url: string,
  match: SearchResult,
  matchFile: OriginalMatchers['matchFile'],
): Promise<SearchResult> {
  const film = longestPrivateSource(match)
  if (!film || !hasSearchMatch(match) || match.match_coverage >= audioCoverageThreshold) return match
  const closer = await matchFile(matchRequest(url, film)).catch(() => null)
  if (!closer || !hasSearchMatch(closer)) return match
  const merged = mergeVisualSegments(closer, match)
  return merged.match_coverage > match.match_coverage ? merged : match
}
