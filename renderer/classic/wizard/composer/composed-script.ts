/*
 * Holds the user's script as a value that is never changed in place. Each edit is a function that
 * first takes its arguments and then the script, and returns a new script, so a store can apply it
 * as an update. Lines are found by id when they are changed or removed, but by position when they
 * are inserted or moved. At the end the script is flattened into the snapshot that the wizard
 * keeps.
 */
import type { ScreenText, ScriptVariants } from '../../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../../common/search/search-result.ts'
import { matchedClips } from '../../../production/matching/matched-clips.ts'
import type { LineKind } from '../../../production/script-lines.ts'
import { addScreenTexts, takeTopText } from '../../../script-workspace/draft/text-edits.ts'
import type { ComposeSnapshot } from '../engine/wizard-record.ts'
import type { NarrationSettings, SpeakingVoice } from '../narration/narration-settings.ts'
import type { SourceBoxContent, SourceLine } from './source-boxes.ts'

/** The script that the user puts together, and every change that the screen makes to it. */

export interface ComposedLine {
  readonly id: number
  readonly text: string
  readonly kind: LineKind
  /** Its second in the reference. */
  readonly refSec: number | null
}

export interface ComposedScript {
  /**
   * The order of this list is the order of the script; ids say nothing about it once lines have
   * been moved.
   */
  readonly lines: readonly ComposedLine[]
  /** What the next line is called. */
  readonly nextId: number
  readonly topText: string
  readonly screenTexts: readonly ScreenText[]
  /** What each line of the reference is, where the style tells subtitles from narration. */
  readonly sourceKinds: readonly LineKind[]
  readonly scripts: ScriptVariants | null
  readonly narration: NarrationSettings
}

export type ScriptEdit = (script: ComposedScript) => ComposedScript

const composedLine = (id: number, { text, kind, refSec }: SourceLine): ComposedLine => ({
  id,
  text,
  refSec,
  kind: kind ?? 'subtitle',
})

export const insertLine =
  (index: number, line: SourceLine): ScriptEdit =>
  (script) => ({
    ...script,
    lines: script.lines.toSpliced(index, 0, composedLine(script.nextId, line)),
    nextId: script.nextId + 1,
  })

/** Takes over all that a box holds. */
export const addBox =
  ({ lines, screenTexts, topText }: SourceBoxContent): ScriptEdit =>
  (script) => {
    // With nextId 2, three new lines get the ids 2, 3 and 4, and nextId becomes 5. Removing a line
    // never lowers nextId, so its id isn't given out again.
    const added = lines.map((line, index) => composedLine(script.nextId + index, line))
    const longer = { ...script, lines: [...script.lines, ...added], nextId: script.nextId + added.length }
    return takeTopText(topText)(addScreenTexts(screenTexts)(longer))
  }

/** Puts a line before the one that stands at the place. */
export const moveLine =
  (from: number, to: number): ScriptEdit =>
  (script) => {
    const line = script.lines[from]
    if (!line) return script
    // The place is counted before the line is lifted out, so a move down lands one lower: moving 0
    // to 3 in [a, b, c] leaves [b, c], and inserting at 2 gives [b, c, a].
    return { ...script, lines: script.lines.toSpliced(from, 1).toSpliced(from < to ? to - 1 : to, 0, line) }
  }

export const changeLine =
  (id: number, change: (line: ComposedLine) => Partial<ComposedLine>): ScriptEdit =>
  (script) => ({
    ...script,
    lines: script.lines.map((line) => (line.id === id ? { ...line, ...change(line) } : line)),
  })

export const removeLine =
  (id: number): ScriptEdit =>
  (script) => ({ ...script, lines: script.lines.filter((line) => line.id !== id) })

export const otherKind = (kind: LineKind | undefined): LineKind => (kind === 'na' ? 'subtitle' : 'na')

/**
 * The index must exist, because with() throws a RangeError beyond the end of the list.
 */
export const toggleSourceKind =
  (index: number): ScriptEdit =>
  (script) => ({ ...script, sourceKinds: script.sourceKinds.with(index, otherKind(script.sourceKinds[index])) })

export const changeNarration =
  (changes: Partial<NarrationSettings>): ScriptEdit =>
  (script) => ({ ...script, narration: { ...script.narration, ...changes } })

/** The script as the wizard keeps it and hands it on. */
export function composeSnapshot(
  { lines, sourceKinds, screenTexts, topText, scripts, narration }: ComposedScript,
  voice: SpeakingVoice,
  original: SearchResult | null,
): ComposeSnapshot {
  // These are positions, not ids: the kinds subtitle, na, na give [1, 2]. Without any narration
  // line no voice is planned.
  const naLineIndices = lines.flatMap(({ kind }, index) => (kind === 'na' ? [index] : []))
  return {
    lines: lines.map(({ text }) => text),
    lineKinds: lines.map(({ kind }) => kind),
    lineRefSecs: lines.map(({ refSec }) => refSec),
    sourceKinds,
    screenTexts,
    topText,
    scripts,
    tts: narration.include && naLineIndices.length > 0 ? { ...voice, speed: narration.speed, naLineIndices } : null,
    origClips: matchedClips(original),
  }
}
