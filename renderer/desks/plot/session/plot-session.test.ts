// @vitest-environment happy-dom
import { beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, listOf, recordOf } from '../../../../common/json-fields.ts'
import type { PlotEpisode, PlotNarration } from '../../../../common/plot/plot-records.ts'
import { enterAccount } from '../../../kit/account-resets.ts'
import { preferences } from '../../../kit/preferences.ts'
import { unsavedWork } from '../../../kit/unsaved-work.tsx'
import { forgetPendingForTests, pendingDemotes, sendPendingDemotes } from './outgoing-work.ts'
import { type PlotApi, plotSession } from './plot-session.ts'
import { plotExportText, validateWork } from './plot-texts.ts'

interface Asked {
  readonly name: string
  readonly request: JsonRecord
  answer(value: unknown): void
  fail(message: string): void
}

let asked: Asked[]
let filing: { readonly ok: boolean }
const ask = (name: string) => (request: JsonRecord) => {
  const { promise, resolve, reject } = Promise.withResolvers<never>()
  asked.push({
    name,
    request,
    answer: (value) => resolve(value as never),
    fail: (message) => reject(new Error(`Error invoking remote method 'x': Error: ${message}`)),
  })
  return name === 'file' ? Promise.resolve(filing as never) : promise
}
const api: PlotApi = {
  plotpdPlot: ask('plot'),
  plotpdScenes: ask('scenes'),
  plotpdNarration: ask('narration'),
  plotpdDemote: ask('file'),
  plotpdForgoPlot: ask('forgo'),
  plotpdLeft: (orders) => ask('left')({ ...orders }),
}
const of = (name: string) => asked.filter((one) => one.name === name)
const settled = () => new Promise((resolve) => setTimeout(resolve))
const plot = '결말까지 적은 줄거리. '.repeat(30)
const episodes = [1, 2, 3, 4, 5].map(
  (no): PlotEpisode => ({
    no,
    theme: 't',
    scenes: '',
    gi: '1',
    seung: '2',
    jeon: '3',
    gyeol: '4',
    titles: ['a'],
    caption: '',
  }),
)
const story = (text: string): PlotNarration => ({ type: 'story', text })
const open = (accountKey: string, projectId: string, state: unknown) =>
  plotSession.openProject({ accountKey, projectId, state, api })

beforeEach(() => {
  plotSession.leaveAccount()
  forgetPendingForTests()
  asked = []
  filing = { ok: true }
  open('me', 'start', { v: 1 })
  plotSession.update({ projectId: null, title: 'X', year: '2013' })
})

/** A work whose plot has come. */
const withPlot = async () => {
  const fetching = plotSession.fetchPlot(api)
  of('plot').at(-1)?.answer({ plot, source: null })
  await fetching
}

