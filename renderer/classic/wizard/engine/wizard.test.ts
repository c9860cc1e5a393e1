// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { readCutAnalysis } from '../../../../common/production/cut-analysis.ts'
import { accountScope, enterAccount, runAccountResets } from '../../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { finalizeCuts, startAnalysis } from './cut-run.ts'
import { entriesDeleted } from './history-record.ts'
import { initialEdits } from './history-texts.ts'
import {
  autosaveRemakeDraft,
  backToComposer,
  confirmRemake,
  discardRemake,
  exportRemake,
  extractRemake,
  keepLayout,
} from './remake-run.ts'
import { resumeFromHistory, takeLink, takeRequest } from './taking-up.ts'
import { finalizeVariants } from './variants-run.ts'
import { startOver, stopCurrentJob } from './wizard.ts'
import { linkPlace, showWork } from './wizard-context.ts'
import { extract, openWizardForTests, scriptOf } from './wizard-for-tests.ts'
import type { ComposeSnapshot } from './wizard-record.ts'

const leavers: (() => void)[] = []
afterEach(() => {
  for (const leave of leavers.splice(0)) leave()
  runAccountResets()
})

const analysis = readCutAnalysis({
  analysis_id: 'a',
  mode: 'B',
  shorts: [
    { short_index: 0, title: '첫 편', subtitles: [{ cut_id: 'c1', user_text: '' }] },
    { short_index: 1, title: '둘째 편', subtitles: [{ cut_id: 'c2' }, { cut_id: 'c3' }] },
  ],
})
const layout = { stage_w: 360, stage_h: 640, elements: [] }

function openForTests(answers: Parameters<typeof openWizardForTests>[0] = {}) {
  const opened = openWizardForTests({ modeBAnalyze: () => analysis, ...answers })
  leavers.push(opened.leave)
  return opened
}

const stop = () => Promise.reject(new Error('cancelled by user'))
const voice = { generateTts: false, ttsProvider: 'google', ttsVoice: 'Kore', ttsApiKey: '' }

test('a film becomes drafts; a stop on the way leaves the edits on the screen and in the history', async () => {
  const finalizeCapcut = vi.fn(stop)
  const { context, record, entries, called } = openForTests({ finalizeCapcut })
  takeLink(context, 'https://youtu.be/abcdefghijk', 'B')
  await vi.waitFor(() => expect(record().geminiKey).toBe('handle'))
  await startAnalysis(context)
  expect(record()).toMatchObject({ step: 3, produce: { kind: 'analyzed' } })
  expect(called('historyCreate')[0]?.[1]).toMatchObject({ title: '첫 편 외 1편', short_count: 2, cut_count: 3 })

  const [first, second] = initialEdits(analysis).shorts
  const edits = { shorts: [first, { ...second, freeNarrations: [{ id: 'n', proxy_time_sec: 1, user_text: '그날' }] }] }
  await finalizeCuts(context, edits as Parameters<typeof finalizeCuts>[1], voice)
  expect(record()).toMatchObject({ step: 3, produce: { kind: 'analyzed', edits }, cancelling: false })
  expect(entries.get('sess_0')?.edits).toEqual(edits)

  finalizeCapcut.mockRejectedValueOnce(new Error('disk full'))
  const { produce: edited } = record()
  await finalizeCuts(context, edits as Parameters<typeof finalizeCuts>[1], voice)
  expect(record().produce).toMatchObject({
    kind: 'error',
    message: expect.stringContaining('저장 공간이 부족해서 멈췄어요'),
    from: edited,
  })
  showWork(context, edited)

  const execution = { draft_path: '/d', zip_path: '/d.zip', cut_count: 2 }
  finalizeCapcut.mockResolvedValue({ shorts: [{ execution }, { execution }] } as never)
  await finalizeCuts(context, edits as Parameters<typeof finalizeCuts>[1], voice)
  expect(record()).toMatchObject({ step: 4, produce: { kind: 'done' } })
  expect(entries.get('sess_0')?.completion).toMatchObject({ draft_paths: ['/d', '/d'], cut_count: 4 })
  expect(called('monitorMarkRemade')).toEqual([['monitorMarkRemade', 'https://youtu.be/abcdefghijk', 'me@example.com']])
})

