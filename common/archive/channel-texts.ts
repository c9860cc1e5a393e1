import type { FollowedChannel } from '../references/reference-records.ts'
import { compactCount, oneDecimal } from '../staff/video-texts.ts'

/** How the archive writes what it shows of followed channels and their videos. */

/** "999", "1.2천", "1.5만", "2.5억" */
export const formatViewCount = (count: number): string =>
  count >= 1_000 && count < 10_000 ? `${oneDecimal(count / 1_000)}천` : compactCount(count)

const dayMs = 86_400_000

/** "오늘", "3일 전", "2주 전", "5개월 전", "1년 전"; empty for what is no date. */
export function formatAge(date: string, now: number): string {
  const at = Date.parse(date)
  if (Number.isNaN(at)) return ''
  const days = Math.max(0, Math.floor((now - at) / dayMs))
  if (days < 1) return '오늘'
  if (days < 7) return `${days}일 전`
  if (days < 30) return `${Math.floor(days / 7)}주 전`
  if (days < 365) return `${Math.floor(days / 30)}개월 전`
  return `${Math.floor(days / 365)}년 전`
}

export const channelName = ({ title, channel_id }: Pick<FollowedChannel, 'channel_id' | 'title'>): string =>
  title || channel_id

/** "@name"; empty when the channel's address has none. */
export function channelHandle({
  channel_url,
  channel_id,
}: Pick<FollowedChannel, 'channel_id' | 'channel_url'>): string {
  return /@[^/?#\s]+/.exec(decoded(channel_url || channel_id))?.[0] ?? ''
}

function decoded(address: string): string {
  try {
    return decodeURIComponent(address)
  } catch {
    // A lone percent sign is no escape; the address is read as it stands.
    return address
  }
}
