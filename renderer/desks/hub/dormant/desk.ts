import { lazy } from 'react'
import type { DeskKind } from '../../../office/desk/desk-kind.ts'
import { detailByPercent } from '../../../production/progress/usual-detail.ts'

/** Two kinds of desk that no member of the staff has now: one collects references, the other watches channels. */
export const referenceDesk: DeskKind = {
  Screen: lazy(() => import('./reference-desk.tsx')),
  atWork: {
    title: '레퍼런스 긁어오는 중',
    detail: detailByPercent([
      [38, '영상 받아오는 중…'],
      [74, '대본·자막 추출 중…'],
      [Number.POSITIVE_INFINITY, '장면·하이라이트 분석 중…'],
    ]),
  },
}

export const monitorDesk: DeskKind = {
  Screen: lazy(() => import('./monitor-desk.tsx')),
  atWork: {
    title: '채널 훑는 중',
    detail: detailByPercent([
      [50, '전 채널 최신 업로드 훑는 중…'],
      [Number.POSITIVE_INFINITY, '떡상 지수 계산 중…'],
    ]),
  },
}
