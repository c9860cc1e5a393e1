import { textsOf } from '../json-fields.ts'
import { flag, list, number, type Reader, shape, text, words } from '../json-shape.ts'
import { type FoundSegment, readSearchResult } from '../search/search-result.ts'

export interface ScriptSegment {
  /** Time stamp in the reference short. */
  readonly timecode: string
  readonly text: string
}

/** A text that stands in the picture. */
export interface ScreenText extends ScriptSegment {
  readonly kind: string
}

/** What a reference short says and shows. */
export interface ReferenceExtract {
  readonly style_id: string
  readonly title: string
  readonly top_text: string
  readonly segments: readonly (ScriptSegment & { readonly kind: string })[]
  readonly screen_texts: readonly ScreenText[]
  /** The whole extraction as one text, for the script writer. */
  readonly raw: string
  /** What the reference does, in prose. */
  readonly analysis: string
}

const readScreenText = shape<ScreenText>({ timecode: text, kind: text, text })

export const readReferenceExtract: Reader<ReferenceExtract> = shape<ReferenceExtract>({
  style_id: text,
  title: words,
  top_text: text,
  segments: list(readScreenText),
  screen_texts: list(readScreenText),
  raw: text,
  analysis: text,
})

export interface ScriptVariants {
  readonly variants: readonly ScriptVariant[]
  readonly titles: readonly string[]
  readonly raw: string
}

export interface ScriptVariant {
  /** The number on the variant's tab. */
  readonly index: number
  readonly segments: readonly ScriptSegment[]
  readonly screen_texts: readonly ScreenText[]
  readonly top_text: string
}

const variantFields = {
  index: number,
  segments: list(shape<ScriptSegment>({ timecode: text, text })),
  screen_texts: list(readScreenText),
  top_text: text,
}

export const readScriptVariants: Reader<ScriptVariants> = shape<ScriptVariants>({
  variants: list(shape<ScriptVariant>(variantFields)),
  titles: textsOf,
  raw: text,
})

/** Scripts in the making, as the news of the job carries them. */
export interface PartialScripts {
  readonly style_id: string
  readonly variants: readonly PartialVariant[]
}

export interface PartialVariant extends ScriptVariant {
  readonly complete: boolean
}

export const readPartialScripts: Reader<PartialScripts> = shape<PartialScripts>({
  style_id: text,
  variants: list(shape<PartialVariant>({ ...variantFields, complete: flag })),
})

export interface RemakeProbe {
  readonly is_too_long: boolean
  readonly duration_sec: number
  readonly max_duration_sec: number
}

export const readRemakeProbe: Reader<RemakeProbe> = shape<RemakeProbe>({
  is_too_long: flag,
  duration_sec: number,
  max_duration_sec: number,
})

export interface RemakeStyles {
  readonly styles: readonly { readonly id: string; readonly name: string }[]
}

export const readRemakeStyles: Reader<RemakeStyles> = shape<RemakeStyles>({
  styles: list(shape<{ id: string; name: string }>({ id: text, name: words })),
})

export interface RemakeStylePresets {
  readonly presets: readonly RemakeStylePreset[]
}

export interface RemakeStylePreset {
  readonly id: string
  readonly name: string
  readonly summary: string
  readonly kind: string
  readonly default_count: number
}

export const readRemakeStylePresets: Reader<RemakeStylePresets> = shape<RemakeStylePresets>({
  presets: list(shape<RemakeStylePreset>({ id: text, name: words, summary: text, kind: text, default_count: number })),
})

/** Script lines that were found in the original after all. */
export interface LocatedLines {
  readonly segments: readonly FoundSegment[]
}

export const readLocatedLines: Reader<LocatedLines> = (value) => ({ segments: readSearchResult(value).segments })

export interface ReclassifiedLines {
  /** Narration lines that the subtitle file shows to be subtitles. */
  readonly reclassified: readonly { readonly sec: number; readonly text: string }[]
}

export const readReclassifiedLines: Reader<ReclassifiedLines> = shape<ReclassifiedLines>({
  reclassified: list(shape<{ sec: number; text: string }>({ sec: number, text })),
})
