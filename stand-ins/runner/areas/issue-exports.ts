/*
 * Turns a script into a short by voicing its lines, and writes it as a CapCut draft or a Premiere
 * project. The length of a line's recording decides how long its picture and subtitle stay, so the
 * timeline grows line by line along a running time. The pictures are chosen beforehand, and one
 * overlay is drawn for the whole timeline. Once that is built, the lines are noted in the work
 * folder, where the export plan looks them up to count the new ones.
 */
import { writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textsOf, trimmedText } from '../../../common/json-fields.ts'
import { writeCapcutDraft } from '../documents/capcut-draft.ts'
import { keepMediaInDraft } from '../documents/draft-media.ts'
import { writePremiereProject } from '../documents/premiere-project.ts'
import { lookPicture, subtitleLook } from '../documents/short-look.ts'
import type { Timeline, TimelineClip, TimelineSound } from '../documents/timeline.ts'
import { capcutDrafts, fileNameOf, keepOnSuccess, newFolder } from '../export-folders.ts'
import { filmOf } from '../media/sample-video.ts'
import { soundSeconds, speak } from '../media/speech.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'
import { deskJob, rememberedIn, workFolder } from './issue.ts'

const linesOf = (params: JsonRecord) =>
  listOf(recordOf(params.script).lines).map((line) => trimmedText(recordOf(line).text))

/** The lines that have a voice already. */
const spoken = 'spoken.json'

/** Each line shows the picture of its scene, else a photo or clip in turn, else the reference. */
async function picturesOf(params: JsonRecord, count: number): Promise<readonly Pick<TimelineClip, 'file' | 'from'>[]> {
  const reference = await filmOf(params.reference_url)
  const photos = listOf(params.photos).map((photo) => String(recordOf(photo).path))
  const clips = await Promise.all(listOf(params.clips).map((clip) => filmOf(recordOf(clip).url)))
  // The reference stands last, so the pool has at least one entry and the remainder below is well
  // defined.
  const pool = [...photos, ...clips, reference]
  const scenes = listOf(params.scene_plan).map(recordOf)
  return Array.from({ length: count }, (_, index) => {
    // Scene plans count lines from 1, the loop from 0. If two scenes name the same line, the first
    // one wins.
    const scene = scenes.find(({ lines }) => listOf(lines).includes(index + 1))
    // With a photo, a clip and the reference in the pool, the fourth line starts over at the
    // photo, since 3 % 3 is 0. Lines with a scene use up a turn as well.
    return scene
      ? { file: String(scene.path), from: Number(scene.start_sec ?? 0) }
      : { file: pool[index % pool.length] ?? reference, from: 0 }
  })
}

async function timelineOf(params: JsonRecord, folder: string, work: Work): Promise<Timeline> {
  const lines = linesOf(params)
  // Stops before any film is fetched or voice made.
  if (lines.length === 0) throw invalidParams('내보낼 대본이 비어 있어요.')
  const job = deskJob(params, 'export')
  const pictures = await picturesOf(params, lines.length)
  const { title, hook_top, hook_bottom } = recordOf(params.script)
  // The two hook lines become one top text. It is set after the spread, so it replaces a top_text
  // that came with the style.
  const style = { ...recordOf(params.style), top_text: `${hook_top} ${hook_bottom}` }
  const clips: TimelineClip[] = []
  const sounds: TimelineSound[] = []
  const subtitles = []
  let at = 0
  for (const [index, text] of lines.entries()) {
    work.progress(job, 'voice', (90 * index) / lines.length, `목소리 ${index + 1}/${lines.length}`)
    await work.pause(40)
    const wave = await speak(text, Number(params.tts_speed ?? 1), trimmedText(params.tts_voice))
    const file = path.join(folder, `narration-${index + 1}.wav`)
    writeFileSync(file, wave)
    // The voice has to exist before the picture can be placed. Recordings of 2.5 and 3 seconds put
    // the clips at 0 and 2.5 and make a short of 5.5 seconds.
    const seconds = soundSeconds(wave)
    clips.push({ ...(pictures[index] ?? { file: '', from: 0 }), seconds, at })
    sounds.push({ file, seconds, at })
    subtitles.push({ from: at, to: at + seconds, text, look: subtitleLook(style, true) })
    at += seconds
  }
  const overlay = path.join(folder, 'look.png')
  writeFileSync(overlay, await lookPicture(style))
  return { name: trimmedText(title) || 'short', clips, sounds, subtitles, overlay }
}

async function exportShort(params: JsonRecord, work: Work) {
  const parent = workFolder(params)
  const title = fileNameOf(trimmedText(recordOf(params.script).title), '쇼츠')
  const isPremiere = params.target === 'premiere'
  // A CapCut draft is made right in CapCut's own folder, so it needs no separate installing. A
  // Premiere project stays beside the other work.
  const folder = newFolder(isPremiere ? path.join(parent, 'premiere') : capcutDrafts(), title)
  return keepOnSuccess(folder, async () => {
    const timeline = await timelineOf(params, folder, work)
    // The clips follow each other without gaps, so the end of the last one is the length of the
    // short.
    const last = timeline.clips.at(-1)
    const made = {
      target: isPremiere ? 'premiere' : 'capcut',
      duration_sec: last ? last.at + last.seconds : 0,
      sfx_count: listOf(params.sfx).length,
      warnings: [],
      missing_lines: [],
    }
    // What a voice has said once need not be paid for again.
    writeFileSync(path.join(parent, spoken), JSON.stringify({ lines: linesOf(params) }))
    if (isPremiere) {
      const project_path = path.join(folder, `${title}.prproj`)
      writePremiereProject(project_path, timeline)
      return { ...made, project_path }
    }
    writeCapcutDraft(folder, timeline)
    // Comes after the draft is written, since it works on the finished folder.
    keepMediaInDraft(folder)
    return { ...made, installed: true, installed_path: folder, draft_path: folder }
  })
}

export const issueExportMethods: MethodTable = {
  'issue.export': exportShort,
  'issue.export_plan': (params) => {
    // Before the first export the record is empty and each line counts as new. Lines are compared
    // by their exact text, so a changed comma makes a line new, and a new line that appears twice
    // counts twice.
    const lines = textsOf(rememberedIn(workFolder(params), spoken).lines)
    return { newLines: linesOf(params).filter((line) => !lines.includes(line)).length, scenePickNeeded: false }
  },
}
