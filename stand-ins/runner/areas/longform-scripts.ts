/*
 * Makes a long video out of a script that lies in a project folder, with the steps before it:
 * fetching the film, taking subtitles and a contact sheet from it, checking the parts and
 * estimating length and cost. The steps share no memory and meet in the folder's files. Preparing
 * writes the source film and meta.json, the assembly reads the script, plan.json and
 * packaging.json, and voice.json tells the next cost plan which voice was used last. Assembly
 * speaks the script line by line, lays picture and subtitle along a running time and delivers a
 * CapCut draft or a Premiere project.
 */
import { copyFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import {
  type JsonRecord,
  listOf,
  parseJson,
  recordOf,
  textOrNull,
  textsOf,
  trimmedText,
} from '../../../common/json-fields.ts'
import { longformSourceFile } from '../../../common/projects/project-files.ts'
import { writeCapcutDraft } from '../documents/capcut-draft.ts'
import { keepMediaInDraft } from '../documents/draft-media.ts'
import { writePremiereProject } from '../documents/premiere-project.ts'
import type { Subtitle } from '../documents/subtitle-file.ts'
import type { Timeline, TimelineClip, TimelineSound } from '../documents/timeline.ts'
import { capcutDrafts, fileNameOf, keepOnSuccess, newExportFolder, newFolder } from '../export-folders.ts'
import { probeMedia, round, runMediaTool } from '../media/ffmpeg.ts'
import { filmOf, titleOf } from '../media/sample-video.ts'
import { soundSeconds } from '../media/speech.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'
import { recordingOf, speakLine } from './speech.ts'

/** Longforms that are written from a script: material, estimates, and the assembly itself. */

const prepareJob = 'longform_prepare'
const executeJob = 'longform_execute'
/**
 * Used in turn for the made-up subtitles, so the ninth line repeats the first.
 */
const saidWords = [
  'wow this is amazing',
  'we just got here',
  'oh my god look at this',
  'thank you so much',
  'so good',
  'how is this even possible',
  'no way she gave it for free',
  'let us keep walking',
]

async function prepare(params: JsonRecord, work: Work) {
  const dir = String(params.dir)
  const source = path.join(dir, longformSourceFile)
  const url = trimmedText(params.url)
  // A film that already lies in the folder is enough, so preparing can be repeated without an
  // address.
  if (url === '' && !params.sourceFile && !existsSync(source)) throw invalidParams('원본 영상이 없어요.')
  work.progress(prepareJob, 'download', 5, '영상을 받고 있어요')
  // A source that is there is kept as it is. Otherwise a given file goes before the address.
  if (!existsSync(source)) copyFileSync(await filmOf(params.sourceFile ?? url), source)
  await work.pause(200)
  work.progress(prepareJob, 'download', 60, '자막을 정리하고 있어요')
  const { seconds } = await probeMedia(source)
  const stored = readJson(dir, 'meta.json')
  // A title and channel stored earlier win over the derived ones, so preparing again does not undo
  // them.
  const title = textOrNull(stored.title) ?? `${titleOf(url || params.sourceFile)} in Korea`
  const channel = textOrNull(stored.channel) ?? 'Two Travellers'
  // One line for each second and a half, leaving out the last five seconds, and at least one for a
  // very short film. A film of 65 seconds gives 60 / 1.5 = 40 lines.
  const spoken = Array.from({ length: Math.max(1, Math.floor((seconds - 5) / 1.5)) }, (_, index) => {
    const at = Math.floor(index * 1.5)
    // Minutes and seconds with two digits: second 75 becomes 01:15. There are no hours, so the
    // minutes run past 59.
    const clock = [Math.floor(at / 60), at % 60].map((part) => String(part).padStart(2, '0')).join(':')
    return { clock, words: saidWords[index % saidWords.length] ?? '' }
  })
  writeFileSync(path.join(dir, 'subs_clean.txt'), spoken.map(({ words }) => words).join('\n'))
  writeFileSync(path.join(dir, 'subs_timed.txt'), spoken.map(({ clock, words }) => `${clock} ${words}`).join('\n'))
  writeFileSync(
    path.join(dir, 'meta.json'),
    JSON.stringify({ ...stored, title, channel, url, durationSec: round(seconds) }),
  )
  const sheet = 'sheet_01.jpg'
  // Spreads sixteen frames over the film to fill one sheet of four by four. A film of 160 seconds
  // gives a frame every ten seconds. The lower bound of 1 keeps a length of 0 from dividing.
  const tiles = `fps=16/${Math.max(1, seconds)},scale=240:-2,tile=4x4`
  await runMediaTool(
    'ffmpeg',
    ['-v', 'error', '-y', '-i', source, '-vf', tiles, '-frames:v', '1', path.join(dir, sheet)],
    work,
  )
  work.progress(prepareJob, 'download', 100, '재료가 모였어요')
  return {
    sheets: [sheet],
    subsClean: 'subs_clean.txt',
    subsTimed: 'subs_timed.txt',
    durationSec: round(seconds),
    title,
    channel,
    source: longformSourceFile,
    warnings: [],
  }
}

function readJson(dir: string, name: string): JsonRecord {
  // A file that does not exist is read as empty text, and the callers take fields from the result
  // without checking first.
  return recordOf(parseJson(readText(dir, name)))
}

function readText(dir: string, name: string): string {
  const file = path.join(dir, name)
  return existsSync(file) ? readFileSync(file, 'utf8') : ''
}

/**
 * One line of the file is one spoken line. Blank lines are dropped here, so they shift neither the
 * numbers of the recordings nor the choice of pictures.
 */
const scriptOf = (dir: string) =>
  readText(dir, '나레이션_자막.txt')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line !== '')

