import type { ReferenceDraft } from '../references/reference-records.ts'
import { isYoutubeLink, linkVideoId, typeOfLink } from './reference-link.ts'
import { referenceBucket, usualScore } from './taxonomy.ts'

/**
 * Videos that users have collected in a messenger's chat: a line with a title and a link, and under it one that sorts the
 * video, as "정치/한국/밈형".
 */

export interface ChatExportRow {
  readonly video_id: string
  readonly url: string
  readonly title: string
  readonly yt_type: string
  readonly category: string
  readonly country: string
  readonly subtype: string
  readonly feature: string
  readonly comment: string
  readonly score: string
}

/** A row that the user looks over, and changes, before it is saved. */
export type ReferenceFormRow = Omit<ChatExportRow, 'video_id' | 'yt_type'>

const chatExportLinkPattern = /https?:\/\/(?:www\.)?(?:youtube\.com|youtu\.be)\S+/i

/** Exports put the sender and the time in brackets before each message. */
const stripChatPrefix = (line: string): string => line.replace(/^\[[^\]]+\]\s*\[[^\]]+\]\s*/, '').trim()

const separator = /\s*[-–—:]\s*/

export function parseChatExport(pasted: string): readonly ChatExportRow[] {
  const lines = pasted
    .normalize('NFC')
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean)
    .map(stripChatPrefix)
  return lines.flatMap((line, at) => {
    const url = chatExportLinkPattern.exec(line)?.[0]
    if (!url) return []
    // What the next line says belongs to this video, unless it is the next video.
    const next = lines.slice(at + 1).find(Boolean) ?? ''
    const value = chatExportLinkPattern.test(next) ? '' : next
    const [category = '', country = '', ...subtypes] = value
      .split(/[.,·|/]/)
      .map((piece) => piece.trim())
      .filter(Boolean)
    return [
      {
        video_id: linkVideoId(url),
        url,
        title: titleBeside(line, url),
        yt_type: typeOfLink(url),
        category,
        country,
        subtype: subtypes.join(' / '),
        feature: value,
        comment: value,
        score: usualScore,
      },
    ]
  })
}

const titleBeside = (line: string, url: string): string =>
  line
    .replace(url, () => '')
    .replace(/\s*[-–—:]\s*$/, '')
    .replace(separator, ' ')
    .trim()

export const toReferenceForms = (rows: readonly ChatExportRow[]): readonly ReferenceFormRow[] =>
  rows.map(({ video_id: _id, yt_type: _type, ...form }) => form)

export function isReferenceFormValid({ title, url, category, country }: ReferenceFormRow): boolean {
  const isFilled = [title, url, category, country].every((text) => text.trim() !== '')
  return isFilled && isYoutubeLink(url.trim()) && linkVideoId(url.trim()) !== ''
}

export const trimmedOrNull = (text: string | null | undefined): string | null => text?.trim() || null

export function toReferenceItemPayload(row: ReferenceFormRow): ReferenceDraft {
  const url = row.url.trim()
  return {
    video_id: linkVideoId(url),
    url,
    title: row.title.trim(),
    bucket: referenceBucket,
    yt_type: typeOfLink(url),
    country: trimmedOrNull(row.country),
    category: trimmedOrNull(row.category),
    subtype: trimmedOrNull(row.subtype),
    score: row.score || usualScore,
    feature: trimmedOrNull(row.feature),
    comment: trimmedOrNull(row.comment),
  }
}
