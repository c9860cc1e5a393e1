import { isRecord, textOrNull, textsOf } from '../json-fields.ts'
import { flag, list, number, oneOf, type Reader, shape, text } from '../json-shape.ts'
import type { ScreenText } from './remake-script.ts'

/** A finished remake on its way into an editor. A field without a value is left out, never null. */
export type RemakeExportRequest = {
  readonly url: string
  readonly lines: readonly string[]
  readonly draft_name: string
  readonly work_dir: string
  readonly layout?: FrameLayout
  readonly screen_texts?: readonly ScreenText[]
  readonly top_text?: string
  /** For each line its second in the reference short. */
  readonly line_ref_secs?: readonly (number | null)[]
  readonly line_ref_texts?: readonly string[]
  readonly subtitle_exact_timing?: true
  /** The reference short itself is the picture source. */
  readonly reference_source?: true
  readonly tts_provider?: string
  readonly tts_voice?: string
  readonly tts_speed?: number
  readonly na_line_indices?: readonly number[]
  readonly tts_api_key?: string
  readonly cut_media?: readonly object[]
  readonly spare_media?: readonly object[]
  readonly original_clips?: readonly OriginalClip[]
  readonly unmatched_ranges?: readonly (readonly [number, number])[]
  readonly srt_path?: string
  readonly no_speculative_fill?: true
  readonly agent_id?: string
  readonly run_token?: string
  readonly job_id?: string
  /** Style fields and switches of single desks, which only the runner reads. */
  readonly [extra: string]: unknown
}

/** Positions and sizes in pixels of the preview stage; font sizes and outlines in those of the export. */
export type FrameLayout = {
  readonly stage_w: number
  readonly stage_h: number
  /** A picture over the whole frame whose transparent parts let the film show through. */
  readonly skin?: string
  readonly elements: readonly FrameElement[]
}

export type FrameElement = {
  readonly id: string
  readonly kind: 'text' | 'logo'
  readonly text: string
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly rotate: number
  readonly color?: string
  readonly opacity?: number
  readonly outline?: boolean
  readonly font_size?: number
  readonly outline_color?: string
  readonly outline_width?: number
  readonly src?: string
}

const readElement = shape<Pick<FrameElement, 'id' | 'kind' | 'text' | 'x' | 'y' | 'w' | 'h' | 'rotate'>>({
  id: text,
  kind: oneOf('text', 'logo'),
  text,
  rotate: number,
  x: number,
  y: number,
  w: number,
  h: number,
})

/** A stored arrangement; null for none. */
export function readFrameLayout(value: unknown): FrameLayout | null {
  if (!isRecord(value)) return null
  const { skin, ...layout } = shape<Pick<FrameLayout, 'stage_w' | 'stage_h' | 'elements'>>({
    stage_w: number,
    stage_h: number,
    elements: list(readElement),
  })(value) as FrameLayout
  return { ...layout, ...(typeof skin === 'string' && { skin }) }
}

/** A piece of the original film, and where it stands in the reference short. */
export type OriginalClip = {
  readonly source: 'shared' | 'private'
  readonly url?: string
  readonly file_path?: string
  readonly start_sec: number
  readonly end_sec: number
  readonly shorts_start: number
  readonly shorts_end: number
}

export interface RemakeExportResult {
  /** The written CapCut draft folder. */
  readonly draft_path: string
  readonly zip_path: string | null
  readonly warnings: readonly string[]
}

export interface RemakeInstallResult extends RemakeExportResult {
  readonly installed: boolean
  /** The draft's folder inside CapCut. */
  readonly installed_path: string | null
}

export interface PremiereProject {
  readonly project_path: string
  readonly warnings: readonly string[]
}

/** Also says whether the system could open the written project. */
export type PremiereExportResult = PremiereProject &
  ({ readonly native_status: 'opened' } | { readonly native_status: 'error'; readonly native_error: string })

const exportFields = { draft_path: text, zip_path: textOrNull, warnings: textsOf }

export const readRemakeExport: Reader<RemakeExportResult> = shape<RemakeExportResult>(exportFields)

export const readRemakeInstall: Reader<RemakeInstallResult> = shape<RemakeInstallResult>({
  ...exportFields,
  installed: flag,
  installed_path: textOrNull,
})

export const readPremiereProject: Reader<PremiereProject> = shape<PremiereProject>({
  project_path: text,
  warnings: textsOf,
})
