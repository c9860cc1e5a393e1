import { expect, it } from 'vitest'
import { segmentPercent } from './progress.tsx'

it.each([
  [1, 0, 100],
  [150, 100, 100],
  [-5, 100, 0],
  [25, 100, 25],
])('a segment of %d in a total of %d takes %d %%', (value, total, percent) => {
  expect(segmentPercent(value, total)).toBe(percent)
})
