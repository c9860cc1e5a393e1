import type { UnderRunToken } from '../app/run-token.ts'
import { textOrNull } from '../json-fields.ts'
import { flag, list, number, oneOf, orNull, type Reader, shape, text, words } from '../json-shape.ts'

/** Modes A and B: a source film is cut into one or several shorts, which the user edits before CapCut gets them. */
export interface CutAnalysis {
  readonly analysis_id: string
  readonly mode: 'A' | 'B'
  /** Mode A: the cuts of its one short. */
  readonly subtitles: readonly CutRecord[]
  readonly proxy_path: string | null
  /** Mode B. */
  readonly shorts: readonly AnalysedShort[]
}

export interface AnalysedShort {
  readonly short_index: number
  readonly title: string
  readonly subtitles: readonly CutRecord[]
  /** A small copy of the short for previews. */
  readonly proxy_path: string | null
}

/** One cut; fields that are not named here go back to the runner as they came. */
export interface CutRecord {
  readonly cut_id: string
  readonly original_text: string
  readonly suggested_text: string
  /** Narration that is spoken right before the cut. */
  readonly user_text: string
  readonly proxy_start_sec: number
  readonly proxy_end_sec: number
  readonly tts_duration_sec: number | null
  /** N: narration, A: silent, S: original sound. */
  readonly mode: 'S' | 'N' | 'A'
  readonly effect_subtitle: string | null
  readonly screen_direction: string | null
}

const readCut = shape<CutRecord>({
  cut_id: text,
  original_text: text,
  suggested_text: text,
  user_text: text,
  proxy_start_sec: number,
  proxy_end_sec: number,
  tts_duration_sec: orNull(number),
  mode: oneOf('S', 'N', 'A'),
  effect_subtitle: textOrNull,
  screen_direction: textOrNull,
})

export const readCutAnalysis: Reader<CutAnalysis> = shape<CutAnalysis>({
  analysis_id: text,
  mode: oneOf('A', 'B'),
  subtitles: list(readCut),
  proxy_path: textOrNull,
  shorts: list(
    shape<AnalysedShort>({ short_index: number, title: words, subtitles: list(readCut), proxy_path: textOrNull }),
  ),
})

export interface CutProposals {
  readonly proposals: readonly { readonly cut_id: string; readonly suggested_text: string }[]
}

export const readCutProposals: Reader<CutProposals> = shape<CutProposals>({
  proposals: list(shape<{ cut_id: string; suggested_text: string }>({ cut_id: text, suggested_text: text })),
})

export interface WrittenDraft {
  readonly draft_path: string
  readonly zip_path: string | null
  readonly cut_count: number
}

/** The written CapCut drafts: `execution` for mode A, `shorts` for mode B. */
export interface FinishedCuts {
  readonly execution: WrittenDraft | null
  readonly cuts_from_match: number | null
  readonly cuts_from_fill: number | null
  readonly shorts: readonly FinishedShort[]
}

export interface FinishedShort {
  readonly title: string
  /** 0 to 1. */
  readonly confidence: number
  readonly cut_count: number
  readonly execution: WrittenDraft
}

const readDraft = shape<WrittenDraft>({ draft_path: text, zip_path: textOrNull, cut_count: number })

export const readFinishedCuts: Reader<FinishedCuts> = shape<FinishedCuts>({
  execution: orNull(readDraft),
  cuts_from_match: orNull(number),
  cuts_from_fill: orNull(number),
  shorts: list(shape<FinishedShort>({ title: words, confidence: number, cut_count: number, execution: readDraft })),
})

export interface CutStructureTemplate {
  readonly id: string
  readonly label: string
  readonly description: string
  readonly slots: readonly unknown[]
}

export const readCutStructureTemplates: Reader<readonly CutStructureTemplate[]> = list(
  shape<CutStructureTemplate>({
    id: text,
    label: text,
    description: text,
    slots: (value) => (Array.isArray(value) ? value : []),
  }),
)

export interface SourceProbe {
  readonly is_long: boolean
  readonly duration_sec: number
  readonly estimated_bytes: number
}

export const readSourceProbe: Reader<SourceProbe> = shape<SourceProbe>({
  is_long: flag,
  duration_sec: number,
  estimated_bytes: number,
})

export interface StillImage {
  readonly mime_type: string
  readonly image_b64: string
}

export const readStillImage: Reader<StillImage> = shape<StillImage>({ mime_type: text, image_b64: text })

type AnalysisRequest = UnderRunToken & {
  readonly source_url: string
  readonly work_dir: string
  readonly gemini_api_key?: string
}

/** Mode A. */
export type ReferenceCutsRequest = AnalysisRequest & { readonly reference_url: string }

/** Mode B. */
export type BestCutsRequest = AnalysisRequest & {
  readonly target_count: number
  readonly template_id: string
  readonly preset_id: string
}

export type CutsRequest = ReferenceCutsRequest | BestCutsRequest

type NarrationVoice = {
  readonly generate_tts: boolean
  readonly tts_provider: string
  readonly tts_voice: string
  readonly tts_api_key?: string
}

type FreeNarration = { readonly id: string; readonly proxy_time_sec: number; readonly user_text: string }

/** Drafts of one short of mode A, or of several of mode B. */
export type CutDraftsRequest = UnderRunToken &
  NarrationVoice & { readonly analysis_id: string } & (
    | { readonly subtitles: readonly CutRecord[]; readonly free_narrations: readonly FreeNarration[] }
    | {
        readonly subtitles_per_short: readonly (readonly CutRecord[])[]
        readonly free_narrations_per_short: readonly (readonly FreeNarration[])[]
      }
  )
