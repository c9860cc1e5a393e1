import { endAll } from '../../../../common/end-all.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { SpokenSamples } from '../../../voice/choice/spoken-samples.ts'
import { movieDramaStyle, scriptsOrder } from '../engine/remake-orders.ts'
import { RemakeRecord } from '../engine/remake-record.ts'
import { autosaveRemakeDraft, confirmRemake, takeLateScripts } from '../engine/remake-run.ts'
import { orderWork, type WizardContext } from '../engine/wizard-context.ts'
import type { ComposeSnapshot, ExtractedRemake } from '../engine/wizard-record.ts'
import type { SpeakingVoice } from '../narration/narration-settings.ts'
import {
  addBox,
  type ComposedScript,
  changeLine,
  composeSnapshot,
  insertLine,
  moveLine,
  removeLine,
  type ScriptEdit,
} from './composed-script.ts'
import { composerDragPayload } from './composer-drag.ts'
import { composeRawExtract, referenceBox, type SourceBoxContent, type SourceLine, variantBox } from './source-boxes.ts'

/** The script of one remake in the making. It lasts as long as the remake, whichever screen shows. */
export interface Composition {
  readonly wizard: WizardContext
  readonly remake: ExtractedRemake
  readonly original: SearchResult | null
  readonly script: Store<ComposedScript>
  readonly voice: Store<SpeakingVoice>
  readonly view: Store<ComposerView>
  readonly samples: SpokenSamples
  /** The remake's entry in the history. */
  readonly record: RemakeRecord
}

interface ComposerView {
  /** The line that the next clicked one takes the place of. */
  readonly armed: number | null
  /** The line that has just come in. */
  readonly justAdded: number | null
}

/** The composition of the remake that the wizard is at. */
export function compositionOf(wizard: WizardContext, remake: ExtractedRemake): Composition {
  const { kept } = wizard
  if (kept.composition) return kept.composition
  const { composed, original } = wizard.store.get()
  const { styleId, extract } = remake
  const composition: Composition = {
    wizard,
    remake,
    original,
    script: createStore(openedScript({ styleId, extract }, composed)),
    voice: createStore<SpeakingVoice>({
      provider: composed?.tts?.provider ?? 'google',
      voice: composed?.tts?.voice ?? '',
      apiKey: '',
    }),
    view: createStore<ComposerView>({ armed: null, justAdded: null }),
    samples: new SpokenSamples(wizard.bridge),
    record: kept.remake ?? new RemakeRecord(wizard),
  }
  kept.composition = composition
  composition.record.onLateScripts = (scripts) => {
    patchStore(composition.script, { scripts })
    if (kept.composition === composition) takeLateScripts(wizard, scripts)
  }
  reportChanges(composition)
  return composition
}

function openedScript(
  { styleId, extract }: Pick<ExtractedRemake, 'styleId' | 'extract'>,
  composed: ComposeSnapshot | null,
): ComposedScript {
  const lines = composed?.lines ?? []
  const tts = composed?.tts
  return {
    lines: lines.map((text, id) => ({
      id,
      text,
      kind: composed?.lineKinds[id] ?? 'subtitle',
      refSec: composed?.lineRefSecs[id] ?? null,
    })),
    nextId: lines.length,
    topText: composed?.topText ?? extract.top_text,
    screenTexts: composed?.screenTexts ?? [],
    sourceKinds:
      styleId === movieDramaStyle ? extract.segments.map((_, index) => composed?.sourceKinds[index] ?? 'subtitle') : [],
    scripts: composed?.scripts ?? null,
    narration: {
      include: Boolean(tts),
      chosen: tts ? { provider: tts.provider, voice: tts.voice } : null,
      speed: tts?.speed ?? 1,
    },
  }
}

/**
 * Tells the wizard of every change, so that it is kept. While the frame is decorated the wizard doesn't listen; what
 * comes in then is told on the way back. What was only opened is no change.
 */
function reportChanges(composition: Composition): void {
  const { wizard, script, voice } = composition
  const opened = script.get()
  let told: readonly [ComposedScript, SpeakingVoice | null] = [opened, null]
  const tell = () => {
    if (wizard.kept.composition !== composition) {
      endAll(leavers)
      return
    }
    const now = [script.get(), voice.get()] as const
    if (now[0] === opened || (now[0] === told[0] && now[1] === told[1])) return
    if (!isListening(composition)) return
    told = now
    autosaveRemakeDraft(wizard, snapshotOf(composition))
  }
  const leavers = [script.subscribe(tell), voice.subscribe(tell), wizard.store.subscribe(tell)]
}

/** Changes reach the wizard. */
const isListening = (composition: Composition): boolean => {
  const { kept, store } = composition.wizard
  return kept.composition === composition && store.get().produce.kind === 'modeCRemakeExtracted'
}

