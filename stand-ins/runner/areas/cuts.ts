/*
 * Cuts a film into shorts from the stretches where someone speaks, and turns the edited cuts into
 * CapCut drafts. An analysis fetches the film, shares its stretches out among the shorts, renders
 * a small proxy film for each and remembers film, titles and proxies under a new id. Later
 * requests bring that id back: finalizing reads the film and titles from it, and frame extraction
 * reads the proxy. An analysis therefore has to come first, and the execute methods run both steps
 * in one go.
 */
import { randomUUID } from 'node:crypto'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { folderInData, RememberedState } from '../data-folder.ts'
import { cutFilm, frameAt, imageAnswer, type Stretch, spokenStretches } from '../media/ffmpeg.ts'
import { addressSeconds, filmOf, titleOf } from '../media/sample-video.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'
import { writeDraftOfCuts } from './draft-of-cuts.ts'

interface StoredShort {
  readonly title: string
  readonly proxy: string
}

interface StoredAnalysis {
  readonly film: string
  readonly shorts: readonly StoredShort[]
}

/** Cut sessions are reopened days later, so their films are remembered by the analysis's id. */
const analyses = new RememberedState<Record<string, StoredAnalysis>>('cut-analyses', () => ({}))
/**
 * Half an hour in seconds. A film of exactly 1800 seconds does not count as long, because the
 * probe asks for more than this.
 */
const longFilmSeconds = 1800

async function analyze(mode: 'A' | 'B', params: JsonRecord, work: Work) {
  const job = `mode_${mode.toLowerCase()}_analyze`
  work.progress(job, 'source_download', 5, '원본을 받는 중이에요')
  const film = await filmOf(params.source_url)
  work.progress(job, mode === 'A' ? 'match' : 'curate', 30, '장면을 고르는 중이에요')
  const stretches = await spokenStretches(film, work, 6)
  const analysisId = randomUUID()
  const folder = folderInData('proxies', analysisId)
  // Mode A makes one short. Mode B makes as many as were asked for, but no more than there are
  // stretches and at least one: a target of 5 with 3 stretches gives 3.
  const count = mode === 'A' ? 1 : Math.max(1, Math.min(Number(params.target_count ?? 1), stretches.length))
  const shorts = []
  for (let index = 0; index < count; index += 1) {
    work.progress(job, 'proxy', 50 + (45 * index) / count, `미리보기 ${index + 1}/${count}`)
    // Stretches are dealt out in turn, so the shorts share none. With five stretches and two
    // shorts, the first gets stretches 0, 2 and 4 and the second gets 1 and 3.
    const own = stretches.filter((_, at) => at % count === index)
    const proxy = path.join(folder, `short-${index}.mp4`)
    await writeProxy(film, own, proxy, work)
    const title = `${titleOf(params.source_url)} ${index + 1}편`
    shorts.push({ short_index: index, title, subtitles: cutsOf(own), proxy_path: proxy, confidence: 0.7 })
  }
  // The place of a short in this list is its short_index, which proxyOf and finalize rely on.
  // Saving comes after the proxies are written, so an analysis that fails on the way leaves no
  // record.
  analyses.value[analysisId] = { film, shorts: shorts.map(({ title, proxy_path }) => ({ title, proxy: proxy_path })) }
  analyses.save()
  work.progress(job, 'analyze', 100)
  const [only] = shorts
  // Mode A answers with its single short laid flat, under the same subtitles field that finalize
  // reads when there is no list per short.
  return mode === 'A'
    ? { analysis_id: analysisId, mode, subtitles: only?.subtitles, proxy_path: only?.proxy_path }
    : { analysis_id: analysisId, mode, shorts }
}

function cutsOf(stretches: readonly Stretch[]) {
  let at = 0
  return stretches.map(({ from, to }, index) => {
    // The start is taken before the time moves on, so that cuts touch without a gap. Stretches
    // 10–14 and 20–23 become 0–4 and 4–7 in the proxy, while the source times stay as they were in
    // the film.
    const start = at
    at += to - from
    return {
      cut_id: `cut_${index + 1}`,
      original_text: `${index + 1}번째 장면에서 들리는 말`,
      suggested_text: '',
      user_text: '',
      proxy_start_sec: start,
      proxy_end_sec: at,
      mode: 'S',
      source_start_sec: from,
      source_end_sec: to,
    }
  })
}

