// @vitest-environment happy-dom
import { act, createElement } from 'react'
import { expect, it } from 'vitest'
import { enterAccount, registerAccountReset } from '../account/account-resets.ts'
import { mountForTest } from '../mount-for-test.tsx'
import { createDesktopDouble } from '../service/desktop-double.ts'
import { keepText, textTaken, unfinishedText, useUnfinishedText } from './unfinished-texts.ts'

const Field = () => createElement('p', null, useUnfinishedText('zorrow', 'link').text)

it('keeps what each account typed until it has been taken', () => {
  const [link, note] = [
    { desk: 'zorrow', field: 'link' },
    { desk: 'marlo', field: 'link' },
  ]
  enterAccount('one')
  // A field on screen, which reads its text with every change.
  registerAccountReset('a-field', () => unfinishedText(link))
  keepText(link, 'https://youtu.be/a')
  keepText(note, '메모')
  enterAccount('other')
  expect([unfinishedText(link), unfinishedText({ desk: 'zorrow', field: '__proto__' })]).toEqual(['', ''])
  keepText(link, '남의 것')
  enterAccount('one')
  expect([unfinishedText(link), unfinishedText(note)]).toEqual(['https://youtu.be/a', '메모'])
  keepText(link, 'https://youtu.be/ab')
  textTaken(link, 'https://youtu.be/a')
  expect(unfinishedText(link)).toBe('https://youtu.be/ab')
  textTaken(link, 'https://youtu.be/ab')
  expect(unfinishedText(link)).toBe('')
  enterAccount('device-1')
  keepText(link, '로그인 전')
  enterAccount('one')
  expect([unfinishedText(link), unfinishedText(note)]).toEqual(['로그인 전', '메모'])
  enterAccount('device-1')
  expect(unfinishedText(link)).toBe('')
  enterAccount('signed-out')
})

it('shows the next account nothing of the last one’s, in a field that stays on the screen either', async () => {
  enterAccount('one')
  keepText({ desk: 'zorrow', field: 'link' }, '첫 계정의 글')
  const field = await mountForTest(createElement(Field), createDesktopDouble({}).desktop)
  await act(async () => enterAccount('other'))
  expect(document.body.textContent).not.toContain('첫 계정의 글')
  await field.unmount()
  enterAccount('signed-out')
})
