const grouped = new Intl.NumberFormat('ko-KR')

/** "1,234,567" */
export const groupedNumber = (value: number): string => grouped.format(value)

const kib = 1024
const mib = 1024 * kib
const gib = 1024 * mib

/** "1 KB", "5.2 MB", "15 MB", "3.0 GB" */
export function formatBundleSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes <= 0) return '0 KB'
  if (bytes < mib) return `${Math.max(1, Math.round(bytes / kib))} KB`
  if (bytes < gib) return `${bytes < 10 * mib ? (bytes / mib).toFixed(1) : Math.round(bytes / mib)} MB`
  return `${(bytes / gib).toFixed(1)} GB`
}
