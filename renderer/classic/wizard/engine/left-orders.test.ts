// @vitest-environment happy-dom
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import type { LeftOrder, Order } from '../../../../common/orders/orders.ts'
import { accountScope, enterAccount, runAccountResets } from '../../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { keepText, unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { openOfficeForTests } from '../../../office/actions/office-for-tests.ts'
import { subtitleRemakeOf } from '../variants/subtitle-remake.ts'
import { autosaveRemakeDraft, extractRemake } from './remake-run.ts'
import { linkPlace } from './wizard-context.ts'
import { extract, historyForTests, openWizardForTests, scriptOf } from './wizard-for-tests.ts'

afterEach(() => runAccountResets())

const url = 'https://youtu.be/aaaaaaaaaaa'
const extractionOf = (link: string) =>
  ({ kind: 'wizardExtract', facts: { request: { url: link, style_id: 'tiki', gemini_api_key: '' } } }) as const
const extraction = extractionOf(url)

/** The page that comes after, with the office behind the wizard. */
function openNextPage(left: readonly (Pick<Order, 'kind' | 'facts'> & Partial<LeftOrder & Order>)[], answers = {}) {
  const toasts = vi.fn()
  onTestFinished(onAppEvent(appEvents.localToast, toasts))
  const { entries, answers: known } = historyForTests()
  const ordersLeft = () =>
    left.map(({ isCutOff = false, ...order }, index) => ({
      order: { id: `run-left-0000000${index}`, member: 'wizard', startedAt: 1, ...order },
      isCutOff,
    }))
  const page = openOfficeForTests({ ...known, ordersLeft, ...answers })
  const called = (name: string) => page.calls.filter(([operation]) => operation === name)
  return { ...page, entries, toasts, called }
}

const told = (text: string) => [expect.objectContaining({ text: expect.stringContaining(text) })]

test('what the page before had ordered is put into the history, and told', async () => {
  const draft = { entry: 'sess_0', request: { url, lines: ['하나', '둘'], draft_name: '', work_dir: '' } }
  const historyMarkCompleted = vi.fn<(id: string, completion: unknown) => unknown>(() =>
    Promise.reject(new Error('disk full')),
  )
  const { entries, toasts, called } = openNextPage([extraction, { kind: 'wizardRemakeDraft', facts: draft }], {
    historyMarkCompleted,
    historyLoad: (id: string) => ({ entry: { id }, analysis: {}, edits: {} }),
    modeCRemakeExport: () => ({ draft_path: '/draft', zip_path: null, warnings: [] }),
  })
  await vi.waitFor(() => expect(toasts.mock.calls).toEqual([told('전에 맡긴 쇼츠 작업이 끝났어요')]))
  expect([...entries.values()]).toMatchObject([{ edits: { remake: { url, styleId: 'tiki' } } }])
  // The disk has not taken yet which draft was made, and another page would have to tell it.
  expect(called('orderEnd')).toHaveLength(1)
  historyMarkCompleted.mockReturnValue({ id: 'sess_0' })
  for (const { retry } of unsavedWork.get().values()) retry()
  await vi.waitFor(() => expect(toasts).toHaveBeenCalledTimes(2))
  expect(historyMarkCompleted).toHaveBeenLastCalledWith(
    'sess_0',
    expect.objectContaining({ draft_paths: ['/draft'], cut_count: 2 }),
  )
  await vi.waitFor(() => expect(called('orderEnd')).toHaveLength(2))
})

test('a draft that the disk let nobody note is in the history after the next start, and not made again', async () => {
  const facts = { entry: 'sess_0', request: { url, lines: ['하나'], draft_name: '', work_dir: '' } }
  const left = { id: 'run-left-draft', kind: 'wizardRemakeDraft', facts } as const
  const load = () => ({ entry: { id: 'sess_0' }, analysis: {}, edits: { remake: { extract, url } } })
  const refused = vi.fn(() => Promise.reject(new Error('disk full')))
  openNextPage([left], {
    historyLoad: load,
    historyMarkCompleted: refused,
    modeCRemakeExport: () => ({ draft_path: '/draft', zip_path: null, warnings: [] }),
  })
  await vi.waitFor(() => expect(unsavedWork.get().size).toBeGreaterThan(0))
  runAccountResets()
  const historyMarkCompleted = vi.fn(() => ({ id: 'sess_0' }))
  const { called } = openNextPage([{ ...left, isCutOff: true }], { historyLoad: load, historyMarkCompleted })
  const made = expect.objectContaining({ draft_paths: ['/draft'] })
  await vi.waitFor(() => expect(historyMarkCompleted).toHaveBeenCalledWith('sess_0', made))
  expect(called('modeCRemakeExport')).toEqual([])
})

