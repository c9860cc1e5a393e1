/**
 * The local date and time inside names of files, folders and jobs. Each kind of name has its own form; peers and stored
 * projects know them, so a form never changes.
 */
export type TimeStampForm =
  /** Job ids, draft names and job folders: 2026-12-21_18-05-09 */
  | 'YYYY-MM-DD_HH-MM-SS'
  /** Work folders of longforms and plots, received projects, pasted logos: 20261221_180509 */
  | 'YYYYMMDD_HHMMSS'
  /** Support logs and the assistant's conversations: 20261221-180509 */
  | 'YYYYMMDD-HHMMSS'
  /** Project bundles and error reports: 20261221-1805 */
  | 'YYYYMMDD-HHMM'
  /** Tables that are exported once a day, and counters of a day: 20261221 */
  | 'YYYYMMDD'
  /** For people to read: 2026-12-21 18:05:09 */
  | 'YYYY-MM-DD HH:MM:SS'

export function localTimeStamp(date: Date, form: TimeStampForm): string {
  const fields = [
    date.getFullYear(),
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
  ]
  // Every form names the fields from the year down, so the third group of letters is the day.
  let field = 0
  return form.replaceAll(/YYYY|MM|DD|HH|SS/g, (letters) => {
    const digits = String(fields[field]).padStart(letters.length, '0')
    field += 1
    return digits
  })
}

/** As clocks and calendars write a number: "05". */
export function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}

/** How far the local time is ahead of UTC: "+09:00" for 540 minutes. */
export function utcOffset(minutesEast: number): string {
  const minutes = Math.abs(minutesEast)
  return `${minutesEast < 0 ? '-' : '+'}${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`
}

function fileTimestamp(date: Date = new Date()): string {
  return localTimeStamp(date, 'YYYY-MM-DD_HH-MM-SS')
}

/** The usual name of a job, a draft or a work folder: what it is and when it began. */
export function stampedName(prefix: string, date: Date = new Date()): string {
  return `${prefix}_${fileTimestamp(date)}`
}
