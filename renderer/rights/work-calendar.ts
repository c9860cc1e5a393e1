import { isoDay, lastNDays } from '../../common/monitor/life-records.ts'
import type { RightsItem, RightsRow } from '../../common/monitor/rights-model.ts'

/** Which films and series are being cut into videos right now, day by day. */

export interface CalendarEntry {
  readonly work: string
  readonly publishedMs: number
  readonly channelId: string
  readonly views: number
  readonly gone: boolean
  readonly returned: boolean
}

export interface CalendarDay {
  readonly count: number
  /** Distinct ones on that day. */
  readonly channels: number
}

export interface WorkCalendarRow {
  readonly work: string
  readonly total: number
  readonly channels: number
  readonly views: number
  /** When the newest video came out. */
  readonly lastMs: number
  readonly gone: number
  readonly returned: number
  readonly byDay: ReadonlyMap<string, CalendarDay>
}

export interface WorkCalendar {
  /** Oldest first. */
  readonly days: readonly string[]
  readonly rows: readonly WorkCalendarRow[]
}

export const calendarEntries = (
  rows: readonly RightsRow[],
  workOf: (item: RightsItem) => string,
): readonly CalendarEntry[] =>
  rows.flatMap(({ d, life }) => {
    const work = workOf(d)
    if (!work || !d.publishedMs) return []
    return {
      work,
      publishedMs: d.publishedMs,
      channelId: d.channelId || d.channelTitle || '?',
      views: d.viewCount,
      gone: life.gone !== null,
      returned: life.returns > 0,
    }
  })

export function buildWorkCalendar(entries: readonly CalendarEntry[], now: number, dayCount: number): WorkCalendar {
  const days = lastNDays(now, dayCount)
  const window = new Set(days)
  const dated = entries
    .map((entry) => ({ ...entry, work: entry.work.trim(), day: isoDay(entry.publishedMs) }))
    .filter(({ work, day }) => work !== '' && window.has(day))
  const rows = [...Map.groupBy(dated, ({ work }) => work)].map(([work, own]) => ({
    work,
    total: own.length,
    channels: distinctChannels(own),
    views: own.reduce((sum, { views }) => sum + Math.max(0, views), 0),
    lastMs: own.reduce((last, { publishedMs }) => Math.max(last, publishedMs), 0),
    gone: own.filter(({ gone }) => gone).length,
    returned: own.filter(({ returned }) => returned).length,
    byDay: new Map(
      [...Map.groupBy(own, ({ day }) => day)].map(([day, ofDay]) => [
        day,
        { count: ofDay.length, channels: distinctChannels(ofDay) },
      ]),
    ),
  }))
  return { days, rows: rows.sort((one, other) => other.total - one.total || other.views - one.views) }
}

const distinctChannels = (entries: readonly CalendarEntry[]): number =>
  new Set(entries.map(({ channelId }) => channelId)).size

/** The work that most channels took up on one day of the last week; of several the one with most videos. */
export function pickTrendingWork({ days, rows }: WorkCalendar): WorkCalendarRow | null {
  let best: { readonly row: WorkCalendarRow; readonly spread: number; readonly count: number } | null = null
  for (const row of rows) {
    const week = days.slice(-7).flatMap((day) => row.byDay.get(day) ?? [])
    if (week.length === 0) continue
    const spread = Math.max(...week.map(({ channels }) => channels))
    const count = week.reduce((sum, day) => sum + day.count, 0)
    if (!best || spread > best.spread || (spread === best.spread && count > best.count)) best = { row, spread, count }
  }
  return best?.row ?? null
}

/** "3/7" out of a day. */
export const monthDay = (day: string): string => `${Number(day.slice(5, 7))}/${Number(day.slice(8, 10))}`
