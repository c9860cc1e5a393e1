/*
 * Turns lines of text into recordings and subtitles, and answers for the voices, costs, accounts
 * and voice model around them. Rendering and previews both go through speakLine, which reuses a
 * kept recording where there is one. Rendering also adds the newly spoken characters to a monthly
 * count, and the account check reads that count under the same key. The model's state and its
 * download progress are remembered across calls, while the status of a running download lives only
 * in memory. Requests that carry a key are checked before anything is spoken.
 */
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textOrNull, textsOf, trimmedText } from '../../../common/json-fields.ts'
import { folderInData, RememberedState, writeWhole } from '../data-folder.ts'
import { type Subtitle, subtitleFile } from '../documents/subtitle-file.ts'
import { fileNameOf, keepOnSuccess, newFolder } from '../export-folders.ts'
import { soundSeconds, speak } from '../media/speech.ts'
import { invalidParams, type MethodTable, RunnerFault, type Work } from '../work.ts'
import { speechServices } from './speech-services.ts'

interface Remembered {
  localModel: 'absent' | 'ready'
  /** What has come of the free voice's model; the next download goes on from there. */
  localModelBytes: number
  /** How long each twentieth of the model takes. */
  localModelStepMs: number
  /** Characters spoken, by service and month. */
  used: Record<string, number>
  /** How many voices the user has copied at each service. */
  clones: number
}
const remembered = new RememberedState<Remembered>('speech', () => ({
  localModel: 'ready',
  localModelBytes: 0,
  localModelStepMs: 100,
  used: {},
  clones: 1,
}))
const modelBytes = 2_400_000_000
/**
 * The month is taken in UTC, so the count starts afresh at midnight UTC and not at local midnight.
 */
const month = () => new Date().toISOString().slice(0, 7)

/** Two things go wrong on purpose: a key that begins with "wrong", and a text that holds "[실패]". */
function checkRequest(params: JsonRecord): void {
  // Looks only at how the key begins. An empty key passes here, and checkAccount turns it away
  // itself.
  if (!trimmedText(params.api_key).startsWith('wrong')) return
  throw new RunnerFault(-32000, '키가 맞지 않아요.', {
    kind: 'invalid_key',
    message: '키가 맞지 않아요 — 새 키를 받아 주세요.',
    batch_fatal: true,
    help_url: 'https://keys.example/',
  })
}

/** What has been spoken once is kept and costs nothing the next time. */
export async function speakLine(text: string, voice: string, speed: number) {
  // Tested before the kept recordings are looked at, so such a text fails each time. In a render
  // the error ends the whole run.
  if (text.includes('[실패]')) {
    const told = { kind: 'bad_text', message: '이 줄은 읽을 수 없어요.', retryable: false, line: text }
    throw new RunnerFault(-32000, '이 줄은 읽을 수 없어요.', told)
  }
  // The recording is written before it is returned, so the same text, voice and speed come from
  // the file next time and are reported as cached.
  const kept = recordingOf(text, voice, speed)
  if (existsSync(kept)) return { wave: readFileSync(kept), cached: true }
  const wave = await speak(text, speed, voice)
  writeWhole(kept, wave)
  return { wave, cached: false }
}

export function recordingOf(text: string, voice: string, speed: number): string {
  // Hashing a JSON array keeps the parts apart: "ab" with "c" and "a" with "bc" give different
  // keys. The service is not part of the key, so the same voice id shares its recordings across
  // services.
  const key = createHash('sha256')
    .update(JSON.stringify([text, voice, speed]))
    .digest('hex')
  return path.join(folderInData('recordings'), `${key}.wav`)
}

/** Each recording gets a folder of its own, so that a new take never replaces an older one. */
function renderLines(params: JsonRecord, parent: string, work: Work) {
  // The key and the lines are checked before the folder is made, so a refused request leaves no
  // empty folder behind.
  checkRequest(params)
  const lines = textsOf(params.lines)
  const [first] = lines
  if (first === undefined) throw invalidParams('읽을 글이 없어요.')
  const folder = newFolder(parent, fileNameOf(first.slice(0, 20), '녹음'))
  return keepOnSuccess(folder, () => recordLines(params, lines, folder, work))
}

