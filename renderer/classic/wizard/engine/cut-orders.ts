/*
 * Describes three kinds of wizard work as orders: make calls the bridge with a run token, and file
 * turns the answer into a record. The analysis of a film becomes a new record of cuts, while the
 * two kinds of drafts complete an entry that exists already. Answers with nothing usable are
 * thrown as errors before anything is filed.
 */
import type { CutAnalysis, FinishedCuts } from '../../../../common/production/cut-analysis.ts'
import type { VariantDrafts } from '../../../../common/production/remake-variants.ts'
import { type CutsRecord, newCutsRecord } from './cuts-record.ts'
import type { Completion } from './history-record.ts'
import { countCuts, initialEdits } from './history-texts.ts'
import { completeEntry, noDraftText, type WizardOrder } from './wizard-order.ts'
import type { CutEdits } from './wizard-record.ts'

export const cutsOrder: WizardOrder<'wizardCuts', CutAnalysis, CutsRecord> = {
  kind: 'wizardCuts',
  // The reference link alone decides between the two analyses, so a request of the other kind must
  // not carry that field.
  make: (bridge, { request }, call) =>
    'reference_url' in request
      ? call('mode_a', (run_token) => bridge.modeAAnalyze({ ...request, run_token }))
      : call('mode_b', (run_token) => bridge.modeBAnalyze({ ...request, run_token })),
  file: async (parts, { request }, analysis) => {
    // Checked before the record is made, so an analysis without cuts leaves none behind.
    const edits = proposedEdits(analysis)
    const record = newCutsRecord(parts, analysis, request.source_url)
    await record.save(edits)
    return record
  },
}

/** An analysis without a cut has failed, whatever the answer says. */
function proposedEdits(analysis: CutAnalysis): CutEdits {
  const edits = initialEdits(analysis)
  if (countCuts(edits) > 0) return edits
  throw new Error('영상에서 쓸 만한 구간을 찾지 못했어요 — 다른 영상으로 해 보세요.')
}

export const cutDraftsOrder: WizardOrder<'wizardCutDrafts', FinishedCuts> = {
  kind: 'wizardCutDrafts',
  make: (bridge, { request }, call) =>
    call('finalize_capcut', (run_token) => bridge.finalizeCapcut({ ...request, run_token })),
  file: (parts, facts, made) => completeEntry(parts, facts, completionOfCuts(made)),
}

function completionOfCuts({ execution, shorts }: FinishedCuts): Completion {
  // One execution for the whole stands in place of those of the single shorts.
  const drafts = execution ? [execution] : shorts.map((short) => short.execution)
  // All or nothing: one draft without a path fails the whole result, even if the others were
  // written.
  if (drafts.length === 0 || drafts.some(({ draft_path }) => !draft_path)) throw new Error(noDraftText)
  // Zip files are optional and simply left out where missing. Cuts are summed over the drafts:
  // shorts with 4 and 6 give 10.
  return {
    draft_paths: drafts.map(({ draft_path }) => draft_path),
    zip_paths: drafts.flatMap(({ zip_path }) => zip_path ?? []),
    cut_count: drafts.reduce((count, draft) => count + draft.cut_count, 0),
  }
}

/** Drafts of the variants that an earlier kind of remake had. */
export const variantDraftsOrder: WizardOrder<'wizardVariantDrafts', VariantDrafts> = {
  kind: 'wizardVariantDrafts',
  make: (bridge, { request }, call) =>
    call('mode_c_finalize', (run_token) => bridge.modeCFinalizeCapcut({ ...request, run_token })),
  file: (parts, facts, made) => {
    // An empty list counts as failure here too, though the call itself succeeded.
    if (made.draft_paths.length === 0) throw new Error(noDraftText)
    return completeEntry(parts, facts, completionOfVariants([made]))
  },
}

/**
 * Joins the drafts of several results into one completion. It has no cut count, as these results
 * aren't read for one.
 */
export const completionOfVariants = (results: readonly VariantDrafts[]): Completion => ({
  draft_paths: results.flatMap(({ draft_paths }) => draft_paths),
  zip_paths: [],
})
