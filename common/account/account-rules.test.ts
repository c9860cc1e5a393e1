import { expect, it } from 'vitest'
import { parseCurriculum, parseLesson } from './curriculum.ts'
import { allPermissions, normalisePermissions } from './permissions.ts'
import { isOlderVersion } from './version-order.ts'

it.each([
  ['1.2', '1.2.0', false],
  ['1.2.9', '1.10.0', true],
  ['1.a', '1.0', false],
  ['2.0', '1.9.9', false],
])('orders version %s before %s: %s', (a, b, older) => {
  expect(isOlderVersion(a, b)).toBe(older)
})

it.each([
  [['*'], null, allPermissions],
  [undefined, 'instructor', ['instructor.console', 'app.hotclip']],
  [undefined, 'member', []],
  [[], 'admin', []],
  [['app.corpus', '', 7], null, ['app.corpus']],
])('reads the permissions %o of the role %s', (given, role, permissions) => {
  expect(normalisePermissions(given, role)).toEqual(permissions)
})

it('keeps what is sound of a lesson', () => {
  const lesson = { id: ' a ', title: '시작하기', youtube_id: 'twelve-chars', enabled: 'false', points: ['하나', ' '] }
  expect(parseLesson(lesson)).toMatchObject({ id: 'a', youtube_id: null, enabled: true, points: ['하나'], owner: '' })
  expect(parseLesson({ ...lesson, thumbnail_url: 'https://a.example/x.jpg" onload="' })?.thumbnail_url).toBeNull()
  expect(parseLesson({ ...lesson, duration: '9:60' })?.duration).toBeNull()
  expect(parseLesson({ ...lesson, duration: '1:09:59' })?.duration).toBe('1:09:59')
  const guides = [{ id: 'kelden', name: '첫째' }, { id: 'kelden', name: '둘째' }, { id: ' ' }, null]
  expect(parseCurriculum({ guides }).guides).toEqual([{ id: 'kelden', name: '첫째', sections: [] }])
})
