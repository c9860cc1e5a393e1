/*
 * Turns script lines into a timeline of scenes, narration and subtitles and writes it as a CapCut
 * draft or a Premiere project. The three requests share one builder, which records the narration
 * first and then lays the lines end to end, because a spoken line lasts as long as its recording.
 * Scenes come from the user's material, from pieces of the originals or from the reference video.
 * The sound, subtitle and overlay files are written to the export folder, which must therefore
 * exist before the builder runs.
 */
import { cpSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textOrNull, textsOf, trimmedText } from '../../../common/json-fields.ts'
import { writeCapcutDraft } from '../documents/capcut-draft.ts'
import { keepMediaInDraft } from '../documents/draft-media.ts'
import { writePremiereProject } from '../documents/premiere-project.ts'
import { lookPicture, subtitleLook } from '../documents/short-look.ts'
import { subtitleFile } from '../documents/subtitle-file.ts'
import type { Timeline, TimelineClip, TimelineSound } from '../documents/timeline.ts'
import { capcutDrafts, fileNameOf, keepOnSuccess, newExportFolder, newFolder } from '../export-folders.ts'
import { probeMedia } from '../media/ffmpeg.ts'
import { filmOf, pictureOf } from '../media/sample-video.ts'
import { soundSeconds, speak } from '../media/speech.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'

/**
 * The remake as a row of lines: each shows its own material or a piece of an original, and some are narrated. The
 * style lies over it.
 */
async function buildTimeline(params: JsonRecord, folder: string, job: string, work: Work): Promise<Timeline> {
  const lines = textsOf(params.lines)
  if (lines.length === 0) throw invalidParams('내보낼 대본이 비어 있어요.')
  work.progress(job, 'source_download', 5, '원본을 준비하는 중이에요')
  const reference = await filmOf(params.url)
  const originals = listOf(params.original_clips).map(recordOf)
  // Keyed by the line position each entry names, not by its place in the list; if two entries name
  // the same line, the later one wins.
  const materials = new Map(listOf(params.cut_media).map((media) => [Number(recordOf(media).index), recordOf(media)]))
  const voices = await recordNarration(params, lines, folder, job, work)
  const clips: TimelineClip[] = []
  const sounds: TimelineSound[] = []
  const subtitles = []
  let at = 0
  for (const [index, line] of lines.entries()) {
    // This stage moves from 45 towards 85 per cent; four lines report 45, 55, 65 and 75.
    work.progress(job, 'export', 45 + (40 * index) / lines.length, `${index + 1}/${lines.length}줄 장면 맞추는 중`)
    const voice = voices.get(index)
    // A line without narration is timed by its text, 0.12 seconds a character but at least 1.5: 10
    // characters get 1.5 seconds and 30 get 3.6.
    const seconds = voice?.seconds ?? Math.max(1.5, line.length * 0.12)
    if (voice) sounds.push({ ...voice, at })
    const own = materials.get(index)
    // The originals are used in turn, so with three of them the fourth line shows the first again.
    // The lower bound of 1 avoids a remainder by zero; an empty list then yields an empty record,
    // which leads pieceOf to the reference.
    const original = originals[index % Math.max(1, originals.length)] ?? {}
    // The user's own material starts at its beginning, and the length comes from the line in both
    // cases.
    clips.push({ ...(await (own ? wholeOf(own) : pieceOf(original, reference, at, seconds))), seconds, at })
    subtitles.push({ from: at, to: at + seconds, text: line, look: subtitleLook(params, voice !== undefined) })
    // Moved on only after scene, sound and subtitle were placed, so that the three share a start
    // and the next line begins exactly where this one ends.
    at += seconds
    await work.pause(30)
  }
  writeFileSync(path.join(folder, 'subtitles.srt'), subtitleFile(subtitles))
  work.progress(job, 'export', 90, '편집 파일을 쓰는 중이에요')
  const overlay = path.join(folder, 'look.png')
  writeFileSync(overlay, await lookPicture(params))
  return {
    name: trimmedText(params.draft_name) || 'remake',
    clips,
    sounds,
    subtitles,
    overlay,
    zoom: Number(params.final_cut_zoom ?? 1),
    mirrored: params.final_cut_flip === true,
  }
}

type Scene = Pick<TimelineClip, 'file' | 'from'>

