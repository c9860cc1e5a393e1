/*
 * Turns raw numbers and epoch times into short Korean display texts. The functions keep no state,
 * and those for lengths and times return an empty text when there is no usable value.
 */
import { twoDigits } from '../local-time-stamps.ts'
import { groupedNumber } from '../number-text.ts'

/** How screens write counts, multiples, lengths and ages of videos. */

/** "1.2억", "3.4만", "9,999". */
export function compactCount(count: number): string {
  if (count >= 100_000_000) return `${oneDecimal(count / 100_000_000)}억`
  if (count >= 10_000) return `${oneDecimal(count / 10_000)}만`
  return groupedNumber(count)
}

export function oneDecimal(value: number): string {
  // Drops a zero decimal: 30,000 becomes "3만", 34,000 "3.4만".
  return value.toFixed(1).replace(/\.0$/, '')
}

export function formatMultiple(multiple: number): string {
  return `${multiple >= 10 ? Math.round(multiple) : multiple.toFixed(1)}배`
}

/** "1:05"; empty without a length. */
export function clipDuration(seconds: number | null | undefined): string {
  if (!seconds || !(seconds > 0)) return ''
  // Rounds down, so 65.9 seconds still read "1:05".
  return `${Math.floor(seconds / 60)}:${twoDigits(Math.floor(seconds % 60))}`
}

/** "2분 5초", "1분", "12초"; empty for what rounds to nothing. */
export function durationText(seconds: number | null | undefined): string {
  // Rounding comes before the split into minutes: 59.6 gives "1분", not "60초".
  const whole = Math.round(seconds ?? 0)
  if (!Number.isFinite(whole) || whole <= 0) return ''
  const minutes = Math.floor(whole / 60)
  const rest = whole % 60
  return [minutes > 0 && `${minutes}분`, rest > 0 && `${rest}초`].filter(Boolean).join(' ')
}

/** "12.21 오후 1:40", local time. */
export function formatMonthDayTime(epochMs: number): string {
  if (!Number.isFinite(epochMs) || epochMs <= 0) return ''
  const at = new Date(epochMs)
  const hours = at.getHours()
  const day = `${twoDigits(at.getMonth() + 1)}.${twoDigits(at.getDate())}`
  // Hour 0 and hour 12 both leave 0 and show as 12; 13 shows as 1.
  return `${day} ${hours < 12 ? '오전' : '오후'} ${hours % 12 || 12}:${twoDigits(at.getMinutes())}`
}

/** "5시간", "2일 2시간". */
export function formatAgeHours(epochMs: number, now: number): string {
  if (!Number.isFinite(epochMs) || epochMs <= 0) return ''
  // A time in the future counts as 0 hours.
  const hours = Math.max(0, Math.floor((now - epochMs) / 3_600_000))
  return hours < 24 ? `${hours}시간` : `${Math.floor(hours / 24)}일 ${hours % 24}시간`
}
