import { recordOf, textOrNull } from '../json-fields.ts'
import { flag, list, number, oneOf, type Reader, shape, text, words } from '../json-shape.ts'

const notUnderstood = '서버가 보낸 답을 읽지 못했어요 — 조금 뒤 다시 해 주세요.'

/** Whatever is no list, such as a page that says that the service is being looked after, is no empty list either. */
function listed<T>(read: Reader<T>): Reader<readonly T[]> {
  return (value) => {
    if (value === null || value === undefined) return []
    if (!Array.isArray(value)) throw new Error(notUnderstood)
    return value.map(read)
  }
}

/** The five levels by which the archive sorts its videos, from the widest down. */
export const taxonomyLevels = ['bucket', 'yt_type', 'country', 'category', 'subtype'] as const
export type TaxonomyLevel = (typeof taxonomyLevels)[number]

type Classification = { readonly [Level in TaxonomyLevel]: string | null }

/** A saved video as the account sees it. */
export interface ReferenceItem extends Classification {
  readonly id: string
  /** Empty for items that only have a link. */
  readonly video_id: string
  readonly url: string
  readonly title: string
  readonly score: string
  /** What is particular about the video. */
  readonly feature: string | null
  readonly comment: string | null
  /** YYYY-MM-DD */
  readonly ref_date: string
  readonly favorite: boolean
  /** "mine": saved by the account. "base": from the list that all accounts share. */
  readonly origin: 'base' | 'mine'
  readonly created_by: string
  readonly created_at: string
  readonly updated_at: string
}

/** The account's own view of a shared item. Null empties a field. */
export type ReferenceOverlay = Partial<
  Classification & { readonly [Name in 'score' | 'feature' | 'comment']: string | null }
>

/** An item to save. The account's own items are told apart by their video, so saving one again changes it. */
export type ReferenceDraft = ReferenceOverlay & {
  readonly video_id: string
  readonly url: string
  readonly title: string
  readonly ref_date?: string | null
  readonly favorite?: boolean
}

export const readReferenceItems: Reader<readonly ReferenceItem[]> = listed(
  shape<ReferenceItem>({
    id: text,
    video_id: text,
    url: text,
    title: words,
    bucket: textOrNull,
    yt_type: textOrNull,
    country: textOrNull,
    category: textOrNull,
    subtype: textOrNull,
    score: text,
    feature: textOrNull,
    comment: textOrNull,
    ref_date: text,
    favorite: flag,
    origin: oneOf('base', 'mine'),
    created_by: text,
    created_at: text,
    updated_at: text,
  }),
)

/** A value that the account added to a level, or hid from it. */
export interface TaxonomyEntry {
  readonly kind: string
  readonly value: string
  readonly hidden: boolean
}

export const readTaxonomy: Reader<readonly TaxonomyEntry[]> = listed(
  shape<TaxonomyEntry>({ kind: text, value: text, hidden: flag }),
)

export interface ReferenceMemo {
  readonly id: string | number
  readonly reference_id: string
  readonly text: string
  readonly created_at: string
}

const memoId: Reader<string | number> = (value) => (typeof value === 'number' ? value : text(value))

export const readReferenceMemos: Reader<readonly ReferenceMemo[]> = listed(
  shape<ReferenceMemo>({ id: memoId, reference_id: text, text, created_at: text }),
)

export interface ReferencesSaved {
  readonly inserted: number
  /** Videos that the account had saved before. */
  readonly skipped: number
  readonly errors: number
  /** The failed ones by their place in the sent list. */
  readonly failed: readonly { readonly idx: number; readonly video_id: string; readonly error: string }[]
}

const readSaved = shape<ReferencesSaved>({
  inserted: number,
  skipped: number,
  errors: number,
  failed: list(shape<ReferencesSaved['failed'][number]>({ idx: number, video_id: text, error: text })),
})

export const readReferencesSaved: Reader<ReferencesSaved> = (value) => {
  if (typeof recordOf(value).inserted !== 'number') throw new Error(notUnderstood)
  return readSaved(value)
}

export interface FollowedChannel {
  readonly channel_id: string
  readonly title: string
  readonly channel_url: string
  readonly avatar_url: string
}

const readChannel = shape<FollowedChannel>({ channel_id: text, title: words, channel_url: text, avatar_url: text })

export const readFollowedChannel: Reader<FollowedChannel> = readChannel
export const readFollowedChannels: Reader<readonly FollowedChannel[]> = listed(readChannel)

/** An upload of a channel, as the video platform lists it. */
export interface ChannelVideo {
  readonly videoId: string
  readonly url: string
  readonly title: string
  readonly thumbnailUrl: string
  readonly viewCount: number
  readonly durationSec: number
  readonly publishedAt: string
}
