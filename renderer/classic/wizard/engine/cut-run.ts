import type { CutAnalysis, FinishedCuts } from '../../../../common/production/cut-analysis.ts'
import { patchStore } from '../../../../common/store.ts'
import { ignoreFailure } from '../../../kit/desktop-context.ts'
import { newCutsRecord } from './cuts-record.ts'
import type { Completion } from './history-record.ts'
import { countCuts, initialEdits } from './history-texts.ts'
import {
  abandonWork,
  callRunner,
  newWorkFolder,
  showFailure,
  showWork,
  tellElsewhere,
  type WizardContext,
} from './wizard-context.ts'
import { type CutEdits, type CutVoice, canStart, type WizardRecord } from './wizard-record.ts'

/** Shorts that are cut out of a source film: analysed, edited by the user, and written for CapCut. */

export async function startAnalysis(context: WizardContext): Promise<void> {
  const { store } = context
  const ordered = store.get()
  if (ordered.starting || !canStart(ordered)) return
  const work = abandonWork(context)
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
    const analysis = await askForCuts(context, work, ordered)
    if (!context.wanted.has(work)) return
    const edits = proposedEdits(analysis)
    const record = newCutsRecord(context, analysis, link)
    if (!works.isStale(work)) {
      kept.cuts = record
      showWork(context, { kind: 'analyzed', mode: analysis.mode, analysis, edits }, { step: 3 })
    }
    await record.save(edits)
    await record.written()
    tellElsewhere(context, work, '쇼츠 분석이 끝났어요 — ‘내 결과물’에서 이어서 편집할 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: { kind: 'idle' }, step: 1, link })
  }
}

/** An analysis without a cut has failed, whatever the answer says. */
export function proposedEdits(analysis: CutAnalysis): CutEdits {
  const edits = initialEdits(analysis)
  if (countCuts(edits) > 0) return edits
  throw new Error('영상에서 쓸 만한 구간을 찾지 못했어요 — 다른 영상으로 해 보세요.')
}

async function askForCuts(context: WizardContext, work: number, wanted: WizardRecord): Promise<CutAnalysis> {
  const { bridge } = context
  const key = wanted.geminiKey.trim()
  const source_url = wanted.sourceUrl.trim()
  const work_dir = await newWorkFolder(context, 'job')
  const note = { kind: 'cuts', link: source_url } as const
  if (wanted.mode === 'A') {
    const reference_url = wanted.referenceUrl.trim()
    const request = { reference_url, source_url, work_dir, ...(key && { gemini_api_key: key }) }
    const send = (run_token: string) => bridge.modeAAnalyze({ ...request, run_token })
    return callRunner(context, { work, job: 'mode_a', note, send })
  }
  const { shortsCount: target_count, templateId: template_id, presetId: preset_id } = wanted
  const request = { source_url, work_dir, target_count, gemini_api_key: key, template_id, preset_id }
  const send = (run_token: string) => bridge.modeBAnalyze({ ...request, run_token })
  return callRunner(context, { work, job: 'mode_b', note, send })
}

/** The editor goes: what it holds is written, and shown again should the user come back. */
export function keepCutEdits({ store, kept }: WizardContext, analysis: CutAnalysis, edits: CutEdits): void {
  const { produce } = store.get()
  if (produce.kind !== 'analyzed' || produce.analysis !== analysis) return
  patchStore(store, { produce: { ...produce, edits } })
  void kept.cuts?.flush()
}

/** Writes CapCut drafts out of the edited cuts. A stop leads back to the editor with everything in it. */
export async function finalizeCuts(context: WizardContext, edits: CutEdits, voice: CutVoice): Promise<void> {
  const { store, bridge, works, kept } = context
  const { produce, sourceUrl } = store.get()
  if (produce.kind !== 'analyzed') return
  const { mode, analysis } = produce
  const work = works.current
  const edited = { ...produce, edits }
  showWork(context, { kind: 'finalizing', mode })
  const { cuts } = kept
  const saved = cuts?.save(edits)
  const narration = {
    generate_tts: voice.generateTts,
    tts_provider: voice.ttsProvider,
    tts_voice: voice.ttsVoice,
    ...(voice.generateTts && { tts_api_key: voice.ttsApiKey }),
  }
  const [first] = edits.shorts
  const { analysis_id } = analysis
  const send = (run_token: string) =>
    bridge.finalizeCapcut(
      mode === 'A'
        ? {
            analysis_id,
            run_token,
            ...narration,
            subtitles: first?.subtitles ?? [],
            free_narrations: first?.freeNarrations ?? [],
          }
        : {
            analysis_id,
            run_token,
            ...narration,
            subtitles_per_short: edits.shorts.map(({ subtitles }) => subtitles),
            free_narrations_per_short: edits.shorts.map(({ freeNarrations }) => freeNarrations),
          },
    )
  try {
    const entry = await cuts?.ensureEntry()
    const note = entry ? ({ kind: 'cut-drafts', entry, link: sourceUrl } as const) : null
    const result = await callRunner(context, { work, job: 'finalize_capcut', note, send })
    const completion = completionOfCuts(result)
    if (!works.isStale(work)) showWork(context, { kind: 'done', mode, result }, { step: 4 })
    reportToMonitor(context, sourceUrl)
    await cuts?.complete(completion)
    await cuts?.written()
    tellElsewhere(context, work, 'CapCut 파일을 만들었어요 — ‘내 결과물’에서 볼 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: edited, step: 3 })
  } finally {
    await saved
  }
}

/** An answer without a draft is no success. */
export const noDraftText = 'CapCut 프로젝트가 만들어지지 않았어요 — 다시 만들어 주세요.'

export function completionOfCuts({ execution, shorts }: FinishedCuts): Completion {
  const drafts = execution ? [execution] : shorts.map((short) => short.execution)
  if (drafts.length === 0 || drafts.some(({ draft_path }) => !draft_path)) throw new Error(noDraftText)
  return {
    draft_paths: drafts.map(({ draft_path }) => draft_path),
    zip_paths: drafts.flatMap(({ zip_path }) => zip_path ?? []),
    cut_count: drafts.reduce((count, draft) => count + draft.cut_count, 0),
  }
}

/** The channel monitor moves the video to what has been made. */
export function reportToMonitor({ bridge, owner }: Pick<WizardContext, 'bridge' | 'owner'>, url: string): void {
  const link = url.trim()
  if (link && owner()) ignoreFailure(bridge.monitorMarkRemade(link, owner()))
}
