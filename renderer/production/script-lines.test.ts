/*
 * Checks how a kind tag is split off a pasted line, and how an inserted line gets its second and
 * pushes later lines back.
 */
import { describe, expect, it } from 'vitest'
import { insertionTiming, originalInsertSec, parseLineKindTag, shiftLineSecs } from './script-lines.ts'

it.each([
  ['【나레이션】 안녕', 'na', '안녕'],
  [' [ na ) hello', 'na', 'hello'],
  ['자막： 안녕', 'subtitle', '안녕'],
  ['영상이 좋다', null, '영상이 좋다'],
  ['대사 없이', null, '대사 없이'],
])('%s', (line, kind, text) => {
  expect(parseLineKindTag(line)).toEqual({ kind, text })
})

describe('a line inserted into a timed script', () => {
  const lines = [{ sec: 4 }, { sec: 9.5 }, { sec: 10 }, { sec: 20, origSec: 17 }, {}]

  it.each([
    [0, { sec: 4, delta: 4 }],
    [2, { sec: 10, delta: 1 }],
    [4, { sec: null, delta: 0 }],
    [5, { sec: null, delta: 0 }],
  ])('before line %d', (index, timing) => {
    // Before index 2 the gap is 10 - 9.5 = 0.5, which is raised to the minimum shift of 1.
    expect(insertionTiming(lines, index)).toEqual(timing)
  })

  it('at the end follows the last one', () => {
    expect(insertionTiming(lines.slice(0, 4), 4)).toEqual({ sec: 23, delta: 0 })
    // Original seconds win where present, so the last line counts as 17, and 17 + 3 = 20.
    expect(originalInsertSec(lines.slice(0, 4), 4)).toBe(20)
  })

  it('moves the later ones', () => {
    expect(shiftLineSecs(lines, 3, 2)).toEqual([...lines.slice(0, 3), { sec: 22, origSec: 17 }, {}])
    // A zero delta must return the very same array, hence toBe.
    expect(shiftLineSecs(lines, 3, 0)).toBe(lines)
  })
})
