import { lightTheme } from '../../kit/classic/theme.ts'

/** The classic monitor lists a video as a short up to this length. */
export const monitorShortsMaxSec = 180

/** Up to this length a video is remade as a short; longer ones, and those of unknown length, become long forms. */
const remakeModeCutoffSec = 300

export function remakeModeFor(durationSec: number): 'B' | 'C' {
  return durationSec > 0 && durationSec <= remakeModeCutoffSec ? 'C' : 'B'
}

/** Why the background collection stands still. */
export const collectorPauseTexts = {
  no_key: '채널 자동 수집엔 유튜브 API 키가 필요해요 → 설정',
  quota: '오늘 유튜브 조회 한도를 다 썼어요 · 신규 감지는 계속, 내일 자동 재개',
  offline: '연결이 끊겨 수집을 잠시 멈췄어요 · 재연결 시 자동 재개',
  youtube: '유튜브가 잠시 새 영상 소식을 안 주고 있어 수집을 쉬고 있어요',
  budget: '오늘 유튜브에 물어볼 몫을 다 써서 내일 이어서 확인해요 (하루 상한은 차단을 막는 안전장치예요)',
} as const

interface StatusChip {
  readonly label: string
  readonly bg: string
  readonly fg: string
}

const chip = (label: string, fg: string): StatusChip => ({ label, fg, bg: `${fg}33` })

export function historyStatusChip(status: string): StatusChip {
  if (status === 'completed') return chip('완료', lightTheme.ok)
  return status === 'failed' ? chip('실패', lightTheme.warn) : chip('작업 중', lightTheme.accent)
}
