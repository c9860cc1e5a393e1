import type { MemberId } from '../../../../../common/staff/member-ids.ts'
import { staffById } from '../../../../../common/staff/staff-roster.ts'

/** A lesson that the application brings along. Its film comes from the makers, when there is one. */
export interface BuiltinLesson {
  readonly key: string
  readonly title: string
  /** Who presents it. */
  readonly owner: string
  readonly desc: string
  readonly points: readonly string[]
}

export interface BuiltinSection {
  readonly title: string
  readonly lessons: readonly BuiltinLesson[]
}

export interface BuiltinCourse {
  /** Said to the representative; "**" around the one phrase that matters. */
  readonly intro: string
  readonly sections: readonly BuiltinSection[]
}

type LessonTexts = readonly [slug: string, title: string, desc: string, ...points: readonly string[]]

/** Lessons of one course that the same member presents. */
export function lessonsBy(course: MemberId, presenter: MemberId, texts: readonly LessonTexts[]) {
  const owner = staffById(presenter).name
  return texts.map(
    ([slug, title, desc, ...points]): BuiltinLesson => ({ key: `${course}.${slug}`, title, owner, desc, points }),
  )
}