const clipsOf = (dir: string) => listOf(readJson(dir, 'plan.json').clips).map(recordOf)
/**
 * Seconds of a planned clip: 12 to 20 gives 8. An end that is absent or before the start gives 0,
 * not a negative length that would move the timeline back.
 */
const lengthOf = ({ start, end }: JsonRecord) => Math.max(0, Number(end ?? 0) - Number(start ?? 0))

/**
 * Pairs the file name with the label shown to the user; the probe tests the first and reports the
 * second.
 */
const parts = [
  [longformSourceFile, '원본 영상'],
  ['나레이션_자막.txt', '대본'],
  ['plan.json', '편집 설계'],
  ['meta.json', '영상 정보'],
] as const

function ttsPlan(params: JsonRecord) {
  const dir = String(params.dir)
  const lines = scriptOf(dir)
  const voice = trimmedText(params.voiceId)
  // A line needs a new voice if there is no recording for this text, voice and speed together, so
  // changing any of the three makes it count again.
  const missing = lines.filter((line) => !existsSync(recordingOf(line, voice, Number(params.speed ?? 1))))
  const before = trimmedText(readJson(dir, 'voice.json').voiceId)
  const newChars = missing.reduce((sum, line) => sum + line.length, 0)
  // Tells why recordings are absent. If the last assembly used another voice, they are reported as
  // changed lines, otherwise as missing ones. The same lines are never counted under both.
  const changes = before !== '' && before !== voice
  return {
    planErrors: lines.length === 0 ? ['대본이 비어 있어요'] : [],
    newChars,
    changedLines: changes ? missing.length : 0,
    missingLines: changes ? 0 : missing.length,
    estUsd: params.provider === 'local' ? 0 : round(newChars * 0.000_015),
  }
}

