// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import type { Order } from '../../../../../common/orders/orders.ts'
import type { NarrationRequest } from '../../../../../common/speech/narration.ts'
import { enterAccount, runAccountResets } from '../../../../kit/account/account-resets.ts'
import { preferences } from '../../../../kit/saving/preferences.ts'
import { openOfficeForTests } from '../../../../office/actions/office-for-tests.ts'
import { studioTab } from '../../studio-tabs.ts'
import { addParagraph, changeParagraph, insertParagraph, maxParagraphs, removeParagraph } from '../script/script.ts'
import {
  cancelStudioRender,
  editScript,
  type RenderOrder,
  renderStudioLines,
  studioRecordingOrder,
  studioRender,
  studioSpending,
  workOfTab,
} from './recordings.ts'

afterEach(() => runAccountResets())

const tab = studioTab('fish')
const work = () => workOfTab(tab.id).get()
const idAt = (place: number) => work().script[place]?.id ?? Number.NaN

function write(...texts: readonly string[]): void {
  for (const text of texts) {
    editScript(tab.id, changeParagraph(work().script.at(-1)?.id ?? 0, { text }))
    editScript(tab.id, addParagraph('fishaudio|a'))
  }
  editScript(tab.id, removeParagraph(work().script.at(-1)?.id ?? 0))
}

const order = (changes: Partial<RenderOrder> = {}): RenderOrder => ({
  tab,
  paragraph: null,
  srt: false,
  audio: true,
  label: '전체 음성',
  usualVoice: 'fishaudio|usual',
  speed: 1.1,
  options: {},
  gap: 0,
  ...changes,
})

const made = { ok: true, dir: '/n', files: [{ path: '/n/1.wav' }], srt: null, srt_error: null, cached_units: 0 }

/** A runner that answers when the test says so. */
function startService() {
  const asked: { readonly request: NarrationRequest; readonly answer: (result: unknown) => void }[] = []
  const double = openOfficeForTests({
    ttsStudioRenderLines: (request) => new Promise((answer) => asked.push({ request, answer })),
  })
  return { ...double, asked }
}

it('keeps a script for whoever wrote it', () => {
  preferences.write('kestrelby:studio-paras:fish', '[{"voice":"","text":"예전 대본"}]')
  const texts = () => work().script.map(({ text }) => text)
  enterAccount('kim')
  expect(texts()).toEqual(['예전 대본'])
  enterAccount('lee')
  expect(texts()).toEqual([''])
  enterAccount('signed-out')
  editScript(tab.id, changeParagraph(idAt(0), { text: '로그아웃하고 쓴 대본' }))
  enterAccount('kim')
  expect(texts()).toEqual(['예전 대본', '로그아웃하고 쓴 대본'])
  enterAccount('signed-out')
  expect(texts()).toEqual([''])
})

it('gives a deleted paragraph back though others were begun meanwhile and there is room for no more', () => {
  const numbers = Array.from({ length: maxParagraphs - 1 }, (_, index) => String(index + 1))
  write(...numbers)
  const second = work().script[1] ?? expect.fail()
  editScript(tab.id, removeParagraph(second.id))
  for (const voice of ['a', 'b']) editScript(tab.id, addParagraph(voice))
  editScript(tab.id, insertParagraph(second, 1))
  expect(work().script.map(({ text }) => text)).toEqual(numbers)
})

it('asks for the paragraphs that have text, each with what stands around it', () => {
  write('하나', ' ', '셋 ', '넷')
  const { desktop, asked } = startService()
  void renderStudioLines(desktop, order({ gap: 0.5 }))
  expect(asked[0]?.request).toMatchObject({
    lines: ['하나', '셋', '넷'],
    voices: ['fishaudio|usual', 'fishaudio|a', 'fishaudio|a'],
    indices: [1, 3, 4],
    neighbors: [
      ['', '셋'],
      ['하나', '넷'],
      ['셋', ''],
    ],
    gap_sec: 0.5,
  })
  runAccountResets()
  void renderStudioLines(desktop, order({ paragraph: idAt(2) }))
  const { lines, indices, neighbors, ...alone } = asked[1]?.request ?? {}
  expect([lines, indices, neighbors]).toEqual([['셋'], [3], [['하나', '넷']]])
  expect(alone).not.toHaveProperty('gap_sec')
})

