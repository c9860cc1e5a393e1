import { type ReferenceFormRow, trimmedOrNull } from '../../../common/archive/chat-export.ts'
import { linkVideoId, typeOfLink } from '../../../common/archive/reference-link.ts'
import { referenceBucket, usualScore } from '../../../common/archive/taxonomy.ts'
import { parseJson } from '../../../common/json-fields.ts'
import { shape, text } from '../../../common/json-shape.ts'
import type { ReferenceDraft, ReferenceItem } from '../../../common/references/reference-records.ts'
import { fieldsOf, ownItemOf } from './detail-form.ts'

/** The entry for one new video. */
export interface NewReference {
  readonly url: string
  readonly title: string
  readonly bucket: string
  readonly yt_type: string
  readonly country: string
  readonly category: string
  readonly subtype: string
  readonly score: string
  readonly feature: string
  readonly comment: string
}

const emptyReference: NewReference = {
  url: '',
  title: '',
  bucket: referenceBucket,
  yt_type: '쇼츠',
  country: '',
  category: '',
  subtype: '',
  score: usualScore,
  feature: '',
  comment: '',
}

const readEntry = shape<NewReference>({
  url: text,
  title: text,
  bucket: text,
  yt_type: text,
  country: text,
  category: text,
  subtype: text,
  score: text,
  feature: text,
  comment: text,
})

/** An entry as a text to keep it by; empty when nothing has been filled in. */
export function entryText(entry: NewReference): string {
  const kept = JSON.stringify(entry)
  return kept === JSON.stringify(emptyReference) ? '' : kept
}

export const entryOfText = (kept: string): NewReference => (kept ? readEntry(parseJson(kept)) : emptyReference)

/** Most links say whether they lead to a short. */
export function withLink(entry: NewReference, url: string): NewReference {
  const isTelling = url.includes('/shorts/') || url.includes('watch?v=')
  return { ...entry, url, yt_type: isTelling ? typeOfLink(url) : entry.yt_type }
}

export function referenceFromRow(row: ReferenceFormRow): NewReference {
  return {
    url: row.url.trim(),
    title: row.title.trim(),
    bucket: referenceBucket,
    yt_type: typeOfLink(row.url),
    country: row.country.trim(),
    category: row.category.trim(),
    subtype: row.subtype.trim(),
    score: row.score || usualScore,
    feature: row.feature.trim(),
    comment: row.comment.trim(),
  }
}

/** What keeps the entry from being saved; null when nothing does. */
export function newReferenceProblem({ url, title }: NewReference): string | null {
  if (!url.trim() || !title.trim()) return '유튜브 링크와 제목을 입력해 주세요.'
  return linkVideoId(url.trim()) ? null : '유효한 유튜브 링크가 아닙니다 (영상 ID를 찾을 수 없습니다).'
}

export function newReferenceItem(entry: NewReference): ReferenceDraft {
  const url = entry.url.trim()
  return {
    ...entry,
    video_id: linkVideoId(url),
    url,
    title: entry.title.trim().normalize('NFC'),
    country: entry.country || null,
    category: entry.category || null,
    subtype: entry.subtype || null,
    feature: trimmedOrNull(entry.feature),
    comment: trimmedOrNull(entry.comment),
  }
}

/**
 * The video is saved already: only what was filled in here is laid over what is stored. What the form says by itself
 * counts as not filled in.
 */
export function addedToStored(entry: NewReference, stored: ReferenceItem): ReferenceDraft {
  const { url, title, score, ...details } = entry
  const usual: readonly string[] = ['', referenceBucket, emptyReference.yt_type, typeOfLink(url)]
  const filled = Object.fromEntries(Object.entries(details).filter(([, value]) => !usual.includes(value.trim())))
  const item = ownItemOf(stored, { ...fieldsOf(stored), ...filled })
  return { ...item, title: title.trim() || stored.title, score: score === usualScore ? stored.score : score }
}
