import { trimmedOrNull } from '../../../common/archive/chat-export.ts'
import { linkVideoId } from '../../../common/archive/reference-link.ts'
import { lowerLevels, referenceBucket } from '../../../common/archive/taxonomy.ts'
import { parseJson, recordOf, textOrNull } from '../../../common/json-fields.ts'
import type {
  ReferenceDraft,
  ReferenceItem,
  ReferenceOverlay,
  TaxonomyLevel,
} from '../../../common/references/reference-records.ts'

/** What the user can change of a saved video. */
export type DetailFields = Readonly<Record<TaxonomyLevel | 'comment' | 'feature', string>>

export interface DetailForm {
  /** As stored, in the form of the fields. */
  readonly stored: DetailFields
  /** What was last filled in or sent; a field that differs from it has been edited since. */
  readonly settled: DetailFields
  readonly fields: DetailFields
}

const fieldNames = ['bucket', 'yt_type', 'country', 'category', 'subtype', 'feature', 'comment'] as const

export const fieldsOf = (item: ReferenceItem): DetailFields => ({
  bucket: item.bucket || referenceBucket,
  yt_type: item.yt_type ?? '',
  country: item.country ?? '',
  category: item.category ?? '',
  subtype: item.subtype ?? '',
  feature: item.feature ?? '',
  comment: item.comment ?? '',
})

export function openDetailForm(item: ReferenceItem): DetailForm {
  const stored = fieldsOf(item)
  return { stored, settled: stored, fields: stored }
}

const editedNames = ({ fields, settled }: DetailForm) => fieldNames.filter((name) => fields[name] !== settled[name])

/** What the user has changed and not saved, as a text to keep it by; empty when there is nothing. */
export function unsavedDetails(form: DetailForm): string {
  const edited = editedNames(form).map((name) => [name, form.fields[name]])
  return edited.length > 0 ? JSON.stringify(Object.fromEntries(edited)) : ''
}

/** The form as the user left it. */
export function withUnsavedDetails(form: DetailForm, kept: string): DetailForm {
  const edited = recordOf(parseJson(kept))
  const fields = fieldNames.map((name) => [name, textOrNull(edited[name]) ?? form.fields[name]])
  return { ...form, fields: { ...form.fields, ...Object.fromEntries(fields) } }
}

/** Takes over what is stored by now, but nothing that the user has typed in the meantime. The same form when nothing changed. */
export function refillDetailForm(form: DetailForm, item: ReferenceItem): DetailForm {
  const stored = fieldsOf(item)
  if (fieldNames.every((name) => stored[name] === form.stored[name])) return form
  const kept = Object.fromEntries(editedNames(form).map((name) => [name, form.fields[name]]))
  return { stored, settled: stored, fields: { ...stored, ...kept } }
}

/** What lies below a kind of video or a category depends on it. */
export function pickDetailValue(fields: DetailFields, level: TaxonomyLevel, value: string): DetailFields {
  const dependent = level === 'yt_type' || level === 'category' ? lowerLevels(level) : []
  const emptied = Object.fromEntries(dependent.filter((lower) => lower !== 'country').map((lower) => [lower, '']))
  return { ...fields, ...emptied, [level]: value }
}

export function overlayOf(fields: DetailFields): ReferenceOverlay {
  return {
    bucket: fields.bucket || null,
    yt_type: fields.yt_type || null,
    country: fields.country || null,
    category: fields.category || null,
    subtype: fields.subtype || null,
    feature: trimmedOrNull(fields.feature),
    comment: trimmedOrNull(fields.comment),
  }
}

/** An own video is saved whole. */
export function ownItemOf(item: ReferenceItem, fields: DetailFields): ReferenceDraft {
  const { url, title, score, ref_date, favorite } = item
  return {
    ...overlayOf(fields),
    bucket: fields.bucket || referenceBucket,
    video_id: item.video_id || linkVideoId(url),
    url,
    title,
    score,
    ref_date,
    favorite,
  }
}
