import { newRunToken } from '../../../../common/app/run-token.ts'
import { Generation } from '../../../../common/races.ts'
import type {
  NarrationRequest,
  NarrationResult,
  SpeechAnswer,
  TtsStudioError,
} from '../../../../common/speech/narration.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { registerAccountReset } from '../../../kit/account-resets.ts'
import type { Desktop } from '../../../kit/desktop-context.ts'
import { pageTimers } from '../../../kit/page-timers.ts'
import { RunnerRuns } from '../../../kit/runner-runs.ts'
import { failureSentence } from '../../../kit/task-errors.ts'
import { noteSaved, noteUnsaved } from '../../../kit/unsaved-work.tsx'
import {
  answerTo,
  forgetOrder,
  madeAllTheSame,
  noteOrder,
  orderOf,
  type RecordingOrder,
} from '../../../voice/recorder/recording-orders.ts'
import { unknownTtsError } from '../../../voice/speech-refusal.ts'
import { renderUsageLine } from '../speech-texts.ts'
import { type StudioTab, studioTabs } from '../studio-tabs.ts'
import type { OptionValues } from './option-values.ts'
import { readStudioParagraphs, type StudioParagraph, type StudioScript, writeStudioParagraphs } from './script.ts'

/** What a tab works on. Outlives its screen, so that a recording that ended meanwhile can be found. */
export interface TabWork {
  readonly script: StudioScript
  readonly done: StudioRenderDone | null
  readonly failed: StudioFailure | null
}

/** What the last recording has made. */
export interface StudioRenderDone {
  readonly dir: string
  /** The first file that was written. */
  readonly first: string | null
  readonly n: number
  readonly srt: boolean
  readonly srtError: string | null
  /** Sound files were asked for. */
  readonly audio: boolean
  readonly label: string
  readonly cached: number
  readonly usage: string | null
  /** The id of the one paragraph that was recorded; null for the whole script, and for words that are no longer there. */
  readonly paragraph: number | null
}

/** Why the last recording or sample failed, and whose it was. */
export interface StudioFailure {
  readonly error: TtsStudioError
  readonly paragraph: number | null
}

/** The recording under way; there is one at a time in the whole studio. */
export interface StudioRender {
  readonly tab: StudioTab
  readonly paragraph: number | null
  readonly percent: number
  readonly detail: string
  /** The user has stopped it; the paragraph that is being spoken may take a while yet. */
  readonly isStopping?: true
}

export const studioRender = createStore<StudioRender | null>(null)

/** Counts what was paid for on the user's own accounts, so that screens ask again what is left. */
export const studioSpending = createStore(0)
export const noteSpending = () => studioSpending.update((count) => count + 1)

const works = new Map<string, Store<TabWork>>()

export function workOfTab(tabId: string): Store<TabWork> {
  const known = works.get(tabId)
  if (known) return known
  const work = createStore<TabWork>({ script: readStudioParagraphs(tabId), done: null, failed: null })
  works.set(tabId, work)
  return work
}

/** Every change of a script comes this way: it is stored, and what was said of a changed paragraph goes. */
export function editScript(tabId: string, change: (script: StudioScript) => StudioScript): void {
  workOfTab(tabId).update(({ script: before, done, failed }) => {
    const script = change(before)
    writeStudioParagraphs(tabId, script)
    const isUntouched = (id: number) =>
      script.length >= before.length && isSameText(paragraphOf(before, id), paragraphOf(script, id))
    const keep = <Told extends { readonly paragraph: number | null }>(told: Told | null) =>
      told && (told.paragraph === null || isUntouched(told.paragraph)) ? told : null
    return { script, done: keep(done), failed: keep(failed) }
  })
}

const paragraphOf = (script: StudioScript, id: number | null) => script.find((paragraph) => paragraph.id === id)

const isSameText = (one: StudioParagraph | undefined, other: StudioParagraph | undefined) =>
  one?.voice === other?.voice && one?.text === other?.text

/** Says why the last recording or sample failed, or takes that back. */
export function tellFailure(tabId: string, failed: StudioFailure | null): void {
  patchStore(workOfTab(tabId), { failed })
}

/** What is to be recorded, and how. */
export interface RenderOrder {
  readonly tab: StudioTab
  /** The id of a single paragraph; null for the whole script. */
  readonly paragraph: number | null
  readonly srt: boolean
  readonly audio: boolean
  readonly label: string
  /** The key of the voice that speaks where none is chosen. */
  readonly usualVoice: string
  readonly speed: number
  readonly options: OptionValues
  readonly gap: number
}

const studioRenderJobId = 'studio_render_lines'

/** Null when there is nothing to read. */
export function narrationRequest(order: RenderOrder, script: StudioScript): NarrationRequest | null {
  const { tab, usualVoice, speed, options, srt, audio, gap } = order
  const spoken = script
    .map(({ id, voice, text }, index) => ({ id, number: index + 1, voice: voice || usualVoice, text: text.trim() }))
    .filter(({ text }) => text)
  const items = spoken.filter(({ id }) => order.paragraph === null || id === order.paragraph)
  if (items.length === 0) return null
  return {
    lines: items.map(({ text }) => text),
    provider: tab.providers[0] ?? 'local',
    voices: items.map(({ voice }) => voice),
    indices: items.map(({ number }) => number),
    neighbors: items.map((item) => {
      const place = spoken.indexOf(item)
      return [spoken[place - 1]?.text ?? '', spoken[place + 1]?.text ?? '']
    }),
    speed,
    options,
    billing: tab.billing,
    srt,
    audio,
    ...(gap > 0 && { gap_sec: gap }),
    job_id: studioRenderJobId,
  }
}

