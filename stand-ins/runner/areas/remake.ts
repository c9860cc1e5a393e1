/*
 * Serves the steps of remaking a short video: pulling out its text, writing script variants,
 * finding lines in the original, splitting a video into cuts and writing drafts from them. Most
 * steps hand their result to the caller, who passes it on; the raw text of the extraction, for
 * example, has the form that script writing reads. Only the analysis is remembered here, under its
 * id, so it must have run before drafts can be finalized. The texts are assembled from fixed
 * phrases and running numbers, while times come from the media, the subtitle file or the request.
 */
import { randomUUID } from 'node:crypto'
import path from 'node:path'
import { type JsonRecord, listOf, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { RememberedState } from '../data-folder.ts'
import { readSubtitleFile, timecode } from '../documents/subtitle-file.ts'
import { frameAt, imageAnswer, probeMedia, spokenStretches } from '../media/ffmpeg.ts'
import { addressSeconds, filmOf, titleOf } from '../media/sample-video.ts'
import { matchClip } from '../originals.ts'
import { invalidParams, type Method, type MethodTable, type Work } from '../work.ts'
import { writeDraftOfCuts } from './draft-of-cuts.ts'

const longestRemake = 600

async function extractSubtitles(params: JsonRecord, work: Work) {
  const job = 'mode_c_extract'
  work.progress(job, 'subtitle', 5, '영상을 받는 중이에요')
  const film = await filmOf(params.url)
  work.progress(job, 'extract', 35, '말소리를 찾는 중이에요')
  const stretches = await spokenStretches(film, work, 5)
  const title = titleOf(params.url)
  // The first of every three segments is marked as narration, so segments 1, 4 and 7 get na. Only
  // the start of a stretch is used.
  const segments = stretches.map(({ from }, index) => ({
    timecode: timecode(from),
    text: `${index + 1}번째 장면에서 들리는 말`,
    kind: index % 3 === 0 ? 'na' : 'subtitle',
  }))
  for (const percent of [60, 80, 95]) {
    work.progress(job, 'extract', percent, '화면 글자를 읽는 중이에요')
    await work.pause(60)
  }
  const screen = [{ timecode: timecode(0), kind: '강조', text: '여기를 보세요' }]
  // The raw field repeats the parts as one text. Only the script lines begin with a time in
  // brackets; headings hold words there and screen texts begin with a dash, so scriptLines picks
  // out the script alone.
  return {
    style_id: params.style_id,
    title,
    top_text: '끝까지 보면 놀라는 이야기',
    segments,
    screen_texts: screen,
    analysis: params.style_id === 'quenna' ? '짧은 장면을 이어 붙이고, 셋째 장면마다 이야기를 설명한다.' : '',
    raw: [
      `[제목]\n${title}`,
      `[하단문구(대본)]\n${segments.map((line) => `[${line.timecode}] ${line.text}`).join('\n')}`,
      `[화면 내 주요 텍스트]\n${screen.map((line) => `- [${line.timecode}] ${line.kind}: ${line.text}`).join('\n')}`,
    ].join('\n\n'),
  }
}

interface ScriptLine {
  readonly timecode: string
  readonly text: string
}

/** The lines with a time stamp, as the reference text lists them. */
function scriptLines(text: string): readonly ScriptLine[] {
  const stamped = [...text.matchAll(/^\[([\d:]+)\]\s*(.+)$/gm)].map(([, stamp = '', line = '']) => ({
    timecode: stamp,
    text: line.trim(),
  }))
  if (stamped.length > 0) return stamped
  // Reached only when no line has a stamp. Blank lines and those that open with a bracket, such as
  // headings, are dropped.
  const plain = text.split('\n').filter((line) => line.trim() !== '' && !line.startsWith('['))
  // The stamps are made up at three-second steps, so the third line stands at second 6.
  return plain.map((line, index) => ({ timecode: timecode(index * 3), text: line.trim() }))
}

const openings = ['알고 보면', '사실은', '놀랍게도', '그런데', '처음부터']

async function generateScripts(params: JsonRecord, work: Work) {
  const lines = scriptLines(trimmedText(params.raw_extract))
  if (lines.length === 0) throw invalidParams('대본으로 쓸 내용이 없어요.')
  // Held between 1 and 8, with 2 when nothing is asked for: 0 becomes 1 and 20 becomes 8.
  const count = Math.min(8, Math.max(1, Number(params.variant_count ?? 2)))
  // The complete variants are built first, and the loop further down only reveals them bit by bit.
  // The openings repeat after the fifth, so variant 6 starts like variant 1.
  const variants = Array.from({ length: count }, (_, index) => ({
    index: index + 1,
    top_text: `${openings[index % openings.length]} 이런 이야기`,
    screen_texts: [{ timecode: lines[0]?.timecode ?? '00:00', kind: '강조', text: `포인트 ${index + 1}` }],
    segments: lines.map((line) => {
      // A leading tag is lifted off and put back in front of the opening, so that it stays at the
      // start of the line: "[NA] 문장" becomes "[NA] 알고 보면 문장" in the first variant. Without a tag,
      // the trim removes the space left over.
      const [, tag = '', text = line.text] = /^(\[(?:NA|영상)\])?\s*(.*)$/.exec(line.text) ?? []
      return { timecode: line.timecode, text: `${tag} ${openings[index % openings.length]} ${text}`.trim() }
    }),
  }))
  const steps = count * 4
  for (let step = 1; step <= steps; step += 1) {
    // Each variant takes four steps. At step 6 of 8 the first is complete and the second half
    // written; with five lines, the half is rounded up to three.
    const partial = variants.slice(0, Math.ceil(step / 4)).map((variant, index) => {
      const written = Math.min(4, step - index * 4) / 4
      const segments = variant.segments.slice(0, Math.ceil(variant.segments.length * written))
      return { ...variant, complete: written === 1, segments }
    })
    const extra = { script_partial: { style_id: params.style_id, variants: partial } }
    // The last step reports 99 per cent, and the partial variants travel along with the progress
    // message.
    work.progress('mode_c_scripts', 'script', (99 * step) / steps, `대본 ${partial.length}개째 쓰는 중`, extra)
    await work.pause(80)
  }
  const titles = lines
    .slice(0, 5)
    .map((line, index) => `${index + 1}분 만에 보는 ${line.text.replace(/^\[.*?\]\s*/, '')}`)
  return {
    variants,
    titles,
    raw: variants.map(({ segments }) => segments.map(({ text }) => text).join('\n')).join('\n\n'),
  }
}

/** Finds each line in the subtitle file by its words; the time of the subtitle is the place in the original. */
function locateInSubtitles(params: JsonRecord) {
  const subtitles = readSubtitleFile(String(params.srt_path))
  // Leaves only letters and digits, so that spacing and punctuation cannot prevent a match; upper
  // and lower case still differ.
  const letters = (text: string) => text.replaceAll(/[^\p{L}\p{N}]/gu, '')
  const segments = listOf(params.lines).flatMap((value) => {
    const line = recordOf(value)
    const wanted = letters(trimmedText(line.text))
    // An empty text would be contained in every subtitle, so it is ruled out first. The earliest
    // subtitle that contains the line wins, even if the words return later.
    const found = wanted && subtitles.find(({ text }) => letters(text).includes(wanted))
    // A line without a match or without a numeric time is left out, so the answer can be shorter
    // than the request.
    if (!found || typeof line.sec !== 'number') return []
    return [{ ...segmentAt(params, line.sec, found.from, found.to - found.from), from_subtitle: true }]
  })
  return { segments }
}

/**
 * Both ranges get the same length: second 12 of the short and second 95 of the original, over 2
 * seconds, give 12 to 14 and 95 to 97.
 */
const segmentAt = (params: JsonRecord, second: number, originalSecond: number, seconds: number) => ({
  source: 'private',
  video_id: params.video_id,
  shorts_range: [second, second + seconds],
  original_range: [originalSecond, originalSecond + seconds],
  confidence: 0.8,
  matched_chunks: 1,
})

/** Hears nothing: every line is taken to stand where the matched pieces before it lead to. */
async function locateBySpeech(params: JsonRecord, work: Work) {
  const clips = listOf(params.original_clips).map(recordOf)
  const inOriginal = (second: number) => {
    // Relies on the clips being in order of shorts_start, since the last one that began by this
    // second is taken. A time before all of them uses the first clip.
    const clip = clips.findLast(({ shorts_start }) => Number(shorts_start) <= second) ?? clips[0]
    // The distance between short and original is carried over from the clip: one that starts at 10
    // in the short and 130 in the original puts second 14 at 134. Without clips the time stays as
    // it is.
    return second + (clip ? Number(clip.start_sec) - Number(clip.shorts_start) : 0)
  }
  const { seconds } = await probeMedia(String(params.file_path))
  const lines = listOf(params.lines).map(recordOf)
  const segments = []
  for (const [index, line] of lines.entries()) {
    work.progress('mode_c_stt_locate', 'match', (100 * index) / lines.length, `대사 ${index + 1}/${lines.length}`)
    await work.pause(40)
    if (typeof line.sec !== 'number') continue
    const place = inOriginal(line.sec)
    // The piece of two seconds has to end before the film does: in a film of 100 seconds a place
    // at 97 is kept, while 98 is dropped, as is a place before 0.
    if (place >= 0 && place + 2 < seconds) segments.push(segmentAt(params, line.sec, place, 2))
  }
  return { segments }
}

function reclassify(params: JsonRecord) {
  const spoken = readSubtitleFile(String(params.srt_path)).map(({ text }) => text)
  const lines = listOf(params.lines).map(recordOf)
  // A line marked as narration is reported when its trimmed text equals a whole subtitle entry.
  // This is stricter than the search in locateInSubtitles, which ignores punctuation and accepts a
  // part of an entry.
  const isSubtitle = (line: JsonRecord) => line.kind === 'na' && spoken.includes(trimmedText(line.text))
  return { reclassified: lines.filter(isSubtitle).map(({ sec, text }) => ({ sec, text })) }
}

/**
 * Analyses by their id. Finalizing reads both the film's path and the cuts from here, so the
 * caller needs to send back only the id and its choices.
 */
const analyses = new RememberedState<Record<string, JsonRecord>>('remake-analyses', () => ({}))

async function analyze(params: JsonRecord, work: Work) {
  const job = 'mode_c_analyze'
  work.progress(job, 'source_download', 10, '영상을 받는 중이에요')
  const film = await filmOf(params.source_url)
  work.progress(job, 'match', 50, '장면을 나누는 중이에요')
  const stretches = await spokenStretches(film, work)
  // The modes alternate, beginning with S. They matter when drafts are written, where N cuts get
  // narration. Start and end are seconds in the fetched film.
  const cuts = stretches.map(({ from, to }, index) => ({
    mode: index % 2 === 0 ? 'S' : 'N',
    dialogue: `${index + 1}번째 대사`,
    narration_text: `${index + 1}번째 장면 설명`,
    effect_subtitle: '',
    duration_sec: to - from,
    screen_direction: '그대로',
    source_start_sec: from,
    source_end_sec: to,
    keyframe_path: null,
  }))
  // Both variants use the same cuts, the second in reverse order. Each cut keeps its own source
  // times, so only the sequence changes, and toReversed returns a copy that leaves the first
  // variant as it was.
  const analysis = {
    analysis_id: randomUUID(),
    film,
    variants: ['순서대로', '거꾸로'].map((concept, index) => ({
      title: `${titleOf(params.source_url)} ${index + 1}안`,
      concept,
      rationale: `장면을 ${concept} 보여 줘요.`,
      cut_count: cuts.length,
      cuts: index === 0 ? cuts : cuts.toReversed(),
    })),
    failed_axes: ['comments'],
    remake_segments: cuts.map(({ dialogue }) => ({ original: dialogue, rewritten: '', translated: '' })),
    titles: cuts.slice(0, 10).map(({ dialogue }) => `${dialogue} 편`),
  }
  // Stored and saved before the answer goes out, so the id the caller receives can already be
  // looked up.
  analyses.value[analysis.analysis_id] = analysis
  analyses.save()
  return analysis
}

/**
 * Fills one field for each segment and keeps the others. The translate stage starts from the
 * rewritten text, or from the original while that is still empty, so it also works without a
 * rewrite before it; any other stage rewrites the original.
 */
function regenerate(params: JsonRecord) {
  const segments = listOf(params.segments).map(recordOf)
  const remade = segments.map((segment) =>
    params.stage === 'translate'
      ? { ...segment, translated: `(${params.target_lang}) ${segment.rewritten || segment.original}` }
      : { ...segment, rewritten: `다시 쓴 ${segment.original}` },
  )
  return { remake_segments: remade }
}

async function finalizeVariants(params: JsonRecord, work: Work) {
  const analysis = analyses.value[String(params.analysis_id)]
  if (!analysis) throw invalidParams('분석 기록을 찾을 수 없어요 — 다시 분석해 주세요.')
  const variants = listOf(analysis.variants).map(recordOf)
  // The indices count from 0, although the progress message shows them from 1. If the request has
  // no list, all variants are written in their stored order.
  const wanted = Array.isArray(params.variant_indices) ? params.variant_indices.map(Number) : [...variants.keys()]
  const drafts = []
  for (const [done, index] of wanted.entries()) {
    work.progress('mode_c_finalize', 'export', (100 * done) / wanted.length, `변형 ${index + 1}`)
    const variant = variants[index] ?? {}
    const cuts = listOf(variant.cuts).map(recordOf)
    // Unless force_all_tts is true, only cuts of mode N pass on narration and the others an empty
    // text. Of five cuts, the second and fourth are narrated. The subtitle is the dialogue in
    // either case.
    const written = await writeDraftOfCuts(
      {
        name: `${trimmedText(variant.title)}`,
        film: String(analysis.film),
        voice: trimmedText(params.tts_voice),
        cuts: cuts.map((cut) => ({
          from: Number(cut.source_start_sec),
          to: Number(cut.source_end_sec),
          subtitle: trimmedText(cut.dialogue),
          narration: params.force_all_tts === true || cut.mode === 'N' ? trimmedText(cut.narration_text) : '',
        })),
      },
      work,
    )
    drafts.push({ variant_index: index, draft_path: written.draft_path })
  }
  return { drafts, draft_paths: drafts.map(({ draft_path }) => draft_path) }
}

const matchOriginal: Method = async (params, work) => {
  const file = textOrNull(params.file_path)
  if (!file) throw invalidParams('원본 파일이 없어요.')
  for (const percent of [10, 50, 90]) {
    work.progress('library_search', 'match', percent, `${path.basename(file)}에서 찾는 중이에요`)
    await work.pause(60)
  }
  // Made from the address and the bare file name, so the same file in another folder gives the
  // same name.
  const name = `${params.url} ${path.basename(file)}`
  return matchClip(name, await filmOf(params.url), [{ id: String(params.video_id), file }], 'audio')
}

export const remakeMethods: MethodTable = {
  'mode_c.probe_source': (params) => {
    // The length is worked out from the address without calling filmOf. Exactly 600 seconds is not
    // yet too long.
    const seconds = addressSeconds(String(params.source_url))
    return { duration_sec: seconds, max_duration_sec: longestRemake, is_too_long: seconds > longestRemake }
  },
  'mode_c.list_presets': () => ({
    presets: [
      { id: 'tiki_taka', name: '주고받기', summary: '대사와 설명이 번갈아 나와요', kind: 'cut', default_count: 3 },
      { id: 'slow_burn', name: '천천히 쌓기', summary: '긴 장면으로 분위기를 쌓아요', kind: 'cut', default_count: 2 },
      {
        id: 'remake',
        name: '이어서 리메이크',
        summary: '자른 뒤에 대본도 새로 써요',
        kind: 'remake',
        default_count: 2,
      },
    ],
  }),
  'mode_c.list_remake_styles': () => ({
    styles: [
      { id: 'movie_drama', name: '영화·드라마' },
      { id: 'variety', name: '예능' },
      { id: 'viral', name: '바이럴' },
    ],
  }),
  'mode_c.extract_subtitles': extractSubtitles,
  'mode_c.generate_scripts': generateScripts,
  'mode_c.find_original': async (params, work) => {
    // The job name comes from the request here, whereas the other steps report under fixed names.
    work.progress(String(params.job_id), 'search', 50, '비슷한 장면을 찾는 중이에요')
    await work.pause(200)
    const facts = [`프로그램명: ${titleOf(params.url)}`, '코너명: 정보 없음', `시청 경로:\n- ${params.url}`]
    return { text: `${facts.join('\n')}\n\n인터넷을 보지 않는 연습용 답이에요. 방영일과 회차는 알 수 없어요.` }
  },
  'mode_c.match_original': matchOriginal,
  'mode_c.remake_prewarm': async (params, work) => {
    // Only waits until filmOf is done; the path it yields is not passed back.
    await filmOf(params.url)
    work.progress('mode_c_remake_prewarm', 'match', 100)
    return { prewarmed: true }
  },
  'mode_c.srt_locate': locateInSubtitles,
  'mode_c.stt_locate': locateBySpeech,
  'mode_c.srt_reclassify': reclassify,
  'mode_c.srt_scorecard': (params) => ({
    lines: listOf(params.lines).length,
    segments: listOf(params.segments).length,
  }),
  'mode_c.remake_extract_frame': async (params, work) =>
    imageAnswer(await frameAt(await filmOf(params.url), Number(params.time_sec), work)),
  'mode_c.analyze': analyze,
  'mode_c.remake_regen': regenerate,
  'mode_c.finalize_capcut': finalizeVariants,
}
