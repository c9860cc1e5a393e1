import type { MemberProductionState } from '../../../office/state/member-state.ts'

type Work = Pick<MemberProductionState, 'lfPhase' | 'lfPrepPct' | 'lfPrepDetail' | 'lfAgentLog' | 'pct' | 'procDetail'>

const held = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))
/** How long a script usually takes. */
const writingSeconds = 240

/** One percentage over fetching, writing and assembling, although only some of it is measured. */
export function shownPercent(work: Work, isAssembling: boolean, elapsed: number): number {
  if (isAssembling) return Math.min(100, Math.round(45 + work.pct * 0.55))
  if (work.lfPhase !== 'writing') return 0
  const prepared = work.lfPrepPct
  if (prepared !== null && prepared < 100) return held(Math.round(2 + prepared * 0.28), 2, 30)
  return held(Math.round((elapsed / writingSeconds) * 45), prepared === null ? 2 : 30, 44)
}

export function statusLine({ procDetail, lfPrepPct, lfPrepDetail, lfAgentLog }: Work, isAssembling: boolean): string {
  if (isAssembling) return procDetail || '목소리 입히고 편집본을 맞추는 중이에요'
  if (lfPrepPct !== null && lfPrepPct < 100 && lfPrepDetail) return lfPrepDetail
  return lfAgentLog.at(-1)?.replace(/^[·▸]\s*/, '') || '재료를 준비하고 있어요'
}
