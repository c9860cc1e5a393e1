// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest'
import { recordOf } from '../../../../common/json-fields.ts'
import type { ExportPayload } from '../../../../common/production/export-progress.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { answersByHand } from '../../../office/actions/answers-by-hand-for-tests.ts'
import { openOfficeForTests, type UserForTests } from '../../../office/actions/office-for-tests.ts'
import { takeUpOrders } from '../../../office/actions/orders.ts'
import { typedAt } from '../../../office/state/typed-link.ts'
import { matchOf, pieceOf } from '../../../production/matching/search-results-for-tests.ts'
import { exportOrder, exportRemake, isStoppingExports, stopExports } from './export-remake.ts'
import { rematchOriginal } from './find-again.ts'
import { askToStartOver, startRemakeOver } from './start-over.ts'

const extract: ReferenceExtract = {
  style_id: 'viral',
  title: '편의점 앞에서',
  top_text: '',
  segments: [],
  screen_texts: [],
  raw: '',
  analysis: '',
}
const payload: ExportPayload = {
  lines: ['첫 줄', '둘째 줄'],
  lineRefSecs: [0, null],
  naLineIndices: [1],
  screenTexts: [],
  topText: '',
  tts: { provider: 'typecast', voice: 'v1', speed: 1.1 },
  layout: null,
}
const clip = { source: 'private', file_path: '/films/a.mp4', start_sec: 0, end_sec: 2, shorts_start: 0, shorts_end: 2 }
const withKey = { name: 'typecast', requires_api_key: true }

/** A desk with a finished script, and a service process whose exports end when the test says so. */
function openScript(member: string, answers: Parameters<typeof openOfficeForTests>[0] = {}, user: UserForTests = {}) {
  const hand = answersByHand(['modeCRemakeExport', 'modeCRemakeInstall', 'modeCRemakePremiereExport', 'searchByUrl'])
  const office = openOfficeForTests(
    {
      projectsClose: () => undefined,
      projectsPatchState: () => ({ ok: true, rev: 1 }),
      ttsVoices: () => ({ providers: [withKey], default_provider: null }),
      getTtsApiKey: () => 'handle',
      getDefaultWorkDir: (name: string) => `/jobs/${name}`,
      runnerCancel: () => ({ requested: true }),
      ...hand.answers,
      ...answers,
    },
    user,
  )
  const { context, timers, calls } = office
  context.patch(member, { stage: 'export', extract, srcUrl: 'https://youtu.be/a', jobId: 'job' })
  return {
    ...office,
    hand,
    work: () => context.member(member),
    asked: (operation: string) => calls.filter(([name]) => name === operation).map(([, request]) => request),
    exportTo: async (target: 'capcut' | 'install' | 'premiere', script = payload) => {
      void exportRemake(context, member, target, script)
      await timers.advance(0)
    },
  }
}

