/*
 * Puts the state of the life feed into a single warning, where the first case that applies wins,
 * and a time into an age in days.
 */
import type { LifeFeed } from '../../common/monitor/life-records.ts'

/** How trustworthy the figures are; null when there is nothing to warn of. */
export function lifeFeedWarning(life: LifeFeed | null, error: string | null): string | null {
  if (error !== null) return '서버 기록을 불러오지 못했습니다 — 아래 숫자는 지금 것이 아닙니다.'
  if (!life) return null
  const { got, partial, failed, localFailed } = life.feed
  if (failed && got === 0) {
    return '서버 목록을 못 받았습니다 — 아래 숫자는 서버 기록이 빠진 값이라 실제보다 훨씬 적습니다.'
  }
  if (failed) {
    return `지금 것이 아니라 받아 둔 목록을 보고 있습니다${life.asOf && ` (기준 ${life.asOf})`}.`
  }
  if (localFailed && !partial) {
    return '내가 담은 채널 기록을 못 불러왔습니다 — 공유 목록은 전부 표시 중이고, 내 채널 몫만 빠져 있습니다.'
  }
  return partial ? '목록을 다 받지 못했습니다 — 아래 숫자가 실제보다 적습니다.' : null
}

export function relativeDay(epochMs: number, now: number): string {
  if (!epochMs) return '—'
  // Counts full spans of 24 hours, not changes of date: 23 hours give 0 and 25 hours give 1. A
  // time ahead of `now` goes negative and reads as today.
  const days = Math.floor((now - epochMs) / 86_400_000)
  if (days <= 0) return '오늘'
  return days === 1 ? '어제' : `${days}일 전`
}
