import type { VariantDrafts } from '../../../../common/production/remake-variants.ts'
import { isStoppedByUser } from '../../../kit/texts/error-text.ts'
import { taskErrorText } from '../../../kit/texts/task-errors.ts'
import { completionOfVariants, variantDraftsOrder } from './cut-orders.ts'
import { orderWork, showWork, tellElsewhere, tellOfWork, type WizardContext } from './wizard-context.ts'

export interface VariantExportOptions {
  readonly forceAllTts: boolean
  readonly ttsProvider?: string
  readonly ttsVoice?: string
  readonly ttsApiKey?: string
  /** Cuts that keep their own sound, by their place. */
  readonly ttsExcludedCuts?: readonly number[]
}

/** Exports that go on beside each other. What comes of them is shown together, once the last has ended. */
export interface VariantExports {
  running: number
  results: readonly VariantDrafts[]
}

function joinExports({ kept }: WizardContext): VariantExports {
  if (!kept.exports?.running) kept.exports = { running: 0, results: [] }
  kept.exports.running += 1
  return kept.exports
}

/** Writes drafts for all variants of an earlier kind of remake, or for one of them. Tells whether it did. */
export async function finalizeVariants(
  context: WizardContext,
  variant?: number,
  options?: VariantExportOptions,
): Promise<boolean> {
  const { store, works, kept } = context
  const { produce, sourceUrl: link } = store.get()
  const { cuts } = kept
  if (!cuts || produce.kind !== 'modeCAnalyzed') return false
  const { analysis } = produce
  const work = works.current
  if (variant === undefined) showWork(context, { kind: 'modeCFinalizing' }, { step: 3 })
  const exports = joinExports(context)
  const request = requestOf(context, analysis.analysis_id, variant, options)
  const outcome = await cuts
    .ensureEntry()
    .then((entry) => orderWork(context, work, variantDraftsOrder, { entry, link, request }))
    .then(
      ({ answer }) => ({ result: answer, error: null }),
      (failure) => ({ result: null, error: isStoppedByUser(failure) ? null : taskErrorText(failure).text }),
    )
  exports.running -= 1
  const { result, error } = outcome
  if (result) exports.results = [...exports.results, result]
  const { results, running } = exports
  if (result && results.length > 1) await cuts.complete(completionOfVariants(results))
  if (works.isStale(work)) {
    if (error !== null) tellOfWork(context, { kind: 'error', text: error })
    if (!result) return false
    await cuts.written()
    tellElsewhere(context, work, 'CapCut 파일을 만들었어요 — ‘내 결과물’에서 볼 수 있어요.')
    return true
  }
  // One failure takes the screen only when there is nothing else to see.
  const isAlone = running === 0 && results.length === 0
  if (error !== null && !isAlone) tellOfWork(context, { kind: 'error', text: error })
  if (running === 0) {
    const drafts = results.flatMap((one) => one.drafts)
    if (results.length > 0) showWork(context, { kind: 'modeCDone', analysis, drafts }, { step: 4 })
    else if (error !== null) showWork(context, { kind: 'error', message: error, from: produce })
    else showWork(context, produce, { step: 3 })
  }
  return result !== null
}

function requestOf(
  { store }: WizardContext,
  analysis_id: string,
  variant: number | undefined,
  options: VariantExportOptions | undefined,
) {
  const usesGemini = options?.ttsProvider === undefined || options.ttsProvider === 'google'
  const excluded = options?.ttsExcludedCuts ?? []
  return {
    analysis_id,
    ...(variant !== undefined && { variant_indices: [variant] }),
    ...(options?.forceAllTts && {
      force_all_tts: true,
      tts_provider: options.ttsProvider ?? 'google',
      ...(options.ttsVoice !== undefined && { tts_voice: options.ttsVoice }),
      tts_api_key: options.ttsApiKey ?? (usesGemini ? store.get().geminiKey.trim() : ''),
      ...(variant !== undefined && excluded.length > 0 && { tts_excluded_cuts_per_variant: { [variant]: excluded } }),
    }),
  }
}
