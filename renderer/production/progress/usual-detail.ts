import type { MemberProductionState } from '../../office/state/member-state.ts'

type Work = Pick<MemberProductionState, 'pct'>

/** Tells by its percentage what a desk is doing. Each text holds until its percentage is reached. */
export const detailByPercent =
  (steps: readonly (readonly [untilPercent: number, text: string])[]) =>
  ({ pct }: Work): string =>
    steps.find(([until]) => pct < until)?.[1] ?? ''

export const productionDetail = detailByPercent([
  [32, '원본 영상 받아오는 중…'],
  [62, '자막 뜨고 대사 정리 중…'],
  [88, '하이라이트 뽑는 중…'],
  [Number.POSITIVE_INFINITY, '컷 구성 준비 중…'],
])
