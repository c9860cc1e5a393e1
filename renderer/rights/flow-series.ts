import type { WorkCalendar } from './work-calendar.ts'

/** The lines of the flow chart. */

const flowColors = ['#22D3EE', '#F2B24B', '#FF8FA3', '#5DCAA5', '#A78BFA', '#FB923C'] as const

export interface FlowSeries {
  readonly work: string
  readonly color: string
  /** Videos on each day of the window. */
  readonly raw: readonly number[]
  readonly smooth: readonly number[]
  readonly rising: boolean
  /** First and last day with a video; -1 without one. */
  readonly firstIdx: number
  readonly lastIdx: number
}

/** Over how many days a line is evened out; long windows would be nothing but peaks. */
function smoothingDays(dayCount: number): number {
  if (dayCount <= 40) return 3
  if (dayCount <= 100) return 5
  return dayCount <= 200 ? 9 : 15
}

export function buildFlowSeries({ days, rows }: WorkCalendar): readonly FlowSeries[] {
  const half = Math.floor(smoothingDays(days.length) / 2)
  return rows.slice(0, flowColors.length).map(({ work, byDay }, index) => {
    const raw = days.map((day) => byDay.get(day)?.count ?? 0)
    const lastWeek = sum(raw.slice(-7))
    return {
      work,
      color: flowColors[index] ?? flowColors[0],
      raw,
      smooth: raw.map((_, day) => {
        const around = raw.slice(Math.max(0, day - half), day + half + 1)
        return sum(around) / around.length
      }),
      rising: lastWeek >= 2 && lastWeek > sum(raw.slice(-14, -7)),
      firstIdx: raw.findIndex((count) => count > 0),
      lastIdx: raw.findLastIndex((count) => count > 0),
    }
  })
}

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0)
