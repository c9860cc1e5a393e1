/*
 * Checks that timecodes are written without empty hours and that typed ones are read back as
 * seconds or refused with null.
 */
import { expect, it } from 'vitest'
import { formatHms, indexTimecode, lineStamp, timecodeToSeconds, trimZeroHour } from './timecodes.ts'

it('writes hours only where there are any', () => {
  expect(formatHms(3_725)).toBe('01:02:05')
  expect(trimZeroHour('01:02:05')).toBe('01:02:05')
  expect(trimZeroHour('00:01:05')).toBe('01:05')
  // With only one colon the leading zeros are minutes, so they stay.
  expect(trimZeroHour('00:05')).toBe('00:05')
  expect(indexTimecode(21)).toBe('01:03')
})

it('stamps a line by its second, else by its place', () => {
  // 65.9 is floored to 65; the unusable seconds fall back to index 4 × 3 = 12.
  expect([65.9, -1, null, Number.NaN].map((sec) => lineStamp(sec, 4))).toEqual(['01:05', '00:12', '00:12', '00:12'])
})

it.each([
  ['1:02:03.5', 3723.5],
  [' 75 ', 75],
  ['4:', 240],
  ['', 0],
  ['-3', null],
  ['1:2:3:4', null],
  ['abc', null],
  ['1e3', null],
])('reads "%s" as %s', (text, seconds) => {
  expect(timecodeToSeconds(text)).toBe(seconds)
})
