import { parseIsoDay } from '../../../common/monitor/life-records.ts'

/** Values of the account service's replies. A reply with one that is wrong is refused as a whole. */

const timestampForm = /^(\d{4,6})-(\d{2})-(\d{2})T(\d{2}):(\d{2}):(\d{2})(?:\.\d{1,6})?(?:Z|[+-](\d{2}):(\d{2}))$/

/** The time in milliseconds; null for what is no full timestamp of a day that exists. */
export function parseStrictTimestamp(value: unknown): number | null {
  const parts = typeof value === 'string' ? timestampForm.exec(value) : null
  if (!parts || typeof value !== 'string') return null
  const [year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, offsetHour = 0, offsetMinute = 0] = parts
    .slice(1)
    .map((part) => Number(part ?? 0))
  const lastDay = new Date(Date.UTC(2000 + (year % 400), month, 0)).getUTCDate()
  const exists = month >= 1 && month <= 12 && day >= 1 && day <= lastDay
  if (!exists || hour > 23 || minute > 59 || second > 59 || offsetHour > 23 || offsetMinute > 59) return null
  const time = Date.parse(value)
  return Number.isNaN(time) ? null : time
}

export const isoTime = (epochMs: number): string => new Date(epochMs).toISOString()

/** A safe whole number from 0 up, also as a text of digits. */
export function safeCount(value: unknown): number | null {
  const count = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value
  return typeof count === 'number' && Number.isSafeInteger(count) && count >= 0 ? count : null
}

export const isDay = (value: unknown): value is string => parseIsoDay(value) !== null

export const isSnapshotId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{1,128}$/.test(value)

export const isPresent = (value: unknown): boolean => value !== undefined && value !== null

export function refuse(message: string): never {
  throw new Error(message)
}
