// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { type Curriculum, parseCurriculum } from '../../../../common/account/curriculum.ts'
import { findByText, press, pressKey } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import { builtinCurriculum } from './builtin-curriculum.ts'
import ClassDesk from './class-desk.tsx'
import { classSections, lessonEmbedUrl } from './lesson-view.ts'

/**
 * Set by openClass and closed after each test. The first test opens no desk, hence the optional
 * call.
 */
let desk: Awaited<ReturnType<typeof openDeskForTests>>
afterEach(() => desk?.close())

/**
 * Null stands for nothing published, which makes the desk fall back to the lessons that came
 * along.
 */
const openClass = async (curriculum: Curriculum | null) => {
  desk = await openDeskForTests('hadric', ClassDesk, { eduCurriculum: () => curriculum })
}
/**
 * Looks the dialog up anew on each call, so it gives null once the player is closed.
 */
const player = () => document.querySelector('[role=dialog]')

// The counts are fixed numbers: adding or removing a built-in lesson, section or course means
// changing them here too. Keys must differ across all courses, not just within one.
it('brings its lessons along', () => {
  const courses = Object.values(builtinCurriculum)
  const sections = courses.flatMap((course) => course.sections)
  const lessons = sections.flatMap((section) => section.lessons)
  expect([courses.length, sections.length, lessons.length]).toEqual([5, 11, 34])
  expect(new Set(lessons.map(({ key }) => key)).size).toBe(34)
  for (const { key, points } of lessons) {
    // A key is the course and the slug with a dot between, such as hadric.which-key, so neither
    // part may hold capitals or digits.
    expect(key).toMatch(/^[a-z]+\.[a-z-]+$/)
    expect(points.length, key).toBeGreaterThanOrEqual(2)
    expect(points.length, key).toBeLessThanOrEqual(4)
  }
})

it('goes from lesson to lesson by key, across sections', async () => {
  await openClass(null)
  await press(findByText('button', 'Tallowin 사용 방법'))
  // A card's text is its state, title and owner run together without gaps. This lesson is the
  // third and last of its section, so one step to the right has to cross into the next section.
  await press(findByText('button', '준비 중화면 한 바퀴 둘러보기Orrin 비서'))
  expect(player()?.textContent).toContain('회사 차리기 · 3강')
  await pressKey('ArrowRight')
  expect(player()?.textContent).toContain('부서별 설명 · 1강')
  await pressKey('ArrowLeft')
  expect(player()?.textContent).toContain('회사 차리기 · 3강')
  await pressKey('Escape')
  expect(player()).toBeNull()
})

it('plays what the makers have published', async () => {
  // Both lessons share the YouTube id. The first also has a Vimeo id, which must win; the second
  // is not enabled, so its id may serve for the thumbnail only.
  const lesson = { owner: 'Hadric', points: ['하나'], youtube_id: 'abcdefghijk' }
  const curriculum = parseCurriculum({
    guides: [
      {
        id: 'hadric',
        name: 'Hadric',
        sections: [
          {
            id: 's',
            title: '키',
            lessons: [
              { ...lesson, id: 'a', title: '첫 강의', vimeo_id: '12', duration: '3:20' },
              { ...lesson, id: 'b', title: '둘째 강의', enabled: false, duration: '4:00' },
            ],
          },
        ],
      },
    ],
  })
  // Once a curriculum is published, a member without a guide in it teaches nothing, even one who
  // has a built-in course.
  expect(classSections(curriculum, 'kelden')).toEqual([])
  const [section] = classSections(curriculum, 'hadric')
  expect(section?.lessons).toMatchObject([
    { video: { kind: 'vimeo', id: '12' }, dur: '3:20' },
    { title: '둘째 강의', thumbnail: 'https://i.ytimg.com/vi/abcdefghijk/hqdefault.jpg' },
  ])
  // The keys must be absent although the lesson has a film id and a duration of 4:00, because
  // neither counts before the lesson is enabled.
  expect(section?.lessons[1]).not.toHaveProperty('video')
  expect(section?.lessons[1]).not.toHaveProperty('dur')
  expect(lessonEmbedUrl({ kind: 'vimeo', id: '12' })).toBe('https://player.vimeo.com/video/12?dnt=1')

  await openClass(curriculum)
  expect(findByText('button', '3:20첫 강의Hadric')).toBeTruthy()
  await press(findByText('button', '준비 중둘째 강의Hadric'))
  expect(player()?.textContent).toContain('강의 영상을 찍고 있어요')
  // The second lesson is the last one this teacher has, so there is nothing to go on to.
  expect(findByText('button', '마지막이에요')).toHaveProperty('disabled', true)
})
