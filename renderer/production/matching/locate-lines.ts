/*
 * Completes a match with script lines located in a film. Both ways take the private film that
 * explains most of the clip, have the caller's `locate` look for the reference lines in it, and
 * pass the answer to withLocated for merging. Where there is no such film, or nothing new is
 * found, the match comes back as it was; a rejection of `locate` goes through to the caller.
 */
import { pathBaseName } from '../../../common/path-parts.ts'
import type { LocatedLines, ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import type { Desktop } from '../../kit/service/desktop-context.ts'
import { longestPrivateSource } from './clip-search.ts'
import { type MergeOptions, mergeSegments, withSegments } from './match-segments.ts'
import { matchedClips } from './matched-clips.ts'
import { referenceLines } from './reference-lines.ts'

export interface LocateRequest {
  readonly url: string
  readonly extract: ReferenceExtract
  readonly match: SearchResult
}

/** Whoever locates them adds the run. */
type Unordered<Name extends 'modeCSrtLocate' | 'modeCSttLocate'> = Omit<Parameters<Desktop[Name]>[0], 'run_token'>

/**
 * Finds the lines of the reference in the film that explains most of it, and fills with them what the match has left
 * open: by the film's subtitle file where the user has one, else by listening.
 */
export async function locateLinesBySubtitles(
  locate: (request: Unordered<'modeCSrtLocate'>) => Promise<LocatedLines>,
  { url, extract, match }: LocateRequest,
  srt_path: string,
): Promise<SearchResult> {
  const film = longestPrivateSource(match)
  if (!film) return match
  const request = { srt_path, lines: referenceLines(extract), ...film, url }
  return withLocated(match, film.file_path, await locate(request))
}

export async function locateLinesBySpeech(
  locate: (request: Unordered<'modeCSttLocate'>) => Promise<LocatedLines>,
  { url, extract, match }: LocateRequest,
  merging: MergeOptions,
): Promise<SearchResult> {
  const film = longestPrivateSource(match)
  const original_clips = matchedClips(match)
  // Both are needed for the request, so without either of them `locate` isn't called at all.
  if (!film || !original_clips) return match
  const request = { lines: referenceLines(extract), ...film, url, original_clips }
  return withLocated(match, film.file_path, await locate(request), merging)
}

function withLocated(
  match: SearchResult,
  file_path: string,
  located: LocatedLines,
  options?: MergeOptions,
): SearchResult {
  // The path has to be set before merging, because mergeSegments compares it to tell whether an
  // overlapping piece belongs to the same film.
  const found = located.segments.map(
    (segment): MatchSegment => ({
      ...segment,
      file_path,
      file_name: pathBaseName(file_path),
      source_duration_seconds: null,
    }),
  )
  const segments = mergeSegments(match.segments, found, options)
  // Merging only ever adds, so an equal count means that nothing was new, and the coverage the
  // match came with is kept. With three pieces and one line added, coverage and open ranges are
  // worked out anew.
  return segments.length === match.segments.length ? match : withSegments(match, segments)
}
