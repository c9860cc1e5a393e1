import { checkedAgoText, formatClockTime } from './monitor-texts.ts'

/** What the background collection of new videos is doing. */
export interface CollectorStatus {
  readonly owner: string | null
  readonly phase: 'idle' | 'sweeping' | 'paused'
  /** Channels of the current round. */
  readonly checked: number
  readonly total: number
  readonly lastSweepAt: number | null
  readonly pauseReason: CollectorPauseReason | null
  readonly pausedUntil: number | null
}

export type CollectorPauseReason = keyof typeof collectorPauseTexts

/** Why the background collection stands still. */
const collectorPauseTexts = {
  no_key: '채널 자동 수집엔 유튜브 API 키가 필요해요 → 설정',
  quota: '오늘 유튜브 조회 한도를 다 썼어요 · 신규 감지는 계속, 내일 자동 재개',
  offline: '연결이 끊겨 수집을 잠시 멈췄어요 · 재연결 시 자동 재개',
  youtube: '유튜브가 잠시 새 영상 소식을 안 주고 있어 수집을 쉬고 있어요',
  budget: '오늘 유튜브에 물어볼 몫을 다 써서 내일 이어서 확인해요 (하루 상한은 차단을 막는 안전장치예요)',
} as const

export function collectorStatusLine(status: CollectorStatus, now: number): string {
  const { pauseReason, pausedUntil, phase, checked, total, lastSweepAt } = status
  if (pauseReason === 'youtube' && pausedUntil) {
    return `${collectorPauseTexts.youtube} · ${formatClockTime(pausedUntil)}에 다시 확인`
  }
  if (pauseReason) return collectorPauseTexts[pauseReason]
  if (phase === 'sweeping') return `확인 중 (${checked}/${total})`
  return `자동 수집 켜짐 · 채널 ${total} · 마지막 확인 ${checkedAgoText(lastSweepAt, now)}`
}
