/*
 * Gathers the material for a short about a news item: a reference film, a card of facts, photos,
 * clips and a first script. Preparing takes its cues from the spoken stretches of the reference
 * and makes the card out of them; the card then comes back with the requests for photos, clips and
 * the script. The searches make up their results from the query words, so the same request gives
 * the same addresses and titles. Work folder, job names and remembered files are handled by
 * helpers that the export uses too.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { type JsonRecord, listOf, parseJson, recordOf, textsOf, trimmedText } from '../../../common/json-fields.ts'
import { spokenStretches } from '../media/ffmpeg.ts'
import { landscapeAddress, landscapeFile } from '../media/landscape.ts'
import { addressSeconds, filmOf, titleOf } from '../media/sample-video.ts'
import { invalidParams, type MethodTable, RunnerFault, type Work } from '../work.ts'

/** Each desk's news goes by names of its own. */
export function deskJob(params: JsonRecord, stage: string): string {
  // The second shopping desk is tested first, because its agent id also begins with "shoppd". For
  // the stage "prepare" it gives shopping2_prepare, an agent "shoppd1" gives shopping_prepare, and
  // anything else issue_prepare.
  const isSecond = params.member === 'shoppd2' || params.agent_id === 'shoppd2'
  const isShopping = params.family === 'shopping' || String(params.agent_id).startsWith('shoppd')
  return `${isSecond ? 'shopping2' : isShopping ? 'shopping' : 'issue'}_${stage}`
}

export function workFolder(params: JsonRecord): string {
  // The folder is not created here. Work that goes on in a folder that has gone is refused, and
  // the user is asked to start again from the link.
  const folder = trimmedText(params.work_dir)
  if (!folder || !existsSync(folder)) throw invalidParams('작업 폴더가 없어요 — 링크부터 다시 시작해 주세요.')
  return folder
}

/**
 * In seconds; a reference of exactly 180 still passes.
 */
const longestReference = 180

async function prepare(params: JsonRecord, work: Work) {
  const folder = workFolder(params)
  const job = deskJob(params, 'prepare')
  const url = trimmedText(params.url)
  const title = titleOf(url)
  const seconds = addressSeconds(url)
  work.progress(job, 'reference', 5, '영상 정보를 읽는 중이에요')
  // Answers before the film is fetched and leaves no card behind. The caller can repeat the
  // request with allow_long_reference set to true to go on.
  if (seconds > longestReference && params.allow_long_reference !== true) {
    return { long_reference: { duration_sec: seconds, limit_sec: longestReference, lane: params.lane, title } }
  }
  const film = await filmOf(url)
  work.progress(job, 'reference', 40, '자막을 읽는 중이에요')
  const stretches = await spokenStretches(film, work, 5)
  for (const percent of [60, 80, 95]) {
    work.progress(job, 'card', percent, '사실만 뽑는 중이에요')
    await work.pause(80)
  }
  // One cue for each spoken stretch, at the second where it starts. The texts also become the
  // card's facts, and write turns each fact into a script line, so the number of stretches sets
  // the length of the script.
  const cues = stretches.map(({ from }, index) => ({ start: from, text: `${index + 1}번째로 알려진 사실이에요` }))
  const card = {
    title_hint: `${title} 이야기`,
    event_line: '한 사람이 뜻밖의 일을 해냈다',
    person: '김연습',
    facts: cues.map(({ text }) => text),
  }
  mkdirSync(folder, { recursive: true })
  writeFileSync(path.join(folder, 'card.json'), JSON.stringify(card))
  return { reference: { url, title, top_text: '아무도 몰랐던 이야기', cues }, card, warnings: [] }
}

/** What is looked for: the words that were asked for, or the person and the words beside. */
function queriesOf(params: JsonRecord): readonly string[] {
  // Exact queries replace everything else: neither the person nor the extra queries are added to
  // them. Without them the list still holds at least one query, which photos needs when it takes
  // them in turn.
  const exact = textsOf(params.exact_queries)
  if (exact.length > 0) return exact
  return [trimmedText(recordOf(params.card).person) || '인물', ...textsOf(params.extra_queries)]
}

/**
 * The entries differ on purpose for the code below: one has no source or domain, and the last has
 * the domain that addPhoto refuses.
 */
const papers = [
  { source: '연습일보', domain: 'news.example.com' },
  { source: '사진 모음', domain: 'photos.example.com' },
  { source: '', domain: '' },
  { source: '막힌 신문', domain: 'blocked.example.com' },
] as const

/**
 * Goes round the list, so index 4 is the first paper again.
 */
const placeOf = (index: number) => papers[index % papers.length] ?? papers[0]

function candidates(query: string, count: number) {
  return Array.from({ length: count }, (_, index) => {
    const place = placeOf(index)
    const name = `${query} ${index + 1}`
    // A place without a domain leaves page_url empty, and the picture's address then falls back to
    // a general host.
    const page_url = place.domain && `https://${place.domain}/${encodeURIComponent(name)}`
    return {
      ...place,
      image_url: `${page_url || `https://pictures.example.com/${encodeURIComponent(name)}`}.jpg`,
      thumb: landscapeAddress(name),
      page_url,
      title: `${name} 사진`,
    }
  })
}

