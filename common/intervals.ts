export type Interval = readonly [start: number, end: number]

/** Spans that are this close count as one. */
const touchingSec = 0.01

/** Joins spans that overlap or touch, in order of their start. */
export function mergeIntervals(intervals: readonly Interval[]): Interval[] {
  const merged: Interval[] = []
  for (const [start, end] of intervals.toSorted((one, other) => one[0] - other[0])) {
    const last = merged.at(-1)
    if (last && start <= last[1] + touchingSec) merged[merged.length - 1] = [last[0], Math.max(last[1], end)]
    else merged.push([start, end])
  }
  return merged
}

/** What joined spans leave free between zero and the end. */
export function gapsBetween(merged: readonly Interval[], end: number): Interval[] {
  const gaps: Interval[] = []
  let at = 0
  for (const [start, until] of [...merged, [end, end] as const]) {
    const gapEnd = Math.min(start, end)
    if (gapEnd > at + touchingSec) gaps.push([at, gapEnd])
    at = Math.max(at, until)
  }
  return gaps
}

export function totalLength(intervals: readonly Interval[]): number {
  return intervals.reduce((sum, [start, end]) => sum + end - start, 0)
}
