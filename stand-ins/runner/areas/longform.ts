/*
 * Answers three long-form requests: turning a film into a narrated review draft, saving still
 * frames from a finished film, and telling whether a review needs a new script. The review path
 * runs from the spoken stretches of a film through a list of cuts to an editor draft inside the
 * review's folder, reporting progress on the way. The plan file it leaves there is what the rerun
 * check looks for, so those two are tied together by a file on disk and share no memory.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { longformSourceFile } from '../../../common/projects/project-files.ts'
import { folderInData } from '../data-folder.ts'
import { fileNameOf, newFolder } from '../export-folders.ts'
import { frameAt, probeMedia, round, spokenStretches } from '../media/ffmpeg.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'
import { writeDraftOfCuts } from './draft-of-cuts.ts'
import { voiceInvoice } from './longform-scripts.ts'

const job = 'longform_execute'
const sourceNote = '원본경로.txt'
const planFile = 'plan_final.json'
const longestReview = 60

/** Film reviews are made beside their film, directly below the root of its drive. */
function reviewFolder(film: string): string {
  const name = fileNameOf(path.parse(film).name)
  try {
    return newFolder(path.join(path.parse(film).root, 'Teodin_작업'), name)
  } catch {
    // An ordinary user may not write there; the application then keeps no record of the review.
    return newFolder(folderInData('Teodin_작업'), name)
  }
}

async function produceReview(params: JsonRecord, work: Work) {
  const film = textOrNull(params.sourcePath)
  if (!film || !existsSync(film)) throw invalidParams('원본 영상 파일을 찾을 수 없어요.')
  work.progress(job, 'analyzing', 10, '영화를 훑어보는 중이에요')
  const stretches = await spokenStretches(film, work)
  // A folder handed in is used as it is and has to exist already, because writeFileSync creates no
  // folders. Without one, a new folder is made for the film.
  const folder = textOrNull(params.workDir) ?? reviewFolder(film)
  writeFileSync(path.join(folder, sourceNote), film)
  // The rerun check tests only that this file exists and does not read what is in it.
  writeFileSync(path.join(folder, planFile), JSON.stringify({ v: 1, map_v: 1 }))
  work.progress(job, 'tts', 40, '나레이션을 녹음하는 중이에요')
  const name = `${path.parse(film).name} 리뷰`
  let seconds = 0
  const cuts = []
  for (const [index, { from, to }] of stretches.entries()) {
    // The sum is checked before a stretch is added, and a stretch is taken whole, so the total may
    // pass the limit: stretches of 25, 30 and 20 seconds are all taken and give 75, and a fourth
    // is not.
    if (seconds >= longestReview) break
    seconds += to - from
    cuts.push({ from, to, subtitle: `${index + 1}번째 장면이에요`, narration: `${index + 1}번째 장면이에요` })
  }
  const voice = trimmedText(recordOf(params.profile).voiceId)
  const narration = cuts.map((cut) => cut.narration)
  const draft = newFolder(folder, fileNameOf(name))
  const written = await writeDraftOfCuts({ name, film, voice, cuts }, work, draft)
  work.progress(job, 'export', 100, '다 됐어요')
  return {
    workDir: folder,
    editor: 'capcut',
    draftName: path.basename(draft),
    draftPath: written.draft_path,
    durationSec: round(seconds),
    blocks: cuts.length,
    subtitles: cuts.length,
    titles: [name, `${name} — 결말까지`],
    lead: [],
    source: { url: trimmedText(params.referenceUrl), channel: '' },
    thumbTexts: [],
    thumbnails: [],
    warnings: [],
    // A review that follows another one word for word needs no model.
    scriptUsd: params.remakeMode === 'vary' ? 1.2 : 0,
    invoice: voiceInvoice(params, { synth: cuts.length, reused: 0, characters: narration.join('').length }),
  }
}

/** Scenes spread over the film that lies in the folder, named after their time. */
async function thumbFrames(params: JsonRecord, work: Work) {
  const dir = String(params.dir)
  // The names are tried in this order, so the first one wins when both files are there.
  const film = [longformSourceFile, 'source.mp4'].map((name) => path.join(dir, name)).find((file) => existsSync(file))
  if (!film) return { frames: [], warning: '완성본 영상을 찾지 못했어요 — 그림을 직접 넣어 주세요.' }
  const { seconds } = await probeMedia(film)
  const folder = path.join(dir, 'thumbframes')
  mkdirSync(folder, { recursive: true })
  const count = typeof params.count === 'number' ? params.count : 9
  const frames = []
  for (let index = 0; index < count; index += 1) {
    // Each frame comes from the middle of one of the equal parts, which keeps clear of the very
    // first and last moment: 90 seconds and 9 frames give 5, 15 and so on up to 85.
    const timeSec = round((seconds * (index + 0.5)) / count)
    // Milliseconds padded to seven digits let the names sort by time for films up to about 2.7
    // hours; second 5 becomes t0005000.jpg.
    const file = path.join(folder, `t${String(Math.round(timeSec * 1000)).padStart(7, '0')}.jpg`)
    writeFileSync(file, await frameAt(film, timeSec, work))
    frames.push({ path: file, timeSec })
  }
  return { frames }
}

export const longformMethods: MethodTable = {
  'longform.thumb_frames': thumbFrames,
  'longform.teodin_produce': produceReview,
  'longform.teodin_rerun_plan': (params) => {
    const hasPlan = existsSync(path.join(String(params.workDir), planFile))
    return {
      rewrite: !hasPlan,
      reasons: hasPlan ? [] : [{ code: 'no_script', message: '대본이 없어 새로 써야 해요.' }],
      newerArtifact: false,
      ttsLines: 0,
      mode: params.remakeMode,
      guide: trimmedText(params.referenceUrl) !== '',
      estClaudeUsd: 0,
    }
  },
}
