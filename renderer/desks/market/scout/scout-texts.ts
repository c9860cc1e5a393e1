/*
 * Turns the dates, lengths and counts of a video into short Korean texts. Callers can test for an
 * empty text to leave a badge or a date out.
 */
import { twoDigits } from '../../../../common/local-time-stamps.ts'
import { compactCount } from '../../../../common/staff/video-texts.ts'

/** How the scouts' desk writes ages, lengths and counts. What isn't known is said as nothing, or as a dash. */

const hourMs = 3_600_000

export function formatHoursAgo(date: string | null, now: number): string {
  const at = Date.parse(date ?? '')
  if (Number.isNaN(at)) return ''
  // A date ahead of this clock would give negative hours; it is raised to 0 and reads "방금".
  const hours = Math.max(0, Math.floor((now - at) / hourMs))
  if (hours < 1) return '방금'
  if (hours < 24) return `${hours}시간 전`
  const days = Math.floor(hours / 24)
  if (days < 30) return `${days}일 전`
  // Months count 30 days and years 365, both rounded down: 59 days is one month, 364 days twelve
  // months.
  return days < 365 ? `${Math.floor(days / 30)}개월 전` : `${Math.floor(days / 365)}년 전`
}

/** "2026.12.21" */
export function formatDotDate(date: string | null): string {
  const at = new Date(date ?? '')
  if (Number.isNaN(at.getTime())) return ''
  return [at.getFullYear(), twoDigits(at.getMonth() + 1), twoDigits(at.getDate())].join('.')
}

/** "1:02:03", "12:05" */
export function formatVideoLength(seconds: number): string {
  if (!Number.isFinite(seconds) || seconds <= 0) return ''
  // For 3,723 seconds: 1 hour, 62 minutes in all of which 2 are left over, and 3 seconds, so
  // "1:02:03".
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60]
  const rest = twoDigits(Math.floor(seconds % 60))
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${rest}` : `${minutes}:${rest}`
}

/** "3분", "45초", "2분 5초" */
export function formatMinuteSeconds(seconds: number): string {
  const [minutes, rest] = [Math.floor(seconds / 60), Math.floor(seconds % 60)]
  if (minutes === 0) return `${rest}초`
  return rest === 0 ? `${minutes}분` : `${minutes}분 ${rest}초`
}

/**
 * Only null gives the dash; a real 0 is written as a count.
 */
export const countOrDash = (count: number | null): string => (count === null ? '—' : compactCount(count))
