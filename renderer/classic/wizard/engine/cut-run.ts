import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { CutAnalysis } from '../../../../common/production/cut-analysis.ts'
import { patchStore } from '../../../../common/store.ts'
import { ignoreFailure } from '../../../kit/desktop-context.ts'
import { cleanInvokeError } from '../../../kit/error-text.ts'
import { showToast } from '../../../kit/toast.tsx'
import { CutsRecord } from './cuts-record.ts'
import { countCuts, historyTitle, initialEdits, thumbnailUrlFromLink } from './history-texts.ts'
import { abandonWork, callRunner, makeWithRunner, showWork, type WizardContext, wasStopped } from './wizard-context.ts'
import { type CutEdits, type CutVoice, canStart, type WizardRecord } from './wizard-record.ts'

/** Shorts that are cut out of a source film: analysed, edited by the user, and written for CapCut. */

export async function startAnalysis(context: WizardContext): Promise<void> {
  const { store, works } = context
  if (store.get().starting || !canStart(store.get())) return
  const before = works.current
  patchStore(store, { starting: true })
  try {
    if (store.get().mode === 'B' && !(await mayTakeLong(context))) return
    if (!works.isStale(before)) await analyse(context)
  } finally {
    patchStore(store, { starting: false })
  }
}

/** Long films are downloaded for a long time, so the user is asked first. */
async function mayTakeLong({ store, bridge, confirm }: WizardContext): Promise<boolean> {
  const probe = await bridge.modeBProbeSource({ source_url: store.get().sourceUrl.trim() }).catch((failure) => {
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

async function analyse(context: WizardContext): Promise<void> {
  const { store, works, kept } = context
  const wanted = store.get()
  const work = abandonWork(context)
  showWork(context, { kind: 'analyzing', mode: wanted.mode }, { step: 2, progress: null })
  try {
    const analysis = await askForCuts(context, wanted)
    if (works.isStale(work)) return
    const edits = initialEdits(analysis)
    kept.cuts = newCutsRecord(context, analysis, wanted.sourceUrl.trim())
    showWork(context, { kind: 'analyzed', mode: analysis.mode, analysis, edits }, { step: 3 })
    await kept.cuts.save(edits)
  } catch (failure) {
    if (works.isStale(work)) return
    if (wasStopped(failure)) showWork(context, { kind: 'idle' }, { step: 1 })
    else showWork(context, { kind: 'error', message: cleanInvokeError(failure) })
  }
}

async function askForCuts(context: WizardContext, wanted: WizardRecord): Promise<CutAnalysis> {
  const { bridge, timers } = context
  const key = wanted.geminiKey.trim()
  const source_url = wanted.sourceUrl.trim()
  const work_dir = await bridge.getDefaultWorkDir(stampedName('job', new Date(timers.now())))
  if (wanted.mode === 'A') {
    const reference_url = wanted.referenceUrl.trim()
    return callRunner(context, 'mode_a', (run_token) =>
      bridge.modeAAnalyze({ reference_url, source_url, work_dir, ...(key && { gemini_api_key: key }), run_token }),
    )
  }
  const { shortsCount: target_count, templateId: template_id, presetId: preset_id } = wanted
  return callRunner(context, 'mode_b', (run_token) =>
    bridge.modeBAnalyze({
      source_url,
      work_dir,
      target_count,
      gemini_api_key: key,
      template_id,
      preset_id,
      run_token,
    }),
  )
}

/** The history's entry of a new analysis, made with the first write. */
function newCutsRecord(context: WizardContext, analysis: CutAnalysis, link: string): CutsRecord {
  const thumb_url = thumbnailUrlFromLink(link)
  return new CutsRecord(context, null, (edits) => ({
    mode: analysis.mode,
    title: historyTitle(analysis, link),
    source_url: link,
    ...(thumb_url && { thumb_url }),
    short_count: analysis.mode === 'B' ? analysis.shorts.length : 1,
    cut_count: countCuts(edits),
    analysis,
    edits,
  }))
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
  try {
    const result = await makeWithRunner(context, 'finalize_capcut', (run_token) =>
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
      ),
    )
    if (!works.isStale(work)) showWork(context, { kind: 'done', mode, result }, { step: 4 })
    reportToMonitor(context, sourceUrl)
    const drafts =
      mode === 'A'
        ? [result.execution].filter((draft) => draft !== null)
        : result.shorts.map(({ execution }) => execution)
    const completion = {
      draft_paths: drafts.map(({ draft_path }) => draft_path),
      zip_paths: drafts.flatMap(({ zip_path }) => zip_path ?? []),
      cut_count: drafts.reduce((count, draft) => count + draft.cut_count, 0),
    }
    await cuts?.complete(completion)
  } catch (failure) {
    const message = cleanInvokeError(failure)
    if (works.isStale(work)) {
      if (!wasStopped(failure)) showToast({ kind: 'error', text: `CapCut 파일 만들기 실패: ${message}` })
    } else if (wasStopped(failure)) showWork(context, edited, { step: 3 })
    else showWork(context, { kind: 'error', message, from: edited })
  } finally {
    await saved
  }
}

/** The channel monitor moves the video to what has been made. */
export function reportToMonitor({ bridge, owner }: WizardContext, url: string): void {
  const link = url.trim()
  if (link && owner()) ignoreFailure(bridge.monitorMarkRemade(link, owner()))
}