test('edits that the disk refuses are named, sent again, and there when their entry is opened meanwhile', async () => {
  const historySaveEdits = vi.fn(async () => ({ id: 'sess_0' })).mockRejectedValueOnce(new Error('disk full'))
  const { context, record, called } = openForTests({ historySaveEdits })
  takeLink(context, 'https://youtu.be/abcdefghijk', 'B')
  await vi.waitFor(() => expect(context.store.get().geminiKey).toBe('handle'))
  await startAnalysis(context)
  const stored = initialEdits(analysis)
  const typed = { shorts: stored.shorts.slice(1) }
  await context.kept.cuts?.save(typed)
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: '쇼츠 작업' }])

  startOver(context)
  const facts = { title: '', source_url: '', created_at: '', updated_at: '', short_count: 2, cut_count: 3 }
  resumeFromHistory(context, {
    entry: { id: 'sess_0', mode: 'B', status: 'editing', ...facts },
    analysis,
    edits: stored,
  })
  expect(record().produce).toMatchObject({ kind: 'analyzed', edits: typed })
  for (const { retry } of unsavedWork.get().values()) retry()
  await vi.waitFor(() => expect(unsavedWork.get().size).toBe(0))
  expect(called('historySaveEdits').map((call) => call[2])).toEqual([typed, typed])
})

test('what the disk refused is there again when the page is loaded anew, and stored by that one', async () => {
  const older = openForTests({ historySaveEdits: () => Promise.reject(new Error('disk full')) })
  await extractRemake(older.context, 'https://youtu.be/abcdefghijk', 'tiki')
  autosaveRemakeDraft(older.context, scriptOf('하나'))
  await older.timers.advance(1_000)
  await vi.waitFor(() => expect(unsavedWork.get().size).toBe(1))
  autosaveRemakeDraft(older.context, scriptOf('하나', '둘'))
  window.dispatchEvent(new Event('pagehide'))
  runAccountResets()

  const historySaveEdits = vi.fn<(id: string, edits: unknown) => unknown>(() => ({ id: 'sess_0' }))
  const { context, record } = openForTests({ historySaveEdits })
  const facts = { title: '', source_url: '', created_at: '', updated_at: '', short_count: 1, cut_count: 0 }
  const entry = { id: 'sess_0', mode: 'C', status: 'editing', ...facts }
  const session = { entry, analysis: {}, edits: older.entries.get('sess_0')?.edits }
  resumeFromHistory(context, session)
  const lines = ['하나', '둘']
  expect(record().composed).toMatchObject({ lines })
  await vi.waitFor(() => expect(historySaveEdits.mock.calls).toMatchObject([['sess_0', { remake: { lines } }, 2]]))
  // From now on the disk has the newest.
  await context.kept.remake?.written()
  resumeFromHistory(openForTests().context, session)
  expect(historySaveEdits).toHaveBeenCalledOnce()
})

test('what was typed while the service process hung is there for the next page, which stores it', async () => {
  const older = openForTests({ historySaveEdits: () => new Promise(() => {}) })
  await extractRemake(older.context, 'https://youtu.be/abcdefghijk', 'tiki')
  autosaveRemakeDraft(older.context, scriptOf('하나', '둘'))
  await older.timers.advance(100)
  runAccountResets()

  const historySaveEdits = vi.fn<(id: string, edits: unknown) => unknown>(() => ({ id: 'sess_0' }))
  const { context, record } = openForTests({ historySaveEdits })
  const updated_at = new Date(older.timers.now() - 1_000).toISOString()
  const facts = { title: '', source_url: '', created_at: '', updated_at, short_count: 1, cut_count: 0 }
  const entry = { id: 'sess_0', mode: 'C', status: 'editing', ...facts }
  resumeFromHistory(context, { entry, analysis: {}, edits: older.entries.get('sess_0')?.edits })
  const lines = ['하나', '둘']
  expect(record().composed).toMatchObject({ lines })
  await vi.waitFor(() => expect(historySaveEdits.mock.calls).toMatchObject([['sess_0', { remake: { lines } }, 2]]))
})