async function execute(params: JsonRecord, work: Work) {
  const dir = String(params.dir)
  const source = path.join(dir, longformSourceFile)
  const lines = scriptOf(dir)
  // Checked before the voice folder and voice.json are written, so a refused assembly leaves the
  // folder unchanged.
  if (lines.length === 0 || !existsSync(source)) throw invalidParams('조립에 필요한 파일이 없어요.')
  const profile = recordOf(params.profile)
  const voice = trimmedText(profile.voiceId)
  const film = await probeMedia(source)
  const voiceFolder = path.join(dir, 'voice')
  mkdirSync(voiceFolder, { recursive: true })
  // Written before the first line is spoken. A run that breaks off later has therefore already
  // recorded its voice for ttsPlan.
  writeFileSync(path.join(dir, 'voice.json'), JSON.stringify({ voiceId: voice }))
  const clips: TimelineClip[] = []
  const sounds: TimelineSound[] = []
  const subtitles: Subtitle[] = []
  const spoken = { synth: 0, characters: 0, reused: 0 }
  let at = 0
  // Appends a clip with its subtitle and moves the shared time on. Whatever should start together
  // with them has to be placed before this is called.
  const show = (from: number, seconds: number, text: string) => {
    // Pulls the start back so that the clip ends within the film: in a film of 60 seconds, 4
    // seconds from 58 start at 56. A clip longer than the film starts at 0.
    clips.push({ file: source, from: Math.max(0, Math.min(from, film.seconds - seconds)), seconds, at })
    subtitles.push({ from: at, to: at + seconds, text })
    at += seconds
  }
  for (const [index, line] of lines.entries()) {
    work.progress(executeJob, 'tts', (70 * index) / lines.length, `목소리 ${index + 1}/${lines.length}줄`)
    const { wave, cached } = await speakLine(line, voice, Number(params.ttsSpeed ?? 1))
    // Only newly made lines add characters, since the invoice charges by these. Lines taken from
    // the store are merely counted.
    if (cached) spoken.reused += 1
    else {
      spoken.synth += 1
      spoken.characters += line.length
    }
    // Three digits keep the files in script order when sorted by name.
    const file = path.join(voiceFolder, `${String(index + 1).padStart(3, '0')}.wav`)
    writeFileSync(file, wave)
    const seconds = soundSeconds(wave)
    // Must stand before show, which moves the time on; afterwards the voice would start at the end
    // of its own picture.
    sounds.push({ file, seconds, at })
    show((index * 3) % Math.max(1, film.seconds), seconds, line)
    // Planned clips come right after the line that begins with their anchor, with a subtitle but
    // no narration. One without an anchor is left out, and one whose anchor fits several lines is
    // shown after each of them.
    for (const clip of clipsOf(dir).filter(({ anchor }) => anchor && line.startsWith(String(anchor)))) {
      show(Number(clip.start ?? 0), lengthOf(clip), trimmedText(clip.text))
    }
    if (index % 10 === 0) await work.pause(20)
  }
  work.progress(executeJob, 'export', 85, '편집 프로젝트를 쓰는 중이에요')
  const name = trimmedText(params.draftName) || '롱폼_초안'
  const delivered = await deliver(params, { name, clips, sounds, subtitles })
  const packaging = readJson(dir, 'packaging.json')
  const { url, channel } = readJson(dir, 'meta.json')
  work.progress(executeJob, 'export', 100, '다 됐어요')
  return {
    ...delivered,
    // What it is called where it lies: a second one of that name has a number.
    draftName: path.basename(delivered.draftPath),
    durationSec: round(at),
    blocks: clips.length,
    subtitles: subtitles.length,
    titles: textsOf(packaging.titles),
    lead: textsOf(packaging.lead),
    source: { url, channel },
    thumbnails: [],
    packagingPath: path.join(dir, 'packaging.json'),
    warnings: [],
    invoice: voiceInvoice(params, spoken),
  }
}

/**
 * Lines and characters of one assembly. The characters belong to the newly made lines alone.
 */
interface SpokenLines {
  readonly synth: number
  readonly reused: number
  readonly characters: number
}

