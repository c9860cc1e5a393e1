import type { MemberId } from '../../../../common/staff/member-ids.ts'
import { archiveCourse } from './lessons/archive-lessons.ts'
import { companyCourse } from './lessons/company-lessons.ts'
import { editingCourse } from './lessons/editing-lessons.ts'
import { keyCourse } from './lessons/key-lessons.ts'
import type { BuiltinCourse } from './lessons/lesson-texts.ts'
import { moneyCourse } from './lessons/money-lessons.ts'

/** What the members teach until the makers publish lessons of their own, in the order in which one learns it. */
export const builtinCurriculum: Readonly<Partial<Record<MemberId, BuiltinCourse>>> = {
  kelden: companyCourse,
  hadric: keyCourse,
  nolwen: archiveCourse,
  ferrin: moneyCourse,
  brenlow: editingCourse,
}
