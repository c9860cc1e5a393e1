import { describe, expect, it } from 'vitest'
import { formatDateTime, formatDurationKo, hoursAgoText } from './time-texts.ts'

const now = Date.UTC(2026, 0, 5, 6, 5)
const minutesAgo = (minutes: number) => now - minutes * 60_000

describe('time texts', () => {
  it('count in whole hours and days', () => {
    expect([59, 60, 25 * 60].map((minutes) => hoursAgoText(minutesAgo(minutes), now))).toEqual([
      '방금',
      '1시간 전',
      '1일 전',
    ])
  })

  it('show local dates, and what is none as it is', () => {
    expect(formatDateTime(now)).toBe('2026-01-05 15:05')
    expect(formatDateTime('soon')).toBe('soon')
  })

  it('keep the seconds of a duration', () => {
    expect([59.6, 60, -5, 12].map(formatDurationKo)).toEqual(['1분 0초', '1분 0초', '0초', '12초'])
  })
})