test('what was made anew of a finished short is stored by the next page, where the disk had no room for it', async () => {
  const { context, timers } = openForTests({ historyCreate: () => Promise.reject(new Error('disk full')) })
  const facts = { title: '골목', source_url: '', created_at: '', updated_at: '', short_count: 1, cut_count: 0 }
  const remake = { extract, url: 'https://youtu.be/abcdefghijk', styleId: 'tiki', lines: ['하나'] }
  const entry = { id: 'sess_9', mode: 'C', status: 'completed', ...facts }
  resumeFromHistory(context, { entry, analysis: {}, edits: { remake } })
  backToComposer(context)
  autosaveRemakeDraft(context, scriptOf('하나', '둘'))
  await timers.advance(1_000)
  await vi.waitFor(() => expect(unsavedWork.get().size).toBe(1))
  runAccountResets()
  const { entries } = openForTests()
  await vi.waitFor(() =>
    expect([...entries.values()]).toMatchObject([{ edits: { remake: { lines: ['하나', '둘'] } } }]),
  )
  await new Promise((resolve) => setTimeout(resolve))
  expect(openForTests().entries.size).toBe(0)
})

test('what the user deletes while the disk refuses it stays deleted', async () => {
  const historySaveEdits = vi.fn(async () => null).mockRejectedValueOnce(new Error('disk full'))
  const { context, entries, timers } = openForTests({ historySaveEdits })
  await extractRemake(context, 'https://youtu.be/abcdefghijk', 'tiki')
  autosaveRemakeDraft(context, scriptOf('하나'))
  await timers.advance(1_000)
  await vi.waitFor(() => expect(unsavedWork.get().size).toBe(1))
  entries.clear()
  entriesDeleted(['sess_0'])
  for (const { retry } of unsavedWork.get().values()) retry()
  await vi.waitFor(() => expect(unsavedWork.get().size).toBe(0))
  expect(entries.size).toBe(0)
  // The work is still on the screen, and whoever goes on with it has it again.
  autosaveRemakeDraft(context, scriptOf('하나', '둘'))
  await timers.advance(1_000)
  await vi.waitFor(() => expect(entries.size).toBe(1))
})

test('a remake goes from the link to CapCut, and keeps its frame on every way back', async () => {
  const { context, record, timers, entries } = openForTests({
    modeCRemakeExport: () => ({ draft_path: '/draft', zip_path: null, warnings: [] }),
  })
  await extractRemake(context, 'https://youtu.be/abcdefghijk', 'tiki')
  autosaveRemakeDraft(context, scriptOf('하나'))
  await timers.advance(1_000)
  confirmRemake(context, scriptOf('하나', '둘'))
  keepLayout(context, layout)
  backToComposer(context)
  autosaveRemakeDraft(context, scriptOf('하나', '둘', '셋'))
  confirmRemake(context, scriptOf('하나', '둘', '셋'))
  await exportRemake(context, 'capcut')
  expect(record()).toMatchObject({ savedLayout: layout, exports: { capcut: { phase: 'done' } } })
  expect([...entries]).toEqual([
    [
      'sess_0',
      {
        edits: { shorts: [], remake: expect.objectContaining({ layout, lines: ['하나', '둘', '셋'] }) },
        completion: { draft_paths: ['/draft'], zip_paths: [], cut_count: 3 },
      },
    ],
  ])
  // What has been exported is a result; only the unfinished is thrown away.
  discardRemake(context)
  await vi.waitFor(() => expect(record().produce.kind).toBe('idle'))
  expect(entries.size).toBe(1)
})

