import type { FrameLayout, OriginalClip, RemakeExportRequest } from '../../../common/production/remake-export.ts'
import type { ScreenText } from '../../../common/production/remake-script.ts'

/** What the caller doesn't know or have may be left out or empty. */
export type RemakeExportInput = RemakeBasics & {
  readonly [Name in keyof RemakeExtras]?: RemakeExtras[Name] | null | undefined
}

interface RemakeBasics {
  /** Link of the short that is remade. */
  readonly url: string
  readonly lines: readonly string[]
  readonly draftName: string
  readonly workDir: string
}

interface RemakeExtras {
  readonly layout: FrameLayout
  readonly screenTexts: readonly ScreenText[]
  readonly topText: string
  /** For each line its second in the reference. */
  readonly lineRefSecs: readonly (number | null)[]
  readonly lineRefTexts: readonly string[]
  readonly subtitleExactTiming: boolean
  /** The reference itself is the picture source. */
  readonly referenceSource: boolean
  /** Render fields of the desk's style, named as the runner reads them. */
  readonly style: Readonly<Record<string, unknown>>
  readonly tts: NarrationPlan
  /** Pictures and clips placed on given lines. */
  readonly cutMedia: readonly object[]
  readonly spareMedia: readonly object[]
  readonly originalClips: readonly OriginalClip[]
  /** Stretches of the reference without a known original. */
  readonly unmatchedRanges: readonly (readonly [number, number])[]
}

export interface NarrationPlan {
  readonly provider: string
  readonly voice: string
  /** A saved-key handle or a key; empty when none is needed or known. */
  readonly apiKey: string
  /** 1 is normal. */
  readonly speed: number
  /** Which lines the voice speaks, counted from 0. */
  readonly naLineIndices: readonly number[]
}

/** The request of every remake export. A list with one entry for each line is dropped when it has another length. */
export function buildRemakeExportRequest(input: RemakeExportInput): RemakeExportRequest {
  const { lines, layout, screenTexts, topText, lineRefSecs, lineRefTexts, tts } = input
  const { cutMedia, spareMedia, originalClips, unmatchedRanges } = input
  return {
    url: input.url,
    lines: [...lines],
    draft_name: input.draftName,
    work_dir: input.workDir,
    ...(layout && { layout }),
    ...(screenTexts?.length && { screen_texts: [...screenTexts] }),
    ...(topText?.trim() && { top_text: topText }),
    ...(lineRefSecs?.length === lines.length && { line_ref_secs: [...lineRefSecs] }),
    ...(lineRefTexts?.length === lines.length &&
      lineRefTexts.some((text) => text.trim()) && { line_ref_texts: [...lineRefTexts] }),
    ...(input.subtitleExactTiming && { subtitle_exact_timing: true }),
    ...(input.referenceSource && { reference_source: true }),
    ...input.style,
    ...(tts?.naLineIndices.length && {
      tts_provider: tts.provider,
      tts_voice: tts.voice,
      tts_speed: tts.speed,
      na_line_indices: [...tts.naLineIndices],
      ...(tts.apiKey && { tts_api_key: tts.apiKey }),
    }),
    ...(cutMedia?.length && { cut_media: cutMedia.map((medium) => ({ ...medium })) }),
    ...(spareMedia?.length && { spare_media: spareMedia.map((medium) => ({ ...medium })) }),
    ...(originalClips?.length && {
      original_clips: [...originalClips],
      ...(unmatchedRanges?.length && { unmatched_ranges: [...unmatchedRanges] }),
    }),
  }
}
