import { stampedName } from '../../../../common/local-time-stamps.ts'
import type { FrameLayout } from '../../../../common/production/remake-export.ts'
import type { ScriptVariants } from '../../../../common/production/remake-script.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { patchStore } from '../../../../common/store.ts'
import { cleanInvokeError } from '../../../kit/error-text.ts'
import { showToast } from '../../../kit/toast.tsx'
import { searchAudioThenVisual } from '../../../production/matching/clip-search.ts'
import { reportToMonitor } from './cut-run.ts'
import { type RemakeEdits, RemakeRecord } from './remake-record.ts'
import {
  abandonWork,
  callRunner,
  makeWithRunner,
  showWork,
  stopRuns,
  type WizardContext,
  wasStopped,
} from './wizard-context.ts'
import { buildWizardExportRequest } from './wizard-export-request.ts'
import {
  type ComposeSnapshot,
  type ExportPhases,
  type ExtractedRemake,
  idleExports,
  type WizardRecord,
} from './wizard-record.ts'

/** A viral short made anew: its texts are read, a script is put together, the frame decorated, and an editor gets it. */

/** The style that is retold out of a film, so the film is looked for. */
export const movieDramaStyle = 'movie_drama'

export async function extractRemake(context: WizardContext, url: string, styleId: string): Promise<void> {
  const { store, bridge, works, kept, timers } = context
  const key = store.get().geminiKey.trim()
  const work = abandonWork(context)
  showWork(context, { kind: 'analyzing', mode: 'C' }, { progress: null })
  try {
    const probe = await bridge.modeCProbeSource({ source_url: url })
    if (works.isStale(work)) return
    if (probe.is_too_long) {
      const most = Math.round(probe.max_duration_sec / 60)
      const message = `영상이 ${Math.round(probe.duration_sec)}초예요. 리메이크는 ${most}분 이하 영상만 지원해요.`
      return showWork(context, { kind: 'error', message })
    }
    const search = styleId === movieDramaStyle ? findOriginal(context, url) : null
    const extract = await callRunner(context, 'mode_c_extract', (run_token) =>
      bridge.modeCExtractSubtitles({ url, style_id: styleId, gemini_api_key: key, run_token }),
    )
    if (works.isStale(work)) return
    const original = await search
    if (works.isStale(work)) return
    const composeGeneration = store.get().composeGeneration + 1
    const remake = { extract, url, styleId }
    const frame = { original, savedLayout: null }
    kept.remake = new RemakeRecord(bridge, timers)
    showWork(
      context,
      { kind: 'modeCRemakeExtracted', ...remake },
      { step: 3, ...frame, composed: null, composeGeneration },
    )
    void kept.remake.save(editsOf(frame, remake, { ...nothingComposed, topText: extract.top_text }))
  } catch (failure) {
    if (works.isStale(work)) return
    if (wasStopped(failure)) showWork(context, { kind: 'idle' }, { step: 1 })
    else showWork(context, { kind: 'error', message: cleanInvokeError(failure) })
  }
}

async function findOriginal({ bridge, runs }: WizardContext, url: string): Promise<SearchResult | null> {
  const search = (find: typeof bridge.searchByUrl) => () =>
    runs.call({ owner: 'wizard', job: 'search', send: (run_token) => find(url, { run_token }) })
  const outcome = await searchAudioThenVisual(search(bridge.searchByUrl), search(bridge.searchVisualByUrl)).catch(
    () => null,
  )
  return hasSearchMatch(outcome?.result) ? (outcome?.result ?? null) : null
}

const nothingComposed: ComposeSnapshot = {
  lines: [],
  lineKinds: [],
  lineRefSecs: [],
  sourceKinds: [],
  screenTexts: [],
  topText: '',
  tts: null,
  origClips: null,
  scripts: null,
}

export function editsOf(
  { original, savedLayout }: Pick<WizardRecord, 'original' | 'savedLayout'>,
  remake: ExtractedRemake,
  script: ComposeSnapshot,
): RemakeEdits {
  const { extract, url, styleId } = remake
  const tts = script.tts && { provider: script.tts.provider, voice: script.tts.voice, speed: script.tts.speed }
  return { extract, url, styleId, ...script, tts, original, layout: savedLayout }
}

/** Every change of the composer. */
export function autosaveRemakeDraft(context: WizardContext, script: ComposeSnapshot): void {
  const record = context.store.get()
  const { produce } = record
  if (produce.kind === 'modeCRemakeExtracted') context.kept.remake?.saveSoon(editsOf(record, produce, script))
}

