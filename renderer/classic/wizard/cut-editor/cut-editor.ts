/*
 * Keeps the state of the cut editor and all changes to it: the narration of each cut, the free
 * narrations between them, the selection and the lines proposed by the AI. Components read the
 * record through the store and change it through the functions here, which replace the shorts and
 * never alter them in place. That identity matters, because keepSaving tells an edit from a mere
 * selection by whether the shorts array is a new one. Proposals arrive in the background and are
 * merged into whatever the user has made of the cuts by then.
 */
import type { CutAnalysis, CutRecord } from '../../../../common/production/cut-analysis.ts'
import { Generation } from '../../../../common/races.ts'
import { createStore, patchStore, type Store } from '../../../../common/store.ts'
import { failureSentence } from '../../../kit/texts/task-errors.ts'
import { keepCutEdits } from '../engine/cut-run.ts'
import { initialEdits } from '../engine/history-texts.ts'
import type { WizardContext } from '../engine/wizard-context.ts'
import type { CutEdits, FreeNarration, ProduceState } from '../engine/wizard-record.ts'
import { timeAfterLast } from './short-timeline.ts'

export type EditedShort = CutEdits['shorts'][number]

/**
 * The id is a cut_id for a cut and the narration's own id for a free one; both are looked up in
 * the current short only.
 */
export type CutSelection = { readonly kind: 'cut' | 'free'; readonly id: string } | null

export interface CutEditorRecord {
  readonly shorts: readonly EditedShort[]
  /** The short on screen, by its place. */
  readonly current: number
  readonly selection: CutSelection
  /** The short for which lines are being proposed, by its place. */
  readonly proposing: number | null
  readonly notice: string | null
}

/** What the user makes of the proposed cuts, for as long as the editor shows. */
export interface CutEditor {
  readonly wizard: WizardContext
  readonly analysis: CutAnalysis
  readonly store: Store<CutEditorRecord>
  /** Which round of proposals still counts. */
  readonly proposals: Generation
  /** Where pictures of cuts and preview videos are, once they were asked for. */
  readonly addresses: Map<string, string>
}

type AnalysedCuts = Extract<ProduceState, { kind: 'analyzed' }>

export function openCutEditor(wizard: WizardContext, { analysis, edits }: AnalysedCuts): CutEditor {
  // Saved edits are matched by shortIndex and not by place. A short without saved edits starts
  // from the initial ones, and saved edits for an index that the analysis lacks are left out.
  const saved = new Map(edits.shorts.map((short) => [short.shortIndex, short]))
  const shorts = initialEdits(analysis).shorts.map((short) => saved.get(short.shortIndex) ?? short)
  const store = createStore<CutEditorRecord>({
    shorts,
    current: 0,
    selection: firstCutOf(shorts[0]),
    proposing: null,
    notice: null,
  })
  return { wizard, analysis, store, proposals: new Generation(), addresses: new Map() }
}

/** Has every change written into the history. Returns the function that ends it, with the last change written too. */
export function keepSaving({ wizard, analysis, store }: CutEditor): () => void {
  let known = store.get().shorts
  const end = store.subscribe(() => {
    const { shorts } = store.get()
    // Selecting, switching shorts and the progress of proposals change the store too, but leave
    // this array as it is and need no save.
    if (shorts === known) return
    known = shorts
    wizard.kept.cuts?.saveSoon({ shorts })
  })
  return () => {
    // Unsubscribes first, then hands over the final state together with the editor's own analysis,
    // since the wizard may have moved on to another work.
    end()
    keepCutEdits(wizard, analysis, { shorts: store.get().shorts })
  }
}

const firstCutOf = (short: EditedShort | undefined): CutSelection => {
  const [first] = short?.subtitles ?? []
  return first ? { kind: 'cut', id: first.cut_id } : null
}

export const currentShort = ({ shorts, current }: CutEditorRecord): EditedShort | null => shorts[current] ?? null

export function selectedCut(record: CutEditorRecord): CutRecord | null {
  const { selection } = record
  if (selection?.kind !== 'cut') return null
  return currentShort(record)?.subtitles.find(({ cut_id }) => cut_id === selection.id) ?? null
}

export function selectedNarration(record: CutEditorRecord): FreeNarration | null {
  const { selection } = record
  if (selection?.kind !== 'free') return null
  return currentShort(record)?.freeNarrations.find(({ id }) => id === selection.id) ?? null
}

/**
 * The selection moves along, because an id from the former short would be found nowhere in the new
 * one and the panels would stay empty.
 */
export function showShort({ store }: CutEditor, current: number): void {
  patchStore(store, { current, selection: firstCutOf(store.get().shorts[current]) })
}

export const select = ({ store }: CutEditor, selection: CutSelection): void => patchStore(store, { selection })