async function photos(params: JsonRecord, work: Work) {
  const folder = path.join(workFolder(params), 'photos')
  const queries = queriesOf(params)
  const job = deskJob(params, 'photos')
  const query = queries.join(' · ')
  // The query "없음" finds nothing and the others give four candidates each. Four is also the number
  // of papers, so each such query has one candidate that addPhoto refuses.
  const more = queries.flatMap((words) => (words === '없음' ? [] : candidates(`${words} 후보`, 4)))
  // Returns before any photo file is written; the list is empty and the candidates stand in
  // more_photos.
  if (params.candidates_only === true) {
    await work.pause(200)
    return { photos: [], query, warnings: [], more_photos: more }
  }
  // At most six photos, however many are asked for: a max of 3 gives 3, a max of 10 gives 6.
  const count = Math.min(6, Number(params.max ?? 6))
  const found = []
  for (let index = 0; index < count; index += 1) {
    work.progress(job, 'photos', (100 * index) / count, `사진 ${index + 1}/${count} 받는 중`)
    await work.pause(60)
    // The queries take turns while the number runs on. Two queries a and b give "a 1", "b 2", "a
    // 3".
    const name = `${queries[index % queries.length]} ${index + 1}`
    const page_url = `https://news.example.com/${index + 1}`
    // The third photo comes without a source, so callers must cope with an empty one.
    const source = index === 2 ? { source: '', domain: '' } : { source: '연습일보', domain: 'news.example.com' }
    found.push({ path: await landscapeFile(folder, name), ...source, page_url, title: name, width: 640, height: 640 })
  }
  return { photos: found, query, warnings: [], more_photos: more }
}

const platforms = ['youtube', 'youtube', 'tiktok', 'instagram'] as const

async function clips(params: JsonRecord, work: Work) {
  const queries = queriesOf(params)
  const job = deskJob(params, 'clips')
  const found = []
  for (const [search, query] of queries.entries()) {
    work.progress(job, 'clips', (100 * search) / queries.length, `「${query}」 찾는 중`)
    await work.pause(200)
    // Skipped after the progress and the pause, so a search without results still takes its time.
    if (query === '없음') continue
    for (const [index, source] of platforms.entries()) {
      const video_id = `${query.replaceAll(/\s/g, '')}${index + 1}`
      found.push({
        video_id,
        url: `https://www.youtube.com/watch?v=${encodeURIComponent(video_id)}`,
        title: `${query} 현장 영상 ${index + 1}`,
        thumb: landscapeAddress(video_id),
        channel: '연습 채널',
        date: '2026-01-05',
        duration_text: `0:${30 + index}`,
        source,
      })
    }
  }
  // The first two clips over all queries are the main ones. Two queries with results find eight
  // clips, which gives 2 and 6.
  return { clips: found.slice(0, 2), more_clips: found.slice(2), queries, warnings: [] }
}

async function addPhoto(params: JsonRecord, work: Work) {
  // The address and thumbnail are taken out, because the answer names the local file instead.
  const { image_url, thumb: _thumb, ...candidate } = recordOf(params.candidate)
  await work.pause(150)
  // Refused before a file is made, so a blocked candidate leaves nothing in the photos folder.
  if (candidate.domain === 'blocked.example.com') throw new RunnerFault(-32000, '이 사이트가 사진 받기를 막았어요.')
  const file = await landscapeFile(path.join(workFolder(params), 'photos'), String(image_url))
  return { ...candidate, path: file, width: 640, height: 640 }
}

/** Reads no letters: the name of the captured picture stands for them where it says something. */
async function photoSource(params: JsonRecord, work: Work) {
  await work.pause(100)
  // The picture itself is not opened: any path that exists gets the same source, and an empty path
  // is refused like one that does not exist.
  if (!existsSync(trimmedText(params.path))) throw invalidParams('사진 파일을 찾을 수 없어요.')
  return { source: '연습뉴스 캡처' }
}

async function write(params: JsonRecord, work: Work) {
  work.progress('issue_write', 'script', 10, '대본 쓰는 중이에요')
  await work.pause(200)
  // The card comes with the request and is not read from card.json, so changes made to it by the
  // caller count.
  const card = recordOf(params.card)
  const visual = { kind: 'scene', want: 'image', query: '', illustration_prompt: '' }
  return {
    title: card.title_hint,
    hook_top: '알고 보면',
    hook_bottom: '놀라운 이야기',
    tone: params.tone,
    lines: textsOf(card.facts).map((text) => ({ text, visual, fact_refs: [] })),
  }
}

/** What the first search of a folder learned, for the requests that come after it. */
export function rememberedIn(folder: string, name: string): JsonRecord {
  const file = path.join(folder, name)
  // A file that was not written yet gives an empty record, so callers can ask before the first
  // run.
  return existsSync(file) ? recordOf(parseJson(readFileSync(file, 'utf8'))) : {}
}

export const issueMethods: MethodTable = {
  'issue.prepare': prepare,
  'issue.write': write,
  'issue.photos': photos,
  'issue.clips': clips,
  'issue.photo_add': addPhoto,
  'issue.photo_source': photoSource,
  'issue.materials': (params) => ({ materials: listOf(params.materials), warnings: [] }),
}