const wholeOf = async ({ kind, url }: JsonRecord): Promise<Scene> => ({
  file: await (kind === 'image' ? pictureOf(String(url)) : filmOf(url)),
  from: 0,
})

/** Where the piece begins, or as late as the film allows; the reference itself goes on from line to line. */
async function pieceOf(original: JsonRecord, reference: string, at: number, seconds: number): Promise<Scene> {
  const { file_path, url, start_sec } = original
  // A local file comes before an address, and the reference serves when the original names
  // neither.
  const file = textOrNull(file_path) ?? (url ? await filmOf(url) : reference)
  const film = await probeMedia(file)
  // A piece of 4 seconds asked for at 58 in a film of 60 starts at 56 instead. A film shorter than
  // the piece starts at 0. Without a start of its own, the piece begins at the line's time in the
  // remake.
  return { file, from: Math.min(Number(start_sec ?? at), Math.max(0, film.seconds - seconds)) }
}

type Voice = Omit<TimelineSound, 'at'>

/**
 * Records the lines named for narration, one wave file each, and returns them by line position. A
 * line that is not named has no entry, and the builder takes that as the sign to time it by its
 * text.
 */
async function recordNarration(
  params: JsonRecord,
  lines: readonly string[],
  folder: string,
  job: string,
  work: Work,
): Promise<ReadonlyMap<number, Voice>> {
  const voices = new Map<number, Voice>()
  const narrated = listOf(params.na_line_indices).map(Number)
  for (const index of narrated) {
    const done = voices.size
    // Counted before the recording is made, within the range from 8 to 35 per cent: three lines
    // report 8, 17 and 26.
    work.progress(job, 'tts', 8 + (27 * done) / narrated.length, `목소리 ${done + 1}/${narrated.length}`)
    const wave = await speak(lines[index] ?? '', Number(params.tts_speed ?? 1), trimmedText(params.tts_voice))
    const file = path.join(folder, `narration-${index + 1}.wav`)
    writeFileSync(file, wave)
    voices.set(index, { file, seconds: soundSeconds(wave) })
  }
  return voices
}

/**
 * The note about reference scenes is given only when there are no original clips and the request
 * does not set reference_source to true.
 */
const warningsOf = (params: JsonRecord) =>
  listOf(params.original_clips).length === 0 && params.reference_source !== true
    ? ['원본을 찾지 못해 참고 영상의 장면을 썼어요.']
    : []

async function writeDraft(params: JsonRecord, job: string, work: Work) {
  const folder = newExportFolder(params, 'capcut', trimmedText(params.draft_name) || 'remake')
  // The whole build runs inside this wrapper, so the recordings and pictures made on the way are
  // covered by it as well as the draft.
  return keepOnSuccess(folder, async () => {
    writeCapcutDraft(folder, await buildTimeline(params, folder, job, work))
    return { draft_path: folder, zip_path: null, warnings: warningsOf(params) }
  })
}

export const remakeExportMethods: MethodTable = {
  'mode_c.remake_export': async (params, work) => {
    const job = 'mode_c_remake_export'
    const written = await writeDraft(params, job, work)
    work.progress(job, 'export', 100, '다 됐어요')
    return written
  },
  'mode_c.remake_install': async (params, work) => {
    const job = 'mode_c_remake_install'
    const written = await writeDraft(params, job, work)
    const installed = newFolder(capcutDrafts(), path.basename(written.draft_path))
    cpSync(written.draft_path, installed, { recursive: true })
    // The timeline was built with paths in the export folder, so this step is given both folders,
    // and it has to follow the copy because it works on the installed one.
    keepMediaInDraft(installed, written.draft_path)
    work.progress(job, 'export', 100, '캡컷에 넣었어요')
    return { ...written, installed: true, installed_path: installed }
  },
  'mode_c.remake_export_premiere': async (params, work) => {
    const job = 'mode_c_remake_export_premiere'
    const name = trimmedText(params.draft_name) || 'remake'
    const folder = newExportFolder(params, 'premiere', name)
    const file = path.join(folder, `${fileNameOf(name)}.prproj`)
    // The project file's path is fixed beforehand, but nothing is written to it until the timeline
    // is complete.
    return keepOnSuccess(folder, async () => {
      writePremiereProject(file, await buildTimeline(params, folder, job, work))
      work.progress(job, 'export', 100, '다 됐어요')
      return { project_path: file, warnings: warningsOf(params) }
    })
  },
}
