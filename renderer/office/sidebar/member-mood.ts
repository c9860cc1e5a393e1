import type { Mood } from '../../staff-pictures/persona-images.ts'
import { isMemberBusyOrMatching } from '../state/member-busy.ts'
import type { MemberProductionState } from '../state/member-state.ts'

/** How a member looks, given how the work goes. Work that runs again hides an older failure. */
export function memberMood(work: MemberProductionState | undefined): Mood {
  if (!work) return 'calm'
  if (isMemberBusyOrMatching(work)) return 'busy'
  const exports = Object.values(work.exp)
  if (work.prodError || work.lfError || work.searchError || exports.some((progress) => progress.error)) return 'stuck'
  return work.lfPhase === 'done' || exports.some((progress) => progress.phase === 'done') ? 'happy' : 'calm'
}