/** The cut before or after the selected one, now selected; null at either end. */
export function selectNeighbour(editor: CutEditor, step: -1 | 1): CutRecord | null {
  const record = editor.store.get()
  const cuts = currentShort(record)?.subtitles ?? []
  const place = cuts.findIndex(({ cut_id }) => cut_id === record.selection?.id)
  // A free narration or no selection gives place -1 and no neighbour. Without that check a step of
  // 1 from -1 would land on the first cut. Before the first cut and after the last one the index
  // finds nothing.
  const next = place < 0 ? undefined : cuts[place + step]
  if (!next) return null
  select(editor, { kind: 'cut', id: next.cut_id })
  return next
}

/**
 * The place is an index into shorts, not a shortIndex. Where no short is at that place the same
 * record is handed back; otherwise the array is copied with one entry replaced.
 */
function changeShort({ store }: CutEditor, place: number, change: (short: EditedShort) => EditedShort): void {
  store.update((record) => {
    const short = record.shorts[place]
    return short ? { ...record, shorts: record.shorts.with(place, change(short)) } : record
  })
}

const changeCurrent = (editor: CutEditor, change: (short: EditedShort) => EditedShort): void =>
  changeShort(editor, editor.store.get().current, change)

/** What a cut is narrated with when the user leaves it to the AI. */
const proposedLine = ({ suggested_text, original_text }: CutRecord): string =>
  suggested_text || original_text.slice(0, 16)

export function writeCut(editor: CutEditor, id: string, user_text: string): void {
  changeCutTexts(editor, (cut) => (cut.cut_id === id ? user_text : cut.user_text))
}

export function fillCut(editor: CutEditor, id: string): void {
  changeCutTexts(editor, (cut) => (cut.cut_id === id ? proposedLine(cut) : cut.user_text))
}

export const fillAllCuts = (editor: CutEditor): Promise<void> => changeAllCuts(editor, proposedLine)

export const clearAllCuts = (editor: CutEditor): Promise<void> => changeAllCuts(editor, () => '')

/** Asks only where words of the user's own would be lost. */
async function changeAllCuts(editor: CutEditor, textOf: (cut: CutRecord) => string): Promise<void> {
  const cuts = currentShort(editor.store.get())?.subtitles ?? []
  // Blank cuts and those that still hold exactly their proposed line don't count, as nothing typed
  // by hand would go. Of the texts '', the proposal and '그날 밤', only the last one makes the
  // question appear.
  const own = cuts.filter((cut) => cut.user_text.trim() !== '' && cut.user_text !== proposedLine(cut)).length
  const agreed =
    own === 0 ||
    (await editor.wizard.confirm({
      title: `직접 쓴 내레이션 ${own}개를 바꿀까요?`,
      description: '바꾸면 되돌릴 수 없어요.',
      confirmLabel: '바꾸기',
      tone: 'light',
    }))
  // The texts are worked out from the cuts as they are now, so a proposal that came in while the
  // question was open is used.
  if (agreed) changeCutTexts(editor, textOf)
}

function changeCutTexts(editor: CutEditor, textOf: (cut: CutRecord) => string): void {
  changeCurrent(editor, (short) => ({
    ...short,
    subtitles: short.subtitles.map((cut) => {
      const user_text = textOf(cut)
      // A cut whose text stays the same keeps its object. The shorts array is new all the same, so
      // this still counts as an edit for keepSaving.
      return user_text === cut.user_text ? cut : { ...cut, user_text }
    }),
  }))
}

/** Without a time it comes after everything else. */
export function addNarration(editor: CutEditor, time?: number): void {
  const { store, wizard } = editor
  const short = currentShort(store.get())
  // There may be no short at all, and then there is nothing to add to.
  if (!short) return
  // Six characters after the "0." of the base 36 fraction. Short fractions need the padding: 0.5
  // is "0.i" there and becomes "i00000".
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0')
  const id = `free_${wizard.timers.now().toString(36)}_${random}`
  // Only a missing time falls back to the end; 0 is a valid time and is kept.
  const narration = { id, proxy_time_sec: time ?? timeAfterLast(short), user_text: '' }
  changeCurrent(editor, (now) => ({ ...now, freeNarrations: [...now.freeNarrations, narration] }))
  // Selected after it was added, so that selectedNarration finds it at once.
  select(editor, { kind: 'free', id })
}

/**
 * Changes only the fields that are passed. An id that the current short doesn't have changes no
 * narration.
 */
export function changeNarration(
  editor: CutEditor,
  id: string,
  change: Partial<Pick<FreeNarration, 'user_text' | 'proxy_time_sec'>>,
): void {
  changeCurrent(editor, (short) => ({
    ...short,
    freeNarrations: short.freeNarrations.map((narration) =>
      narration.id === id ? { ...narration, ...change } : narration,
    ),
  }))
}

