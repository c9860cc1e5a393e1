/** Four steps of the monitor's blue, for a share of the largest value; the root keeps small values visible. */
export function shadeOf(share: number): string {
  const root = Math.sqrt(Math.max(0, share))
  if (root >= 0.75) return '#22D3EE'
  if (root >= 0.5) return '#1893A5'
  return root >= 0.25 ? '#155E6B' : '#143038'
}
