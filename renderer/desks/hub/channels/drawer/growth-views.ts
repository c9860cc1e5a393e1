/*
 * Lists the views of the growth graph and holds the arithmetic behind those drawn from daily
 * records. A view's key picks its measure from recordMeasures, which both reads the value out of a
 * day and words the result. recordGrowth runs that measure over all days and returns the steps for
 * the bars and the sums for the tiles.
 */
import { type GrowthStep, growthSteps } from '../../../../../common/monitor/growth.ts'
import type { ChannelSnapshot } from '../../../../../common/monitor/monitor-records.ts'
import { groupedNumber } from '../../../../../common/number-text.ts'
import { compactCount } from '../../../../../common/staff/video-texts.ts'
import { won } from './recent-revenue.ts'

/** The eight ways to look at how a channel grows. */
export const growthViews = [
  { key: 'videoRecent', label: '올린순', color: '#5EEAD4', subtitle: '올린 순서' },
  { key: 'video', label: '영상별(수익순)', color: '#FFC93D', subtitle: '영상 단위' },
  { key: 'pattern', label: '업로드 패턴', color: '#F472B6', subtitle: '언제 올리나' },
  { key: 'rev', label: '수익', color: '#3DE07A', subtitle: null },
  { key: 'views', label: '조회수', color: '#5AE0F5', subtitle: null },
  { key: 'subs', label: '구독자', color: '#FF8FA3', subtitle: null },
  { key: 'videos', label: '영상 수', color: '#F2B24B', subtitle: null },
  { key: 'tier', label: '성과', color: '#B57BFF', subtitle: '영상 등급 분포' },
] as const

/**
 * Taken from the list itself, so a new entry there widens this type at once.
 */
export type GrowthView = (typeof growthViews)[number]['key']

/** Those that are drawn from daily figures. */
export type RecordView = 'rev' | 'views' | 'subs' | 'videos'

interface RecordMeasure {
  /**
   * The rate is in won per view and matters to revenue alone; the other measures ignore it.
   */
  readonly valueOf: (day: ChannelSnapshot, rate: number) => number
  readonly text: (value: number) => string
}

export const recordMeasures: Readonly<Record<RecordView, RecordMeasure>> = {
  rev: { valueOf: ({ views }, rate) => views * rate, text: (value) => won(Math.round(value)) },
  views: { valueOf: ({ views }) => views, text: (value) => `${compactCount(Math.round(value))}회` },
  subs: { valueOf: ({ subs }) => subs ?? 0, text: (value) => `${compactCount(Math.round(value))}명` },
  videos: { valueOf: ({ videos }) => videos, text: (value) => `${groupedNumber(Math.round(value))}개` },
}

/**
 * Having a measure is what makes a view a record view, so the keys of recordMeasures must stay in
 * line with RecordView.
 */
export const isRecordView = (view: GrowthView): view is RecordView => Object.hasOwn(recordMeasures, view)

export interface RecordGrowth {
  readonly steps: readonly GrowthStep[]
  /** Between the first and the last day. */
  readonly total: number
  /**
   * At least 1, since the graph divides the total by it.
   */
  readonly totalDays: number
}

const dayMs = 86_400_000

/**
 * Expects the days oldest first. The total compares the two ends and isn't the sum of the steps:
 * 0, 90,000 and 80,000 views give 80,000. It is held at 0 when the last value is below the first.
 */
export function recordGrowth(days: readonly ChannelSnapshot[], view: RecordView, rate: number): RecordGrowth {
  const points = days.map((day) => ({ d: day.d, value: recordMeasures[view].valueOf(day, rate) }))
  const first = points[0]
  const last = points.at(-1)
  // Two records of one day give 0 and an unreadable date gives NaN; the "|| 1" below turns both
  // into 1, which Math.max alone would not do for NaN.
  const between = first && last ? Math.round((Date.parse(last.d) - Date.parse(first.d)) / dayMs) : 0
  return {
    steps: growthSteps(points),
    total: first && last ? Math.max(0, last.value - first.value) : 0,
    totalDays: Math.max(1, between || 1),
  }
}
