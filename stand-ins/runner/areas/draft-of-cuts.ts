/*
 * Builds the timeline of one short from its cuts and writes it into a draft folder. A running time
 * places each clip, subtitle and narration, and moves on by the length of the cut, not of its
 * narration. Cuts of 10–14 and 30–33 seconds thus start at 0 and 4.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { writeCapcutDraft } from '../documents/capcut-draft.ts'
import type { Subtitle } from '../documents/subtitle-file.ts'
import type { TimelineClip, TimelineSound } from '../documents/timeline.ts'
import { newExportFolder } from '../export-folders.ts'
import { soundSeconds, speak } from '../media/speech.ts'
import type { Work } from '../work.ts'

/**
 * The times are seconds in the film. An empty subtitle or narration means the cut has none.
 */
export interface NarratedCut {
  readonly from: number
  readonly to: number
  readonly subtitle: string
  /** Spoken over the cut. */
  readonly narration: string
}

/** Lays the cuts one after the other and writes the CapCut draft. */
export async function writeDraftOfCuts(
  short: {
    readonly name: string
    readonly film: string
    readonly voice: string
    readonly cuts: readonly NarratedCut[]
  },
  work: Work,
  folder = newExportFolder({}, 'capcut', short.name),
) {
  const clips: TimelineClip[] = []
  const sounds: TimelineSound[] = []
  const subtitles: Subtitle[] = []
  let at = 0
  for (const [index, cut] of short.cuts.entries()) {
    // Checked before each cut, so a cancelled job stops before the next voice is made.
    work.signal.throwIfAborted()
    const seconds = cut.to - cut.from
    clips.push({ file: short.film, from: cut.from, seconds, at })
    if (cut.subtitle) subtitles.push({ from: at, to: at + seconds, text: cut.subtitle })
    if (cut.narration) {
      const wave = await speak(cut.narration, 1, short.voice)
      // Numbered by cut and not by sound, so the numbers skip cuts without narration.
      const file = path.join(folder, `narration-${index + 1}.wav`)
      writeFileSync(file, wave)
      sounds.push({ file, seconds: soundSeconds(wave), at })
    }
    at += seconds
  }
  writeCapcutDraft(folder, { name: short.name, clips, sounds, subtitles })
  return { draft_path: folder, zip_path: null, cut_count: short.cuts.length }
}
