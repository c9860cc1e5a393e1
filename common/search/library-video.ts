import { textOrNull } from '../json-fields.ts'
import { list, number, type Reader, shape, text, words } from '../json-shape.ts'

/** A film or sound file of this computer that clips can be traced back to. */
export interface LibraryVideo {
  /** The runner's id of the analysed file. */
  readonly local_video_id: string
  readonly file_name: string
  readonly file_path: string
  /**
   * "indexing": found by sound, and its picture index is being prepared. "completed": both are ready, or `error` says why
   * the picture index is not. Anything else is in no search.
   */
  readonly status: string
  /** Pieces of the sound index, 10 seconds each. */
  readonly chunks: number
  readonly indexed_at: string
  readonly error: string | null
}

export type ListedLibraryVideo = LibraryVideo & {
  /** No file lies at the path any more. */
  readonly file_missing: boolean
}

export const readLibraryVideo: Reader<LibraryVideo> = shape<LibraryVideo>({
  local_video_id: text,
  file_name: words,
  file_path: text,
  status: text,
  chunks: number,
  indexed_at: text,
  error: textOrNull,
})

export interface IndexedVideo {
  readonly local_video_id: string
  readonly chunks: number
}

export const readIndexedVideo: Reader<IndexedVideo> = shape<IndexedVideo>({ local_video_id: text, chunks: number })

/** A channel of the video platform whose videos are in the shared index. */
export interface ChannelSubscription {
  readonly channel_id: string
  readonly title: string
  readonly avatar_url: string
}

export const readChannelSubscriptions: Reader<readonly ChannelSubscription[]> = list(
  shape<ChannelSubscription>({ channel_id: text, title: words, avatar_url: text }),
)

export interface ChannelSubscribed {
  /** Videos that are now waiting to be analysed. */
  readonly newly_queued: readonly unknown[]
  /** Videos that could be searched already. */
  readonly already_indexed: readonly unknown[]
  readonly shorts_excluded: number
}

const anything: Reader<unknown> = (value) => value

export const readChannelSubscribed: Reader<ChannelSubscribed> = shape<ChannelSubscribed>({
  newly_queued: list(anything),
  already_indexed: list(anything),
  shorts_excluded: number,
})

/** How many of a channel's videos are in a status. */
export interface ChannelProgress {
  readonly status: string
  readonly n: number
}

export const readChannelProgress: Reader<readonly ChannelProgress[]> = list(
  shape<ChannelProgress>({ status: text, n: number }),
)

export type ProgressOfChannel = ChannelProgress & { readonly channel_id: string }

export const readProgressOfChannels: Reader<readonly ProgressOfChannel[]> = list(
  shape<ProgressOfChannel>({ channel_id: text, status: text, n: number }),
)
