import { lazy } from 'react'
import { resumeIndexBatch, sourceIndexStatus } from '../../library/index-batch.ts'
import type { DeskKind } from '../../office/desk/desk-kind.ts'
import { isBusyStage } from '../../office/state/member-busy.ts'
import { showLastAnswer } from './trace-clip.ts'

const confirmationPeriodMs = 30_000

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
    const { bridge, session, timers } = context
    showLastAnswer(context)
    // Films are analysed in the name of an account that the company has confirmed, which may be out of reach for a while.
    const resume = () => {
      if (session().status !== 'valid' || sourceIndexStatus.get().busy) return
      waiting.cancel()
      void resumeIndexBatch(bridge)
    }
    const waiting = timers.every(confirmationPeriodMs, resume)
    resume()
    return () => waiting.cancel()
  },
  isBusy: (context, member) => {
    const { stage, findPhase } = context.member(member)
    return isBusyStage(stage) || findPhase === 'finding'
  },
}
