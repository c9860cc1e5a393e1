/** How fast figures grow that were taken once a day. */

export interface DatedPoint {
  readonly d: string
  readonly value: number
}

export interface GrowthSpan {
  /** Never below 0. */
  readonly value: number
  /** Whole days, at least one. */
  readonly spanDays: number
  readonly from: string
  readonly to: string
}

export interface GrowthStep extends GrowthSpan {
  readonly perDay: number
}

export interface Growth extends GrowthStep {
  readonly normalizedValue: number
  readonly targetDays: number
}

const dayMs = 86_400_000

/** From the last point back to the nearest one of an earlier day. */
export function lastGrowth(points: readonly DatedPoint[]): GrowthSpan | null {
  const last = points.at(-1)
  if (!last) return null
  const base = points.slice(0, -1).findLast(({ d }) => Date.parse(d) < Date.parse(last.d))
  return base ? spanBetween(base, last) : null
}

/** Growth over about as many days as asked for; over what there is when the figures don't reach back that far. */
export function growthOver(points: readonly DatedPoint[], days: number): Growth | null {
  const dated = points
    .filter(({ d, value }) => !Number.isNaN(Date.parse(d)) && Number.isFinite(value))
    .toSorted((one, other) => Date.parse(one.d) - Date.parse(other.d))
  const newest = dated.at(-1)
  if (!newest) return null
  const targetDays = Number.isFinite(days) ? Math.max(1, days) : 1
  const earlier = dated.filter(({ d }) => Date.parse(d) < Date.parse(newest.d))
  const base = earlier.findLast(({ d }) => Date.parse(newest.d) - Date.parse(d) >= targetDays * dayMs) ?? earlier[0]
  if (!base) return null
  const step = stepBetween(base, newest)
  return { ...step, normalizedValue: step.perDay * targetDays, targetDays }
}

/** The growth between each two neighbours; pairs that can't be compared are left out. */
export function growthSteps(points: readonly DatedPoint[]): readonly GrowthStep[] {
  return points.flatMap((to, index) => {
    const from = points[index - 1]
    const comparable = from && Number.isFinite(from.value) && Number.isFinite(to.value)
    return comparable && Date.parse(from.d) < Date.parse(to.d) ? [stepBetween(from, to)] : []
  })
}

/** The newest of the points; of several on one day the last. */
export function latestDatedPoint<Point extends DatedPoint>(points: readonly Point[]): Point | null {
  let latest: Point | null = null
  for (const point of points) {
    if (Number.isNaN(Date.parse(point.d)) || !Number.isFinite(point.value)) continue
    if (!latest || Date.parse(point.d) >= Date.parse(latest.d)) latest = point
  }
  return latest
}

function spanBetween(from: DatedPoint, to: DatedPoint): GrowthSpan {
  const spanDays = Math.max(1, Math.round((Date.parse(to.d) - Date.parse(from.d)) / dayMs))
  return { value: Math.max(0, to.value - from.value), spanDays, from: from.d, to: to.d }
}

function stepBetween(from: DatedPoint, to: DatedPoint): GrowthStep {
  const span = spanBetween(from, to)
  return { ...span, perDay: span.value / span.spanDays }
}