describe('an export', () => {
  it.each([
    ['merrit', { reference_source: true, subtitle_exact_timing: true, line_ref_secs: [0, null] }],
    ['vadivuv', { continuous_cuts: true, original_clips: [clip], unmatched_ranges: [[2, 9]] }],
    ['quenna', { narration_whole_sentence: true, mid_form_pacing: true, no_speculative_fill: true }],
    ['zorrow', { na_line_indices: [1], tts_api_key: 'handle', draft_name: extract.title, job_id: 'job' }],
  ])('of %s asks for its own way of cutting', async (member, fields) => {
    const { context, exportTo, asked } = openScript(member)
    const original = matchOf([pieceOf([0, 2])], { unmatched_ranges: [[2, 9]] })
    context.patch(member, { original, origClips: [{ ...clip, source: 'private' }] })
    await exportTo('install')
    expect(asked('modeCRemakeInstall')).toMatchObject([{ ...fields, agent_id: member, final_cut_zoom: 1 }])
  })

  it('that is stopped while the voices are asked for is never sent', async () => {
    const voices = Promise.withResolvers<unknown>()
    const { context, exportTo, asked, work, timers } = openScript('zorrow', { ttsVoices: () => voices.promise })
    await exportTo('install')
    stopExports(context, 'zorrow')
    expect(work().exp.install?.phase).toBe('idle')
    voices.resolve({ providers: [withKey], default_provider: null })
    await timers.advance(0)
    expect(asked('modeCRemakeInstall')).toEqual([])
  })

  it('can be stopped although one that was given up before still ends', async () => {
    const { context, exportTo, asked } = openScript('zorrow')
    await exportTo('install')
    stopExports(context, 'zorrow')
    startRemakeOver(context, 'zorrow')
    context.patch('zorrow', { stage: 'export', extract, srcUrl: 'https://youtu.be/b', jobId: 'next' })
    const sent = exportTo('install')
    // The button looks as soon as the export shows, before the runner has heard of it.
    expect(context.member('zorrow').exp.install?.phase).toBe('exporting')
    expect(isStoppingExports(context, 'zorrow')).toBe(false)
    await sent
    expect(asked('modeCRemakeInstall')).toHaveLength(2)
  })

  it('that was stopped changes nothing of the next one when it ends', async () => {
    const { context, exportTo, asked, hand, work, timers } = openScript('zorrow')
    await exportTo('install')
    stopExports(context, 'zorrow')
    expect([work().exp.install?.phase, isStoppingExports(context, 'zorrow')]).toEqual(['exporting', true])
    stopExports(context, 'zorrow')
    await timers.advance(1_000)
    await exportTo('install')
    expect(asked('modeCRemakeInstall')).toHaveLength(2)
    await hand.fail('modeCRemakeInstall', 'cancelled by user')
    expect(work().exp.install?.phase).toBe('exporting')
    await hand.answer('modeCRemakeInstall', { draft_path: '/out/b', installed_path: null, warnings: [] })
    expect(work().exp.install).toMatchObject({ phase: 'done', path: '/out/b' })
  })

  it.each([
    ['a service with a key', {}, 'handle'],
    [
      'a service without keys',
      { ttsVoices: () => ({ providers: [{ ...withKey, requires_api_key: false }] }) },
      undefined,
    ],
    ['an unknown catalogue', { ttsVoices: () => Promise.reject(new Error('offline')) }, undefined],
  ])('speaks through %s', async (_, answers, key) => {
    const { exportTo, asked } = openScript('zorrow', answers)
    await exportTo('capcut')
    expect(asked('modeCRemakeExport').map((request) => recordOf(request).tts_api_key)).toEqual([key])
  })

  it('says what is missing, and sends nothing', async () => {
    const { exportTo, work, calls } = openScript('zorrow', {
      getTtsApiKey: () => null,
      ttsVoices: () => ({ providers: [] }),
    })
    await exportTo('capcut')
    expect(work().exp.capcut).toMatchObject({
      phase: 'idle',
      error: 'typecast TTS 키가 없어요. Hadric 개발자 화면에서 등록해 주세요.',
    })
    await exportTo('capcut', { ...payload, lines: [] })
    expect(work().exp.capcut).toMatchObject({ phase: 'idle', error: '최종 대본에 줄을 담아주세요.' })
    expect(calls.map(([name]) => name)).not.toContain('modeCRemakeExport')
  })

  it('tells its result, its warnings and its time', async () => {
    const { context, exportTo, emit, hand, timers, work } = openScript('zorrow')
    const yesterday = { phase: 'done', pct: 100, phaseKey: '조립', phaseAt: 1, phases: { 조립: 90 } } as const
    context.patch('zorrow', { exp: { premiere: yesterday } })
    await exportTo('premiere')
    // News that name no run belong to the latest of their kind.
    emit('onProgress', { job_id: 'mode_c_remake_export_premiere', stage: 'export', percent: 10 })
    await timers.advance(30_000)
    const opening = { native_status: 'error', native_error: 'xdg-open: 3' }
    await hand.answer('modeCRemakePremiereExport', { project_path: '/out/a.prproj', warnings: ['글꼴'], ...opening })
    expect(work().exp.premiere).toMatchObject({
      phase: 'done',
      pct: 100,
      path: '/out/a.prproj',
      nativeStatus: 'error',
      warnings: [
        expect.stringContaining('레퍼런스 쇼츠가 통째로'),
        '글꼴',
        expect.stringContaining('프로젝트는 만들어 뒀으니'),
      ],
    })
    expect(work().prodTimes).toEqual({ exportSec: 30, exportPhases: { '원본 정렬': 30 } })
  })

  it.each([
    ['cancelled by user', undefined],
    ['[WinError 32] in use', expect.stringContaining('캡컷을 완전히 종료한 뒤')],
    ['디스크가 가득 찼어요', '디스크가 가득 찼어요'],
  ])('that fails with "%s" can be tried again', async (message, error) => {
    const { exportTo, hand, work, asked } = openScript('zorrow')
    await exportTo('install')
    await exportTo('install')
    expect(asked('modeCRemakeInstall')).toHaveLength(1)
    await hand.fail('modeCRemakeInstall', message)
    expect(work().exp.install).toMatchObject({ phase: 'idle', pct: 0 })
    expect(work().exp.install?.error).toEqual(error)
  })

  it('takes the link out of its field once the short is made, and not after a failure', async () => {
    const { context, exportTo, hand } = openScript('zorrow')
    await exportTo('install')
    await hand.fail('modeCRemakeInstall', '디스크가 가득 찼어요')
    startRemakeOver(context, 'zorrow')
    expect(typedAt('zorrow')).toBe('https://youtu.be/a')
    context.patch('zorrow', { stage: 'export', extract, srcUrl: 'https://youtu.be/a', jobId: 'job' })
    await exportTo('install')
    await hand.answer('modeCRemakeInstall', { draft_path: '/out/a', installed_path: null, warnings: [] })
    // By way of the script, where nothing is said of the export any more.
    context.patch('zorrow', { stage: 'compose', exp: {} })
    startRemakeOver(context, 'zorrow')
    expect(typedAt('zorrow')).toBe('')
    context.patch('zorrow', { extract, srcUrl: 'https://youtu.be/a', prodTimes: null, rmRestoredFrom: 'p1' })
    startRemakeOver(context, 'zorrow')
    expect(typedAt('zorrow')).toBe('https://youtu.be/a')
  })

  it('leaves a search for the original and another export alone', async () => {
    const { context, exportTo, hand, work } = openScript('zorrow')
    void rematchOriginal(context, 'zorrow', 'auto')
    await exportTo('install')
    await exportTo('premiere')
    await hand.answer('searchByUrl', matchOf([pieceOf([0, 5], { source: 'shared', file_path: null })]))
    await hand.answer('modeCRemakeInstall', { draft_path: '/out/a', installed_path: null, warnings: [] })
    await hand.fail('modeCRemakePremiereExport', 'cancelled')
    expect(work()).toMatchObject({
      origRematch: false,
      origClips: [{ source: 'shared' }],
      exp: { install: { phase: 'done', path: '/out/a' }, premiere: { phase: 'idle' } },
    })
  })
})

