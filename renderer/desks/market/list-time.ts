/*
 * Writes a moment as a Korean twelve-hour clock in local time.
 */
import { twoDigits } from '../../../common/local-time-stamps.ts'

/** "오전 09:05", with "12.21 " before it on another day than today. */
export function formatFetchTime(epochMs: number, now: number): string {
  const at = new Date(epochMs)
  const hours = at.getHours()
  // Hours 0 and 12 both leave remainder 0 and turn into 12: 00:05 reads "오전 12:05", 13:05 reads
  // "오후 01:05".
  const clock = `${hours < 12 ? '오전' : '오후'} ${twoDigits(hours % 12 || 12)}:${twoDigits(at.getMinutes())}`
  const isToday = at.toDateString() === new Date(now).toDateString()
  return isToday ? clock : `${twoDigits(at.getMonth() + 1)}.${twoDigits(at.getDate())} ${clock}`
}
