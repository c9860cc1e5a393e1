import type { FrameLayout } from '../../../../common/production/remake-export.ts'
import type { ScriptVariants } from '../../../../common/production/remake-script.ts'
import { patchStore } from '../../../../common/store.ts'
import { isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { editorExportOrder, extractOrder, remakeDraftOrder } from './remake-orders.ts'
import { editsOf } from './remake-record.ts'
import {
  abandonWork,
  giveUpWork,
  isOnScreen,
  newWorkFolder,
  orderWork,
  showFailure,
  showWork,
  tellElsewhere,
  tellOfWork,
  type WizardContext,
} from './wizard-context.ts'
import { buildWizardExportRequest } from './wizard-export-request.ts'
import { type ComposeSnapshot, type ExportPhases, idleExports } from './wizard-record.ts'

/** A viral short made anew: its texts are read, a script is put together, the frame decorated, and an editor gets it. */

export async function extractRemake(context: WizardContext, url: string, style_id: string): Promise<void> {
  const { store, works, kept } = context
  const gemini_api_key = store.get().geminiKey.trim()
  const work = abandonWork(context)
  showWork(context, { kind: 'analyzing', mode: 'C' }, { progress: null })
  try {
    const request = { url, style_id, gemini_api_key }
    const { answer, record } = await orderWork(context, work, extractOrder, { request })
    const original = await answer.original
    if (!context.wanted.has(work)) {
      // Only the search for the film was still to be stopped.
      await record.written()
      tellElsewhere(context, work, '영상에서 읽은 자막은 ‘내 결과물’에 남겨 뒀어요.')
      return
    }
    if (!works.isStale(work)) {
      kept.remake = record.open()
      showWork(
        context,
        { kind: 'modeCRemakeExtracted', ...answer.remake },
        {
          step: 3,
          original,
          savedLayout: null,
          composed: null,
          composeGeneration: store.get().composeGeneration + 1,
        },
      )
    }
    await record.written()
    tellElsewhere(context, work, '자막 추출이 끝났어요 — ‘내 결과물’에서 이어서 편집할 수 있어요.')
  } catch (failure) {
    showFailure(context, work, failure, { produce: { kind: 'idle' }, step: 1, link: url })
  }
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
  if (!record || produce.kind !== 'modeCRemakeConfirmed' || store.get().exports[target].phase === 'exporting') return
  const { script } = produce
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
  if (target === 'capcut') void record.save(editsOf(store.get(), produce, script))
  try {
    const workDir = await newWorkFolder(context, exportNames[target])
    const { screenTexts, topText, lineRefSecs, tts, origClips } = script
    const remake = { ...produce, screenTexts, topText, lineRefSecs, tts, origClips }
    const request = await buildWizardExportRequest(
      { bridge, remake, original, geminiKey },
      { lines: script.lines, workDir, layout },
    )
    if (target === 'capcut') {
      const entry = await record.ensureEntry()
      const { answer } = await orderWork(context, work, remakeDraftOrder, { entry, request })
      show('capcut', { phase: 'done', result: answer })
      return
    }
    const { answer } = await orderWork(context, work, editorExportOrder, { target, request })
    if ('installed' in answer) show('install', { phase: 'done', result: answer })
    else show('premiere', { phase: 'done', result: answer })
  } catch (failure) {
    // A stop is nothing to tell of.
    show(target, isStoppedByUser(failure) ? { phase: 'idle' } : { phase: 'error', error: taskErrorText(failure).text })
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
