// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { readReferenceExtract, readScriptVariants } from '../../../../common/production/remake-script.ts'
import { readSearchResult, type SearchResult } from '../../../../common/search/search-result.ts'
import { backToComposer, extractRemake } from '../engine/remake-run.ts'
import { resumeFromHistory } from '../engine/taking-up.ts'
import type { WizardContext } from '../engine/wizard-context.ts'
import { openWizardForTests, scriptOf } from '../engine/wizard-for-tests.ts'
import type { ComposeSnapshot } from '../engine/wizard-record.ts'
import { type ComposedScript, changeLine, composeSnapshot, insertLine, toggleSourceKind } from './composed-script.ts'
import { composerDragPayload } from './composer-drag.ts'
import {
  addAll,
  addLine,
  arm,
  type Composition,
  clearLines,
  compositionOf,
  confirmScript,
  dropAt,
  dropOn,
  edit,
  keepVoice,
  putElsewhere,
  writeScripts,
} from './composition.ts'
import { dropPlace, insertionIndex, rowShift } from './row-places.ts'
import { referenceBox, variantBox } from './source-boxes.ts'

const link = 'https://youtu.be/abcdefghijk'
const leavers: (() => void)[] = []
// Each wizard opened by a test is left again here. splice(0) empties the list while handing it
// over, so no wizard is left twice. The drag payload is shared by the whole module and would
// otherwise reach the next test.
afterEach(() => {
  for (const leave of leavers.splice(0)) leave()
  composerDragPayload.reset()
})

const extract = readReferenceExtract({
  title: '골목',
  top_text: '밤',
  segments: [
    { timecode: '00:01', text: '안녕' },
    { timecode: '01:02', text: '그날이었다' },
  ],
  screen_texts: [{ timecode: '00:03', kind: '강조', text: '여기' }],
  raw: '본문',
})
const scripts = readScriptVariants({
  variants: [{ index: 1, top_text: '  ', segments: [{ timecode: '00:01', text: '[NA] 그런데' }] }],
  titles: ['제목'],
})

/**
 * Answers given by a test are spread last and so replace the defaults, in which both searches find
 * nothing.
 */
function open(answers: Parameters<typeof openWizardForTests>[0] = {}) {
  const opened = openWizardForTests({
    modeCExtractSubtitles: () => extract,
    searchByUrl: () => readSearchResult({ verdict: 'none' }),
    searchVisualByUrl: () => readSearchResult({ verdict: 'none' }),
    ...answers,
  })
  leavers.push(opened.leave)
  // Reads the entries anew at each call, so a test can wait for a save by calling it repeatedly.
  const remakes = () => [...opened.entries.values()].map(({ edits }) => (edits as { remake: ComposeSnapshot }).remake)
  return { ...opened, remakes }
}

/**
 * Gives the composition of the current remake. The check narrows the type to the two stages that
 * have one, and the error names the stage that was found instead. Repeated calls return the same
 * object as long as the wizard keeps it.
 */
function compose(wizard: WizardContext): Composition {
  const { produce } = wizard.store.get()
  if (produce.kind !== 'modeCRemakeExtracted' && produce.kind !== 'modeCRemakeConfirmed') throw new Error(produce.kind)
  return compositionOf(wizard, produce)
}

const texts = ({ script }: Composition) => script.get().lines.map(({ text }) => text)
const line = (text: string) => ({ text, kind: null, refSec: null })

