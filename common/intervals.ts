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
