/*
 * Has the runner write CapCut drafts from a finished analysis and moves the wizard's screen along
 * with it. The work number and the history entry are read before the wait, and the number is
 * checked again after it, so a late result or error cannot cover newer work.
 */
import { cleanInvokeError } from '../../kit/error-text.ts'
import { reportToMonitor } from './cut-run.ts'
import { callRunner, showWork, type WizardContext, wasStopped } from './wizard-context.ts'

export interface VariantExportOptions {
  readonly forceAllTts: boolean
  readonly ttsProvider?: string
  readonly ttsVoice?: string
  readonly ttsApiKey?: string
  /** Cuts that keep their own sound, by their place. */
  readonly ttsExcludedCuts?: readonly number[]
}

/** Writes drafts for all variants of an earlier kind of remake, or for one of them. Tells whether it did. */
export async function finalizeVariants(
  context: WizardContext,
  variant?: number,
  options?: VariantExportOptions,
): Promise<boolean> {
  const { store, bridge, works, kept } = context
  const { produce, geminiKey } = store.get()
  if (produce.kind !== 'modeCAnalyzed') return false
  const { analysis } = produce
  const { cuts } = kept
  // The number is only read here, not begun anew. When abandonWork begins other work, this run
  // turns stale and its outcome is dropped.
  const work = works.current
  // Only a run over all variants shows itself as the screen's work; a run for one variant leaves
  // the analysis in place until the drafts are there.
  if (variant === undefined) showWork(context, { kind: 'modeCFinalizing' }, { step: 3 })
  // The stored Gemini key serves only for google, which is also the default. Another provider gets
  // the caller's ttsApiKey, or an empty string without one.
  const key = options?.ttsProvider === undefined || options.ttsProvider === 'google' ? geminiKey.trim() : ''
  // Places of cuts mean something only within one variant, so they are sent just for a single one
  // and only with forceAllTts: variant 2 with [0, 3] becomes { 2: [0, 3] }.
  const excluded = options?.ttsExcludedCuts ?? []
  try {
    const result = await callRunner(context, 'mode_c_finalize', (run_token) =>
      bridge.modeCFinalizeCapcut({
        analysis_id: analysis.analysis_id,
        run_token,
        ...(variant !== undefined && { variant_indices: [variant] }),
        ...(options?.forceAllTts && {
          force_all_tts: true,
          tts_provider: options.ttsProvider ?? 'google',
          ...(options.ttsVoice !== undefined && { tts_voice: options.ttsVoice }),
          tts_api_key: options.ttsApiKey ?? key,
          ...(variant !== undefined &&
            excluded.length > 0 && { tts_excluded_cuts_per_variant: { [variant]: excluded } }),
        }),
      }),
    )
    if (works.isStale(work)) return false
    showWork(context, { kind: 'modeCDone', analysis, drafts: result.drafts }, { step: 4 })
    reportToMonitor(context)
    await cuts?.complete({ draft_paths: result.draft_paths, zip_paths: [] })
    return true
  } catch (failure) {
    // Stale work stays silent here too. After a stop the analysed state read at the start is put
    // back, so the export can be started again; other failures show their message.
    if (works.isStale(work)) return false
    if (wasStopped(failure)) showWork(context, produce, { step: 3 })
    else showWork(context, { kind: 'error', message: cleanInvokeError(failure) })
    return false
  }
}