test('lines are taken over, replaced, put in order, and keep their second and kind where nothing says otherwise', async () => {
  const { context } = open()
  await extractRemake(context, link, 'viral')
  const composition = compose(context)
  const reference = referenceBox(extract, [])
  const [variant] = scripts.variants.map((script) => variantBox('골목', script))
  if (!variant) throw new Error('no variant')

  addAll(composition, reference)
  addAll(composition, variant)
  const lines = () => composition.script.get().lines
  // Ids run on across both boxes. 01:02 becomes second 62, and the [NA] mark leaves the text and
  // turns into the kind.
  expect(lines()).toEqual([
    { id: 0, text: '안녕', kind: 'subtitle', refSec: 1 },
    { id: 1, text: '그날이었다', kind: 'subtitle', refSec: 62 },
    { id: 2, text: '그런데', kind: 'na', refSec: 1 },
  ])
  // The variant's top text is blank, so the one from the reference stays.
  expect(composition.script.get()).toMatchObject({ topText: '밤', screenTexts: extract.screen_texts })

  // A click says what an unmarked line is, a drop leaves it.
  arm(composition, 2)
  // addLine fills in subtitle before it replaces, so the armed narration line changes its kind.
  // The second is still null at that point and therefore stays 1.
  addLine(composition, line('눌러서'))
  expect([lines()[2], composition.view.get().armed]).toEqual([
    { id: 2, text: '눌러서', kind: 'subtitle', refSec: 1 },
    null,
  ])
  // Makes the line narration again, so that the drop below can show that a missing kind keeps it.
  edit(
    composition,
    changeLine(2, () => ({ kind: 'na' })),
  )
  composerDragPayload.set(line('끌어서'))
  dropOn(composition, 2)
  expect(lines()[2]).toEqual({ id: 2, text: '끌어서', kind: 'na', refSec: 1 })
  // The drop before has used up the payload, so this one finds nothing and adds no line.
  dropAt(composition, 0)
  expect(texts(composition)).toEqual(['안녕', '그날이었다', '끌어서'])

  // Place 3 is past the last row: the first line is lifted out and ends up last.
  putElsewhere(composition, 0, 3)
  composerDragPayload.set(line('맨 앞'))
  dropAt(composition, 0)
  expect(texts(composition)).toEqual(['맨 앞', '그날이었다', '끌어서', '안녕'])
  // Two lines are worded in no source, so clearing has to ask first; the lines go only because the
  // test wizard agrees.
  await clearLines(composition)
  expect(composition.script.get()).toMatchObject({ lines: [], topText: '밤', screenTexts: [{ text: '여기' }] })
})

test('the writer hears which lines are narration, where the style tells them apart', async () => {
  const modeCGenerateScripts = vi.fn(async (_request: { readonly raw_extract: string }) => scripts)
  const { context } = open({ modeCGenerateScripts })
  await extractRemake(context, link, 'viral')
  await writeScripts(compose(context))
  await extractRemake(context, link, 'movie_drama')
  // Only this style fills the list of source kinds. Toggling index 1 turns the second line into
  // narration, which shows as [NA] in the text below.
  edit(compose(context), toggleSourceKind(1))
  await writeScripts(compose(context))
  // The first style sends the raw text untouched; the second has it composed from the parts of the
  // extract.
  expect(modeCGenerateScripts.mock.calls.map(([request]) => request.raw_extract)).toEqual([
    '본문',
    [
      '[제목]\n골목',
      '[상단문구]\n밤',
      '[하단문구(대본)]\n[00:01] [영상] 안녕\n[01:02] [NA] 그날이었다',
      '[화면 내 주요 텍스트]\n- [00:03] 강조: 여기',
    ].join('\n\n'),
  ])
})

test('scripts that come late belong to their remake: on the way back, with the wizard gone, and never to another one', async () => {
  const answers: ((value: unknown) => void)[] = []
  const { context, remakes, leave } = open({
    // No request is answered by itself: its resolver is put aside, so the test decides when the
    // scripts arrive.
    modeCGenerateScripts: () => new Promise((answer) => answers.push(answer)),
  })
  await extractRemake(context, link, 'viral')
  const first = compose(context)
  addLine(first, line('하나'))
  const writing = writeScripts(first)
  // The request goes out only after the entry is ensured. Answering before the resolver is there
  // would do nothing, and the wait for the writing would never end.
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  confirmScript(first)
  answers[0]?.(scripts)
  await writing
  await vi.waitFor(() => expect(remakes()[0]).toMatchObject({ lines: ['하나'], scripts }))
  expect(context.store.get().produce).toMatchObject({ kind: 'modeCRemakeConfirmed', script: { scripts } })
  backToComposer(context)
  // Confirming and coming back keeps the very same composition, and the scripts that arrived in
  // between are already in it.
  expect(compose(context)).toBe(first)
  expect(first.script.get().scripts).toBe(scripts)

  const rewriting = writeScripts(first)
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  // A new extraction takes the wizard to another remake while the first one's request is still
  // open. The late answer must not show up in the second composition.
  await extractRemake(context, 'https://youtu.be/bbbbbbbbbbb', 'viral')
  answers[1]?.({ ...scripts, raw: 'late' })
  await rewriting
  const second = compose(context)
  expect(second.script.get()).toMatchObject({ lines: [], scripts: null })

  const last = writeScripts(second)
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // The wizard is left before the answer comes; the scripts still have to reach the second entry
  // in the history.
  leave()
  answers[2]?.(scripts)
  await last
  await vi.waitFor(() => expect(remakes()[1]).toMatchObject({ scripts }))
})

