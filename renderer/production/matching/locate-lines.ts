import { pathBaseName } from '../../../common/path-parts.ts'
import type { LocatedLines, ReferenceExtract } from '../../../common/production/remake-script.ts'
import type { MatchSegment, SearchResult } from '../../../common/search/search-result.ts'
import type { Desktop } from '../../kit/desktop-context.ts'
import { longestPrivateSource } from '../../search/clip-search.ts'
import { type MergeOptions, mergeSegments, withSegments } from './match-segments.ts'
import { matchedClips } from './matched-clips.ts'
import { referenceLines } from './reference-lines.ts'

export interface LocateRequest {
  readonly member: string
  readonly url: string
  readonly extract: ReferenceExtract
  readonly match: SearchResult
}

/**
 * Finds the lines of the reference in the film that explains most of it, and fills with them what the match has left
 * open: by the film's subtitle file where the user has one, else by listening.
 */
export async function locateLinesBySubtitles(
  bridge: Pick<Desktop, 'modeCSrtLocate'>,
  { url, extract, match }: LocateRequest,
  srt_path: string,
): Promise<SearchResult> {
  const film = longestPrivateSource(match)
  if (!film) return match
  const request = { srt_path, lines: referenceLines(extract), ...film, url }
  return withLocated(match, film.file_path, await bridge.modeCSrtLocate(request))
}

export async function locateLinesBySpeech(
  bridge: Pick<Desktop, 'modeCSttLocate'>,
  { member, url, extract, match }: LocateRequest,
): Promise<SearchResult> {
  const film = longestPrivateSource(match)
  const original_clips = matchedClips(match)
  if (!film || !original_clips) return match
  const request = { lines: referenceLines(extract), ...film, url, original_clips, agent_id: member }
  const isVariety = member === 'vadivuv'
  const located = await bridge.modeCSttLocate(isVariety ? { ...request, ...varietySearch } : request)
  return withLocated(match, film.file_path, located, isVariety ? { keepInteriorDeviationSec: 1 } : {})
}

/** Variety shows cut back and forth within a scene, so the runner looks at everything. */
const varietySearch = { screen_budget_sec: 0, voice_full_tail: true, screen_shared_grid: true }

function withLocated(
  match: SearchResult,
  file_path: string,
  located: LocatedLines,
  options?: MergeOptions,
): SearchResult {
  const found = located.segments.map(
    (segment): MatchSegment => ({
      ...segment,
      file_path,
      file_name: pathBaseName(file_path),
      source_duration_seconds: null,
    }),
  )
  const segments = mergeSegments(match.segments, found, options)
  return segments.length === match.segments.length ? match : withSegments(match, segments)
}