it('records once, whatever is pressed meanwhile, and stops nothing but itself', async () => {
  write('하나')
  const { desktop, asked, calls, emit } = startService()
  const render = renderStudioLines(desktop, order())
  await renderStudioLines(desktop, order())
  await renderStudioLines(desktop, order({ tab: studioTab('tlw') }))
  expect(asked).toHaveLength(1)
  const token = asked[0]?.request.run_token
  const news = { job_id: 'studio_render_lines', stage: 'tts_render', detail: '1/1줄', percent: 40 }
  emit('onProgress', { ...news, run_token: 'of-another-desk', percent: 90 })
  emit('onProgress', { ...news, run_token: token ?? '' })
  expect(studioRender.get()).toMatchObject({ percent: 40, detail: '1/1줄' })
  cancelStudioRender(desktop)
  cancelStudioRender(desktop)
  expect(calls.filter(([name]) => name === 'runnerCancel')).toEqual([['runnerCancel', token]])
  // The paragraph that is being spoken may take a while yet.
  expect(studioRender.get()).toMatchObject({ isStopping: true })
  const error = { kind: 'cancelled', provider: 'fishaudio', message: '녹음을 중단했어요.', retryable: false }
  asked[0]?.answer({ ok: false, error })
  await render
  expect([studioRender.get(), work().failed]).toEqual([null, { error, paragraph: null }])
})

it('keeps a result for the paragraph that was recorded, wherever it has moved', async () => {
  write('하나', '둘')
  const { desktop, asked } = startService()
  const spent = studioSpending.get()
  const render = renderStudioLines(desktop, order({ paragraph: idAt(1), label: '단락2' }))
  const second = idAt(1)
  editScript(tab.id, removeParagraph(idAt(0)))
  asked[0]?.answer({ ...made, usage: { local_units: 2, unit_label: 'credits', local_usd: null } })
  await render
  expect(work().done).toMatchObject({ paragraph: second, first: '/n/1.wav', usage: '이번에 쓴 양 2 크레딧' })
  expect(studioSpending.get()).toBe(spent + 1)
  editScript(tab.id, addParagraph(''))
  expect(work().done).not.toBeNull()
  editScript(tab.id, changeParagraph(second, { text: '둘!' }))
  expect(work().done).toBeNull()
})

it('tells what came of words that were rewritten meanwhile, but not beside the new ones', async () => {
  write('하나')
  const { desktop, asked } = startService()
  const error = { kind: 'no_credit', provider: 'fishaudio', message: '남은 크레딧이 없어요.', retryable: false }
  for (const answer of [made, { ok: false, error } as const]) {
    const render = renderStudioLines(desktop, order({ paragraph: idAt(0), label: '단락1' }))
    editScript(tab.id, changeParagraph(idAt(0), { text: `${work().script[0]?.text}!` }))
    asked.at(-1)?.answer(answer)
    await render
    const told = { paragraph: null }
    expect(work()).toMatchObject(answer.ok ? { done: { ...told, label: '단락1' }, failed: null } : { failed: told })
  }
})

it('gives the next account a studio of its own, and its author the recording on coming back', async () => {
  enterAccount('kim')
  write('하나', '둘')
  const { desktop, asked, calls } = startService()
  void renderStudioLines(desktop, order({ paragraph: idAt(1), label: '단락2' }))
  const [, noted] = calls.find(([name]) => name === 'orderOpen') ?? []
  enterAccount('lee')
  expect(studioRender.get()).toBeNull()
  asked[0]?.answer(made)
  write('하나', '둘')
  void renderStudioLines(desktop, order())
  await expect.poll(() => asked).toHaveLength(2)
  expect([studioRender.get()?.tab, work().done]).toEqual([tab, null])

  enterAccount('kim')
  openOfficeForTests({
    ordersLeft: () => [{ order: noted as Order, isCutOff: false }],
    ttsStudioRenderLines: (request) => (request.run_token === asked[0]?.request.run_token ? made : null),
  })
  await expect.poll(() => work().done).toMatchObject({ label: '단락2', n: 1, paragraph: idAt(1) })
  expect(calls.map(([name]) => name)).not.toContain('runnerCancel')
  enterAccount('signed-out')
})

it('has the script again after a restart, and starts anew where none can be read', () => {
  write('하나', '둘')
  runAccountResets()
  expect(work().script.map(({ voice, text }) => [voice, text])).toEqual([
    ['', '하나'],
    ['fishaudio|a', '둘'],
  ])
  preferences.write('kestrelby:studio-paras:tlw', '[{"text":1}]')
  expect(workOfTab('tlw').get().script).toMatchObject([{ voice: '', text: '' }])
})

it('says what the application’s end has cut off, beside the words that were sent', () => {
  write('하나', '둘')
  const { context } = startService()
  const request = { lines: ['둘'], provider: 'fishaudio', speed: 1, billing: 'byok' } as const
  const paragraph = { id: 0, voice: 'fishaudio|a', text: '둘' }
  const facts = { tab: tab.id, request, paragraph, label: '단락2', audio: true }
  studioRecordingOrder.cutOff(
    { bridge: context.bridge, runs: context.runs },
    { id: 'run-of-before', member: 'studio', startedAt: 0, facts },
  )
  expect(work().failed).toEqual({
    error: expect.objectContaining({ message: expect.stringContaining('폴더에 파일이 없으면 다시 눌러 주세요') }),
    paragraph: idAt(1),
  })
})