it('an export that an earlier page has ordered goes on where its project is opened again', async () => {
  const { context, hand, asked, timers, work } = openScript('zorrow', { ordersLeft: () => [left] })
  const facts = { target: 'install', payload } as const
  const order = { id: 'run-before-1', kind: 'export', member: 'zorrow', startedAt: 5, facts, projectId: 'p1' } as const
  const left = { order, isCutOff: false }
  context.patch('zorrow', { stage: 'compose', rmProjectId: 'p1' })
  await takeUpOrders(context)
  await timers.advance(0)
  expect(work()).toMatchObject({ stage: 'export', exp: { install: { phase: 'exporting', startedAt: 5 } } })
  expect(asked('modeCRemakeInstall')).toMatchObject([{ run_token: 'run-before-1-mode-c-remake-install-1' }])
  await hand.answer('modeCRemakeInstall', {
    draft_path: '/made',
    installed: true,
    installed_path: '/capcut/made',
    warnings: [],
  })
  expect(work().exp.install).toMatchObject({ phase: 'done', path: '/capcut/made' })
})

it('an export that the application’s end has cut off is mentioned until the next one begins', async () => {
  const { context, exportTo, work } = openScript('zorrow')
  const facts = { target: 'install', payload } as const
  const order = { id: 'run-before-1', kind: 'export', member: 'zorrow', startedAt: 5, facts } as const
  context.patch('zorrow', { rmLastResult: { target: 'install', dest: '/made', at: '2026-01-05T01:00:00Z' } })
  exportOrder.cutOff(context, order)
  expect(work().rmExportError).toBeNull()
  exportOrder.cutOff(context, { ...order, startedAt: Date.parse('2026-01-05T02:00:00Z') })
  expect(work().rmExportError).toContain('내보내기가 끝나지 않았어요')
  await exportTo('install')
  expect(work().rmExportError).toBeNull()
})