async function recordLines(params: JsonRecord, lines: readonly string[], folder: string, work: Work) {
  const job = textOrNull(params.job_id) ?? 'tts_render'
  const provider = trimmedText(params.provider)
  const voices = textsOf(params.voices)
  const numbers = listOf(params.indices).map(Number)
  // Seconds of silence between two lines. They only move the subtitle times; the sound files get
  // no silence added.
  const gap = Number(params.gap_sec ?? 0)
  const files: { path: string }[] = []
  const subtitles: Subtitle[] = []
  let cachedUnits = 0
  let characters = 0
  // Where the next line starts, in seconds. With a gap of 0.5, lines of 2 and 3 seconds run from 0
  // to 2 and from 2.5 to 5.5.
  let at = 0
  for (const [index, line] of lines.entries()) {
    work.progress(job, 'tts_render', (100 * index) / lines.length, `${index + 1}/${lines.length}줄 녹음 중`)
    // A voice given for this line goes before the one given for the whole request.
    const voice = voices[index] ?? trimmedText(params.voice)
    const { wave, cached } = await speakLine(line, voice, Number(params.speed ?? 1))
    // A line is counted either as cached or by its characters, so only new speech adds to the
    // usage and the cost.
    if (cached) cachedUnits += 1
    else characters += line.length
    const seconds = soundSeconds(wave)
    subtitles.push({ from: at, to: at + seconds, text: line })
    at += seconds + gap
    // Without sound files the line has still been spoken, because the subtitles need its length.
    if (params.audio === false) continue
    // The caller's number for the line is used if there is one, otherwise its place from 1.
    // Padding to three digits keeps the files in order by name: 7 becomes 007.
    const name = `${String(numbers[index] ?? index + 1).padStart(3, '0')}_${fileNameOf(line.slice(0, 20), '녹음')}.wav`
    const file = path.join(folder, name)
    writeFileSync(file, wave)
    files.push({ path: file })
    await work.pause(30)
  }
  const srt = params.srt === true ? path.join(folder, `${path.basename(folder)}.srt`) : null
  if (srt) writeFileSync(srt, subtitleFile(subtitles))
  // Counted after the loop, so a run that fails partway adds nothing to the month.
  const { used } = remembered.value
  const key = `${provider} ${month()}`
  used[key] = (used[key] ?? 0) + characters
  remembered.save()
  work.progress(job, 'tts_render', 100)
  // A thousand new characters cost 0.015 dollars. The estimate uses the same rate, and the two
  // must change together.
  const usd = provider === 'local' ? 0 : characters * 0.000015
  return {
    dir: folder,
    files,
    srt,
    cached_units: cachedUnits,
    usage: { local_units: characters, unit_label: 'characters', local_usd: usd },
  }
}

/**
 * The extra fields come last and replace the defaults, which is how a running download gets its
 * speed and remaining time. 600,000,000 bytes downloaded give 25 percent.
 */
function localStatus(state: string, downloaded: number, extra: JsonRecord = {}) {
  return {
    state,
    percent: Math.round((100 * downloaded) / modelBytes),
    size_mb: Math.round(modelBytes / 1_048_576),
    engine: true,
    platform_unsupported: false,
    downloaded_bytes: downloaded,
    total_bytes: modelBytes,
    speed_bps: null,
    eta_sec: null,
    stalled: false,
    phase: 'download',
    ...extra,
  }
}

/**
 * Set only while prefetch is in its loop, and not saved: after a restart the status is built from
 * the remembered bytes.
 */
let runningDownload: JsonRecord | null = null

/**
 * A ready model is reported with its full size whatever the remembered byte count says, since that
 * count starts at 0 even for a ready model.
 */
function currentStatus(): JsonRecord {
  const { localModel, localModelBytes } = remembered.value
  return localModel === 'ready'
    ? localStatus('ready', modelBytes)
    : (runningDownload ?? localStatus('absent', localModelBytes))
}

/** Downloads nothing; the news of a download come all the same, and a later one goes on where this one stopped. */
async function prefetch(params: JsonRecord, work: Work) {
  // This is the remembered object itself, not a copy, so the changes below are what save writes.
  const state = remembered.value
  if (params.reset === true) Object.assign(state, { localModel: 'absent', localModelBytes: 0 })
  // Twenty steps of 120,000,000 bytes. A download that stopped after five goes on at 25 percent.
  const step = modelBytes / 20
  try {
    while (state.localModel === 'absent' && state.localModelBytes < modelBytes) {
      const left = modelBytes - state.localModelBytes
      // The figures assume ten steps a second, which fits the default pause of 100 ms:
      // 1,200,000,000 bytes left are ten steps, so 1 second.
      const pace = { speed_bps: step * 10, eta_sec: left / step / 10 }
      runningDownload = localStatus('downloading', state.localModelBytes, pace)
      const percent = Number(runningDownload.percent)
      work.progress('localtts', 'localtts_download', percent, '목소리 모델을 받는 중이에요', {
        local_tts: runningDownload,
      })
      await work.pause(state.localModelStepMs)
      // Counted after the pause and saved at once, so an interrupted download loses no more than
      // the step it was in.
      state.localModelBytes += step
      remembered.save()
    }
  } finally {
    // Cleared on failure too; otherwise the status would go on showing a download that has ended.
    runningDownload = null
  }
  // Reached only when the loop ends without an error. It must come before currentStatus is asked,
  // or the answer would still be "absent". A model that was ready skips the loop and is reported
  // at 100 percent right away.
  state.localModel = 'ready'
  remembered.save()
  work.progress('localtts', 'localtts_download', 100, '', { local_tts: currentStatus() })
  return currentStatus()
}

