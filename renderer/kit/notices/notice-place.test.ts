/*
 * Checks how far above the lower edge of an 800 pixel high window the notices stand.
 */
import { expect, it } from 'vitest'
import { noticeBottom } from './notice-place.ts'

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})
const notices = box(824, 740, 360, 44)

// With two close buttons, the lower one lifts the notices' bottom from 784 to 752, the upper one
// to 682: 800 - 682 = 118.
it.each([
  ['in the corner', [], 16],
  ['beside a button', [box(600, 760, 100, 40)], 16],
  ['above the button that they would hide', [box(1048, 760, 114, 40)], 48],
  ['above both of two that stand close', [box(1048, 690, 114, 40), box(1048, 760, 114, 40)], 118],
  ['in the corner when buttons fill the window', [box(1048, 10, 114, 780)], 16],
])('puts notices %s', (_place, buttons, bottom) => {
  expect(noticeBottom(notices, buttons, 800)).toBe(bottom)
})
