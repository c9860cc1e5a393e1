import { textsOf } from '../json-fields.ts'
import { list, number, oneOf, type Reader, shape, text, words } from '../json-shape.ts'

/** A picture or clip that was found for a script. What is not known of it is empty. */
export type MediaItem = {
  readonly id: string
  readonly kind: 'image' | 'video'
  readonly url: string
  readonly title: string
  /** The search words that found it. */
  readonly query: string
  /** Address of a small picture of it. */
  readonly thumb: string
  /** Where it was found: a name, and the host. */
  readonly source: string
  readonly domain: string
  readonly path: string
  readonly video_id: string
  readonly channel: string
  /** Length of a clip, in seconds and as it is shown. */
  readonly duration: number
  readonly duration_text: string
}

export const readMediaItem: Reader<MediaItem> = shape<MediaItem>({
  id: text,
  kind: oneOf('image', 'video'),
  url: text,
  title: words,
  query: words,
  thumb: text,
  source: text,
  domain: text,
  path: text,
  video_id: text,
  channel: words,
  duration: number,
  duration_text: text,
})

/** What a search for materials answers. */
export interface FoundMaterials {
  readonly items: readonly MediaItem[]
  readonly queries: readonly string[]
  /** For each line that says something the number of its query, counted from 1; 0 for none. */
  readonly line_queries: readonly number[]
  readonly warnings: readonly string[]
}

export const readFoundMaterials: Reader<FoundMaterials> = shape<FoundMaterials>({
  items: list(readMediaItem),
  queries: textsOf,
  line_queries: list(number),
  warnings: textsOf,
})