export function removeNarration(editor: CutEditor, id: string): void {
  changeCurrent(editor, (short) => ({
    ...short,
    freeNarrations: short.freeNarrations.filter((narration) => narration.id !== id),
  }))
  // Otherwise the selection would go on naming a narration that no longer exists.
  if (editor.store.get().selection?.id === id) select(editor, null)
}

const proposalsOwner = 'cut-proposals'

/** Has the AI propose a line for each cut, one short after the other. Returns the function that ends it. */
export function proposeLines(editor: CutEditor, geminiKey: string): () => void {
  const { wizard, store, proposals } = editor
  // Every later step compares itself with this round, so an answer to an ended round can't touch
  // the store.
  const round = proposals.begin()
  void (async () => {
    for (const place of store.get().shorts.keys()) {
      // Read anew on each turn, since a request for an earlier short takes time and the user may
      // have edited this one.
      const subtitles = store.get().shorts[place]?.subtitles ?? []
      // One missing proposal is enough to send all cuts of the short; a short that has them all
      // costs no request. That makes it cheap to start again after a change of key.
      if (subtitles.some(({ suggested_text }) => !suggested_text)) {
        await proposeForShort(editor, place, subtitles, geminiKey, round)
      }
      if (proposals.isStale(round)) return
    }
  })()
  return () => {
    // The owner name is the same for all rounds, so ending an old round late would drop the call
    // of the newer one.
    if (proposals.isStale(round)) return
    proposals.begin()
    wizard.runs.drop(proposalsOwner)
    patchStore(store, { proposing: null })
  }
}

async function proposeForShort(
  editor: CutEditor,
  place: number,
  subtitles: readonly CutRecord[],
  geminiKey: string,
  round: number,
): Promise<void> {
  const { wizard, store, proposals } = editor
  patchStore(store, { proposing: place })
  try {
    const answer = await wizard.runs.call({
      owner: proposalsOwner,
      job: 'subtitles_propose',
      // An empty key is left out of the request instead of being sent as an empty string.
      send: (run_token) =>
        wizard.bridge.subtitlesPropose({ subtitles, run_token, ...(geminiKey && { gemini_api_key: geminiKey }) }),
    })
    if (proposals.isStale(round)) return
    // Matched by cut_id, so neither the order nor the completeness of the answer matters: a cut
    // without a proposal keeps the one it had.
    const lines = new Map(answer.proposals.map(({ cut_id, suggested_text }) => [cut_id, suggested_text]))
    // The user may have typed meanwhile.
    changeShort(editor, place, (short) => ({
      ...short,
      subtitles: short.subtitles.map((cut) => ({
        ...cut,
        suggested_text: lines.get(cut.cut_id) ?? cut.suggested_text,
      })),
    }))
    patchStore(store, { proposing: null })
  } catch (failure) {
    // An ended round reports nothing. Any other failure becomes a notice and isn't thrown on, so
    // proposeLines goes on with the next short.
    if (proposals.isStale(round)) return
    // The filter drops an empty sentence, so the notice then ends without a dangling colon.
    const notice = ['AI 자막 추천 실패', failureSentence(failure)].filter(Boolean).join(': ')
    patchStore(store, { proposing: null, notice })
  }
}

/**
 * A cut that starts at 12 is pictured by the frame at 12.5.
 */
const frameOffsetSec = 0.5

/** Something to look at, which is asked for only when it comes into view. */
export interface LookedAt {
  readonly name: string
  readonly load: () => Promise<string>
}

export function frameOf({ wizard, analysis, store }: CutEditor, current: number, cut: CutRecord): LookedAt {
  const load = async () => {
    const { mime_type, image_b64 } = await wizard.bridge.extractFrame({
      analysis_id: analysis.analysis_id,
      proxy_time_sec: cut.proxy_start_sec + frameOffsetSec,
      short_index: store.get().shorts[current]?.shortIndex ?? 0,
    })
    return `data:${mime_type};base64,${image_b64}`
  }
  // The short's place is part of the name, as in "1:c", which keeps equal cut ids in two shorts
  // apart.
  return { name: `${current}:${cut.cut_id}`, load }
}

/** The small copy of a short that plays in the preview. */
export function videoOf({ wizard, analysis, store }: CutEditor, current: number): LookedAt {
  const short_index = store.get().shorts[current]?.shortIndex ?? 0
  // In mode A the path is on the analysis itself, otherwise on the short with this index. Without
  // a path the request goes out with the index alone.
  const analysed = analysis.mode === 'A' ? analysis : analysis.shorts.find((short) => short.short_index === short_index)
  const load = async () => {
    const { url } = await wizard.bridge.getProxyMediaUrl({
      analysis_id: analysis.analysis_id,
      short_index,
      ...(analysed?.proxy_path && { proxy_path: analysed.proxy_path }),
    })
    return url
  }
  return { name: `video ${current}`, load }
}