/** The chosen stretches one after the other, small enough to seek in at once. */
async function writeProxy(film: string, stretches: readonly Stretch[], target: string, work: Work): Promise<void> {
  // Inside any stretch the sum of the between terms is not zero, which makes the filter keep the
  // frame. With no stretches the expression would be empty, so a plain 1 keeps everything. The
  // same expression serves picture and sound, which keeps them in step.
  const chosen = stretches.map(({ from, to }) => `between(t,${from},${to})`).join('+') || '1'
  // Selected frames still carry their old times, so setpts numbers them anew to close the gaps.
  // The -2 lets the width follow the height of 480 and stay even.
  const picture = `select='${chosen}',setpts=N/FRAME_RATE/TB,scale=-2:480`
  const sound = `aselect='${chosen}',asetpts=N/SR/TB`
  // The stretches are in film time, so the film is taken from 0 and up to the end of the last one.
  // They must therefore be in film order; with none, the end is 1.
  await cutFilm(film, 0, stretches.at(-1)?.to ?? 1, target, work, ['-vf', picture, '-af', sound])
}

/**
 * Throws for an id that is not remembered, so callers can use the result without a check.
 */
function analysisOf(params: JsonRecord): StoredAnalysis {
  const analysis = analyses.value[String(params.analysis_id)]
  if (!analysis) throw invalidParams('분석 기록을 찾을 수 없어요 — 다시 분석해 주세요.')
  return analysis
}

function proxyOf(params: JsonRecord): string {
  // The index defaults to 0, which lets mode A's single short be asked for without one.
  const short = analysisOf(params).shorts[Number(params.short_index ?? 0)]
  if (!short) throw invalidParams('그런 쇼츠가 없어요.')
  return short.proxy
}

async function finalize(params: JsonRecord, work: Work) {
  const { film, shorts } = analysisOf(params)
  // The presence of this list decides both how the cuts are read and the shape of the answer: a
  // list of shorts, or a single execution with its cut counts.
  const severalShorts = Array.isArray(params.subtitles_per_short)
  const cutLists = severalShorts ? listOf(params.subtitles_per_short) : [params.subtitles]
  const finished = []
  for (const [index, cuts] of cutLists.entries()) {
    work.progress('mode_finalize', 'export', (100 * index) / cutLists.length, `${index + 1}/${cutLists.length}`)
    // Titles are matched by position, so the cut lists must keep the order of the analysis. A list
    // beyond the remembered shorts gets the general title.
    const title = shorts[index]?.title ?? '쇼츠'
    const records = listOf(cuts).map(recordOf)
    // A cut is narrated with the user's own text, and only if generate_tts is exactly true. An
    // empty narration leaves the cut without a voice.
    const execution = await writeDraftOfCuts(
      {
        name: title,
        film,
        voice: trimmedText(params.tts_voice),
        cuts: records.map((cut) => ({
          from: Number(cut.source_start_sec ?? cut.proxy_start_sec),
          to: Number(cut.source_end_sec ?? cut.proxy_end_sec),
          subtitle: trimmedText(cut.original_text),
          narration: params.generate_tts === true ? trimmedText(cut.user_text) : '',
        })),
      },
      work,
    )
    finished.push({ title, confidence: 0.7, cut_count: records.length, execution })
  }
  if (severalShorts) return { shorts: finished }
  const [only] = finished
  return { execution: only?.execution, cuts_from_match: only?.cut_count ?? 0, cuts_from_fill: 0 }
}

export const cutMethods: MethodTable = {
  'mode_a.analyze': (params, work) => analyze('A', params, work),
  'mode_b.analyze': (params, work) => analyze('B', params, work),
  'mode_a.execute': async (params, work) => finalize(await analyze('A', params, work), work),
  'mode_b.execute': async (params, work) => {
    // Only the id and the cuts are handed on, in the shape finalize takes for several shorts.
    const { analysis_id, shorts } = await analyze('B', params, work)
    return finalize({ analysis_id, subtitles_per_short: shorts?.map(({ subtitles }) => subtitles) }, work)
  },
  'mode_b.probe_source': (params) => {
    const seconds = addressSeconds(String(params.source_url))
    // The size is an estimate of 250,000 bytes a second, so 60 seconds give 15,000,000.
    return { duration_sec: seconds, is_long: seconds > longFilmSeconds, estimated_bytes: seconds * 250_000 }
  },
  'mode.finalize_capcut': finalize,
  'proxy.path': (params) => ({ path: textOrNull(params.path) ?? proxyOf(params) }),
  'frame.extract': async (params, work) =>
    imageAnswer(await frameAt(proxyOf(params), Number(params.proxy_time_sec), work)),
  'subtitles.propose': (params) => ({
    proposals: listOf(params.subtitles).map((value) => {
      const cut = recordOf(value)
      return { cut_id: cut.cut_id, suggested_text: `이제 ${trimmedText(cut.original_text).slice(0, 12)}` }
    }),
  }),
  'templates.list': () => ({
    templates: [
      { id: 'tiki_taka', label: '주고받기', description: '대사와 반응을 번갈아 이어요', slots: ['대사', '반응'] },
      {
        id: 'hook_first',
        label: '결말 먼저',
        description: '가장 센 장면으로 시작해요',
        slots: ['결말', '시작', '중간'],
      },
    ],
  }),
}
