/** Places in a video, as scripts write them. */

const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0')

/** "01:02:05" */
export function formatHms(seconds: number): string {
  return [seconds / 3_600, (seconds % 3_600) / 60, seconds % 60].map(twoDigits).join(':')
}

/** Drops the hours of a full timecode that has none. */
export function trimZeroHour(timecode: string): string {
  return timecode.replace(/^00:(?=[^:]*:[^:]*$)/, '')
}

/** Where a line stands when nothing says so: one every three seconds. */
export function indexTimecode(lineIndex: number): string {
  return trimZeroHour(formatHms(lineIndex * 3))
}

/** The timecode beside a script line. */
export function lineStamp(sec: number | null | undefined, lineIndex: number): string {
  const known = typeof sec === 'number' && Number.isFinite(sec) && sec >= 0
  return known ? trimZeroHour(formatHms(Math.floor(sec))) : indexTimecode(lineIndex)
}

/** Seconds, minutes and seconds, or hours, minutes and seconds; null for what is no timecode. An empty part counts 0. */
export function timecodeToSeconds(text: string | null | undefined): number | null {
  const parts = (text ?? '').trim().split(':')
  if (parts.length > 3 || !parts.every((part) => /^\s*(?:\d+\.?\d*|\.\d+)?\s*$/.test(part))) return null
  return parts.reduce((sum, part) => sum * 60 + Number(part), 0)
}
