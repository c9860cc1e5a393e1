import type { ComponentProps } from 'react'
import {
  overseasRemakeFigureLines,
  overseasRemakeStyleChips,
  remakeDirectorFigureLines,
  remakeDirectorStyleChips,
} from '../../../common/staff/figure-copy.ts'
import { overseasRemakePoses, remakeDirectorPoses } from '../../staff-pictures/pose-images.ts'
import { overseasRemakeChibiFrames, remakeDirectorChibiFrames } from '../../staff-pictures/progress-images.ts'
import type { StandingFigure } from '../../staff-pictures/standing-figure.tsx'

/** How a member remakes a short, where they differ. How they write its script is a row of the script workspace's. */
export interface RemakeDesk {
  /** The manner in which references are read. */
  readonly extractStyle: string
  /** The user begins with a film, or with the broadcast that the short was cut from. */
  readonly startsWith: 'film' | 'broadcast'
  /** Scenes come from a film that the reference was cut from, or from the reference itself. */
  readonly scenes: 'original' | 'reference'
  /** Subtitles stand where the reference has them, to the second. */
  readonly exactSubtitles: boolean
  /** How the runner looks for the reference's lines in the original. */
  readonly locating: { readonly request: object; readonly keepInteriorDeviationSec?: number }
  /** How the runner cuts. */
  readonly exportSwitches: Readonly<Record<string, true>>
  /** The member at work, in small pictures. */
  readonly atWork: { readonly frames: readonly string[]; readonly frameWidth?: number }
  /** The portrait can be looked at in large. */
  readonly showsPortrait: boolean
  /** Who stands beside the desk; the work at hand is listed there in place of nobody. */
  readonly figure: Partial<ComponentProps<typeof StandingFigure>> | null
}

const usual: RemakeDesk = {
  extractStyle: 'viral',
  startsWith: 'film',
  scenes: 'original',
  exactSubtitles: false,
  locating: { request: {} },
  exportSwitches: {},
  atWork: { frames: remakeDirectorChibiFrames },
  showsPortrait: false,
  figure: null,
}

const desks: Readonly<Record<string, RemakeDesk>> = {
  zorrow: {
    ...usual,
    extractStyle: 'movie_drama',
    figure: { images: remakeDirectorPoses, lines: remakeDirectorFigureLines, style: remakeDirectorStyleChips },
  },
  quenna: {
    ...usual,
    extractStyle: 'quenna',
    exportSwitches: {
      narration_whole_sentence: true,
      subtitle_half_sentence: true,
      uniform_framing: true,
      mid_form_pacing: true,
    },
    atWork: { frames: overseasRemakeChibiFrames, frameWidth: 150 },
    showsPortrait: true,
    figure: { images: overseasRemakePoses, lines: overseasRemakeFigureLines, style: overseasRemakeStyleChips },
  },
  vadivuv: {
    ...usual,
    startsWith: 'broadcast',
    // Variety shows cut back and forth within a scene, so the runner looks at everything.
    locating: {
      request: { screen_budget_sec: 0, voice_full_tail: true, screen_shared_grid: true },
      keepInteriorDeviationSec: 1,
    },
    exportSwitches: { continuous_cuts: true },
    // The figure's own pictures and words are hers.
    figure: {},
  },
  merrit: { ...usual, scenes: 'reference', exactSubtitles: true },
}

export function remakeDeskOf(member: string): RemakeDesk {
  return desks[member] ?? usual
}