describe('the planner', () => {
  it('writes three narrations at a time, and keeps the old text until the new one is there', async () => {
    await withPlot()
    const planning = plotSession.requestEpisodePlan(api)
    of('scenes')[0]?.answer({ episodes })
    await planning
    expect(of('narration').map(({ request }) => (request.episode as PlotEpisode).no)).toEqual([1, 2, 3])
    of('narration')[1]?.answer({ narration: story('둘') })
    of('narration')[0]?.fail('과부하')
    await settled()
    expect(of('narration')).toHaveLength(5)
    expect(plotSession.state.get().narrations[1]).toEqual({ kind: 'error', message: '과부하' })
    plotSession.queueNarrations([2, 2, 3], api)
    expect(plotSession.state.get().narrations[2]).toEqual({ kind: 'queued', prev: story('둘') })
    for (const one of of('narration').slice(2)) one.answer({ narration: story('새') })
    await settled()
    of('narration')[5]?.fail('끊김')
    await settled()
    expect(plotSession.state.get().narrations[2]).toEqual({ kind: 'done', narration: story('둘'), error: '끊김' })
    expect(plotExportText(plotSession.state.get())).toContain(
      '[작품] X (2013) · 영화\n[나레이션] 명장면형\n[줄거리 출처] 직접 붙여넣은 줄거리',
    )
  })

  it('drops what comes after the user has moved on', async () => {
    const first = plotSession.fetchPlot(api)
    plotSession.stopPlotFetch()
    const second = plotSession.fetchPlot(api)
    of('plot')[0]?.answer({ plot: '옛 줄거리', source: null })
    await first
    expect([plotSession.state.get().plot, plotSession.state.get().plotBusyAt > 0]).toEqual(['', true])
    // The same work goes on under the same job, whether or not its first plot came.
    expect(of('plot')[1]?.request.job_id).toBe(of('plot')[0]?.request.job_id)
    of('plot')[1]?.answer({ plot, source: null })
    await second
    expect(plotSession.state.get().plot).toBe(plot)
  })

  it('shows what was ordered before the page was loaded anew by itself, but no plot that somebody gave up', async () => {
    void plotSession.fetchPlot(api)
    plotSession.stopPlotFetch()
    expect(of('forgo')[0]?.request).toMatchObject({ title: 'X', year: '2013' })
    await withPlot()
    void plotSession.requestEpisodePlan(api)
    const [ordered] = of('scenes')
    plotSession.leaveAccount()
    const taking = plotSession.takeUpLeft('me', api)
    expect(ordered?.request).toMatchObject(recordOf(listOf(of('left')[0]?.request.plans)[0]))
    of('left')[0]?.answer({ plots: [false], plans: [true], narrations: [] })
    await settled()
    expect(of('scenes')[1]?.request).toEqual(ordered?.request)
    of('scenes')[1]?.answer({ episodes })
    await taking
    expect(of('narration')).toHaveLength(3)

    plotSession.leaveAccount()
    const again = plotSession.takeUpLeft('me', api)
    of('left')[1]?.answer({ plots: [false], plans: [false], narrations: [false, true, false, false, false] })
    await again
    const kinds = Object.values(plotSession.state.get().narrations).map(({ kind }) => kind)
    expect(kinds).toEqual(['stopped', 'queued', 'stopped', 'stopped', 'stopped'])
  })

  it('files the work it leaves, until that succeeds', async () => {
    await withPlot()
    filing = { ok: false }
    plotSession.update({ title: 'Y' })
    expect(plotSession.takePastedPlot(plot, api)).toBe(true)
    await settled()
    expect(of('file')[0]?.request.snapshot).toMatchObject({ v: 1, title: 'X', plot })
    expect(pendingDemotes('me')).toHaveLength(1)
    filing = { ok: true }
    await sendPendingDemotes('me', api)
    expect(pendingDemotes('me')).toEqual([])
  })

  it('names work that can’t be filed, unless nobody is signed in for whom it could be', async () => {
    filing = { ok: false }
    for (const [account, named] of [
      ['signed-out', 0],
      ['user-me', 1],
    ] as const) {
      enterAccount(account)
      plotSession.enterAccount(account)
      plotSession.update({ title: 'X' })
      plotSession.takePastedPlot(plot, api)
      plotSession.startNewWork(api)
      await settled()
      expect(pendingDemotes(account)).toHaveLength(1)
      expect(unsavedWork.get().size).toBe(named)
    }
    enterAccount('signed-out')
  })

  it('files the rest for its own account when another signs in meanwhile', async () => {
    filing = { ok: false }
    for (const title of ['X', 'Y']) {
      plotSession.update({ title })
      plotSession.takePastedPlot(plot, api)
      plotSession.startNewWork(api)
    }
    await settled()
    expect(pendingDemotes('me')).toHaveLength(2)
    asked = []
    filing = { ok: true }
    const sent = sendPendingDemotes('me', api)
    enterAccount('user-other')
    await sent
    expect([of('file').length, pendingDemotes('me').length]).toEqual([1, 1])
    enterAccount('signed-out')
  })

  it('sends filed work although storage takes nothing', async () => {
    await withPlot()
    const { setItem } = Storage.prototype
    Storage.prototype.setItem = () => {
      throw new Error('full')
    }
    plotSession.startNewWork(api)
    Storage.prototype.setItem = setItem
    await settled()
    expect(of('file')).toHaveLength(1)
    expect(plotSession.state.get().plot).toBe('')
  })

  it('leaves alone what a newer application has stored', () => {
    const newer = JSON.stringify({ v: 2, title: '새 것' })
    plotSession.leaveAccount()
    preferences.write('kestrelby:plotpd:last:other', newer)
    open('other', 'p', { v: 1, title: '이 버전' })
    plotSession.startNewWork(api)
    plotSession.leaveAccount()
    expect(preferences.read('kestrelby:plotpd:last:other')).toBe(newer)
    expect(preferences.read('kestrelby:plotpd:quarantine:other')).toBe(newer)
    // What is made here meanwhile comes back, and is filed once the application is new enough again.
    plotSession.enterAccount('other')
    plotSession.update({ title: '그동안', plot })
    plotSession.leaveAccount()
    plotSession.enterAccount('other')
    expect([plotSession.hidesNewerWork, plotSession.state.get().title]).toEqual([true, '그동안'])
    plotSession.leaveAccount()
    preferences.write('kestrelby:plotpd:last:other', JSON.stringify({ v: 1, title: '새 것' }))
    plotSession.enterAccount('other')
    expect([plotSession.hidesNewerWork, plotSession.state.get().title]).toEqual([false, '새 것'])
    expect(pendingDemotes('other')).toMatchObject([{ snapshot: { title: '그동안' } }])
    // The next account's planner stores as ever.
    open('me', 'q', { v: 1, title: '저장된다' })
    plotSession.leaveAccount()
    expect(preferences.read('kestrelby:plotpd:last:me')).toContain('저장된다')
  })

  it('opens a stored work unless it is at work itself', async () => {
    expect(open('me', 'p', { v: 2 })).toMatchObject({ ok: false, message: expect.stringContaining('새 버전에서') })
    expect(open('me', 'p', 'x')).toMatchObject({ ok: false, message: expect.stringContaining('읽지 못했어요') })
    void plotSession.fetchPlot(api)
    expect(open('me', 'p', { v: 1 })).toMatchObject({ ok: false, message: expect.stringContaining('받는 중이에요') })
    plotSession.stopPlotFetch()
    const narrations = { 1: story('하나') }
    expect(open('me', 'p', { v: 1, episodes, narrations })).toEqual({ ok: true, swapped: true })
    expect(plotSession.state.get().narrations).toMatchObject({ 1: { kind: 'done' }, 2: { kind: 'stopped' } })
    expect(open('me', 'p', { v: 1 })).toEqual({ ok: true, swapped: false })
  })

  const typed = { title: ' 가  나 ', year: '', kind: 'drama', episodeNo: '' } as const
  it.each([
    [typed, { work: { title: '가 나', year: '', kind: 'drama', episode: null } }],
    [{ ...typed, episodeNo: '501' }, { error: '회차는 1~500 사이 숫자로 넣어 주세요. 작품 전체면 비워 두세요.' }],
    [
      { ...typed, kind: 'movie', episodeNo: '501', year: '13' } as const,
      { error: '연도는 숫자 4자리로 넣어 주세요(예: 2013). 모르면 비워 두셔도 돼요.' },
    ],
  ])('reads %j', (work, expected) => {
    expect(validateWork(work)).toEqual(expected)
  })
})