test.each([
  ['was cut off', true, '앱이 꺼지면서 맡긴 작업이 멈췄어요'],
  ['has failed', false, '영상에서 글자를 읽지 못했어요'],
])('what %s is told once, and its link can be ordered again', async (_, isCutOff, text) => {
  keepText(linkPlace, '')
  const other = 'https://youtu.be/bbbbbbbbbbb'
  const left = [url, other].map((link) => ({ ...extractionOf(link), isCutOff }))
  const { entries, toasts, called } = openNextPage(left, { modeCExtractSubtitles: () => ({ raw: '', segments: [] }) })
  // There is one field for links.
  await vi.waitFor(() => expect(toasts.mock.calls).toEqual([told(text), told(`(${other})`)]))
  await vi.waitFor(() => expect(called('orderEnd')).toHaveLength(2))
  expect([unfinishedText(linkPlace), entries.size]).toEqual([url, 0])
})

test('an order waits for an account that has left, whether it ends well or not, and nobody else hears of it', async () => {
  const account = accountScope()
  const answers = [Promise.withResolvers<unknown>(), Promise.withResolvers<unknown>()]
  const toasts = vi.fn()
  onTestFinished(onAppEvent(appEvents.localToast, toasts))
  let asked = 0
  const { context, called, entries, leave } = openWizardForTests({
    modeCExtractSubtitles: () => answers[asked++]?.promise,
  })
  void extractRemake(context, url, 'tiki')
  void extractRemake(context, 'https://youtu.be/bbbbbbbbbbb', 'tiki')
  await vi.waitFor(() => expect(asked).toBe(2))
  enterAccount('somebody else')
  leave()
  answers[0]?.resolve(extract)
  answers[1]?.reject(new Error('비공개 영상이에요'))
  await new Promise((resolve) => setTimeout(resolve))
  expect([called('orderEnd'), called('runnerCancel'), entries.size, toasts.mock.calls]).toEqual([[], [], 0, []])
  expect(unfinishedText(linkPlace)).toBe('')
  enterAccount(account)
})

test('what the disk refuses stays ordered, and gets the same entry from the page that comes after', async () => {
  const historyCreate = vi.fn<(work: unknown) => unknown>(() => Promise.reject(new Error('disk full')))
  const { context, called, record } = openWizardForTests({ historyCreate })
  await extractOnScreen(context, record)
  await vi.waitFor(() => expect(unsavedWork.get().size).toBeGreaterThan(0))
  const [[, order] = []] = called('orderOpen')
  expect(historyCreate.mock.calls[0]).toMatchObject([{ run_token: `${(order as Order).id}-history` }])
  expect(called('orderEnd')).toEqual([])
  historyCreate.mockReturnValue({ id: 'sess_0' })
  for (const { retry } of unsavedWork.get().values()) retry()
  await vi.waitFor(() => expect(called('orderEnd')).toHaveLength(1))
})

test('what the disk never took comes into the history though the application has ended since', async () => {
  const { context, called, record } = openWizardForTests({
    historyCreate: () => Promise.reject(new Error('disk full')),
  })
  await extractOnScreen(context, record)
  autosaveRemakeDraft(context, scriptOf('하나'))
  window.dispatchEvent(new Event('pagehide'))
  const [[, order] = []] = called('orderOpen')
  runAccountResets()
  const { entries, toasts } = openNextPage([{ ...(order as Order), isCutOff: true }])
  await vi.waitFor(() => expect(toasts).toHaveBeenLastCalledWith(...told('전에 맡긴 쇼츠 작업이 끝났어요')))
  expect([...entries.values()]).toMatchObject([{ edits: { remake: { url, lines: ['하나'] } } }])
})

async function extractOnScreen(...[context, record]: [Parameters<typeof extractRemake>[0], () => { step: number }]) {
  void extractRemake(context, url, 'tiki')
  await vi.waitFor(() => expect(record().step).toBe(3))
}

test('subtitles that were paid for are there after a reload, also those that came meanwhile', async () => {
  const original = { original: '밤', rewritten: '', translated: '' }
  subtitleRemakeOf('a', [original]).update((remake) => ({
    ...remake,
    segments: [{ ...original, rewritten: '어느 밤' }],
  }))
  runAccountResets()
  const segments = [{ ...original, rewritten: '어느 밤' }]
  const answer = Promise.withResolvers<unknown>()
  const { called } = openNextPage(
    [{ kind: 'wizardRetelling', facts: { request: { analysis_id: 'a', stage: 'translate', segments } } }],
    { modeCRemakeRegen: () => answer.promise },
  )
  const remake = () => subtitleRemakeOf('a', [original]).get()
  await vi.waitFor(() => expect(remake()).toMatchObject({ running: 'translate', segments }))
  answer.resolve({ remake_segments: [{ ...original, translated: '夜' }] })
  await vi.waitFor(() => expect(called('orderEnd')).toHaveLength(1))
  runAccountResets()
  expect(remake().segments).toEqual([{ ...original, rewritten: '어느 밤', translated: '夜' }])
})
