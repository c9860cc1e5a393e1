import { lightTheme } from '../../kit/classic/theme.ts'

/** The classic monitor lists a video as a short up to this length. */
export const monitorShortsMaxSec = 180

/** Up to this length a video is remade as a short; longer ones, and those of unknown length, become long forms. */
const remakeModeCutoffSec = 300

export function remakeModeFor(durationSec: number): 'B' | 'C' {
  return durationSec > 0 && durationSec <= remakeModeCutoffSec ? 'C' : 'B'
}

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
