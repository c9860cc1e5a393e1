/** When a channel puts out its videos, in the user's own time. */

export interface UploadPattern {
  readonly count: number
  /** Uploads by weekday, from Sunday, and by hour. */
  readonly byWeekday: readonly number[]
  readonly byHour: readonly number[]
  readonly topWeekday: number
  /** The first of the three hours that hold most uploads. */
  readonly busiestHour: number
  /** Hours between two uploads; 0 when there is nothing to tell it from. */
  readonly usualGap: number
  readonly sinceLast: number
}

const windowHours = 3
const fewestUploads = 3
const hourMs = 3_600_000

/** Null while there are too few uploads to speak of a pattern. */
export function uploadPattern(publishTimes: readonly number[], now: number): UploadPattern | null {
  const times = publishTimes.filter((time) => time > 0).sort((one, other) => other - one)
  const [newest] = times
  if (newest === undefined || times.length < fewestUploads) return null
  const tally = (size: number, placeOf: (at: Date) => number) => {
    const counts = Array.from({ length: size }, () => 0)
    for (const time of times) {
      const place = placeOf(new Date(time))
      counts[place] = (counts[place] ?? 0) + 1
    }
    return counts
  }
  const byWeekday = tally(7, (at) => at.getDay())
  const byHour = tally(24, (at) => at.getHours())
  const inWindow = byHour.map((_, hour) => hoursOfWindow(hour).reduce((sum, one) => sum + (byHour[one] ?? 0), 0))
  const gaps = times.slice(1).map((time, index) => ((times[index] ?? time) - time) / hourMs)
  gaps.sort((one, other) => one - other)
  return {
    count: times.length,
    byWeekday,
    byHour,
    topWeekday: byWeekday.indexOf(Math.max(...byWeekday)),
    busiestHour: inWindow.indexOf(Math.max(...inWindow)),
    usualGap: gaps[Math.floor(gaps.length / 2)] ?? 0,
    sinceLast: (now - newest) / hourMs,
  }
}

/** The hours from this one on, past midnight too. */
export const hoursOfWindow = (hour: number): readonly number[] =>
  Array.from({ length: windowHours }, (_, step) => (hour + step) % 24)

/** "2.5일", "5시간", "30분" */
export function hoursText(hours: number): string {
  if (hours >= 48) return `${(hours / 24).toFixed(1)}일`
  return hours >= 1 ? `${Math.round(hours)}시간` : `${Math.round(hours * 60)}분`
}

/** "밤 12시", "오전 9시", "낮 12시", "오후 3시" */
export function clockHourText(hour: number): string {
  if (hour === 0) return '밤 12시'
  if (hour === 12) return '낮 12시'
  return hour < 12 ? `오전 ${hour}시` : `오후 ${hour - 12}시`
}
