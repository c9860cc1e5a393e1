import type { ReferenceExtract, ScreenText, ScriptVariant } from '../../../../common/production/remake-script.ts'
import { type LineKind, parseLineKindTag } from '../../../production/script-lines.ts'
import { timecodeToSeconds } from '../../../production/timecodes.ts'
import { markedLine, referenceText } from '../../../script-workspace/script-requests/reference-context.ts'

/** The scripts that lines are taken from: the reference's own, and those that were proposed. */

export interface SourceLine {
  readonly text: string
  /** Null where nothing says what it is. */
  readonly kind: LineKind | null
  readonly refSec: number | null
}

export interface SourceBoxContent {
  readonly title: string
  readonly topText: string
  readonly lines: readonly (SourceLine & { readonly timecode: string })[]
  readonly screenTexts: readonly ScreenText[]
}

export function referenceBox(
  { title, top_text, segments, screen_texts }: ReferenceExtract,
  sourceKinds: readonly LineKind[],
): SourceBoxContent {
  const lines = segments.map(({ timecode, text }, index) => ({
    timecode,
    text,
    refSec: timecodeToSeconds(timecode),
    kind: sourceKinds[index] ?? null,
  }))
  return { title, topText: top_text, lines, screenTexts: screen_texts }
}

/** A proposed script writes before each line what it is. */
export function variantBox(title: string, { top_text, segments, screen_texts }: ScriptVariant): SourceBoxContent {
  const lines = segments.map(({ timecode, text }) => ({
    timecode,
    refSec: timecodeToSeconds(timecode),
    ...parseLineKindTag(text),
  }))
  return { title, topText: top_text, lines, screenTexts: screen_texts }
}

/** The reference for the script writer, who hears which of its lines are narration. */
export function composeRawExtract(extract: ReferenceExtract, sourceKinds: readonly LineKind[]): string {
  const script = extract.segments.map(({ timecode, text }, index) => markedLine(timecode, sourceKinds[index], text))
  return referenceText(extract, script)
}