const snapshotOf = ({ script, voice, original }: Composition): ComposeSnapshot =>
  composeSnapshot(script.get(), voice.get(), original)

export const confirmScript = (composition: Composition): void =>
  confirmRemake(composition.wizard, snapshotOf(composition))

export const edit = ({ script }: Composition, change: ScriptEdit): void => script.update(change)

/** The narration panel has found out which voice the user's wish comes down to. */
export function keepVoice({ voice }: Composition, found: SpeakingVoice): void {
  const { provider, voice: id, apiKey } = voice.get()
  if (found.provider !== provider || found.voice !== id || found.apiKey !== apiKey) voice.set(found)
}

export const arm = ({ view }: Composition, armed: number | null): void => patchStore(view, { armed })

/** The armed line is replaced, or the line comes last. */
export function addLine(composition: Composition, line: SourceLine): void {
  const { script, view } = composition
  const { armed } = view.get()
  if (armed !== null) {
    replaceLine(composition, armed, { ...line, kind: line.kind ?? 'subtitle' })
    return
  }
  const { nextId, lines } = script.get()
  edit(composition, insertLine(lines.length, line))
  flash(composition, nextId)
}

export function addAll(composition: Composition, box: SourceBoxContent): void {
  arm(composition, null)
  edit(composition, addBox(box))
}

/** Lines that the user has worded: they are in no script beside the final one. */
function ownLinesOf({ remake, script }: Composition): number {
  const { lines, scripts } = script.get()
  const offered = new Set(
    [referenceBox(remake.extract, []), ...(scripts?.variants ?? []).map((variant) => variantBox('', variant))].flatMap(
      (box) => box.lines.map(({ text }) => text),
    ),
  )
  return lines.filter(({ text }) => text.trim() !== '' && !offered.has(text)).length
}

/** Removes the lines; the other texts stay. Asks only where something is lost that can't be taken over again. */
export async function clearLines(composition: Composition): Promise<void> {
  const own = ownLinesOf(composition)
  const agreed =
    own === 0 ||
    (await composition.wizard.confirm({
      title: '최종 대본을 비울까요?',
      description: `직접 고쳐 쓴 ${own}줄은 다시 가져올 수 없어요.`,
      confirmLabel: '비우기',
      tone: 'light',
    }))
  if (!agreed) return
  arm(composition, null)
  edit(composition, (script) => ({ ...script, lines: [] }))
}

export function dropLine(composition: Composition, id: number): void {
  if (composition.view.get().armed === id) arm(composition, null)
  edit(composition, removeLine(id))
}

/** The dragged line comes before the one that stands at the place. */
export function dropAt(composition: Composition, place: number): void {
  const line = takePayload()
  if (!line) return
  arm(composition, null)
  edit(composition, insertLine(place, line))
}

/** The dragged line takes the place of another. */
export function dropOn(composition: Composition, id: number): void {
  const line = takePayload()
  if (line) replaceLine(composition, id, line)
}

function takePayload(): SourceLine | null {
  const line = composerDragPayload.get()
  composerDragPayload.reset()
  return line
}

export function putElsewhere(composition: Composition, from: number, place: number): void {
  arm(composition, null)
  edit(composition, moveLine(from, place))
}

/** What the new line doesn't say stays as it was. */
function replaceLine(composition: Composition, id: number, { text, kind, refSec }: SourceLine): void {
  arm(composition, null)
  edit(
    composition,
    changeLine(id, (line) => ({ text, kind: kind ?? line.kind, refSec: refSec ?? line.refSec })),
  )
  flash(composition, id)
}

const flashMs = 1_200

function flash({ view, wizard }: Composition, justAdded: number): void {
  patchStore(view, { justAdded })
  wizard.timers.after(flashMs, () => {
    if (view.get().justAdded === justAdded) patchStore(view, { justAdded: null })
  })
}

/** Has new scripts proposed. Those that there are stay until then. */
export async function writeScripts(composition: Composition): Promise<void> {
  const { wizard, remake, script, record } = composition
  const { proposals } = record
  if (proposals.get().isWriting) return
  proposals.set({ isWriting: true, error: null })
  const { extract, styleId: style_id } = remake
  const { sourceKinds } = script.get()
  const work = wizard.works.current
  const gemini_api_key = wizard.store.get().geminiKey.trim()
  const raw_extract = style_id === movieDramaStyle ? composeRawExtract(extract, sourceKinds) : extract.raw
  try {
    const facts = { entry: await record.ensureEntry(), request: { style_id, gemini_api_key, raw_extract } }
    await orderWork(wizard, work, scriptsOrder, facts)
    proposals.reset()
  } catch (failure) {
    const error = isStoppedByUser(failure) ? null : taskErrorText(failure).text
    proposals.set({ isWriting: false, error })
  }
}
