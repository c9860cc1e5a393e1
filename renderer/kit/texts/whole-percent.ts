/** How far something is, as people are told: whole, and never beyond either end. */
export function wholePercent(percent: number): number {
  return Math.round(Math.min(100, Math.max(0, percent)))
}
