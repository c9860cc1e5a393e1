import type { Mood } from '../../staff-pictures/persona-images.ts'
import { isMemberBusyOrMatching } from '../state/member-busy.ts'
import type { MemberProductionState } from '../state/member-state.ts'

/**
 * How a member looks, given how the work goes. Work that runs again hides an older failure. Not all orders stand in the
 * member's record.
 */
export function memberMood(work: MemberProductionState | undefined, hasOrder = false): Mood {
  if (hasOrder || isMemberBusyOrMatching(work)) return 'busy'
  if (!work) return 'calm'
  const exports = Object.values(work.exp)
  if (work.prodError || work.lfError || work.searchError || exports.some((progress) => progress.error)) return 'stuck'
  return work.lfPhase === 'done' || exports.some((progress) => progress.phase === 'done') ? 'happy' : 'calm'
}
