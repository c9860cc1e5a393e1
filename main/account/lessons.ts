/*
 * Offers the lesson curriculum of the account service through a remembered catalogue, which
 * answers from memory or disk and refreshes a list of five minutes or older in the background.
 */
import { type Curriculum, parseCurriculum } from '../../common/account/curriculum.ts'
import { isRecord } from '../../common/json-fields.ts'
import { type CatalogueParts, createRememberedCatalogue } from './remembered-catalogue.ts'

export interface Lessons {
  lessonCatalog(): Promise<Curriculum | null>
  warmLessons(): void
}

export function createLessons(parts: CatalogueParts): Lessons {
  const catalogue = createRememberedCatalogue(parts, {
    fileName: 'edu_lessons_cache.json',
    fn: 'edu_curriculum_get',
    staleMs: 5 * 60_000,
    // An answer without a guides list gives null, so the catalogue goes on with the older list.
    parse: (payload) => (isRecord(payload) && Array.isArray(payload.guides) ? parseCurriculum(payload) : null),
  })
  return { lessonCatalog: catalogue.read, warmLessons: catalogue.warm }
}
