// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { findByText, press, typeInto } from '../../kit/mount-for-test.tsx'
import { filmForTests } from '../../library/films-for-tests.ts'
import { openDeskForTests } from '../../office/shell/desk-for-tests.tsx'
import { findLibraryTitleMatch, isGenericFileTitle } from './library-match.ts'
import SourceLibraryDesk from './source-library-desk.tsx'
import { findWork } from './trace-clip.ts'

it('knows a work by its name, and files that have none', () => {
  const films = [filmForTests('/a/우리집 12화.mp4'), filmForTests('/a/우리집 스페셜.mp4'), filmForTests('/a/집.mp4')]
  expect(findLibraryTitleMatch('우리 집', films)).toEqual({ found: true, count: 2, title: '우리집' })
  expect(findLibraryTitleMatch('집', films).found).toBe(false)
  const names = ['01.mp4', '7.mp4', '영상.mp4', '무제.mkv', '우리집 12화.mp4', '1987.mp4']
  expect(names.map(isGenericFileTitle)).toEqual([true, true, true, true, false, false])
})

const answer = `프로그램명: 우리집 | 3회
시청 경로:
- https://youtu.be/gone
- https://tv.example/1`

it('answers where a clip is from, with links that are checked and what the library has of it', async () => {
  const desk = await openDeskForTests('nolwen', SourceLibraryDesk, {
    searchListLibrary: () => [filmForTests('/a/우리집 12화.mp4')],
    modeCFindOriginal: () => ({ text: answer }),
    searchYoutubeStatus: () => ({ alive: false, title: null }),
  })
  const order = () => findByText('button', '출처(원작) 찾아보기 →')
  const field = findByText('input', '출처가 궁금한 쇼츠 링크') as HTMLInputElement
  await typeInto(field, '우리집')
  expect(order()).toHaveProperty('disabled', true)
  await typeInto(field, 'HTTPS://youtu.be/a')
  await press(order())
  expect(desk.text()).toContain('우리집 1편 보관 중')
  expect(desk.text()).toContain('https://youtu.be/gone● 재생 불가 (삭제·비공개)https://tv.example/1🗄️')
  expect(desk.calls.filter(([name]) => name === 'searchYoutubeStatus')).toEqual([
    ['searchYoutubeStatus', 'https://youtu.be/gone'],
  ])

  // The next link is pasted over the one that stands there, not into it.
  field.focus()
  expect([field.selectionStart, field.selectionEnd]).toEqual([0, field.value.length])

  // A question from another desk brings its own link along.
  await typeInto(field, '')
  await act(() => findWork(desk.context, 'https://youtu.be/b', '대본'))
  expect(field).toHaveProperty('value', 'https://youtu.be/b')
  await desk.close()
})
