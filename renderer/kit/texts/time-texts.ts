/** How screens write moments and lengths. Each that depends on the present takes it, so that a test can name it. */

const minuteMs = 60_000
const hourMs = 60 * minuteMs

type Moment = string | number | Date

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "2025-03-07 09:05", local time; what is no date comes back as it is. */
export function formatDateTime(moment: Moment): string {
  const at = new Date(moment)
  if (Number.isNaN(at.getTime())) return String(moment)
  const day = [at.getFullYear(), twoDigits(at.getMonth() + 1), twoDigits(at.getDate())].join('-')
  return `${day} ${twoDigits(at.getHours())}:${twoDigits(at.getMinutes())}`
}

/** "방금", "5시간 전", "2일 전" */
export function hoursAgoText(moment: Moment, now = Date.now()): string {
  const hours = Math.floor((now - new Date(moment).getTime()) / hourMs)
  if (hours < 1) return '방금'
  return hours < 24 ? `${hours}시간 전` : `${Math.floor(hours / 24)}일 전`
}

/** "1분 0초", "12초" */
export function formatDurationKo(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  return whole < 60 ? `${whole}초` : `${Math.floor(whole / 60)}분 ${whole % 60}초`
}

/** Minutes and seconds, with the minutes in any case: "0분 12초" */
export function formatMinutesKo(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  return `${Math.floor(whole / 60)}분 ${whole % 60}초`
}
