/*
 * Joins search matches with what is known of the videos they come from, looked up by video_id.
 * Private segments get their details from the library's films, the others from the shared videos;
 * where nothing is known, the details are null and the segment stays in the list.
 */
import { basename } from 'node:path'
import type { LibraryVideo } from '../../common/search/library-video.ts'
import type { FoundSegment, MatchSegment } from '../../common/search/search-result.ts'

/** A shared video as the search service describes it. */
export interface SharedVideo {
  readonly video_id: string
  readonly title: string
  readonly channel_title: string
  readonly duration_seconds: number | null
}

export type KnownFilm = Pick<LibraryVideo, 'file_path' | 'chunks'> & { readonly missing: boolean }

/**
 * Turns a film's chunk count into an approximate length: 42 chunks give 420 seconds, while 0
 * chunks give null and not a length of zero.
 */
const secondsOfChunk = 10

/** Adds to the matched pieces what the screens show of their originals. */
export function decorateSegments(
  segments: readonly FoundSegment[],
  films: ReadonlyMap<string, KnownFilm>,
  sharedVideos: ReadonlyMap<string, SharedVideo>,
): readonly MatchSegment[] {
  return segments.map((segment) =>
    segment.source === 'private'
      ? { ...segment, ...filmDetails(films.get(segment.video_id)) }
      : { ...segment, ...videoDetails(segment, sharedVideos.get(segment.video_id)) },
  )
}

function filmDetails(film: KnownFilm | undefined) {
  return {
    file_path: film?.file_path ?? null,
    file_name: film ? basename(film.file_path) : null,
    source_duration_seconds: film && film.chunks > 0 ? film.chunks * secondsOfChunk : null,
    file_missing: film?.missing ?? null,
  }
}

function videoDetails({ video_id, original_range }: FoundSegment, video: SharedVideo | undefined) {
  // The link takes whole seconds from zero up: a start of 83.7 becomes t=83s, and -0.4 becomes
  // t=0s.
  const start = Math.max(0, Math.floor(original_range[0]))
  return {
    file_path: null,
    file_name: null,
    video_title: video?.title ?? null,
    channel_title: video?.channel_title ?? null,
    youtube_url: `https://www.youtube.com/watch?v=${video_id}&t=${start}s`,
    source_duration_seconds: video?.duration_seconds ?? null,
  }
}
