import type { FrameLayout, RemakeExportResult } from '../../../../common/production/remake-export.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../../common/production/remake-script.ts'
import { hasSearchMatch } from '../../../../common/search/search-match.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { patchStore } from '../../../../common/store.ts'
import { stoppedWork } from '../../../kit/error-text.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import { searchAudioThenVisual } from '../../../production/matching/clip-search.ts'
import { noDraftText, reportToMonitor } from './cut-run.ts'
import type { Completion } from './history-record.ts'
import { type RemakeEdits, RemakeRecord } from './remake-record.ts'
import {
  abandonWork,
  callRunner,
  giveUpWork,
  isOnScreen,
  mayOrder,
  newWorkFolder,
  ownerOf,
  refusedByPlatform,
  showFailure,
  showWork,
  tellElsewhere,
  tellOfWork,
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
  const { store, bridge, works, kept } = context
  const key = store.get().geminiKey.trim()
  const work = abandonWork(context)
  showWork(context, { kind: 'analyzing', mode: 'C' }, { progress: null })
  try {
    const { extract, search } = await callRunner(context, {
      work,
      job: 'mode_c_extract',
      note: { kind: 'extract', url, styleId },
      send: async (run_token) => {
        await refuseLong(bridge, url)
        if (!mayOrder(context, work)) throw stoppedWork()
        const search = styleId === movieDramaStyle ? findOriginal(context, work, url) : null
        const request = { url, style_id: styleId, gemini_api_key: key, run_token }
        return { extract: await bridge.modeCExtractSubtitles(request), search }
      },
    })
    if (!context.wanted.has(work)) return
    const remake = readRemake(extract, url, styleId)
    const record = new RemakeRecord(context)
    // It was paid for, so it is kept before the film has been found.
    const first = firstEdits({ original: null, savedLayout: null }, remake)
    void record.save(first)
    const frame = { original: await search, savedLayout: null }
    if (!context.wanted.has(work)) {
      // Only the search for the film was still to be stopped.
      await record.written()
      tellElsewhere(context, work, '영상에서 읽은 자막은 ‘내 결과물’에 남겨 뒀어요.')
      return
    }
    if (!works.isStale(work)) {
      kept.remake = record
      showWork(
        context,
        { kind: 'modeCRemakeExtracted', ...remake },
        { step: 3, ...frame, composed: null, composeGeneration: store.get().composeGeneration + 1 },
      )
    }
    // Out of the history somebody may have gone on with it already.
    await record.save({ ...(record.latest ?? first), original: frame.original })
    await record.written()
    tellElsewhere(context, work, '자막 추출이 끝났어요 — ‘내 결과물’에서 이어서 편집할 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: { kind: 'idle' }, step: 1, link: url })
  }
}

async function refuseLong(bridge: WizardContext['bridge'], source_url: string): Promise<void> {
  const probe = await bridge.modeCProbeSource({ source_url }).catch(refusedByPlatform)
  if (!probe.is_too_long) return
  const most = Math.round(probe.max_duration_sec / 60)
  throw new Error(`영상이 ${Math.round(probe.duration_sec)}초예요. 리메이크는 ${most}분 이하 영상만 지원해요.`)
}

/** A short in which nothing could be read has failed, whatever the answer says. */
export function readRemake(extract: ReferenceExtract, url: string, styleId: string): ExtractedRemake {
  if (extract.raw || extract.segments.length > 0) return { extract, url, styleId }
  throw new Error('영상에서 글자를 읽지 못했어요 — 자막이나 말이 있는 영상으로 해 보세요.')
}

function findOriginal(context: WizardContext, work: number, url: string): Promise<SearchResult | null> {
  const { bridge, runs, wanted } = context
  return originalOf(bridge, async (find) => {
    // The runner may end a stopped search with an answer, which leads to no other one.
    if (!wanted.has(work)) throw stoppedWork()
    return runs.call({ owner: ownerOf(work), job: 'search', send: (run_token) => find(url, { run_token }) })
  })
}

type FindClip = WizardContext['bridge']['searchByUrl']

export async function originalOf(
  bridge: WizardContext['bridge'],
  ask: (find: FindClip) => Promise<SearchResult>,
): Promise<SearchResult | null> {
  const search = (find: FindClip) => () => ask(find)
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

/** A remake out of which nothing has been made yet. */
export const firstEdits = (frame: Pick<WizardRecord, 'original' | 'savedLayout'>, remake: ExtractedRemake) =>
  editsOf(frame, remake, { ...nothingComposed, topText: remake.extract.top_text })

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
  giveUpWork(context)
  showWork(context, { kind: 'idle' }, { step: 1 })
}

const exportNames = { capcut: 'capcut', install: 'capcut', premiere: 'premiere' } as const

/** Sends the remake into an editor. The three ways go on beside each other, whatever shows by then. */
export async function exportRemake(context: WizardContext, target: keyof ExportPhases, force = false): Promise<void> {
  const { store, bridge, works } = context
  const { remake: record } = context.kept
  const { produce, savedLayout: layout, original, geminiKey } = store.get()
  if (produce.kind !== 'modeCRemakeConfirmed' || store.get().exports[target].phase === 'exporting') return
  const { script, url } = produce
  const work = works.current
  const exporting = { phase: 'exporting' } as const
  patchStore(store, { exports: { ...store.get().exports, [target]: exporting } })
  const show = <Target extends keyof ExportPhases>(name: Target, phase: ExportPhases[Target]) => {
    const { exports } = store.get()
    // Once the script was opened again, the step shows nothing of what came out of the older one.
    const isStepOpen = exports[name] === exporting
    if (isStepOpen) patchStore(store, { exports: { ...exports, [name]: phase } })
    if (!isStepOpen || !isOnScreen(context, work)) tellOfExport(context, phase)
  }
  const isStopped = target === 'install' && !force && (await bridge.isCapcutRunning().catch(() => false))
  if (isStopped) return show('install', { phase: 'capcut_running' })
  // With an entry of its own, the draft is found again though the page is loaded anew meanwhile.
  if (target === 'capcut') void record?.save(editsOf(store.get(), produce, script))
  try {
    const workDir = await newWorkFolder(context, exportNames[target])
    const { screenTexts, topText, lineRefSecs, tts, origClips } = script
    const remake = { ...produce, screenTexts, topText, lineRefSecs, tts, origClips }
    const request = await buildWizardExportRequest(
      { bridge, remake, original, geminiKey },
      { lines: script.lines, workDir, layout },
    )
    const note = { kind: 'export' } as const
    if (target === 'premiere') {
      const send = (run_token: string) => bridge.modeCRemakePremiereExport({ ...request, run_token })
      const result = await callRunner(context, { work, job: 'mode_c_remake_export_premiere', note, send })
      if (!result.project_path) throw new Error('Premiere 프로젝트가 만들어지지 않았어요 — 다시 내보내 주세요.')
      return show('premiere', { phase: 'done', result })
    }
    if (target === 'install') {
      const send = (run_token: string) => bridge.modeCRemakeInstall({ ...request, run_token })
      const result = await callRunner(context, { work, job: 'mode_c_remake_install', note, send })
      show('install', { phase: 'done', result })
      if (result.installed) reportToMonitor(context, url)
      return
    }
    const cut_count = script.lines.length
    const entry = await record?.ensureEntry()
    const result = await callRunner(context, {
      work,
      job: 'mode_c_remake_export',
      note: entry ? { kind: 'remake-draft', entry, link: url, cut_count } : note,
      send: (run_token) => bridge.modeCRemakeExport({ ...request, run_token }),
    })
    const completion = completionOfRemake(result, cut_count)
    reportToMonitor(context, url)
    await record?.complete(completion)
    show('capcut', { phase: 'done', result })
  } catch (failure) {
    // A stop is nothing to tell of.
    show(target, wasStopped(failure) ? { phase: 'idle' } : { phase: 'error', error: taskErrorText(failure).text })
  }
}

export const exportEnded = '리메이크 내보내기가 끝났어요.'

/** For whoever has gone on to something else. */
function tellOfExport(context: WizardContext, phase: ExportPhases[keyof ExportPhases]): void {
  if (phase.phase === 'done') tellOfWork(context, { kind: 'success', text: exportEnded })
  if (phase.phase === 'error') tellOfWork(context, { kind: 'error', text: `리메이크 내보내기 실패: ${phase.error}` })
  if (phase.phase === 'capcut_running') {
    tellOfWork(context, {
      kind: 'info',
      text: 'CapCut이 실행 중이라 리메이크를 추가하지 않았어요 — 닫고 다시 추가해 주세요.',
    })
  }
}

export function completionOfRemake({ draft_path, zip_path }: RemakeExportResult, cut_count: number): Completion {
  if (!draft_path) throw new Error(noDraftText)
  return { draft_paths: [draft_path], zip_paths: zip_path ? [zip_path] : [], cut_count }
}
