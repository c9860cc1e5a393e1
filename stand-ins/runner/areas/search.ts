/*
 * Indexes films, looks for the original of a clip and keeps a list of subscribed channels.
 * Indexing stores a film's path under its id, and the audio searches match against those paths,
 * while the visual searches take their originals from the request's sources. Both kinds go through
 * the same query step, whether the clip is a local file or comes from an address. The index, the
 * prepared films and the subscriptions live in one remembered state, which is saved after a
 * change.
 */
import { createHash } from 'node:crypto'
import { existsSync, statSync } from 'node:fs'
import path from 'node:path'
import { textOrNull, textsOf } from '../../../common/json-fields.ts'
import { RememberedState } from '../data-folder.ts'
import { frameAt, probeMedia } from '../media/ffmpeg.ts'
import { filmOf, titleOf } from '../media/sample-video.ts'
import { matchClip, type Original, originalsIn } from '../originals.ts'
import { invalidParams, type MethodTable, type Work } from '../work.ts'

interface Subscription {
  readonly channel_id: string
  readonly title: string
  readonly avatar_url: string | null
}

interface SearchState {
  /** Films whose sound is indexed, by id. */
  indexed: Record<string, string>
  /** Films whose pictures are indexed. */
  prepared: string[]
  subscriptions: Subscription[]
}

const search = new RememberedState<SearchState>('search', () => ({ indexed: {}, prepared: [], subscriptions: [] }))
const job = 'library_search'

/**
 * Turns away a missing or empty path as well as one with no file behind it, so the callers can go
 * on with a path that existed a moment ago.
 */
function existingFile(value: unknown): string {
  const file = textOrNull(value)
  if (!file || !existsSync(file)) throw invalidParams('파일을 찾을 수 없어요.')
  return file
}

/** The same content under another name is the same film. */
function filmId(file: string): string {
  // Only the size and the modified time in whole milliseconds go into the id; the bytes are never
  // read. That keeps it quick for large films, and a renamed file keeps its id.
  const { size, mtimeMs } = statSync(file)
  return createHash('sha256')
    .update(`${size} ${Math.round(mtimeMs)}`)
    .digest('hex')
    .slice(0, 24)
}

async function index(file: string, work: Work) {
  const { seconds } = await probeMedia(file)
  for (const percent of [20, 60, 95]) {
    work.progress('search_index', 'analyze', percent, path.basename(file))
    await work.pause(60)
  }
  const id = filmId(file)
  // Indexing the same film again replaces its entry, so after a rename the id points to the new
  // path.
  search.value.indexed[id] = file
  search.save()
  // One chunk stands for ten seconds, rounded up and never below one: 95 seconds give 10 chunks, 0
  // seconds still give 1.
  return { local_video_id: id, chunks: Math.max(1, Math.ceil(seconds / 10)) }
}

async function query(name: string, clip: string, originals: readonly Original[], foundBy: string, work: Work) {
  work.progress(job, 'match', 20, '원본을 찾는 중이에요')
  await work.pause(150)
  // A film may have been moved or deleted since it was indexed. It is left out of this match, but
  // its entry in the index stays.
  const present = originals.filter(({ file }) => existsSync(file))
  const result = await matchClip(name, clip, present, foundBy)
  work.progress(job, 'match', 100)
  return result
}

const indexedOriginals = () => Object.entries(search.value.indexed).map(([id, file]) => ({ id, file }))

/**
 * The id only names the progress job. What is remembered is the path, and the status method looks
 * for that same path.
 */
async function prepare(file: string, id: string, work: Work) {
  for (let percent = 0; percent < 100; percent += 20) {
    work.progress(`visual_prewarm:${id}`, 'analyze', percent, path.basename(file))
    await work.pause(60)
  }
  // Preparing a film twice must not list it twice.
  if (!search.value.prepared.includes(file)) search.value.prepared.push(file)
  search.save()
  return { ready: true }
}

/**
 * The same address gives the same id, which is how a second subscription is recognised. "UC" and
 * 22 hex digits make 24 characters.
 */
const channelId = (address: string) => `UC${createHash('sha256').update(address).digest('hex').slice(0, 22)}`
const channelTitle = (address: string) => /@([^/?]+)/.exec(address)?.[1] ?? titleOf(address)

export const searchMethods: MethodTable = {
  'search.index': (params, work) => index(existingFile(params.media_path), work),
  'search.local_delete': (params) => {
    // Deleting an id that isn't there does nothing and is still answered with ok.
    delete search.value.indexed[String(params.local_video_id)]
    search.save()
    return { ok: true }
  },
  'search.query': (params, work) => {
    const clip = existingFile(params.audio_path)
    return query(path.basename(clip), clip, indexedOriginals(), 'audio', work)
  },
  'search.query_url': async (params, work) =>
    query(String(params.url), await filmOf(params.url), indexedOriginals(), 'audio', work),
  'search.visual_query': (params, work) => {
    const clip = existingFile(params.clip_path)
    return query(path.basename(clip), clip, originalsIn(params.sources), 'visual', work)
  },
  'search.visual_query_url': async (params, work) =>
    query(String(params.url), await filmOf(params.url), originalsIn(params.sources), 'visual', work),
  'search.visual_prewarm': (params, work) =>
    prepare(existingFile(params.media_path), String(params.local_video_id), work),
  'search.visual_prewarm_status': (params) => ({ ready: search.value.prepared.includes(String(params.media_path)) }),
  'search.local_thumbnail': async (params, work) => {
    const jpeg = await frameAt(existingFile(params.media_path), Number(params.seconds ?? 1), work)
    return { data_url: `data:image/jpeg;base64,${jpeg.toString('base64')}` }
  },
  'search.video_meta': (params) => ({
    meta: textsOf(params.video_ids).map((id) => ({
      video_id: id,
      title: `${id} 영상`,
      channel_title: '연습 채널',
      duration_seconds: 600,
    })),
  }),

  'search.subscribe_channel': (params) => {
    const address = String(params.url)
    const id = channelId(address)
    const { subscriptions } = search.value
    // Has to be found out before the push below, because the reply depends on whether the channel
    // was there already.
    const known = subscriptions.some(({ channel_id }) => channel_id === id)
    if (!known) subscriptions.push({ channel_id: id, title: channelTitle(address), avatar_url: null })
    search.save()
    // Ten characters of the channel's id after "UC", plus a letter, make each video id, so the
    // same channel gives the same three videos.
    const videos = ['a', 'b', 'c'].map((letter) => ({
      video_id: `${id.slice(2, 12)}${letter}`,
      title: `영상 ${letter}`,
    }))
    return { newly_queued: known ? [] : videos, already_indexed: known ? videos : [], shorts_excluded: 2 }
  },
  'search.list_subscriptions': () => ({ subscriptions: search.value.subscriptions }),
  'search.unsubscribe': (params) => dropSubscription(params.channel_id),
  'search.hide_channel': (params) => dropSubscription(params.channel_id),
  'search.channel_progress': () => ({ progress: [{ status: 'completed', n: 3 }] }),
  'search.channel_progress_all': () => ({
    progress: search.value.subscriptions.map(({ channel_id }) => ({ channel_id, status: 'completed', n: 3 })),
  }),
}

/**
 * Serves both unsubscribing and hiding. An unknown id leaves the list as it was and is no error.
 */
function dropSubscription(id: unknown) {
  search.value.subscriptions = search.value.subscriptions.filter(({ channel_id }) => channel_id !== id)
  search.save()
  return { ok: true }
}
