import { expect, it } from 'vitest'
import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import { initialMemberState } from '../../office/state/member-state.ts'
import { addPhaseSeconds, exportPhaseLabel } from '../export/export-phases.ts'
import { exportNews, matchNews, workNews } from './work-news.ts'

const news = (percent: number, more: Partial<RunnerProgress> = {}): RunnerProgress => ({
  job_id: 'mode_c_remake_export_premiere',
  percent,
  stage: 'export',
  ...more,
})

it('rounds percents, and keeps the last words that were said', () => {
  const work = { ...initialMemberState('zorrow'), procDetail: '받는 중', matchDetail: '3줄째' }
  expect(workNews(news(41.4), work)).toEqual({ pct: 41, procDetail: '받는 중' })
  expect(matchNews(news(41.6, { detail: '4줄째' }), work)).toEqual({ matchPct: 42, matchDetail: '4줄째' })
})

it('moves the target that the news are of, and measures its phases', () => {
  let work = {
    ...initialMemberState('zorrow'),
    exp: { install: { phase: 'exporting', pct: 0 }, premiere: { phase: 'exporting', pct: 0 } } as const,
  }
  const send = (percent: number, at: number, more?: Partial<RunnerProgress>) => {
    work = { ...work, ...(exportNews('premiere', news(percent, more), work, at) as typeof work) }
    return work.exp.premiere
  }
  expect(send(0, 1_000, { stage: 'tts' })).toMatchObject({ phaseKey: '목소리 준비', phaseAt: 1_000, phases: {} })
  expect(send(52.6, 13_340, { detail: '맞추는 중' })).toMatchObject({
    pct: 53,
    phaseKey: '원본 정렬',
    phases: { '목소리 준비': 12.3 },
  })
  expect(send(52.9, 20_000)).toMatchObject({ phaseAt: 13_340, detail: '맞추는 중' })
  expect(work.exp.install).toEqual({ phase: 'exporting', pct: 0 })
  expect(exportNews('capcut', news(50), work, 0)).toBeNull()
})

it.each([
  [67.2, 'export', '풀본에서 다시 찾는 중', '풀본 재탐색'],
  [67.2, 'export', null, '화면 대조'],
  [74.9, '', null, '받아 적기'],
  [86, 'export', null, '프로젝트 만들기'],
  [90, 'tts', null, '목소리 준비'],
])('names the export phase at %d%% of %s', (percent, stage, detail, label) => {
  expect(exportPhaseLabel(percent, stage, detail)).toBe(label)
})

it('adds up the seconds of a phase', () => {
  expect(addPhaseSeconds(undefined, '조립', 0)).toEqual({})
  expect(addPhaseSeconds({ 조립: 1.2 }, '조립', 0.26)).toEqual({ 조립: 1.5 })
})
