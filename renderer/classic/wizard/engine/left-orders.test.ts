// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { accountScope, runAccountResets } from '../../../kit/account-resets.ts'
import { preferences } from '../../../kit/preferences.ts'
import { subtitleRemakeOf } from '../variants/subtitle-remake.ts'
import { takeUpLeftOrders } from './left-orders.ts'
import { autosaveRemakeDraft, extractRemake } from './remake-run.ts'
import { openWizardForTests, scriptOf } from './wizard-for-tests.ts'

const pages: ReturnType<typeof openWizardForTests>[] = []
afterEach(async () => {
  for (const page of pages.splice(0)) await reload(page)
})

function openForTests(answers: Parameters<typeof openWizardForTests>[0] = {}) {
  const opened = openWizardForTests(answers)
  pages.push(opened)
  return opened
}

/** A page that is loaded anew knows only what was stored. */
async function reload(page?: ReturnType<typeof openWizardForTests>): Promise<void> {
  page?.leave()
  await page?.context.kept.remake?.flush()
  runAccountResets()
}
const diskFull = () => Promise.reject(new Error('disk full'))
const unwritten = () => preferences.read('kestrelby:wizard-unwritten')

test('work that the disk refused is written by the page that comes after', async () => {
  const before = openForTests({ historyCreate: diskFull })
  void extractRemake(before.context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  await vi.waitFor(() => expect(before.record().step).toBe(3))
  await vi.waitFor(() => expect(unwritten()).toContain('aaaaaaaaaaa'))
  autosaveRemakeDraft(before.context, scriptOf('하나', '둘'))

  await reload(before)
  const historyCreate = vi.fn<(work: unknown) => unknown>(diskFull)
  const { context } = openForTests({ historyCreate })
  takeUpLeftOrders(context)
  await vi.waitFor(() => expect(historyCreate).toHaveBeenCalledOnce())
  // It is told once, and still there after another reload.
  takeUpLeftOrders(context)
  await vi.waitFor(() => expect(Object.keys(JSON.parse(unwritten() ?? ''))).toHaveLength(1))
  expect(historyCreate).toHaveBeenCalledOnce()

  await reload()
  const after = openForTests()
  takeUpLeftOrders(after.context)
  await vi.waitFor(() => expect(unwritten()).toBe('{}'))
  expect([...after.entries.values()]).toMatchObject([{ edits: { remake: { lines: ['하나', '둘'] } } }])
})

test.each([
  ['goes into its entry', '2020-01-01T00:00:00.000Z', 1],
  ['becomes an entry beside one that is newer by now', '2099-01-01T00:00:00.000Z', 2],
])('refused edits: what was typed %s', async (_, updated_at, count) => {
  const before = openForTests({ historySaveEdits: diskFull })
  await extractRemake(before.context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  autosaveRemakeDraft(before.context, scriptOf('하나'))
  await before.timers.advance(800)
  await vi.waitFor(() => expect(unwritten()).toContain('하나'))

  await reload(before)
  const after = openForTests({ historyLoad: (id) => ({ entry: { id, updated_at }, analysis: {}, edits: {} }) })
  after.entries.set('sess_0', { edits: 'stored' })
  takeUpLeftOrders(after.context)
  await vi.waitFor(() => expect(unwritten()).toBe('{}'))
  expect(after.entries.size).toBe(count)
  expect([...after.entries.values()].at(-1)?.edits).toMatchObject({ remake: { lines: ['하나'] } })
})

test('subtitles that were paid for are there after a reload, also those that came meanwhile', async () => {
  const told = { original: '밤', rewritten: '', translated: '' }
  subtitleRemakeOf('a', [told]).update((remake) => ({ ...remake, segments: [{ ...told, rewritten: '어느 밤' }] }))
  await reload()
  const sent = [{ ...told, rewritten: '어느 밤' }]
  const note = { kind: 'retelling', analysis_id: 'a', stage: 'translate', segments: sent, account: accountScope() }
  preferences.write('kestrelby:wizard-orders', JSON.stringify({ 'retelling order': note }))
  const { context } = openForTests({
    wizardOrderAnswer: () => ({ answer: { remake_segments: [{ ...told, translated: '夜' }] } }),
  })
  takeUpLeftOrders(context)
  const remake = subtitleRemakeOf('a', [told])
  expect(remake.get()).toMatchObject({ running: 'translate', segments: sent })
  await vi.waitFor(() => expect(remake.get().running).toBeNull())
  await reload()
  expect(subtitleRemakeOf('a', [told]).get().segments).toEqual([{ ...told, rewritten: '어느 밤', translated: '夜' }])
})
