import type { NarrationRequest, NarrationResult, TtsStudioError } from '../../../../../common/speech/narration.ts'
import type { StudioRecordingFacts } from '../../../../../common/speech/recording-orders.ts'
import { createStore, patchStore, type Store } from '../../../../../common/store.ts'
import { registerAccountReset } from '../../../../kit/account/account-resets.ts'
import { pageTimers } from '../../../../kit/page-timers.ts'
import type { Desktop } from '../../../../kit/service/desktop-context.ts'
import { earlierOrders, giveOrderBeside, type WaysBeside } from '../../../../kit/service/order-beside.ts'
import { runsOfPage } from '../../../../kit/service/runner-runs.ts'
import { failureSentence } from '../../../../kit/texts/task-errors.ts'
import { tellElsewhere } from '../../../../voice/recorder/recorders-on-screen.ts'
import { cutOffText } from '../../../../voice/recorder/recording-order.ts'
import { unknownTtsError } from '../../../../voice/speech-refusal.ts'
import { renderUsageLine, speechFailureText } from '../../speech-texts.ts'
import { type StudioTab, studioTab } from '../../studio-tabs.ts'
import {
  readStudioParagraphs,
  type StudioParagraph,
  type StudioScript,
  writeStudioParagraphs,
} from '../script/script.ts'
import type { OptionValues } from '../tuning/option-values.ts'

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

/** Whose orders the studio's recordings are. */
const studio = 'studio'

registerAccountReset('studio', () => {
  studioRender.reset()
  works.clear()
})

/** Stops the studio's own recording, and nothing else that the runner does. */
export function cancelStudioRender(desktop: Desktop): void {
  studioRender.update((now) => now && { ...now, isStopping: true })
  runsOfPage(desktop, pageTimers).drop(studio)
}

/** Where the recordings of a tab are told. */
export const placeOfTab = ({ id }: Pick<StudioTab, 'id'>): string => `${studio} ${id}`

/** Records, also while the studio is closed. Nothing happens while another recording runs. */
export async function renderStudioLines(desktop: Desktop, order: RenderOrder): Promise<void> {
  const earlier = earlierOrders(desktop)
  if (earlier) await earlier
  const { tab, label, audio } = order
  const { script } = workOfTab(tab.id).get()
  const request = narrationRequest(order, script)
  if (!request || studioRender.get()) return
  const paragraph = paragraphOf(script, order.paragraph) ?? null
  await giveOrderBeside(desktop, studioRecordingOrder, studio, { tab: tab.id, request, paragraph, label, audio })
}

export const studioRecordingOrder: WaysBeside<'studioRecording'> = {
  kind: 'studioRecording',
  isBeside: true,
  carryOut: async ({ bridge, runs }, { id, member, facts }) => {
    const { request } = facts
    const tab = studioTab(facts.tab)
    const work = workOfTab(tab.id)
    patchStore(work, { done: null, failed: null })
    studioRender.set({ tab, paragraph: placeOf(facts), percent: 0, detail: '녹음 준비 중' })
    const answer = await runs
      .call({
        owner: member,
        order: id,
        job: studioRenderJobId,
        send: (run_token) => bridge.ttsStudioRenderLines({ ...request, run_token }),
        onNews: ({ stage, percent, detail }) => {
          if (stage !== 'tts_render') return
          studioRender.update((now) => now && { ...now, percent, detail: typeof detail === 'string' ? detail : '' })
        },
      })
      .catch((failure: unknown) => ({ ok: false, error: unknownTtsError(failure, request.provider) }) as const)
    studioRender.set(null)
    const isOwn = tab.keyProvider !== null
    // One that failed or was stopped may have cost something as well.
    if (isOwn && !(answer.ok && (answer.usage?.local_units ?? 0) <= 0)) noteSpending()
    const paragraph = placeOf(facts)
    if (answer.ok) {
      const done = renderDone(answer, tab, facts, paragraph)
      patchStore(work, { done })
      const made = madeText(done)
      tellElsewhere(placeOfTab(tab), { kind: made ? 'success' : 'error', text: `녹음실: ${made ?? noSubtitlesText}` })
    } else {
      const { error } = answer
      tellFailure(tab.id, { error, paragraph })
      const text = `녹음실: ${speechFailureText(error)}`
      if (error.kind !== 'cancelled') tellElsewhere(placeOfTab(tab), { kind: 'error', text })
    }
  },
  cutOff: (_room, { facts }) => {
    const { tab, request } = facts
    const error = {
      kind: 'lost',
      provider: request.provider,
      message: cutOffText,
      retryable: false,
      batch_fatal: false,
    }
    tellFailure(tab, { error, paragraph: placeOf(facts) })
    tellElsewhere(placeOfTab({ id: tab }), { kind: 'error', text: `녹음실: ${cutOffText}` })
  },
}

/** The paragraph that was sent, where it still says the same: nothing is told beside words that were never recorded. */
function placeOf({ tab, paragraph }: StudioRecordingFacts): number | null {
  const { script } = workOfTab(tab).get()
  const same = script.filter((one) => paragraph !== null && isSameText(paragraph, one))
  // A page that was loaded anew has given it another id.
  return (paragraphOf(same, paragraph?.id ?? null) ?? same[0])?.id ?? null
}

function renderDone(
  result: NarrationResult,
  tab: StudioTab,
  { audio, label }: StudioRecordingFacts,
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

export const noSubtitlesText = '자막을 못 만들었어요'

/** What was made; null when nothing was, for subtitles alone can fail. */
export function madeText({ label, n, srt, audio, cached, usage }: StudioRenderDone): string | null {
  if (!audio && !srt) return null
  const what = audio ? `파일 ${n}개${srt ? ' + 자막.srt' : ''}` : '자막.srt'
  return [`${label} — ${what} 저장했어요`, cached > 0 && `저장본 재사용 ${cached}개`, usage].filter(Boolean).join(' · ')
}
