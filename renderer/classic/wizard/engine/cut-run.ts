/*
 * Leads cut shorts from the start of an analysis through the editor to finished CapCut drafts. The
 * store's produce field says which stage is shown, and kept.cuts holds the open record that the
 * edits are saved to. Finalizing therefore needs an analysis to have been shown first. Each run
 * has a work number, and its result is shown only while that number isn't stale; the record is
 * written either way.
 */
import type { CutAnalysis, CutDraftsRequest, CutsRequest } from '../../../../common/production/cut-analysis.ts'
import { patchStore } from '../../../../common/store.ts'
import { cutDraftsOrder, cutsOrder } from './cut-orders.ts'
import { initialEdits } from './history-texts.ts'
import {
  abandonWork,
  newWorkFolder,
  orderWork,
  showFailure,
  showWork,
  tellElsewhere,
  type WizardContext,
} from './wizard-context.ts'
import { type CutEdits, type CutVoice, canStart, type WizardRecord } from './wizard-record.ts'

/** Shorts that are cut out of a source film: analysed, edited by the user, and written for CapCut. */

export async function startAnalysis(context: WizardContext): Promise<void> {
  const { store } = context
  // A snapshot: what is typed while the question is open doesn't change the run that was asked
  // for.
  const ordered = store.get()
  if (ordered.starting || !canStart(ordered)) return
  const work = abandonWork(context)
  // Blocks a second start while the probe and the question are pending, which a check of the
  // store's stage alone might let through.
  patchStore(store, { starting: true })
  const isAgreed = ordered.mode !== 'B' || (await mayTakeLong(context, ordered.sourceUrl.trim()))
  patchStore(store, { starting: false })
  // The user may have gone on to something else, or have agreed that everything stops.
  if (isAgreed && context.wanted.has(work)) await analyse(context, work, ordered)
}

/** Long films are downloaded for a long time, so the user is asked first. */
async function mayTakeLong({ bridge, confirm }: WizardContext, source_url: string): Promise<boolean> {
  const probe = await bridge.modeBProbeSource({ source_url }).catch((failure) => {
    console.warn('[probe_source] failed, continuing anyway', failure)
    return null
  })
  // A failed probe counts as not long, so the analysis goes ahead without a question.
  if (!probe?.is_long) return true
  return confirm({
    title: `약 ${Math.round(probe.duration_sec / 60)}분 영상입니다. 진행할까요?`,
    description: `다운로드 약 ${Math.round(probe.estimated_bytes / 1024 / 1024)}MB 예상 — 시간이 걸릴 수 있어요.`,
    confirmLabel: '진행',
    danger: false,
    tone: 'light',
  })
}

async function analyse(context: WizardContext, work: number, ordered: WizardRecord): Promise<void> {
  const { works, kept } = context
  const link = ordered.sourceUrl.trim()
  if (!works.isStale(work)) showWork(context, { kind: 'analyzing', mode: ordered.mode }, { step: 2, progress: null })
  try {
    // Inside the try, so a folder that can't be made is shown like any other failure.
    const request = requestOf(ordered, await newWorkFolder(context, 'job'))
    const { answer: analysis, record } = await orderWork(context, work, cutsOrder, { request })
    // If the user has gone on, the result must not take over the screen or replace the open
    // record.
    if (!works.isStale(work)) {
      kept.cuts = record.open()
      // Edits that the record already has come before those proposed by the analysis.
      const edits = record.latest ?? initialEdits(analysis)
      showWork(context, { kind: 'analyzed', mode: analysis.mode, analysis, edits }, { step: 3 })
    }
    // Awaited after the editor is shown, so the user doesn't wait for it, but before the message
    // that the result can be found.
    await record.written()
    tellElsewhere(context, work, '쇼츠 분석이 끝났어요 — ‘내 결과물’에서 이어서 편집할 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: { kind: 'idle' }, step: 1, link })
  }
}

function requestOf(ordered: WizardRecord, work_dir: string): CutsRequest {
  const gemini_api_key = ordered.geminiKey.trim()
  const source_url = ordered.sourceUrl.trim()
  if (ordered.mode === 'A') {
    const reference_url = ordered.referenceUrl.trim()
    // A blank key leaves the field out altogether, whereas the request below carries it even when
    // blank.
    return { reference_url, source_url, work_dir, ...(gemini_api_key && { gemini_api_key }) }
  }
  const { shortsCount: target_count, templateId: template_id, presetId: preset_id } = ordered
  return { source_url, work_dir, target_count, gemini_api_key, template_id, preset_id }
}

/** The editor goes: what it holds is written, and shown again should the user come back. */
export function keepCutEdits({ store, kept }: WizardContext, analysis: CutAnalysis, edits: CutEdits): void {
  const { produce } = store.get()
  // Compared by identity: an editor that closes late must not put its edits into another analysis,
  // or back over a stage that has moved on.
  if (produce.kind !== 'analyzed' || produce.analysis !== analysis) return
  patchStore(store, { produce: { ...produce, edits } })
  void kept.cuts?.save(edits)
}

/** Writes CapCut drafts out of the edited cuts. A stop leads back to the editor with everything in it. */
export async function finalizeCuts(context: WizardContext, edits: CutEdits, voice: CutVoice): Promise<void> {
  const { store, works, kept } = context
  const { cuts } = kept
  const { produce, sourceUrl: link } = store.get()
  if (!cuts || produce.kind !== 'analyzed') return
  const { mode, analysis } = produce
  // Takes the current number instead of a new one, so finalizing belongs to the run that is on
  // screen.
  const work = works.current
  // Put together before the stage changes, so a failure can bring back the editor with these very
  // edits.
  const edited = { ...produce, edits }
  showWork(context, { kind: 'finalizing', mode })
  void cuts.save(edits)
  // The speech key is sent only when speech is to be generated.
  const narration = {
    analysis_id: analysis.analysis_id,
    generate_tts: voice.generateTts,
    tts_provider: voice.ttsProvider,
    tts_voice: voice.ttsVoice,
    ...(voice.generateTts && { tts_api_key: voice.ttsApiKey }),
  }
  // Mode A has a single short, so only the first is sent, with empty lists if there is none.
  // Otherwise the two lists run in parallel, and the same index means the same short in both.
  const [first] = edits.shorts
  const request: CutDraftsRequest =
    mode === 'A'
      ? { ...narration, subtitles: first?.subtitles ?? [], free_narrations: first?.freeNarrations ?? [] }
      : {
          ...narration,
          subtitles_per_short: edits.shorts.map(({ subtitles }) => subtitles),
          free_narrations_per_short: edits.shorts.map(({ freeNarrations }) => freeNarrations),
        }
  try {
    // The drafts are filed under the entry of these cuts, so it has to exist before the order is
    // placed.
    const facts = { entry: await cuts.ensureEntry(), link, request }
    const { answer: result, record } = await orderWork(context, work, cutDraftsOrder, facts)
    if (!works.isStale(work)) showWork(context, { kind: 'done', mode, result }, { step: 4 })
    await record?.written()
    tellElsewhere(context, work, 'CapCut 파일을 만들었어요 — ‘내 결과물’에서 볼 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: edited, step: 3 })
  }
}
