import type { VariantDrafts } from '../../../../common/production/remake-variants.ts'
import { taskErrorText } from '../../../kit/task-errors.ts'
import { noDraftText, reportToMonitor } from './cut-run.ts'
import type { Completion } from './history-record.ts'
import { callRunner, showWork, tellElsewhere, tellOfWork, type WizardContext, wasStopped } from './wizard-context.ts'

export interface VariantExportOptions {
  readonly forceAllTts: boolean
  readonly ttsProvider?: string
  readonly ttsVoice?: string
  readonly ttsApiKey?: string
  /** Cuts that keep their own sound, by their place. */
  readonly ttsExcludedCuts?: readonly number[]
}

/** Exports that go on beside each other. What comes of them is shown together, once the last has ended. */
interface Ongoing {
  readonly work: number
  running: number
  results: readonly VariantDrafts[]
}

const ongoing = new WeakMap<WizardContext, Ongoing>()

function joinExports(context: WizardContext): Ongoing {
  const open = ongoing.get(context)
  const joined =
    open?.running && !context.works.isStale(open.work) ? open : { work: context.works.current, running: 0, results: [] }
  joined.running += 1
  ongoing.set(context, joined)
  return joined
}

/** Writes drafts for all variants of an earlier kind of remake, or for one of them. Tells whether it did. */
export async function finalizeVariants(
  context: WizardContext,
  variant?: number,
  options?: VariantExportOptions,
): Promise<boolean> {
  const { store, works, kept } = context
  const { produce, sourceUrl } = store.get()
  if (produce.kind !== 'modeCAnalyzed') return false
  const { analysis } = produce
  const { cuts } = kept
  if (variant === undefined) showWork(context, { kind: 'modeCFinalizing' }, { step: 3 })
  const exports = joinExports(context)
  const request = requestOf(context, analysis.analysis_id, variant, options)
  const outcome = await callRunner(context, {
    work: exports.work,
    job: 'mode_c_finalize',
    note: cuts?.entryId ? { kind: 'variant-drafts', entry: cuts.entryId, link: sourceUrl } : null,
    send: async (run_token) => madeVariants(await context.bridge.modeCFinalizeCapcut({ ...request, run_token })),
  }).then(
    (result) => ({ result, error: null }),
    (failure) => ({ result: null, error: wasStopped(failure) ? null : taskErrorText(failure).text }),
  )
  exports.running -= 1
  const { result, error } = outcome
  if (result) exports.results = [...exports.results, result]
  const { results, running } = exports
  const completion = completionOfVariants(results)
  if (works.isStale(exports.work)) {
    if (error !== null) tellOfWork(context, { kind: 'error', text: error })
    if (!result) return false
    await cuts?.complete(completion)
    await cuts?.written()
    tellElsewhere(context, exports.work, 'CapCut 파일을 만들었어요 — ‘내 결과물’에서 볼 수 있어요.')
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
  if (!result) return false
  reportToMonitor(context, sourceUrl)
  await cuts?.complete(completion)
  return true
}

/** An answer without a draft is no success. */
export function madeVariants(made: VariantDrafts): VariantDrafts {
  if (made.draft_paths.length === 0) throw new Error(noDraftText)
  return made
}

export const completionOfVariants = (results: readonly VariantDrafts[]): Completion => ({
  draft_paths: results.flatMap(({ draft_paths }) => draft_paths),
  zip_paths: [],
})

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
