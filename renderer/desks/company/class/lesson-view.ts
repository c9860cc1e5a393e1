import type { Curriculum, CurriculumLesson } from '../../../../common/account/curriculum.ts'
import { isMemberId } from '../../../../common/staff/member-ids.ts'
import { builtinCurriculum } from './builtin-curriculum.ts'

export interface LessonVideo {
  readonly kind: 'vimeo' | 'youtube'
  readonly id: string
}

/** A lesson as the class shows it. */
export interface LessonView {
  readonly key: string
  readonly title: string
  readonly owner: string
  readonly desc: string
  readonly points: readonly string[]
  readonly video?: LessonVideo | undefined
  readonly dur?: string | undefined
  readonly thumbnail?: string | undefined
}

export interface ClassSection {
  readonly title: string
  readonly lessons: readonly LessonView[]
}

type LessonFilm = Pick<CurriculumLesson, 'enabled' | 'vimeo_id' | 'youtube_id' | 'duration'>

/** The film of a lesson, once it is published, and how long it takes. */
function lessonVideoOf(lesson: LessonFilm): Pick<LessonView, 'video' | 'dur'> {
  const { vimeo_id: vimeo, youtube_id: youtube, duration } = lesson
  if (!lesson.enabled || !(vimeo || youtube)) return {}
  const video: LessonVideo = vimeo ? { kind: 'vimeo', id: vimeo } : { kind: 'youtube', id: youtube ?? '' }
  return { video, dur: duration ?? undefined }
}

function lessonThumbnail({
  thumbnail_url,
  youtube_id,
}: Pick<CurriculumLesson, 'thumbnail_url' | 'youtube_id'>): string | null {
  return thumbnail_url ?? (youtube_id && `https://i.ytimg.com/vi/${youtube_id}/hqdefault.jpg`)
}

/** Players that count nobody who only looks. */
export function lessonEmbedUrl({ kind, id }: LessonVideo): string {
  return kind === 'vimeo'
    ? `https://player.vimeo.com/video/${id}?dnt=1`
    : `https://www.youtube-nocookie.com/embed/${id}?rel=0&iv_load_policy=3`
}

function toLessonView(lesson: CurriculumLesson): LessonView {
  const { id, title, owner, description, points } = lesson
  const thumbnail = lessonThumbnail(lesson) ?? undefined
  return { key: id, title, owner, desc: description, points, thumbnail, ...lessonVideoOf(lesson) }
}

/** What a member teaches: the published lessons, and those that came along as long as there are none at all. */
export function classSections(curriculum: Curriculum | null, member: string): readonly ClassSection[] {
  if (!curriculum) return (isMemberId(member) && builtinCurriculum[member]?.sections) || []
  const guide = curriculum.guides.find(({ id }) => id === member)
  return (guide?.sections ?? []).map(({ title, lessons }) => ({ title, lessons: lessons.map(toLessonView) }))
}

/** An open lesson: its section and its place there, both counted from 0. */
export interface LessonPlace {
  readonly section: number
  readonly lesson: number
}

/** The neighbours of a lesson, across the borders of sections. */
export function lessonsBeside(sections: readonly ClassSection[], place: LessonPlace) {
  const places = sections.flatMap(({ lessons }, section) => lessons.map((_, lesson) => ({ section, lesson })))
  const at = places.findIndex(({ section, lesson }) => section === place.section && lesson === place.lesson)
  return { previous: places[at - 1] ?? null, next: (at >= 0 && places[at + 1]) || null }
}
