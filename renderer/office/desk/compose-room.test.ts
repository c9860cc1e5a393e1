import { expect, it } from 'vitest'
import { isNarrowWithCompose } from './compose-room.ts'

it('keeps the panel away at the width at which it had to go', () => {
  expect(isNarrowWithCompose(800, false, 900)).toBe(true)
  expect(isNarrowWithCompose(1_090, true, 900)).toBe(true)
  expect(isNarrowWithCompose(1_190, true, 900)).toBe(false)
})
