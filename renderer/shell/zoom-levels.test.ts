/*
 * Pins the rounded percentages and the rule for where a released grip leaves the island, on both
 * sides of its thresholds.
 */
import { expect, it } from 'vitest'
import { islandOpenAfterDrag, zoomPercentOf } from './zoom-levels.ts'

it('shows the percentage of each level', () => {
  // Fifteen half steps cover the whole range, -3 to 4.
  const levels = Array.from({ length: 15 }, (_, step) => -3 + step / 2)
  expect(levels.map(zoomPercentOf)).toEqual([58, 63, 69, 76, 83, 91, 100, 110, 120, 131, 144, 158, 173, 189, 207])
})

it.each([
  // was open, travel, opens
  [false, 3, true],
  [true, -3, false],
  [false, 20, false],
  [false, 30, true],
  [true, -20, true],
  [true, -200, false],
])('open %s, dragged by %d: open %s', (wasOpen, travel, opens) => {
  expect(islandOpenAfterDrag(wasOpen, travel)).toBe(opens)
})
