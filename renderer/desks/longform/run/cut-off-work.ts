import { reviewPd } from '../../../../common/staff/desk-roles.ts'
import type { MemberProductionState } from '../../../office/state/member-state.ts'

export const cutOffText =
  '앱이 꺼지면서 만들던 영상이 멈췄어요 — 최근 프로젝트에 있으면 이어서 만들 수 있어요. 없으면 대본이 나오기 전이었으니 같은 링크로 다시 맡겨 주세요.'
const cutOffReviewText =
  '앱이 꺼지면서 만들던 리뷰가 멈췄어요 — 같은 영화를 다시 맡기면 만들어 둔 대본과 목소리는 그대로 써요.'

/** The desk of a member whose work ended with the application. */
export function cutOffWork(member: string): Partial<MemberProductionState> {
  return member === reviewPd
    ? { stage: 'result', lfPhase: 'error', lfError: cutOffReviewText }
    : { lfPhase: 'idle', lfError: cutOffText }
}
