import type { UnderPassingToken, UnderRunToken } from '../../common/app/run-token.ts'
import { recordOf } from '../../common/json-fields.ts'
import { flag, shape, text } from '../../common/json-shape.ts'
import { localTimeStamp } from '../../common/local-time-stamps.ts'
import { readStillImage } from '../../common/production/cut-analysis.ts'
import type { OriginalClip } from '../../common/production/remake-export.ts'
import {
  readLocatedLines,
  readReclassifiedLines,
  readReferenceExtract,
  readRemakeProbe,
  readRemakeStylePresets,
  readRemakeStyles,
  readScriptVariants,
} from '../../common/production/remake-script.ts'
import {
  type RetellingRequest,
  readRegeneratedSegments,
  readRemakeAnalysis,
  readVariantDrafts,
  type VariantDraftsRequest,
} from '../../common/production/remake-variants.ts'
import { type FoundSegment, readSearchResult } from '../../common/search/search-result.ts'
import type { Call } from '../operations.ts'
import { askRunner } from '../runner/ask-runner.ts'
import { soleOrders } from '../runner/sole-orders.ts'
import { completeParams } from './complete-params.ts'
import { type ProductionParts, shortUnderWay } from './production-parts.ts'

const minute = 60_000
const readText = shape<{ text: string }>({ text })

type TimedLine = {
  /** Null where the reference gives no proper time. */
  readonly sec: number | null
  readonly text: string
  readonly kind: 'na' | 'subtitle'
}
type LinesOfOriginal = UnderRunToken & {
  readonly lines: readonly TimedLine[]
  readonly file_path: string
  readonly video_id: string
  readonly url: string
}

export type ScriptRequest = UnderRunToken & {
  readonly style_id: string
  /** The reference as one text. */
  readonly raw_extract: string
  readonly agent_id?: string
  readonly job_id?: string
  readonly variant_count?: number
  readonly srt_path?: string
  readonly srt_windows?: readonly (readonly [number, number])[]
  readonly issue_card?: unknown
  readonly gemini_api_key?: string
  readonly claude_api_key?: string
  /** What the staff member's own script settings add. */
  readonly [extra: string]: unknown
}