function checkAccount(params: JsonRecord) {
  checkRequest(params)
  const provider = trimmedText(params.provider)
  if (!trimmedText(params.api_key)) {
    throw new RunnerFault(-32000, '저장된 키가 없어요.', { kind: 'invalid_key', message: '저장된 키가 없어요.' })
  }
  // The key has to be built exactly as in recordLines, or the count would read as 0. Beyond the
  // limit the remaining characters stay at 0: 120,000 used leave 0, not -20,000.
  const used = remembered.value.used[`${provider} ${month()}`] ?? 0
  return {
    provider,
    plan: 'free',
    status: 'free',
    remaining: Math.max(0, 100_000 - used),
    used,
    limit: 100_000,
    unit: 'characters',
    reset_at: null,
    voices: remembered.value.clones,
    models: [{ id: 'standard', label: '표준' }],
    notes: ['연습용 계정이에요.'],
    local_usage: { today: used, month: used, month_krw: null, calls_month: 0, unit_label: 'characters' },
  }
}

/**
 * Blank lines and line breaks are not charged: "ab", an empty line and "cd" make 2 units and 4
 * characters. Kept recordings are not looked up, so the price is that of speaking everything anew.
 */
function estimateCost(params: JsonRecord) {
  const lines = trimmedText(params.text).split('\n').filter(Boolean)
  const characters = lines.join('').length
  const free = params.provider === 'local'
  return {
    free,
    billable_total: free ? 0 : characters,
    unit_label: 'characters',
    usd_total: free ? 0 : characters * 0.000015,
    units_cached: 0,
    units_total: lines.length,
    as_of: '',
  }
}

/**
 * Held in memory only, so the total grows over the calls and starts at 0 again with a new process.
 */
const addedLines: string[] = []

export const speechMethods: MethodTable = {
  'tts.voices': (params) => {
    const wanted = textsOf(params.providers)
    // An empty list of names means all services; unknown names are passed over.
    const providers = speechServices.filter(({ name }) => wanted.length === 0 || wanted.includes(name))
    return { providers, default_provider: 'local' }
  },
  'tts.preview': async (params) => {
    checkRequest(params)
    // Previews are not added to the monthly count, but the recording is kept, so rendering the
    // same text with the same voice and speed finds it cached.
    const { wave } = await speakLine(trimmedText(params.text), trimmedText(params.voice), Number(params.speed ?? 1))
    return { mime_type: 'audio/wav', audio_b64: wave.toString('base64') }
  },
  'tts.render_lines': (params, work) => renderLines(params, String(params.out_dir), work),
  'tts.render_script': (params, work) => {
    // Ready-made lines go first. Only without them is the script, or else the text, cut at its
    // line breaks.
    const lines = textsOf(params.lines)
    const script =
      lines.length > 0
        ? lines
        : trimmedText(params.script ?? params.text)
            .split(/\n+/)
            .filter(Boolean)
    // The order matters: srt stands before the params so the caller can switch it off, and lines
    // after them so the cut script is what gets read.
    return renderLines({ srt: true, ...params, lines: script }, String(recordOf(params.output).base_dir), work)
  },
  'tts.local_status': currentStatus,
  'tts.local_prefetch': prefetch,
  'tts.check_account': checkAccount,
  'tts.estimate_cost': estimateCost,
  'tts.remote_voices': (params) => {
    checkRequest(params)
    const asked = textsOf(params.voice_ids)
    // The first voice has no number. Two copied voices at typecast get the ids "own-typecast" and
    // "own-typecast1", and the second one's label ends its name with 2.
    const own = Array.from({ length: remembered.value.clones }, (_, index) => ({
      id: `own-${params.provider}${index || ''}`,
      label: `내 목소리${index ? ` ${index + 1}` : ''} — 차분한 젊은 여성`,
      meta: { category: 'own' },
    }))
    const picked = asked.map((id) => ({
      id,
      label: `고른 목소리 ${id.slice(0, 4)}`,
      meta: { category: 'picked', rate: 1 },
    }))
    return { voices: [...own, ...picked], missing: [] }
  },
  'voice.add_lines': (params) => {
    addedLines.push(...textsOf(params.lines))
    return { added: textsOf(params.lines).length, total: addedLines.length }
  },
  'voice.info': () => ({ lines: addedLines.length }),
}
