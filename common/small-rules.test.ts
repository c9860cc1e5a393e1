/*
 * Pins down small shared helpers by example: path parts, won amounts and merged intervals.
 */
import { expect, it } from 'vitest'
import { mergeIntervals } from './intervals.ts'
import { krwText } from './money.ts'
import { pathBaseName, pathLastPart } from './path-parts.ts'

// A path without a last part gives null, and then the base name is the path itself.
it.each([
  ['C:\\work\\clip.mp4', 'clip.mp4'],
  ['C:\\work\\drafts\\', 'drafts'],
  ['/jobs/clip.mp4/', 'clip.mp4'],
  ['', null],
  ['/', null],
])('the last part of "%s" is %s', (path, last) => {
  expect(pathLastPart(path)).toBe(last)
  expect(pathBaseName(path)).toBe(last ?? path)
})

// The figures fit 1,350 won to the dollar: 0.004 comes to 5.4 and shows as 5원.
it('shows dollars as whole won', () => {
  expect([0.004, 0.5, 1.5].map(krwText)).toEqual(['5원', '675원', '2,025원'])
})

it('joins spans that overlap or touch, and leaves its input alone', () => {
  const spans = [
    [5, 6],
    [0, 4],
    [1, 2],
    [4.005, 4.5],
  ] as const
  // The gap from 4 to 4.005 still counts as touching, so three spans become one.
  expect(mergeIntervals(spans)).toEqual([
    [0, 4.5],
    [5, 6],
  ])
  // The spans start out of order, so sorting them in place would fail here.
  expect(spans[0]).toEqual([5, 6])
})
