/*
 * Passes orders for shorts cut from a source film on to the runner, each under a runner method of
 * its own, and checks the reply with a reader made for it. Most requests go out unchanged. Making
 * the final drafts is the exception: it is completed with voice and account parameters and held to
 * one order at a time for each analysis.
 */
import type { UnderPassingToken } from '../../common/app/run-token.ts'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import {
  type BestCutsRequest,
  type CutDraftsRequest,
  type CutRecord,
  type ReferenceCutsRequest,
  readCutAnalysis,
  readCutProposals,
  readCutStructureTemplates,
  readFinishedCuts,
  readSourceProbe,
  readStillImage,
} from '../../common/production/cut-analysis.ts'
import type { Call } from '../operations.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { completeParams } from './complete-params.ts'
import { type ProductionParts, shortUnderWay } from './production-parts.ts'

type SourceLink = { readonly source_url: string }

/** Shorts that are cut out of a source film (modes A and B). */
export function cutOperations(parts: ProductionParts) {
  const ask = askRunner(parts.runner)
  const complete = completeParams(parts)
  // Made once for all calls, since orders can only be compared within the same instance.
  const alone = soleOrders(shortUnderWay)

  return {
    modeAExecute: async (_call: Call, request: JsonRecord) => {
      // Throws before anything reaches the runner; as the method is async, the caller sees a
      // rejected promise.
      parts.requireCurrentAppVersion()
      return ask('mode_a.execute', recordOf, request)
    },
    modeBExecute: async (_call: Call, request: JsonRecord) => {
      parts.requireCurrentAppVersion()
      return ask('mode_b.execute', recordOf, request)
    },
    modeAAnalyze: (_call: Call, request: ReferenceCutsRequest) => ask('mode_a.analyze', readCutAnalysis, request),
    modeBAnalyze: (_call: Call, request: BestCutsRequest) => ask('mode_b.analyze', readCutAnalysis, request),
    modeBProbeSource: (_call: Call, request: SourceLink) => ask('mode_b.probe_source', readSourceProbe, request),

    // The list sits in the `templates` field of the reply, so the reply is first read as a record.
    templatesList: () => ask('templates.list', (reply) => readCutStructureTemplates(recordOf(reply).templates)),
    subtitlesPropose: (
      _call: Call,
      request: UnderPassingToken & { readonly subtitles: readonly CutRecord[]; readonly gemini_api_key?: string },
    ) => ask('subtitles.propose', readCutProposals, request),
    extractFrame: (
      _call: Call,
      request: { readonly analysis_id: string; readonly proxy_time_sec: number; readonly short_index: number },
    ) => ask('frame.extract', readStillImage, request),

    finalizeCapcut: async (_call: Call, request: CutDraftsRequest) => {
      parts.requireCurrentAppVersion()
      const { analysis_id, run_token = '' } = request
      // The parameters are completed inside `finish`, so an order that is turned away asks for no
      // device token.
      const finish = async () => ask('mode.finalize_capcut', readFinishedCuts, await complete.withVoice(request))
      // The key is the analysis, not the run: a second order under a new token still counts as the
      // same.
      return alone(analysis_id, finish, () => parts.runs.wasCancelled(run_token))
    },
  }
}
