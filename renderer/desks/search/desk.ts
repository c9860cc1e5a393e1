import { lazy } from 'react'
import { takeInWaitingFilms } from '../../library/index-batch.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isBusyStage } from '../../office/state/member-busy.ts'
import { showLastAnswer } from './trace-clip.ts'

/** The archive's desk, which finds where a clip comes from and keeps the originals. */
export const searchDesk: DeskKind = {
  Screen: lazy(() => import('./source-library-desk.tsx')),
  Panel: lazy(() => import('./archive-panel.tsx')),
  atWork: {
    title: '라이브러리 뒤지는 중',
    detail: ({ searchPhase }) =>
      searchPhase === 'visual' ? '영상(화면)으로 원본 대조 중…' : '오디오 지문으로 원본 찾는 중…',
  },
  follow: (context) => {
    showLastAnswer(context)
    takeInWaitingFilms(context.bridge)
    return () => undefined
  },
  isBusy: (context, member) => {
    const { stage, findPhase } = context.member(member)
    return isBusyStage(stage) || findPhase === 'finding'
  },
}
