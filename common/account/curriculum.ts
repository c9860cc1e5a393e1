import { isRecord, listOf, recordOf, textsOf, trimmedText } from '../json-fields.ts'

/** The lessons of the class desks, as the account service publishes them. */
export interface Curriculum {
  readonly guides: readonly CurriculumGuide[]
}

export interface CurriculumGuide {
  /** Member id of the staff member who teaches these lessons. */
  readonly id: string
  readonly name: string
  readonly sections: readonly CurriculumSection[]
}

export interface CurriculumSection {
  readonly id: string
  readonly title: string
  readonly lessons: readonly CurriculumLesson[]
}

export interface CurriculumLesson {
  readonly id: string
  readonly key: string | null
  readonly title: string
  readonly owner: string
  readonly description: string
  readonly points: readonly string[]
  readonly vimeo_id: string | null
  readonly youtube_id: string | null
  readonly duration: string | null
  readonly thumbnail_url: string | null
  readonly enabled: boolean
}

export function parseCurriculum(value: unknown): Curriculum {
  return { guides: parseItems(recordOf(value).guides, parseGuide) }
}

function parseGuide(value: unknown): CurriculumGuide | null {
  if (!isRecord(value)) return null
  const id = trimmedText(value.id)
  return id ? { id, name: trimmedText(value.name), sections: parseItems(value.sections, parseSection) } : null
}

function parseSection(value: unknown): CurriculumSection | null {
  if (!isRecord(value)) return null
  const id = trimmedText(value.id)
  const title = trimmedText(value.title)
  return id && title ? { id, title, lessons: parseItems(value.lessons, parseLesson) } : null
}

export function parseLesson(value: unknown): CurriculumLesson | null {
  if (!isRecord(value)) return null
  const id = trimmedText(value.id)
  const title = trimmedText(value.title)
  if (!id || !title) return null
  return {
    id,
    key: trimmedText(value.key) || null,
    title,
    owner: trimmedText(value.owner),
    description: trimmedText(value.description),
    points: textsOf(value.points)
      .map((point) => point.trim())
      .filter((point) => point !== ''),
    vimeo_id: matching(value.vimeo_id, /^\d{1,20}$/),
    youtube_id: matching(value.youtube_id, /^[A-Za-z0-9_-]{11}$/),
    duration: matching(value.duration, /^\d{1,3}:[0-5]\d(:[0-5]\d)?$/),
    // The address ends up in an attribute of the page.
    thumbnail_url: matching(value.thumbnail_url, /^https:\/\/[^\s"'<>]+$/),
    enabled: value.enabled !== false,
  }
}

/** Items that can't be read are dropped; of several with one id the first stays. */
function parseItems<Item extends { readonly id: string }>(
  values: unknown,
  parse: (value: unknown) => Item | null,
): readonly Item[] {
  const byId = new Map<string, Item>()
  for (const value of listOf(values)) {
    const item = parse(value)
    if (item && !byId.has(item.id)) byId.set(item.id, item)
  }
  return [...byId.values()]
}

function matching(value: unknown, form: RegExp): string | null {
  const text = trimmedText(value)
  return form.test(text) ? text : null
}