test('an export that ends when the script is open again takes nothing from it, and a stop leaves no word', async () => {
  const answers: { resolve: (value: unknown) => void; reject: (failure: Error) => void }[] = []
  const { context, record, timers, entries, called } = openForTests({
    modeCRemakeExport: () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
    modeCRemakeInstall: () => ({ installed: true, installed_path: '/i', draft_path: '/d', zip_path: null }),
    isCapcutRunning: () => true,
    monitorMarkRemade: () => Promise.reject(new Error('offline')),
  })
  const url = 'https://youtu.be/abcdefghijk'
  await extractRemake(context, url, 'tiki')
  confirmRemake(context, scriptOf('하나'))
  const stopped = exportRemake(context, 'capcut')
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  answers[0]?.reject(new Error('cancelled by user'))
  await stopped
  expect(record().exports.capcut).toEqual({ phase: 'idle' })

  await exportRemake(context, 'install')
  expect(record().exports.install).toEqual({ phase: 'capcut_running' })
  expect(called('modeCRemakeInstall')).toEqual([])
  await exportRemake(context, 'install', true)
  // That the monitor could not be told is no failure of the export.
  expect(record().exports.install).toMatchObject({ phase: 'done' })
  expect(called('monitorMarkRemade')).toEqual([['monitorMarkRemade', url, 'me@example.com']])

  const exported = exportRemake(context, 'capcut')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  backToComposer(context)
  autosaveRemakeDraft(context, scriptOf('하나', '둘'))
  answers[1]?.resolve({ draft_path: '/draft', zip_path: null, warnings: [] })
  await exported
  await timers.advance(1_000)
  expect(entries.get('sess_0')).toMatchObject({
    edits: { remake: { lines: ['하나', '둘'] } },
    completion: { draft_paths: ['/draft'], cut_count: 1 },
  })
  confirmRemake(context, scriptOf('하나', '둘'))
  expect(record().exports.capcut).toEqual({ phase: 'idle' })
  // All of them were begun within one second.
  const folders = called('getDefaultWorkDir')
  expect(new Set(folders.map(([, name]) => name)).size).toBe(folders.length)
})

test('variants that are exported at the same time are shown together, whatever becomes of one', async () => {
  const answers: { resolve: (value: unknown) => void; reject: (failure: Error) => void }[] = []
  const { context, record, entries } = openForTests({
    modeCFinalizeCapcut: () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
  })
  const entry = { id: 'old', mode: 'C', status: 'editing', source_url: 'https://youtu.be/abcdefghijk', title: '' }
  const times = { created_at: '', updated_at: '', short_count: 1, cut_count: 1 }
  const stored = { analysis_id: 'v', source_video_path: '/film', variants: [{ title: '하나' }, { title: '둘' }] }
  entries.set('old', { edits: {} })
  resumeFromHistory(context, { entry: { ...entry, ...times }, analysis: stored, edits: {} })
  const draft = (variant_index: number) => {
    const draft_path = `/d${variant_index}`
    return { drafts: [{ variant_index, draft_path }], draft_paths: [draft_path] }
  }
  const exports = [0, 1, 0].map((variant) => finalizeVariants(context, variant))
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  answers[1]?.resolve(draft(1))
  expect(await exports[1]).toBe(true)
  expect(record().produce.kind).toBe('modeCAnalyzed')
  answers[0]?.resolve(draft(0))
  answers[2]?.reject(new Error('디스크가 가득 찼어요'))
  expect(await Promise.all(exports)).toEqual([true, true, false])
  expect(record()).toMatchObject({ step: 4, produce: { kind: 'modeCDone', drafts: [{}, {}] } })
  expect(entries.get('old')?.completion).toMatchObject({ draft_paths: ['/d1', '/d0'] })

  resumeFromHistory(context, { entry: { ...entry, ...times }, analysis: stored, edits: {} })
  const empty = finalizeVariants(context)
  await vi.waitFor(() => expect(answers).toHaveLength(4))
  answers[3]?.resolve({ drafts: [], draft_paths: [] })
  expect(await empty).toBe(false)
  expect(record().produce).toMatchObject({ kind: 'error', message: expect.stringContaining('만들어지지 않았어요') })
})

test('only a link of which nothing has been made waits for the next wizard', async () => {
  const { context } = openForTests()
  const url = 'https://youtu.be/aaaaaaaaaaa'
  takeLink(context, url, 'C')
  expect(unfinishedText(linkPlace)).toBe(url)
  await extractRemake(context, url, 'tiki')
  startOver(context)
  // The next one is pasted there.
  expect([unfinishedText(linkPlace), context.store.get().sourceUrl]).toEqual(['', ''])
})