/** Proposed scripts may come when the frame is decorated already. */
export function takeLateScripts({ store }: WizardContext, scripts: ScriptVariants): void {
  const { produce } = store.get()
  if (produce.kind !== 'modeCRemakeConfirmed') return
  patchStore(store, { produce: { ...produce, script: { ...produce.script, scripts } } })
}

export function confirmRemake(context: WizardContext, script: ComposeSnapshot): void {
  const record = context.store.get()
  const { produce } = record
  if (produce.kind !== 'modeCRemakeExtracted' || script.lines.length === 0) return
  const { extract, url, styleId } = produce
  showWork(context, { kind: 'modeCRemakeConfirmed', extract, url, styleId, script }, { step: 4, exports: idleExports })
  void context.kept.remake?.save(editsOf(record, produce, script))
}

/** From the frame back to the script, which is as it was left. */
export function backToComposer(context: WizardContext): void {
  const { produce } = context.store.get()
  if (produce.kind !== 'modeCRemakeConfirmed') return
  const { extract, url, styleId } = produce
  showWork(context, { kind: 'modeCRemakeExtracted', extract, url, styleId }, { step: 3, exports: idleExports })
}

/** The frame as the user decorates it. It belongs to the remake, whichever screen shows next. */
export function keepLayout(context: WizardContext, savedLayout: FrameLayout): void {
  const { store, kept } = context
  patchStore(store, { savedLayout })
  const record = store.get()
  const { produce } = record
  if (produce.kind === 'modeCRemakeConfirmed') kept.remake?.saveSoon(editsOf(record, produce, produce.script))
}

/** Throws the extraction and all that was made of it away. */
export function discardRemake(context: WizardContext): void {
  context.kept.remake?.discard()
  stopRuns(context)
  abandonWork(context)
  showWork(context, { kind: 'idle' }, { step: 1 })
}

const exportNames = { capcut: 'capcut', install: 'capcut', premiere: 'premiere' } as const

/** Sends the remake into an editor. The three ways go on beside each other. */
export async function exportRemake(context: WizardContext, target: keyof ExportPhases, force = false): Promise<void> {
  const { store, bridge, works, timers } = context
  const { remake: record } = context.kept
  const { produce, savedLayout: layout, original, geminiKey } = store.get()
  if (produce.kind !== 'modeCRemakeConfirmed' || store.get().exports[target].phase === 'exporting') return
  const { script, url } = produce
  record?.hold(editsOf(store.get(), produce, script))
  const work = works.current
  const exporting = { phase: 'exporting' } as const
  patchStore(store, { exports: { ...store.get().exports, [target]: exporting } })
  const show = <Target extends keyof ExportPhases>(name: Target, phase: ExportPhases[Target]) => {
    const { exports } = store.get()
    // Once the script was opened again, the step shows nothing of what came out of the older one.
    if (exports[name] === exporting) patchStore(store, { exports: { ...exports, [name]: phase } })
    else if (phase.phase === 'error') showToast({ kind: 'error', text: `리메이크 내보내기 실패: ${phase.error}` })
  }
  if (target === 'install' && !force && (await bridge.isCapcutRunning().catch(() => false))) {
    return show('install', { phase: 'capcut_running' })
  }
  try {
    const workDir = await bridge.getDefaultWorkDir(stampedName(exportNames[target], new Date(timers.now())))
    const { screenTexts, topText, lineRefSecs, tts, origClips } = script
    const remake = { ...produce, screenTexts, topText, lineRefSecs, tts, origClips }
    const request = await buildWizardExportRequest(
      { bridge, remake, original, geminiKey },
      { lines: script.lines, workDir, layout },
    )
    if (works.isStale(work)) return
    if (target === 'premiere') {
      const result = await makeWithRunner(context, 'mode_c_remake_export_premiere', (run_token) =>
        bridge.modeCRemakePremiereExport({ ...request, run_token }),
      )
      return show('premiere', { phase: 'done', result })
    }
    if (target === 'install') {
      const result = await makeWithRunner(context, 'mode_c_remake_install', (run_token) =>
        bridge.modeCRemakeInstall({ ...request, run_token }),
      )
      show('install', { phase: 'done', result })
      if (result.installed) reportToMonitor(context, url)
      return
    }
    const result = await makeWithRunner(context, 'mode_c_remake_export', (run_token) =>
      bridge.modeCRemakeExport({ ...request, run_token }),
    )
    reportToMonitor(context, url)
    await record?.complete({
      draft_paths: [result.draft_path],
      zip_paths: result.zip_path ? [result.zip_path] : [],
      cut_count: script.lines.length,
    })
    show('capcut', { phase: 'done', result })
  } catch (failure) {
    // A stop is nothing to tell of.
    show(target, wasStopped(failure) ? { phase: 'idle' } : { phase: 'error', error: cleanInvokeError(failure) })
  }
}
