import { describe, expect, it } from 'vitest'
import type { RunnerProgress } from '../../../common/app/progress-event.ts'
import { addPhaseSeconds, exportPhaseLabel } from '../../production/export/export-phases.ts'
import { initialMemberState, type MemberProductionState } from '../state/member-state.ts'
import { exportJobsFor, JobRoutes } from './job-routes.ts'
import { type RoutedState, routeProgress } from './route-progress.ts'

const news = (job_id: string, percent: number, more: Partial<RunnerProgress> = {}): RunnerProgress => ({
  job_id,
  percent,
  stage: 'export',
  ...more,
})

function office(active: string, members: Record<string, Partial<MemberProductionState>>): RoutedState {
  const st = Object.fromEntries(
    Object.entries(members).map(([id, state]) => [id, { ...initialMemberState(id), ...state }]),
  )
  return { active, st }
}

describe('routeProgress', () => {
  it.each([
    ['a job that nobody took, to the desk on screen', 'mode_c_extract', { stage: 'analyzing' }, { pct: 41 }],
    ['a background job, to nobody', 'localtts', { stage: 'analyzing' }, null],
    ['an issue export, to nobody', 'issue_export', { stage: 'analyzing' }, null],
    ['a shopping search, to nobody', 'shopping2_scenes', { stage: 'analyzing' }, null],
    ['rendered studio lines, to nobody', 'studio_render_lines', { stage: 'analyzing' }, null],
    ['material for a script that is being written', 'longform_prepare', { lfPhase: 'writing' }, { lfPrepPct: 41 }],
    ['material that nobody waits for', 'longform_prepare', { lfPhase: 'idle', stage: 'making' }, null],
    ['lines being located, to the match', 'mode_c_stt_locate', { stage: 'compose' }, { matchPct: 41 }],
    ['lines being located, to the working desk', 'mode_c_stt_locate', { stage: 'analyzing' }, { pct: 41 }],
    ['a search beside the reading, nothing', 'library_search', { stage: 'analyzing' }, null],
    ['a desk that waits, nothing', 'mode_c_extract', { stage: 'input' }, null],
  ] as const)('brings %s', (_case, job, state, change) => {
    const before = office('zorrow', { zorrow: state })
    const after = routeProgress(before, news(job, 41.4), 0, new JobRoutes())
    if (change) expect(after.st.zorrow).toEqual({ ...before.st.zorrow, ...change })
    else expect(after).toBe(before)
  })

  it('follows the member whose job it is, whoever is on screen', () => {
    const routes = new JobRoutes()
    routes.bindJobs('zorrow', ['mode_c_extract'])
    const before = office('merrit', { merrit: { stage: 'analyzing' }, zorrow: { stage: 'analyzing' } })
    const after = routeProgress(before, news('mode_c_extract', 12, { detail: '받는 중' }), 0, routes)
    expect(after.st.zorrow).toMatchObject({ pct: 12, procDetail: '받는 중' })
    expect(after.st.merrit).toBe(before.st.merrit)
    // A member without a record has nothing to report on.
    routes.bindJobs('quenna', ['mode_c_extract'])
    expect(routeProgress(before, news('mode_c_extract', 12), 0, routes)).toBe(before)
  })

  it('keeps exports of two members apart, though they share an id', () => {
    const routes = new JobRoutes()
    routes.bindJobs('merrit', exportJobsFor('install'))
    routes.bindJobs('zorrow', exportJobsFor('install'))
    const exporting = { stage: 'export', exp: { install: { phase: 'exporting', pct: 0 } } } as const
    const before = office('zorrow', { merrit: exporting, zorrow: exporting })
    const after = routeProgress(before, news('mode_c_remake_install', 90, { member: 'merrit' }), 0, routes)
    expect(after.st.merrit?.exp.install?.pct).toBe(90)
    expect(after.st.zorrow).toBe(before.st.zorrow)
  })

  it('moves the first target that exports, and measures its phases', () => {
    const routes = new JobRoutes()
    let state = office('merrit', {
      zorrow: {
        stage: 'compose',
        exp: {
          capcut: { phase: 'done', pct: 100 },
          premiere: { phase: 'exporting', pct: 0 },
          install: { phase: 'exporting', pct: 0 },
        },
      },
    })
    routes.bindJobs('zorrow', exportJobsFor('premiere'))
    const send = (percent: number, at: number, more?: Partial<RunnerProgress>) => {
      state = routeProgress(state, news('mode_c_remake_export_premiere', percent, more), at, routes)
      return state.st.zorrow?.exp.premiere
    }
    expect(send(0, 1_000, { stage: 'tts' })).toMatchObject({ phaseKey: '목소리 준비', phaseAt: 1_000, phases: {} })
    expect(send(52.6, 13_340, { detail: '맞추는 중' })).toMatchObject({
      pct: 53,
      phaseKey: '원본 정렬',
      phases: { '목소리 준비': 12.3 },
    })
    expect(send(52.9, 20_000)).toMatchObject({ phaseAt: 13_340, detail: '맞추는 중' })
    expect(state.st.zorrow?.exp.install).toEqual({ phase: 'exporting', pct: 0 })
  })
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

it('keeps a route that another member has taken over', () => {
  const routes = new JobRoutes()
  routes.bindJobs('zorrow', ['a', 'b'])
  routes.bindJobs('quenna', ['a'])
  routes.unbindJobs('zorrow', ['a', 'b'])
  expect([routes.routedMember('a'), routes.routedMember('b')]).toEqual(['quenna', undefined])
  routes.bindJobs('quenna', ['b'])
  routes.unbindAll('quenna')
  expect([routes.routedMember('a'), routes.routedMember('b')]).toEqual([undefined, undefined])
})