describe('starting over', () => {
  it('stops the member’s own work and drops what still comes of it', async () => {
    const { context, exportTo, hand, work, calls, asked } = openScript('zorrow')
    context.tokens.hold('zorrow', 't1')
    context.patch('zorrow', { rmProjectId: 'p1', origPick: { video_id: 'a', file_path: '/a', file_name: 'a' } })
    await exportTo('capcut')
    startRemakeOver(context, 'zorrow')
    // Without the reference, no script that is still being written for it keeps the desk busy.
    expect(work()).toMatchObject({
      stage: 'input',
      extract: null,
      exp: {},
      rmProjectId: null,
      origPick: { video_id: 'a' },
    })
    await hand.answer('modeCRemakeExport', { draft_path: '/out/a', warnings: [] })
    expect(work().exp).toEqual({})
    const [request] = asked('modeCRemakeExport')
    expect(calls.slice(-2)).toEqual([
      ['runnerCancel', recordOf(request).run_token],
      ['projectsClose', { t: 't1' }],
    ])
  })

  it('asks first while something is on its way into an editor', async () => {
    const answers = [false, true]
    const { context, exportTo, work, questions } = openScript('zorrow', {}, { confirm: () => answers.shift() === true })
    await exportTo('install')
    await askToStartOver(context, 'zorrow')
    expect(work().exp.install?.phase).toBe('exporting')
    await askToStartOver(context, 'zorrow')
    await askToStartOver(context, 'zorrow')
    expect([work().stage, questions.length]).toEqual(['input', 2])
  })

  it('leaves the work of everybody else alone, and their news on their own desks', async () => {
    const { context, exportTo, asked, emit } = openScript('zorrow')
    await exportTo('install')
    context.patch('merrit', { stage: 'export', extract, srcUrl: 'https://youtu.be/b' })
    await exportRemakeOf(context, 'merrit')
    const [own, other] = asked('modeCRemakeInstall').map(recordOf)
    expect(own?.work_dir).not.toBe(other?.work_dir)
    const news = (run_token: unknown, percent: number) =>
      emit('onProgress', { job_id: 'mode_c_remake_install', stage: 'export', percent, run_token: String(run_token) })
    news(own?.run_token, 90)
    news('run-of-nobody', 95)
    expect([context.member('zorrow').exp.install?.pct, context.member('merrit').exp.install?.pct]).toEqual([90, 0])
    startRemakeOver(context, 'zorrow')
    expect(asked('runnerCancel')).toEqual([own?.run_token])
    news(own?.run_token, 99)
    news(other?.run_token, 40)
    expect([context.member('zorrow').exp, context.member('merrit').exp.install?.pct]).toEqual([{}, 40])
  })
})

async function exportRemakeOf(context: ReturnType<typeof openScript>['context'], member: string): Promise<void> {
  void exportRemake(context, member, 'install', payload)
  for (let turn = 0; turn < 50; turn += 1) await null
}
