import { readdirSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { HistoryEntry, HistorySession } from '../common/production/edit-history.ts'
import { until } from './application.ts'
import { openWizard } from './shorts-wizard.ts'

/** What the shorts wizard has ordered is made and paid for once, and ends in the history, whatever becomes of its page. */

let office: Awaited<ReturnType<typeof openWizard>>
beforeAll(async () => {
  office = await openWizard()
})
afterAll(() => office?.close())

const short = (name: string) => `https://www.youtube.com/shorts/${name}`
const film = 'https://www.youtube.com/watch?v=abcdefghijk'

interface OrderRow {
  readonly method: string
  /** The entry that it is ordered from. */
  readonly from: string
  readonly button: string
}

const rows: readonly OrderRow[] = [
  { method: 'mode_c.find_original', from: '출처', button: '원본 찾아보기' },
  { method: 'mode_c.generate_scripts', from: '대본', button: '나레이션 대사 선택 후 대본 생성하기' },
  { method: 'mode_c.remake_export', from: '폴더', button: 'CapCut으로 내보내기' },
  { method: 'mode_c.remake_install', from: '캡컷', button: 'CapCut에 바로 추가' },
  { method: 'mode_c.remake_export_premiere', from: '프리미어', button: 'Premiere로 내보내기' },
  { method: 'mode.finalize_capcut', from: '컷', button: 'CapCut 파일 만들기' },
  { method: 'mode_c.remake_regen', from: '변형', button: '변형 생성' },
  { method: 'mode_c.finalize_capcut', from: '변형', button: '전체 내보내기 (2개)' },
]
const extraction = 'mode_c.extract_subtitles'
const analysis = 'mode_b.analyze'
const methods = [extraction, analysis, ...rows.map(({ method }) => method)]

async function fillHistory(): Promise<void> {
  const { desktop } = office
  const keep = async (work: object): Promise<HistoryEntry> => {
    const facts = { mode: 'C', source_url: film, short_count: 1, cut_count: 2, analysis: {}, edits: { shorts: [] } }
    return (await desktop('historyCreate', { ...facts, ...work })) as HistoryEntry
  }
  const styleId = 'movie_drama'
  const extract = (await desktop('modeCExtractSubtitles', { url: short('a-model-one'), style_id: styleId })) as object
  for (const [index, title] of ['출처', '대본', '폴더', '캡컷', '프리미어'].entries()) {
    const remake = { extract: { ...extract, title }, url: short(`number-000${index}`), styleId, lines: ['하나', '둘'] }
    const { id } = await keep({ title, edits: { shorts: [], remake } })
    // A finished one opens where it is exported.
    if (index > 1) await desktop('historyMarkCompleted', id, { draft_paths: ['/old'] })
  }
  const asked = { source_url: film, work_dir: await desktop('getDefaultWorkDir', 'job'), target_count: 2 }
  await keep({ mode: 'B', title: '컷', analysis: await desktop('modeBAnalyze', asked) })
  await keep({ title: '변형', analysis: await desktop('modeCAnalyze', asked) })
}

const openOrders = () => readdirSync(path.join(office.home, 'user-data', 'orders'))

/** Orders everything, each held back by the runner. */
async function orderAll(fault: object): Promise<void> {
  const { goTo, choose, shows, extract, typeInto, reopen, openAnew, callsOf } = office
  const isAsked = async (method: string) => {
    await until(() => expect(callsOf(method), method).toBe(1))
    await openAnew()
  }
  office.misbehave({})
  await fillHistory()
  // Only from a finished work another begins with the choice of its kind.
  await reopen('컷')
  await choose('CapCut 파일 만들기')
  await shows('완성됐어요!')
  await choose('새 작업 시작')
  await choose('다음')
  office.misbehave(Object.fromEntries(methods.map((method) => [method, fault])))
  await typeInto('https://www.youtube.com/watch', film)
  await choose('분석 시작하기')
  await isAsked(analysis)
  await goTo('내 결과물')
  await choose('새로 만들기')
  await extract(short('read-me-now'))
  await isAsked(extraction)
  for (const { method, from, button } of rows) {
    await reopen(from)
    await choose(button)
    await isAsked(method)
  }
  await until(() => expect(openOrders()).toHaveLength(methods.length))
}

const notices = () => office.page().$$eval('[role="status"]', (all) => all.map(({ textContent }) => textContent).join())

test('a page that is loaded anew, or whose connection breaks, goes on with everything', async () => {
  await office.page().reload()
  await office.page().waitForSelector('main h1')
  await office.switchScreens()
  await orderAll({ delayMs: 10_000 })
  await office.page().reload()
  await office.page().waitForSelector('main')
  await office.cutConnection()
  await until(() => expect(openOrders()).toEqual([]))
  expect(methods.map((method) => office.callsOf(method))).toEqual(methods.map(() => 1))

  const entries = await office.history()
  const titles = entries.map(({ title, status }) => `${title} ${status}`)
  for (const title of ['폴더', '컷', '변형']) expect(titles).toContain(`${title} completed`)
  expect(entries.map(({ source_url }) => source_url)).toContain(short('read-me-now'))
  expect(entries.filter(({ mode }) => mode === 'B')).toHaveLength(2)
  const { id } = entries.find(({ title }) => title === '대본') ?? {}
  const session = (await office.desktop('historyLoad', id)) as HistorySession
  expect(session.edits).toMatchObject({ remake: { lines: ['하나', '둘'], scripts: { variants: [{}, {}] } } })
  await office.switchScreens()
  await office.reopen('출처')
  await office.shows('분석 원문 보기')
  await office.reopen('변형')
  await office.page().waitForSelector('input[aria-label="변형 대본 1"][value^="다시 쓴"]')
})

test('what the application’s end has cut off is told once, and the user’s own stop never', async () => {
  await orderAll({ stall: true })
  await office.kill()
  await until(async () => expect(await notices()).toContain('앱이 꺼지면서 맡긴 작업이 멈췄어요'))
  await until(() => expect(openOrders()).toEqual([]))
  // One for all, and one that names the link for which the field has no room.
  expect((await notices()).split('멈췄어요')).toHaveLength(3)

  await office.switchScreens()
  await office.goTo('영상 제작')
  // The link of what was to be read stands in its field again.
  await office.choose('바이럴')
  await office.choose('자막 추출')
  await until(() => expect(openOrders()).toHaveLength(1))
  await office.choose('중단')
  await until(() => expect(openOrders()).toEqual([]))
  await office.restart()
  await office.page().waitForSelector('main')
  expect(await notices()).not.toContain('멈췄어요')
})
