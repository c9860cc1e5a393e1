import { formatViewCount } from '../archive/channel-texts.ts'
import { groupedNumber } from '../number-text.ts'
import { oneDecimal } from '../staff/video-texts.ts'
import type { ChannelProfile } from './monitor-records.ts'

/** How the monitor's screens write figures. Counts, lengths and dates of single videos: `staff/video-texts.ts`. */

/** "1.5천", "1만"; "비공개" for a count that the channel hides, "—" for one that nobody knows. */
export function formatStatCount(count: number | null | undefined): string {
  if (count === null) return '비공개'
  return count === undefined ? '—' : formatViewCount(count)
}

/** "1.2억회", "13만회", "9,999회" */
export function formatViewTimes(count: number | null | undefined): string {
  return count === null || count === undefined ? '—' : `${roundedAmount(count)}회`
}

/** "1.2억", "13만", "9,999"; the screens add the won. */
export const formatWon = (amount: number): string => roundedAmount(Math.round(amount))

function roundedAmount(amount: number): string {
  if (amount >= 100_000_000) return `${oneDecimal(amount / 100_000_000)}억`
  return amount >= 10_000 ? `${groupedNumber(Math.round(amount / 10_000))}만` : groupedNumber(amount)
}

/** "5분", "3시간", "1일 2시간"; empty for what lies ahead. */
export function formatElapsed(epochMs: number | null | undefined, now: number): string {
  if (!epochMs || epochMs > now) return ''
  const minutes = Math.floor((now - epochMs) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (hours < 1) return `${minutes}분`
  return hours < 24 ? `${hours}시간` : `${Math.floor(hours / 24)}일 ${hours % 24}시간`
}

const clockTime = new Intl.DateTimeFormat('ko-KR', { hour: 'numeric', minute: '2-digit' })

/** "오후 3:05" */
export const formatClockTime = (epochMs: number): string => clockTime.format(epochMs)

/** "방금", "5분 전", "3시간 전", "2일 전"; a check may not have happened yet. */
export function checkedAgoText(epochMs: number | null | undefined, now: number): string {
  if (!epochMs) return '아직 확인 전'
  const minutes = Math.floor((now - epochMs) / 60_000)
  if (minutes < 1) return '방금'
  if (minutes < 60) return `${minutes}분 전`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours}시간 전` : `${Math.floor(hours / 24)}일 전`
}

export const recentDaysLabel = (days: number): string => `최근 ${days}일`

export const hasNoChannelStats = (
  channel: Pick<ChannelProfile, 'subscriberCount' | 'viewCount' | 'videoCount'>,
): boolean =>
  channel.subscriberCount === undefined && channel.viewCount === undefined && channel.videoCount === undefined

/** About how long one round of checks takes, as the screens tell it. */
const refreshInterval = (channelCount: number): number => Math.max(15 * 60_000, Math.max(0, channelCount) * 5_000)

export const refreshMinutes = (channelCount: number): number => Math.round(refreshInterval(channelCount) / 60_000)