/** What the voices of a long video have cost. */
export function voiceInvoice({ ttsProvider }: JsonRecord, { synth, reused, characters }: SpokenLines) {
  // The local engine costs nothing. For others the price is 0.000015 dollars a character, so 4,000
  // new characters come to 0.06. ttsPlan estimates with the same rate, and the two must change
  // together.
  const isFree = ttsProvider === 'local'
  return {
    ttsSynthChars: characters,
    ttsSynthLines: synth,
    ttsReusedLines: reused,
    ttsFree: isFree,
    ttsEngine: isFree ? '자체 무료 엔진' : trimmedText(ttsProvider),
    ttsNote: '',
    ttsUsd: isFree ? 0 : round(characters * 0.000_015),
    ttsActualUsd: null,
    ttsWalletBefore: null,
    ttsWalletAfter: null,
  }
}

/** Without a CapCut to put it into, a draft waits in a folder called "_build". */
function deliver(params: JsonRecord, timeline: Timeline) {
  // Any editor other than "premiere", or none at all, leads to a CapCut draft.
  if (recordOf(params.profile).editor === 'premiere') {
    const folder = newExportFolder(params, 'premiere', timeline.name)
    const projectPath = path.join(folder, `${fileNameOf(timeline.name)}.prproj`)
    return keepOnSuccess(folder, async () => {
      writePremiereProject(projectPath, timeline)
      return { editor: 'premiere', draftPath: folder, projectPath }
    })
  }
  const parent = process.env.TALLOWIN_CAPCUT_MISSING ? path.join(String(params.dir), '_build') : capcutDrafts()
  // The folder may get another name than the timeline, which is why execute reads the draft's name
  // from the path returned here.
  const draftPath = newFolder(parent, fileNameOf(timeline.name))
  return keepOnSuccess(draftPath, async () => {
    writeCapcutDraft(draftPath, timeline)
    keepMediaInDraft(draftPath)
    return { editor: 'capcut', draftPath }
  })
}

async function placeSource(dir: string, file: string) {
  // The film is copied before it is measured and replaces a source already there. It stays even if
  // the answer says that it does not match.
  copyFileSync(file, path.join(dir, longformSourceFile))
  const { seconds } = await probeMedia(file)
  const expected = Number(readJson(dir, 'meta.json').durationSec ?? 0)
  // Without a known length any film matches. Otherwise the difference must be under two seconds:
  // for 100 expected, 101.5 matches and 102 does not.
  return {
    matches: expected === 0 || Math.abs(expected - seconds) < 2,
    durationSec: round(seconds),
    expectedDurationSec: expected,
  }
}

export const longformScriptMethods: MethodTable = {
  'longform.prepare': prepare,
  'longform.prefetch': async (params) => {
    // Waits until the film is there and drops the result, so a failure to fetch it reaches the
    // caller instead of "ready".
    await filmOf(params.url)
    return { state: 'ready', percent: 100 }
  },
  'longform.length_preview': (params) => {
    const dir = String(params.dir)
    const clips = clipsOf(dir)
    const voiceSec = clips.reduce((sum, clip) => sum + lengthOf(clip), 0)
    // Reckons 3.6 seconds for a script line and adds the planned clips at their own length. Ten
    // lines with 8 seconds of clips give 44.
    const estSec = scriptOf(dir).length * 3.6 + voiceSec
    return { planErrors: [], estSec, clips: clips.length, voiceSec, echo: [], echoDropped: 0 }
  },
  'longform.probe': (params) => {
    const dir = String(params.dir)
    const missing = parts.filter(([name]) => !existsSync(path.join(dir, name))).map(([, name]) => name)
    return { ok: missing.length === 0, missing }
  },
  'longform.tts_plan': ttsPlan,
  'longform.fetch_source': async (params) => {
    const dir = String(params.dir)
    // The address is the one prepare stored. A project prepared from a file alone has an empty one
    // and is refused here, while place_source still works for it.
    const url = trimmedText(readJson(dir, 'meta.json').url)
    if (url === '') throw invalidParams('원본 영상의 주소를 알 수 없어요.')
    return placeSource(dir, await filmOf(url))
  },
  'longform.place_source': (params) => placeSource(String(params.dir), String(params.sourcePath)),
  'longform.execute': execute,
}
