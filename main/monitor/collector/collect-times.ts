import type { MonitorSchedule } from '../../../common/monitor/monitor-records.ts'

/** When channels are checked. All hours are local. */

const collectHours = [7, 18]

const atHour = (now: number, daysAhead: number, hour: number, minute = 0): number => {
  const day = new Date(now)
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysAhead, hour, minute).getTime()
}

/** The next of the two daily rounds. */
export function nextCollectTime(now: number): number {
  const ahead = [0, 1].flatMap((day) => collectHours.map((hour) => atHour(now, day, hour)))
  return ahead.find((time) => time > now) ?? now
}

export const nextMidnight = (now: number): number => atHour(now, 1, 0)

/** The next time that the user set; null when there is none. */
export function nextScheduledTime(schedules: readonly MonitorSchedule[], now: number): number | null {
  const times = schedules
    .filter(({ enabled }) => enabled)
    .map(({ hour, minute }) => {
      const today = atHour(now, 0, hour, minute)
      return today > now ? today : atHour(now, 1, hour, minute)
    })
  return times.length > 0 ? Math.min(...times) : null
}

/** Over how long the first checks of many new channels are spread. */
export const cyclePeriod = (channelCount: number): number => Math.max(15 * 60_000, channelCount * 5_000)

/** Questions to the platform's web pages on one day; more would get the computer blocked. */
export const dailyHitBudget = (channelCount: number): number => channelCount * 4 + 1_000

const minuteMs = 60_000
const backoffStepsMs = [1, 5, 15, 45, 60].map((minutes) => minutes * minuteMs)

/** How long a channel rests when the platform asks for a slower pace, longer each time. */
export function nextBackoffStep(stepMs: number | null): number {
  const place = stepMs === null ? -1 : backoffStepsMs.indexOf(stepMs)
  const isUnknown = stepMs !== null && place < 0
  return (isUnknown ? undefined : backoffStepsMs[place + 1]) ?? 60 * minuteMs
}