test('a finished remake that is only looked at stays as it is; what is changed becomes one of its own', async () => {
  const { context, remakes, timers, entries } = open()
  const tts = { provider: 'google', voice: 'gone', speed: 1 }
  const remake = { extract, url: link, styleId: 'viral', ...scriptOf('하나'), lineKinds: ['na'], tts, layout: null }
  const entry = { id: 'old', mode: 'C', status: 'completed', source_url: link, title: '', short_count: 1, cut_count: 1 }
  resumeFromHistory(context, {
    entry: { ...entry, created_at: '', updated_at: '' },
    analysis: {},
    edits: { shorts: [], remake },
  } as Parameters<typeof resumeFromHistory>[1])
  const composition = compose(context)
  // Finding another voice changes only the voice store. While the script is still the opened one,
  // that counts as no change and nothing is saved.
  keepVoice(composition, { provider: 'google', voice: 'Kore', apiKey: 'handle' })
  backToComposer(context)
  // Gives a delayed save the time to run, so that finding no entries proves something.
  await timers.advance(1_000)
  expect(entries.size).toBe(0)
  // The first edit of the script triggers the save, and the voice found earlier goes along with
  // it. The speed still comes from the finished remake.
  addLine(composition, line('둘'))
  await timers.advance(1_000)
  expect(remakes()).toMatchObject([{ lines: ['하나', '둘'], tts: { provider: 'google', voice: 'Kore', speed: 1 } }])
})

test('a voice is planned only for narration that there is', () => {
  const voice = { provider: 'google', voice: 'Kore', apiKey: 'handle' }
  // Narration is switched on from the start, so what decides below is only whether a narration
  // line exists.
  const empty: ComposedScript = {
    lines: [],
    nextId: 0,
    topText: '',
    screenTexts: [],
    sourceKinds: [],
    scripts: null,
    narration: { include: true, chosen: null, speed: 1.3 },
  }
  const plain = insertLine(0, line('자막'))(empty)
  const found = { segments: [] as SearchResult['segments'] } as SearchResult
  // A search result without segments gives null for the clips, not an empty list.
  expect(composeSnapshot(plain, voice, found)).toMatchObject({ tts: null, origClips: null })
  const spoken = insertLine(1, { ...line('말'), kind: 'na' })(plain)
  expect(composeSnapshot(spoken, voice, null).tts).toEqual({ ...voice, speed: 1.3, naLineIndices: [1] })
})

test('a line lands before, after or on the row under the pointer, and the others make room', () => {
  // Three rows, each 10 high, cover 0 to 30. Near the top of a row a line goes before it, at the
  // middle it replaces it, and near the bottom it goes after it; beyond the last row it comes
  // last.
  const rows = [0, 10, 20].map((top) => ({ top, height: 10 }))
  const places = [-5, 2, 5, 8, 12, 99].map((y) => dropPlace(rows, y))
  expect(places.map(({ kind, index }) => `${kind} ${index}`)).toEqual([
    ...['insert 0', 'insert 0', 'replace 0', 'insert 1', 'insert 1', 'insert 3'],
  ])
  expect(dropPlace([], 40)).toEqual({ kind: 'insert', index: 0 })
  // Here no row can be replaced, so the middle divides: 4 lands before the first row and 6 after
  // it.
  expect([-5, 4, 6, 99].map((y) => insertionIndex(rows, y))).toEqual([0, 0, 1, 3])
  const shifts = (lifted: number, place: number) => [0, 1, 2, 3].map((index) => rowShift(index, lifted, place))
  // Lifting row 0 to place 3 moves rows 1 and 2 up by one; lifting row 3 to place 1 moves them
  // down. The lifted row itself gets no shift.
  expect([shifts(0, 3), shifts(3, 1)].map(String)).toEqual(['0,-1,-1,0', '0,1,1,0'])
  // A row's own place and the one right after it both mean staying put, as in moveLine.
  expect([shifts(1, 1), shifts(1, 2)].flat().every((shift) => shift === 0)).toBe(true)
})