type RenderDesktop = Pick<
  Desktop,
  'onProgress' | 'runnerCancel' | 'orderOpen' | 'orderEnd' | 'ttsStudioRenderLines' | 'ttsRecording'
>

const renders = new Generation()
let stopRender: (() => void) | null = null

registerAccountReset('studio', () => {
  renders.begin()
  stopRender?.()
  studioRender.reset()
  works.clear()
})

/** Stops the studio's own recording, and nothing else that the runner does. */
export function cancelStudioRender(): void {
  studioRender.update((now) => now && { ...now, isStopping: true })
  stopRender?.()
}

const placeOf = ({ id }: StudioTab) => `studio ${id}`
const recordingKey = 'studio recording'

/** Records, also while the studio is closed. Nothing happens while another recording runs. */
export async function renderStudioLines(desktop: RenderDesktop, order: RenderOrder): Promise<void> {
  const { tab, paragraph, label, audio } = order
  const sent = workOfTab(tab.id).get().script
  const request = narrationRequest(order, sent)
  if (!request || studioRender.get()) return
  const startedAt = pageTimers.now()
  const run_token = newRunToken(startedAt, Math.random)
  const text = paragraphOf(sent, paragraph)?.text ?? ''
  const noted = { run_token, startedAt, text, label, audio }
  noteOrder(placeOf(tab), noted)
  const send = () =>
    desktop
      .ttsStudioRenderLines({ ...request, run_token })
      .catch((failure: unknown) => madeAllTheSame(desktop, noted, failure))
  await followRender(desktop, { tab, order: noted, paragraph: paragraphOf(sent, paragraph) ?? null, send })
}

/** Goes on with what was ordered before the page was loaded anew, or says what has become of it. */
export async function resumeStudioRender(desktop: RenderDesktop): Promise<void> {
  const tab = studioTabs.find((one) => orderOf(placeOf(one)))
  const order = tab && orderOf(placeOf(tab))
  if (!order || studioRender.get()) return
  const paragraph = workOfTab(tab.id)
    .get()
    .script.find(({ text }) => order.text !== '' && text === order.text)
  await followRender(desktop, { tab, order, paragraph: paragraph ?? null, send: () => answerTo(desktop, order) })
}

interface OrderedRender {
  readonly tab: StudioTab
  readonly order: RecordingOrder
  /** The one that is recorded, as it was sent; null for the whole script. */
  readonly paragraph: StudioParagraph | null
  readonly send: () => Promise<SpeechAnswer<NarrationResult>>
}

async function followRender(desktop: RenderDesktop, { tab, order, paragraph, send }: OrderedRender): Promise<void> {
  const work = workOfTab(tab.id)
  const render = renders.begin()
  patchStore(work, { done: null, failed: null })
  studioRender.set({ tab, paragraph: paragraph?.id ?? null, percent: 0, detail: '녹음 준비 중' })

  // Another account stops it.
  noteUnsaved(recordingKey, { what: '녹음', isToldElsewhere: true, retry: () => {} })
  const runs = new RunnerRuns(desktop, pageTimers)
  const unsubscribe = desktop.onProgress((news) => runs.tell(news))
  stopRender = () => runs.dropAll()
  const answer = await runs
    .call({
      owner: 'studio',
      job: studioRenderJobId,
      run_token: order.run_token,
      send,
      onNews: ({ stage, percent, detail }) => {
        if (stage !== 'tts_render') return
        studioRender.update((now) => now && { ...now, percent, detail: typeof detail === 'string' ? detail : '' })
      },
    })
    .catch((failure: unknown) => ({ ok: false, error: unknownTtsError(failure, tab.providers[0] ?? 'local') }) as const)
  unsubscribe()
  // Another account has the studio now.
  if (renders.isStale(render)) return
  forgetOrder(placeOf(tab), order)
  noteSaved(recordingKey)
  stopRender = null
  studioRender.set(null)
  const isOwn = tab.keyProvider !== null
  // One that failed or was stopped may have cost something as well.
  if (isOwn && !(answer.ok && (answer.usage?.local_units ?? 0) <= 0)) noteSpending()
  const { script } = work.get()
  // What has become of it is told all the same, but not beside words that were never recorded.
  const isAsSent = paragraph !== null && isSameText(paragraph, paragraphOf(script, paragraph.id))
  const place = isAsSent ? paragraph.id : null
  if (answer.ok) patchStore(work, { done: renderDone(answer, tab, order, place) })
  else tellFailure(tab.id, { error: answer.error, paragraph: place })
}

function renderDone(
  result: NarrationResult,
  tab: StudioTab,
  { audio, label }: RecordingOrder,
  paragraph: number | null,
): StudioRenderDone {
  const { dir, files, srt, srt_error, cached_units, usage } = result
  return {
    dir,
    first: files[0]?.path ?? srt,
    n: files.length,
    srt: srt !== null,
    srtError: srt_error && failureSentence(srt_error, 'computer', '자막을 만들지 못했어요.'),
    audio,
    label,
    cached: cached_units,
    usage: tab.keyProvider && renderUsageLine(usage),
    paragraph,
  }
}
