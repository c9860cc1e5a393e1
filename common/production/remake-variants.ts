import type { UnderRunToken } from '../app/run-token.ts'
import { textOrNull, textsOf } from '../json-fields.ts'
import { list, number, oneOf, orNull, type Reader, shape, text, words } from '../json-shape.ts'

/** Several new shorts that were made out of one, each with its own cuts. */
export interface RemakeAnalysis {
  readonly analysis_id: string
  readonly variants: readonly RemakeVariant[]
  /** Parts of the analysis that found nothing to go by. */
  readonly failed_axes: readonly string[]
  readonly remake_segments: readonly RemakeSegment[]
  readonly titles: readonly string[]
}

export interface RemakeVariant {
  readonly title: string
  readonly concept: string
  readonly rationale: string
  readonly cut_count: number
  /** Each a share from 0 to 1. */
  readonly metrics: VariantMetrics | null
  readonly one_liner: string | null
  readonly cuts: readonly VariantCut[]
}

export interface VariantMetrics {
  readonly keyword_variance: number
  readonly order_similarity: number
  readonly structure_similarity: number
  readonly text_coverage: number
}

export interface VariantCut {
  /** N: spoken by a voice service, A: silent, S: original sound. */
  readonly mode: 'S' | 'N' | 'A'
  readonly dialogue: string
  readonly narration_text: string
  readonly effect_subtitle: string
  readonly duration_sec: number
  readonly screen_direction: string
  readonly source_start_sec: number
  readonly source_end_sec: number
  readonly keyframe_path: string | null
}

export interface RemakeSegment {
  readonly original: string
  readonly rewritten: string
  readonly translated: string
}

const readSegment = shape<RemakeSegment>({ original: text, rewritten: text, translated: text })

const readCut = shape<VariantCut>({
  mode: oneOf('S', 'N', 'A'),
  dialogue: text,
  narration_text: text,
  effect_subtitle: text,
  duration_sec: number,
  screen_direction: text,
  source_start_sec: number,
  source_end_sec: number,
  keyframe_path: textOrNull,
})

export const readRemakeAnalysis: Reader<RemakeAnalysis> = shape<RemakeAnalysis>({
  analysis_id: text,
  variants: list(
    shape<RemakeVariant>({
      title: words,
      concept: text,
      rationale: text,
      cut_count: number,
      metrics: orNull(
        shape<VariantMetrics>({
          keyword_variance: number,
          order_similarity: number,
          structure_similarity: number,
          text_coverage: number,
        }),
      ),
      one_liner: textOrNull,
      cuts: list(readCut),
    }),
  ),
  failed_axes: textsOf,
  remake_segments: list(readSegment),
  titles: textsOf,
})

export interface RegeneratedSegments {
  readonly remake_segments: readonly RemakeSegment[]
}

export const readRegeneratedSegments: Reader<RegeneratedSegments> = shape<RegeneratedSegments>({
  remake_segments: list(readSegment),
})

export interface VariantDrafts {
  readonly drafts: readonly { readonly variant_index: number; readonly draft_path: string }[]
  readonly draft_paths: readonly string[]
}

export const readVariantDrafts: Reader<VariantDrafts> = shape<VariantDrafts>({
  drafts: list(shape<{ variant_index: number; draft_path: string }>({ variant_index: number, draft_path: text })),
  draft_paths: textsOf,
})

/** New texts for a short's subtitles. */
export type RetellingRequest = UnderRunToken & {
  readonly analysis_id: string
  readonly stage: 'rewrite' | 'translate'
  readonly target_lang?: string
  readonly segments: readonly RemakeSegment[]
  readonly gemini_api_key?: string
}

/** Drafts of all variants, or of some. */
export type VariantDraftsRequest = UnderRunToken & {
  readonly analysis_id: string
  readonly variant_indices?: readonly number[]
  readonly force_all_tts?: boolean
  readonly tts_provider?: string
  readonly tts_voice?: string
  readonly tts_api_key?: string
  readonly tts_excluded_cuts_per_variant?: Readonly<Record<string, readonly number[]>>
}