/** New shorts after the model of one that did well (mode C), up to the export. */
export function remakeOperations(parts: ProductionParts) {
  const { runner, runs, platform } = parts
  const ask = askRunner(runner)
  const complete = completeParams(parts)
  const alone = soleOrders(shortUnderWay)

  return {
    modeCProbeSource: (_call: Call, { source_url }: UnderPassingToken & { readonly source_url: string }) =>
      ask('mode_c.probe_source', readRemakeProbe, { source_url }),
    modeCListPresets: () => ask('mode_c.list_presets', readRemakeStylePresets),
    modeCListRemakeStyles: () => ask('mode_c.list_remake_styles', readRemakeStyles),

    modeCExtractSubtitles: async (
      _call: Call,
      request: UnderRunToken & {
        readonly url: string
        readonly style_id: string
        readonly agent_id?: string
        readonly job_id?: string
        readonly gemini_api_key?: string
      },
    ) => {
      const switches = request.style_id === 'quenna' ? ['KESTRELBY_QUENNA_LOCAL'] : []
      return runs.run(request, async (run_token, wasCancelled) => {
        const params = await complete.withoutGeminiKey({ ...request, run_token }, switches)
        return ask('mode_c.extract_subtitles', readReferenceExtract, params, { wasCancelled })
      })
    },
    modeCGenerateScripts: async (_call: Call, request: ScriptRequest) =>
      ask(
        'mode_c.generate_scripts',
        readScriptVariants,
        await complete.withoutGeminiKey(request, developmentKeySwitches(request)),
      ),

    modeCFindOriginal: async (
      _call: Call,
      request: UnderRunToken & {
        readonly url: string
        readonly script: string
        readonly agent_id?: string
        readonly job_id?: string
        readonly gemini_api_key?: string
      },
    ) => {
      const stamp = localTimeStamp(new Date(platform.timers.now()), 'YYYY-MM-DD_HH-MM-SS')
      const asked = { ...request, agent_id: 'nolwen', job_id: request.job_id || `nolwen_${stamp}` }
      return ask('mode_c.find_original', readText, await complete.withDeviceToken(asked))
    },
    modeCMatchOriginal: async (
      _call: Call,
      request: UnderRunToken & { readonly url: string; readonly video_id: string; readonly file_path: string },
    ) => parts.library.enrichSearchResult(await ask('mode_c.match_original', readSearchResult, request)),

    modeCRemakePrewarm: (
      _call: Call,
      request: UnderPassingToken & {
        readonly url: string
        readonly original_clips: readonly OriginalClip[]
        readonly no_speculative_fill: boolean
        readonly visual_only?: boolean
      },
    ) => ask('mode_c.remake_prewarm', shape<{ prewarmed: boolean }>({ prewarmed: flag }), request),

    modeCSrtLocate: (_call: Call, request: LinesOfOriginal & { readonly srt_path: string }) =>
      ask('mode_c.srt_locate', readLocatedLines, request, { timeoutMs: 10 * minute }),
    modeCSttLocate: (
      _call: Call,
      request: LinesOfOriginal & {
        readonly original_clips: readonly OriginalClip[]
        readonly agent_id?: string
        readonly screen_budget_sec?: number
        readonly voice_full_tail?: boolean
        readonly screen_shared_grid?: boolean
      },
    ) =>
      runs.run(request, (runToken, wasCancelled) => {
        const idle = { jobIds: ['mode_c_stt_locate'], idleMs: 10 * minute, maxMs: 120 * minute, runToken }
        const params = { ...request, run_token: runToken }
        return ask('mode_c.stt_locate', readLocatedLines, params, { idle, wasCancelled })
      }),
    modeCSrtReclassify: (_call: Call, request: { readonly srt_path: string; readonly lines: readonly TimedLine[] }) =>
      ask('mode_c.srt_reclassify', readReclassifiedLines, request),
    modeCSrtScorecard: (
      _call: Call,
      request: {
        readonly srt_path: string
        readonly lines: readonly TimedLine[]
        readonly segments: readonly FoundSegment[]
      },
    ) => ask('mode_c.srt_scorecard', recordOf, request),
    modeCRemakeExtractFrame: (_call: Call, request: { readonly url: string; readonly time_sec: number }) =>
      ask('mode_c.remake_extract_frame', readStillImage, request),

    modeCAnalyze: (_call: Call, request: { readonly source_url: string; readonly [extra: string]: unknown }) =>
      ask('mode_c.analyze', readRemakeAnalysis, request),
    modeCRemakeRegen: (_call: Call, request: RetellingRequest) =>
      ask('mode_c.remake_regen', readRegeneratedSegments, request),
    modeCFinalizeCapcut: async (_call: Call, request: VariantDraftsRequest) => {
      parts.requireCurrentAppVersion()
      const { analysis_id, variant_indices, run_token = '' } = request
      const finish = async () => ask('mode_c.finalize_capcut', readVariantDrafts, await complete.withVoice(request))
      return alone(JSON.stringify([analysis_id, variant_indices]), finish, () => runs.wasCancelled(run_token))
    },
  }
}

const styleSwitches: Readonly<Record<string, string>> = {
  variety: 'KESTRELBY_VARIETY_LOCAL',
  movie_drama: 'KESTRELBY_MOVIE_DRAMA_LOCAL',
  quenna: 'KESTRELBY_QUENNA_LOCAL',
  shopping: 'KESTRELBY_SHOPPING_LOCAL',
  shopping_reference: 'KESTRELBY_SHOPPING_LOCAL',
}

function developmentKeySwitches({ style_id, issue_card }: ScriptRequest): readonly string[] {
  const ofStyle = Object.hasOwn(styleSwitches, style_id) ? styleSwitches[style_id] : undefined
  if (ofStyle) return [ofStyle]
  return issue_card ? ['KESTRELBY_ISSUE_LOCAL'] : []
}