test('a link whose work failed out of sight waits for the next wizard, whatever goes on in this one', async () => {
  const failures: ((failure: Error) => void)[] = []
  const older = openForTests({
    modeCExtractSubtitles: () => new Promise((_, fail) => failures.push(fail)),
  })
  const url = 'https://youtu.be/aaaaaaaaaaa'
  takeLink(older.context, url, 'C')
  const extracting = extractRemake(older.context, url, 'tiki')
  await vi.waitFor(() => expect(failures).toHaveLength(1))
  older.leave()
  const { context, leave } = openForTests()
  failures[0]?.(new Error('영상을 볼 수 없어요'))
  await extracting
  startOver(context)
  leave()
  expect(openForTests().record().sourceUrl).toBe(url)
})

test('what was typed last is written when the wizard goes, to the remake that it belongs to', async () => {
  const { context, entries, leave } = openForTests()
  await extractRemake(context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  autosaveRemakeDraft(context, scriptOf('첫 대본'))
  await extractRemake(context, 'https://youtu.be/bbbbbbbbbbb', 'tiki')
  autosaveRemakeDraft(context, scriptOf('둘째 대본'))
  leave()
  await vi.waitFor(() =>
    expect([...entries.values()].map(({ edits }) => (edits as { remake: ComposeSnapshot }).remake.lines)).toEqual([
      ['첫 대본'],
      ['둘째 대본'],
    ]),
  )
})

test('a newer link owns the screen, and what was ordered for the older one ends in the history', async () => {
  const answers: ((value: unknown) => void)[] = []
  const { context, record, entries, called } = openForTests({
    modeCExtractSubtitles: () => new Promise((answer) => answers.push(answer)),
  })
  const older = extractRemake(context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  takeLink(context, 'https://youtu.be/bbbbbbbbbbb', 'C')
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  answers[0]?.(extract)
  await older
  expect(called('runnerCancel')).toEqual([])
  expect(record()).toMatchObject({ produce: { kind: 'idle' }, sourceUrl: 'https://youtu.be/bbbbbbbbbbb' })
  expect(entries.get('sess_0')?.edits).toMatchObject({ remake: { url: 'https://youtu.be/aaaaaaaaaaa', topText: '밤' } })

  const stopped = extractRemake(context, 'https://youtu.be/bbbbbbbbbbb', 'tiki')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  stopCurrentJob(context)
  expect(called('runnerCancel')).toHaveLength(1)
  // It is still ending, and no page that is loaded meanwhile calls it lost.
  expect(called('orderEnd')).toHaveLength(2)
  expect(record()).toMatchObject({ produce: { kind: 'idle' }, step: 1 })
  answers[1]?.(extract)
  await stopped
  expect(entries.size).toBe(1)
})

test('nobody is told that something is in the history before the disk has taken it', async () => {
  const historyCreate = vi.fn<() => unknown>(() => Promise.reject(new Error('disk full')))
  const toasts = vi.fn()
  leavers.push(onAppEvent(appEvents.localToast, toasts))
  const { context, leave } = openForTests({ historyCreate })
  const extracted = extractRemake(context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  leave()
  await vi.waitFor(() => expect(unsavedWork.get().size).toBeGreaterThan(0))
  expect(toasts).not.toHaveBeenCalled()
  historyCreate.mockReturnValue({ id: 'sess_0' })
  for (const { retry } of unsavedWork.get().values()) retry()
  await extracted
  expect(toasts).toHaveBeenCalledOnce()
})

test.each([
  ['breaks off', () => Promise.reject(new Error('cancelled by user'))],
  ['ends without a find', () => ({ segments: [] })],
])('a stop that comes once the texts are there ends only the search for their film, which %s', async (_, end) => {
  const search = Promise.withResolvers<unknown>()
  const { context, record, entries, called } = openForTests({ searchByUrl: () => search.promise })
  const extracted = extractRemake(context, 'https://youtu.be/aaaaaaaaaaa', 'movie_drama')
  await vi.waitFor(() => expect(entries.size).toBe(1))
  stopCurrentJob(context)
  search.resolve(end())
  await extracted
  expect(called('searchVisualByUrl')).toEqual([])
  expect(record()).toMatchObject({ produce: { kind: 'idle' }, step: 1 })
  expect(entries.get('sess_0')?.edits).toMatchObject({ remake: { url: 'https://youtu.be/aaaaaaaaaaa' } })
})

test('the next account does not pay for what the one before had begun', async () => {
  const answers: ((value: unknown) => void)[] = []
  const later = () => new Promise((answer) => answers.push(answer))
  const account = accountScope()
  const { context, leave, called, record } = openForTests({ modeBProbeSource: later, modeCProbeSource: later })
  takeLink(context, 'https://youtu.be/abcdefghijk', 'B')
  await vi.waitFor(() => expect(record().geminiKey).toBe('handle'))
  const analysed = startAnalysis(context)
  void extractRemake(context, 'https://youtu.be/aaaaaaaaaaa', 'tiki')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  enterAccount('somebody else')
  leave()
  for (const answer of answers) answer({ is_long: false, is_too_long: false })
  await analysed
  await new Promise((resolve) => setTimeout(resolve))
  expect([called('modeBAnalyze'), called('modeCExtractSubtitles')]).toEqual([[], []])
  enterAccount(account)
})

test('a finished remake reopens before its frame and is left as it was; an unfinished one goes on', async () => {
  const { context, record, entries, timers, called } = openForTests({
    modeCRemakeExport: () => new Promise(() => undefined),
  })
  const remake = {
    extract,
    url: 'https://youtu.be/aaaaaaaaaaa',
    styleId: 'tiki',
    ...scriptOf('하나'),
    layout,
    tts: null,
    original: { segments: [{ video_id: 'film' }] },
  }
  const session = (status: string) => ({
    entry: {
      id: 'old',
      mode: 'C',
      status,
      source_url: '',
      title: '',
      created_at: '',
      updated_at: '',
      short_count: 1,
      cut_count: 1,
    },
    analysis: {},
    edits: { shorts: [], remake },
  })
  entries.set('old', { edits: 'untouched' })
  resumeFromHistory(context, session('completed'))
  expect(record()).toMatchObject({ step: 4, produce: { kind: 'modeCRemakeConfirmed' }, savedLayout: layout })
  expect(record().original).toMatchObject({
    unmatched_ranges: [],
    segments: [{ original_range: [0, 0], file_path: null }],
  })
  void exportRemake(context, 'capcut')
  // Should the page be loaded anew now, the draft is found through the new entry.
  const order = expect.objectContaining({
    kind: 'wizardRemakeDraft',
    facts: expect.objectContaining({ entry: 'sess_1' }),
  })
  await vi.waitFor(() => expect(called('orderOpen')).toEqual([['orderOpen', order]]))
  backToComposer(context)
  autosaveRemakeDraft(context, scriptOf('새 줄'))
  await timers.advance(1_000)
  expect(entries.get('old')?.edits).toBe('untouched')
  expect(entries.size).toBe(2)

  resumeFromHistory(context, session('editing'))
  expect(record()).toMatchObject({ step: 3, composed: { lines: ['하나'] } })
  autosaveRemakeDraft(context, scriptOf('이어 쓴 줄'))
  await timers.advance(1_000)
  expect(entries.get('old')?.edits).toMatchObject({ remake: { lines: ['이어 쓴 줄'] } })
})

test('a key from earlier versions moves to the service and leaves no trace in the page', async () => {
  localStorage.setItem('kestrelby.geminiApiKey', 'plain')
  const { record } = openForTests()
  await vi.waitFor(() => expect(record().geminiKey).toBe('handle'))
  expect(localStorage.getItem('kestrelby.geminiApiKey')).toBeNull()
})

test('an export goes on for its own remake when other work begins, and takes nothing from whoever opened it again', async () => {
  const answers: ((value: unknown) => void)[] = []
  const { context, record, entries, timers, called } = openForTests({
    modeCRemakeExport: () => new Promise((answer) => answers.push(answer)),
  })
  const url = 'https://youtu.be/abcdefghijk'
  await extractRemake(context, url, 'tiki')
  confirmRemake(context, scriptOf('하나'))
  const exported = exportRemake(context, 'capcut')
  startOver(context)
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  expect(called('runnerCancel')).toEqual([])
  const entry = { id: 'sess_0', mode: 'C', status: 'editing', source_url: url, title: '', short_count: 1, cut_count: 1 }
  const times = { created_at: '', updated_at: '' }
  resumeFromHistory(context, { entry: { ...entry, ...times }, analysis: {}, edits: entries.get('sess_0')?.edits })
  autosaveRemakeDraft(context, scriptOf('새 하나'))
  await timers.advance(1_000)
  answers[0]?.({ draft_path: '/draft', zip_path: null, warnings: [] })
  await exported
  expect(entries.get('sess_0')).toMatchObject({
    edits: { remake: { lines: ['새 하나'] } },
    completion: { draft_paths: ['/draft'] },
  })
  expect(record().exports.capcut).toEqual({ phase: 'idle' })

  // Who comes with a video of the monitor has agreed that everything stops.
  confirmRemake(context, scriptOf('새 하나'))
  void exportRemake(context, 'capcut')
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  takeRequest(context, { url: 'https://youtu.be/bbbbbbbbbbb', mode: 'B', nonce: 1 })
  expect(called('runnerCancel')).toHaveLength(1)
})

test('an analysis that ends when the user has gone back to the office knows its film', async () => {
  const answers: ((value: unknown) => void)[] = []
  const { context, leave, called, record } = openForTests({
    modeBAnalyze: () => new Promise((answer) => answers.push(answer)),
  })
  takeLink(context, 'https://youtu.be/abcdefghijk', 'B')
  await vi.waitFor(() => expect(record().isKeyRead).toBe(true))
  const analysed = startAnalysis(context)
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  leave()
  answers[0]?.(analysis)
  await analysed
  expect(called('historyCreate')[0]?.[1]).toMatchObject({ source_url: 'https://youtu.be/abcdefghijk' })
})

test('a film that is ordered is analysed, though the user has gone on before its length was known', async () => {
  const lengths: ((value: unknown) => void)[] = []
  const { context, record, entries } = openForTests({
    modeBProbeSource: () => new Promise((answer) => lengths.push(answer)),
  })
  await vi.waitFor(() => expect(record().isKeyRead).toBe(true))
  const order = (link: string) => {
    takeLink(context, link, 'B')
    return startAnalysis(context)
  }
  const ordered = order('https://youtu.be/aaaaaaaaaaa')
  takeLink(context, 'https://youtu.be/bbbbbbbbbbb', 'C')
  lengths[0]?.({ is_long: false })
  await ordered
  expect(record()).toMatchObject({ produce: { kind: 'idle' }, step: 1, sourceUrl: 'https://youtu.be/bbbbbbbbbbb' })
  expect(entries.size).toBe(1)

  const stopped = order('https://youtu.be/ccccccccccc')
  takeRequest(context, { url: 'https://youtu.be/bbbbbbbbbbb', mode: 'C', nonce: 1 })
  lengths[1]?.({ is_long: false })
  await stopped
  expect(entries.size).toBe(1)
})

test('what fails when the user has gone back to the office is told there', async () => {
  const fails: ((failure: Error) => void)[] = []
  const toasts = vi.fn()
  leavers.push(onAppEvent(appEvents.localToast, toasts))
  const { context, leave } = openForTests({
    modeCExtractSubtitles: () => new Promise((_, fail) => fails.push(fail)),
  })
  const extracted = extractRemake(context, 'https://youtu.be/abcdefghijk', 'tiki')
  await vi.waitFor(() => expect(fails).toHaveLength(1))
  leave()
  fails[0]?.(new Error('영상을 받지 못했어요'))
  await extracted
  expect(toasts).toHaveBeenCalledWith({ kind: 'error', text: '쇼츠 작업 실패: 영상을 받지 못했어요' })
})
