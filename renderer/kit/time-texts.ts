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

const clockTime = new Intl.DateTimeFormat('ko-KR', { hour: 'numeric', minute: '2-digit' })

/** "오후 3:05" */
export function formatClockTime(moment: Moment): string {
  return clockTime.format(new Date(moment))
}

/** "방금", "5시간 전", "2일 전" */
export function hoursAgoText(moment: Moment, now = Date.now()): string {
  const hours = Math.floor((now - new Date(moment).getTime()) / hourMs)
  if (hours < 1) return '방금'
  return hours < 24 ? `${hours}시간 전` : `${Math.floor(hours / 24)}일 전`
}

/** How long ago a check was, with minutes within the hour; it may not have happened yet. */
export function checkedAgoText(epochMs: number | null | undefined, now = Date.now()): string {
  if (!epochMs) return '아직 확인 전'
  const minutes = Math.floor((now - epochMs) / minuteMs)
  return minutes >= 1 && minutes < 60 ? `${minutes}분 전` : hoursAgoText(epochMs, now)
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
