// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { JsonRecord } from '../../../../common/json-fields.ts'
import type { Order } from '../../../../common/orders/orders.ts'
import type { PlotEpisode, PlotNarration } from '../../../../common/plot/plot-records.ts'
import { enterAccount } from '../../../kit/account/account-resets.ts'
import { preferences } from '../../../kit/saving/preferences.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import type { Desktop } from '../../../kit/service/desktop-context.ts'
import { openOfficeForTests } from '../../../office/actions/office-for-tests.ts'
import { pendingDemotes, sendPendingDemotes } from './outgoing-work.ts'
import { plotSession } from './plot-session.ts'
import { plotExportText, validateWork } from './plot-texts.ts'

interface Asked {
  readonly name: string
  readonly request: JsonRecord
  answer(value: unknown): void
  fail(message: string): void
}

let asked: Asked[]
let filing: { readonly ok: boolean }
/** What the service has noted of the orders. */
let orders: Map<string, Order>
let bridge: Desktop

const ask = (name: string) => (request: object) => {
  const { promise, resolve, reject } = Promise.withResolvers<unknown>()
  const fail = (message: string) => reject(new Error(`Error invoking remote method 'x': Error: ${message}`))
  asked.push({ name, request: { ...request }, answer: resolve, fail })
  return name === 'file' ? filing : promise
}
const openPage = (isCutOff = false) => {
  const left = [...orders.values()].map((order) => ({ order, isCutOff }))
  bridge = openOfficeForTests({
    plotpdPlot: ask('plot'),
    plotpdScenes: ask('plan'),
    plotpdNarration: ask('narration'),
    plotpdDemote: ask('file'),
    orderOpen: (order) => void orders.set(order.id, order),
    orderEnd: (id) => void orders.delete(id),
    ordersLeft: () => left,
  }).desktop
}
/** The same account finds what the page before had left. */
const reload = async (isCutOff = false) => {
  enterAccount('user-other')
  enterAccount('user-me')
  openPage(isCutOff)
  await settled()
}
const of = (name: string) => asked.filter((one) => one.name === name)
const settled = () => new Promise((resolve) => setTimeout(resolve))
const state = () => plotSession.state.get()
const kinds = () => Object.values(state().narrations).map(({ kind }) => kind)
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
const open = (projectId: string, stored: unknown) => plotSession.openProject({ projectId, state: stored, bridge })

beforeEach(() => {
  for (const key of preferences.keys()) preferences.remove(key)
  asked = []
  filing = { ok: true }
  orders = new Map()
  enterAccount('user-me')
  openPage()
  plotSession.update({ title: 'X', year: '2013' })
})
afterEach(() => enterAccount('signed-out'))

/** A work whose plot has come. */
const withPlot = async () => {
  const fetching = plotSession.fetchPlot(bridge)
  of('plot').at(-1)?.answer({ plot, source: null })
  await fetching
}
const withPlan = async () => {
  await withPlot()
  const planning = plotSession.requestEpisodePlan(bridge)
  of('plan').at(-1)?.answer({ episodes })
  await planning
  await settled()
}

