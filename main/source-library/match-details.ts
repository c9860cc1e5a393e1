/*
 * Fills in what a screen shows beside a search match, by looking its video up in one of two maps.
 * A private match takes its details from the films, any other source from the shared videos, plus
 * a YouTube link. A video that its map lacks gives nulls instead of an error.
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
 * Six chunks count as 60 seconds; a film with no chunks gets null, not zero.
 */
const secondsOfChunk = 10

/** Adds to a matched piece what the screens show of its original. */
export function withMatchDetails(
  segment: FoundSegment,
  films: ReadonlyMap<string, KnownFilm>,
  sharedVideos: ReadonlyMap<string, SharedVideo>,
): MatchSegment {
  if (segment.source === 'private') {
    const film = films.get(segment.video_id)
    return {
      ...segment,
      file_path: film?.file_path ?? null,
      file_name: film ? basename(film.file_path) : null,
      source_duration_seconds: film && film.chunks > 0 ? film.chunks * secondsOfChunk : null,
      file_missing: film?.missing ?? null,
    }
  }
  const video = sharedVideos.get(segment.video_id)
  // The link takes whole seconds from zero up: 12.7 becomes 12, and -0.4 becomes 0.
  const start = Math.max(0, Math.floor(segment.original_range[0]))
  return {
    ...segment,
    file_path: null,
    file_name: null,
    video_title: video?.title ?? null,
    channel_title: video?.channel_title ?? null,
    youtube_url: `https://www.youtube.com/watch?v=${segment.video_id}&t=${start}s`,
    source_duration_seconds: video?.duration_seconds ?? null,
  }
}
