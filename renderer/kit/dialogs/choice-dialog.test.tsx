// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { findByText, type MountedForTest, mountForTest, press, pressKey } from '../mount-for-test.tsx'
import { type ChoiceDialog, type ChoiceRequest, useChoiceDialog } from './choice-dialog.tsx'

let dialog: ChoiceDialog
let mounted: MountedForTest

/**
 * Passes the hook's latest result out to the tests and draws its element, without which there
 * would be no buttons to press.
 */
function Screen() {
  dialog = useChoiceDialog()
  return dialog.element
}

beforeEach(async () => {
  mounted = await mountForTest(<Screen />)
})
afterEach(() => mounted.unmount())

const request: ChoiceRequest = {
  title: '어떻게 할까요?',
  choices: [
    { key: 'replace', label: '바꾸기', disabled: true, reason: '지금은 쓰는 중이에요' },
    { key: 'keep', label: '두기' },
  ],
}

/**
 * Returns a list rather than the answer, so that a test can tell an open question (`[]`) from one
 * answered with null (`[null]`).
 */
async function ask() {
  const answers: (string | null)[] = []
  await act(async () => void dialog.ask(request).then((key) => answers.push(key)))
  return answers
}

it('gives the chosen key, and null to whoever is asked over', async () => {
  const first = await ask()
  const second = await ask()
  expect(first).toEqual([null])
  // This choice is disabled, so the press must neither answer the question nor close the dialog.
  await press(findByText('button', '바꾸기'))
  expect(second).toEqual([])
  expect(document.body.textContent).toContain('지금은 쓰는 중이에요')
  await press(findByText('button', '두기'))
  expect(second).toEqual(['keep'])
})

it('gives null on Escape and when its screen goes', async () => {
  const escaped = await ask()
  await pressKey('Escape')
  expect(escaped).toEqual([null])
  const abandoned = await ask()
  // Rendering null unmounts the screen while its question is open; the promise still has to
  // resolve.
  await mounted.render(null)
  expect(abandoned).toEqual([null])
})
