import { describe, expect, it } from 'vitest'
import { checkedAgoText, formatClockTime, formatDateTime, formatDurationKo, hoursAgoText } from './time-texts.ts'

const now = Date.UTC(2026, 0, 5, 6, 5)
const minutesAgo = (minutes: number) => now - minutes * 60_000

describe('time texts', () => {
  it.each([
    [null, '아직 확인 전'],
    [minutesAgo(-5), '방금'],
    [minutesAgo(0.5), '방금'],
    [minutesAgo(59), '59분 전'],
    [minutesAgo(60), '1시간 전'],
    [minutesAgo(47 * 60), '1일 전'],
  ])('checked at %s: %s', (at, text) => {
    expect(checkedAgoText(at, now)).toBe(text)
  })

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
    expect(formatClockTime(now)).toBe('오후 3:05')
  })

  it('keep the seconds of a duration', () => {
    expect([59.6, 60, -5, 12].map(formatDurationKo)).toEqual(['1분 0초', '1분 0초', '0초', '12초'])
  })
})