describe('the planner', () => {
  it('writes three narrations at a time, and keeps the old text until the new one is there', async () => {
    await withPlan()
    expect(of('narration').map(({ request }) => (request.episode as PlotEpisode).no)).toEqual([1, 2, 3])
    of('narration')[1]?.answer({ narration: story('둘') })
    of('narration')[0]?.fail('과부하')
    await settled()
    expect(of('narration')).toHaveLength(5)
    expect(state().narrations[1]).toEqual({ kind: 'error', message: '과부하' })
    void plotSession.narrations.order(bridge, [2, 2, 3])
    expect(state().narrations[2]).toEqual({ kind: 'queued', prev: story('둘') })
    for (const one of of('narration').slice(2)) one.answer({ narration: story('새') })
    await settled()
    of('narration')[5]?.fail('끊김')
    await settled()
    expect(state().narrations[2]).toEqual({ kind: 'done', narration: story('둘'), error: '끊김' })
    expect(plotExportText(state())).toContain(
      '[작품] X (2013) · 영화\n[나레이션] 명장면형\n[줄거리 출처] 직접 붙여넣은 줄거리',
    )
    expect(orders.size).toBe(0)
  })

  it('gives a plot that nobody waited for to whoever looks for the same work again, also on the next page', async () => {
    const first = plotSession.fetchPlot(bridge)
    plotSession.stopPlotFetch()
    of('plot')[0]?.answer({ plot, source: null })
    await settled()
    expect([state().plot, state().plotBusyAt]).toEqual(['', 0])
    await plotSession.fetchPlot(bridge)
    await first
    expect([state().plot, of('plot').length, orders.size]).toEqual([plot, 1, 0])

    plotSession.update({ title: 'Y' })
    void plotSession.fetchPlot(bridge)
    plotSession.stopPlotFetch()
    await reload()
    expect([state().plotBusyAt, of('plot').length]).toEqual([0, 3])
    expect(of('plot')[2]?.request).toEqual(of('plot')[1]?.request)
    const again = plotSession.fetchPlot(bridge)
    expect(state().plotBusyFor).toMatchObject({ title: 'Y' })
    of('plot')[2]?.answer({ plot: `${plot}!`, source: null })
    await again
    expect([state().plot, of('plot').length]).toEqual([`${plot}!`, 3])
  })

  it('goes on after the page was loaded anew, under the same run tokens', async () => {
    const tokens = (name: string) => of(name).map(({ request }) => request.run_token)
    void plotSession.fetchPlot(bridge)
    await reload()
    expect(state().plotBusyFor).toMatchObject({ title: 'X' })
    of('plot')[1]?.answer({ plot, source: null })
    await settled()
    void plotSession.requestEpisodePlan(bridge)
    await reload()
    expect([tokens('plot'), tokens('plan')].map((all) => new Set(all).size)).toEqual([1, 1])
    of('plan')[1]?.answer({ episodes })
    await settled()
    of('narration')[0]?.answer({ narration: story('하나') })
    await settled()
    await reload()
    expect(kinds()).toEqual(['done', 'writing', 'writing', 'writing', 'queued'])
    expect(tokens('narration').slice(4)).toEqual(tokens('narration').slice(1, 4))
  })

  it('says what the application’s end has cut off, and has its work in the fields', async () => {
    void plotSession.fetchPlot(bridge)
    plotSession.update({ title: '' })
    await reload(true)
    expect(state()).toMatchObject({
      title: 'X',
      year: '2013',
      plotError: expect.stringContaining('「X」'),
    })
    await withPlan()
    of('narration')[0]?.answer({ narration: story('하나') })
    await settled()
    void plotSession.narrations.order(bridge, [1])
    void plotSession.requestEpisodePlan(bridge)
    await reload(true)
    expect(state().scenesError).toContain('앱이 꺼지면서')
    expect(state().narrations[2]).toEqual({ kind: 'stopped' })
    expect([orders.size, of('narration').length]).toEqual([0, 4])
  })

  it('drops the narrations of a plan that is gone, also for the next page', async () => {
    await withPlan()
    plotSession.startNewWork(bridge)
    await reload()
    of('narration')[0]?.answer({ narration: story('하나') })
    await settled()
    expect([state().narrations, of('narration').length]).toEqual([{}, 3])
  })

  it('files the work it leaves, until that succeeds', async () => {
    await withPlot()
    filing = { ok: false }
    plotSession.update({ title: 'Y' })
    expect(plotSession.takePastedPlot(plot, bridge)).toBe(true)
    await settled()
    expect(of('file')[0]?.request).toMatchObject({ account: 'user-me', snapshot: { v: 1, title: 'X', plot } })
    expect([pendingDemotes().length, unsavedWork.get().size]).toEqual([1, 1])
    filing = { ok: true }
    sendPendingDemotes(bridge)
    await settled()
    expect([pendingDemotes(), unsavedWork.get().size]).toEqual([[], 0])
  })

  it('files what was made while nobody was signed in once somebody is', async () => {
    enterAccount('signed-out')
    plotSession.enterAccount()
    plotSession.update({ title: 'X' })
    plotSession.takePastedPlot(plot, bridge)
    plotSession.startNewWork(bridge)
    await settled()
    expect([pendingDemotes().length, of('file').length, unsavedWork.get().size]).toEqual([1, 0, 0])
    enterAccount('user-new')
    sendPendingDemotes(bridge)
    await settled()
    expect([of('file').length, pendingDemotes('signed-out')]).toEqual([1, []])
  })

  it('leaves alone what a newer application has stored', () => {
    const newer = JSON.stringify({ v: 2, title: '새 것' })
    const enter = (account: string) => {
      enterAccount(account)
      plotSession.enterAccount()
    }
    preferences.write('kestrelby:plotpd:last:user-other', newer)
    enter('user-other')
    plotSession.update({ title: '이 버전' })
    plotSession.startNewWork(bridge)
    enter('user-me')
    expect(preferences.read('kestrelby:plotpd:last:user-other')).toBe(newer)
    expect(preferences.read('kestrelby:plotpd:quarantine:user-other')).toBe(newer)
    // What is made here meanwhile comes back, and is filed once the application is new enough again.
    enter('user-other')
    plotSession.update({ title: '그동안', plot })
    enter('user-me')
    enter('user-other')
    expect([plotSession.hidesNewerWork, state().title]).toEqual([true, '그동안'])
    enter('user-me')
    preferences.write('kestrelby:plotpd:last:user-other', JSON.stringify({ v: 1, title: '새 것' }))
    enter('user-other')
    expect([plotSession.hidesNewerWork, state().title]).toEqual([false, '새 것'])
    expect(pendingDemotes()).toMatchObject([{ snapshot: { title: '그동안' } }])
    // The next account's planner stores as ever.
    enter('user-me')
    expect(state().title).toBe('X')
  })

  it('opens a stored work unless it is at work itself', () => {
    expect(open('p', { v: 2 })).toMatchObject({ ok: false, message: expect.stringContaining('새 버전에서') })
    expect(open('p', 'x')).toMatchObject({ ok: false, message: expect.stringContaining('읽지 못했어요') })
    void plotSession.fetchPlot(bridge)
    expect(open('p', { v: 1 })).toMatchObject({ ok: false, message: expect.stringContaining('받는 중이에요') })
    plotSession.stopPlotFetch()
    const narrations = { 1: story('하나') }
    expect(open('p', { v: 1, episodes, narrations })).toEqual({ ok: true, swapped: true })
    expect(state().narrations).toMatchObject({ 1: { kind: 'done' }, 2: { kind: 'stopped' } })
    expect(open('p', { v: 1 })).toEqual({ ok: true, swapped: false })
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
