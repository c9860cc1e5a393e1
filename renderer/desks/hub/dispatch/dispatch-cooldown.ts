import type { HubRecord } from '../state/hub-record.ts'

/** A folder can be looked through at once only so often: the platform would block more. */
export const dispatchCooldownMs = 12 * 3_600_000

/** For so long after sending somebody, the user can think better of it. */
const stopWindowMs = 30 * 60_000

type Clock = Pick<HubRecord, 'hub' | 'clockOffset'>

export const trackTime = ({ hub }: Pick<HubRecord, 'hub'>, folderId: string): number =>
  Object.hasOwn(hub.trackAt, folderId) ? (hub.trackAt[folderId] ?? 0) : 0

/** By the server's clock, which all computers share. The screen's own time may lag behind by some seconds. */
export function cooldownLeft(record: Clock, folderId: string, now: number): number {
  const left = dispatchCooldownMs - (now + record.clockOffset - trackTime(record, folderId))
  return Math.min(dispatchCooldownMs, Math.max(0, left))
}

export const canStillStop = (cooldownLeftMs: number): boolean => cooldownLeftMs > dispatchCooldownMs - stopWindowMs

/** "11시간 59분 뒤 가능", "5분 뒤 가능" */
export function cooldownText(leftMs: number): string {
  const minutes = Math.ceil(leftMs / 60_000)
  const hours = Math.floor(minutes / 60)
  return `${hours > 0 ? `${hours}시간 ` : ''}${minutes % 60}분 뒤 가능`
}
