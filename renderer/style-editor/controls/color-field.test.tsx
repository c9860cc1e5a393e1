// @vitest-environment happy-dom

import { useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import { findByText, type MountedForTest, mountForTest, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { ColorField } from './color-field.tsx'

/**
 * Kept outside the test so that afterEach can unmount the form even when an expectation fails.
 */
let mounted: MountedForTest | undefined
afterEach(() => mounted?.unmount())

/**
 * Plays the caller: it feeds each accepted colour back as the value and shows it apart from the
 * field's text.
 */
function Form() {
  const [color, setColor] = useState('#ffffff')
  return (
    <>
      <ColorField label="글자" value={color} onChange={setColor} />
      <output>{color}</output>
    </>
  )
}

// The last two are refused: '#ffffff' is the starting colour, not '#fff' written out.
it.each([
  ['FFD84D', '#ffd84d'],
  [' #FFD84D ', '#ffd84d'],
  ['#fff', '#ffffff'],
  ['yellow', '#ffffff'],
])('takes a typed "%s" for %s', async (typed, color) => {
  mounted = await mountForTest(<Form />)
  const field = findByText('input', '글자')
  await typeInto(field, typed)
  // Typing alone must not reach the caller.
  expect(document.querySelector('output')?.textContent).toBe('#ffffff')
  field.focus()
  await pressKey('Enter')
  expect([document.querySelector('output')?.textContent, field]).toMatchObject([color, { value: color }])
})
