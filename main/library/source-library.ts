/*
 * Ties the runner, the list file and the background preparation of pictures together into the
 * operations that the screens call. A film that is handed in is analysed by the runner, written to
 * the list and then prepared for picture search without the caller waiting for it. A search goes
 * the other way: the runner's reply is read, and its segments are filled up with facts from the
 * list, the disk and the shared videos. The operations share the results not yet listed, a queue
 * by file path and one check of which files are present, so one instance has to serve all callers.
 * The resuming and the sweep do nothing until start-up calls them.
 */
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { UnderPassingToken, UnderRunToken } from '../../common/app/run-token.ts'
import { parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'
import { list, numberOrNull, type Reader, shape, text, words } from '../../common/json-shape.ts'
import { KeyedQueue } from '../../common/races.ts'
import {
  type IndexedVideo,
  type ListedLibraryVideo,
  readChannelProgress,
  readChannelSubscribed,
  readChannelSubscriptions,
  readIndexedVideo,
  readProgressOfChannels,
} from '../../common/search/library-video.ts'
import { type FoundSegment, readSearchResult, type SearchResult } from '../../common/search/search-result.ts'
import { channelAddress, webLink } from '../../common/search/web-link.ts'
import type { Account, Core, RunnerParams } from '../app-core/core.ts'
import { exists } from '../files/file-presence.ts'
import type { Call } from '../operations.ts'
import type { HeavyJobs } from '../runner/heavy-jobs.ts'
import type { RunnerMethod } from '../runner/runner-methods.ts'
import { FilmPresence } from './film-presence.ts'
import { type ListDamage, SearchLibraryList } from './library-list.ts'
import { LibraryThumbnails } from './library-thumbnails.ts'
import { decorateSegments, type SharedVideo } from './match-details.ts'
import { PictureIndexes } from './picture-indexes.ts'

export interface SourceLibraryParts {
  readonly heavyJobs: Pick<HeavyJobs, 'pendingHeavyJobs' | 'lastHeavyJobEndAt' | 'onHeavyJobEnd'>
  /**
   * Used only to ask the video platform; the runner is reached through `core`.
   */
  readonly request?: typeof fetch
}

type LibraryCore = Pick<Core, 'platform' | 'log' | 'page' | 'runner'> & {
  readonly account: Pick<Account, 'deviceCredential'>
}

/** How sure a match must be, and how many candidates each piece of the clip may have. */
const soundSearch = { min_confidence: 0.5, per_window_limit: 48 }

const readSharedVideos: Reader<readonly SharedVideo[]> = list(
  shape<SharedVideo>({ video_id: text, title: words, channel_title: words, duration_seconds: numberOrNull }),
)

/**
 * The user's original films, and the search that traces a clip back to the one it was cut from. The indexes are the
 * runner's; here is the list of films, and what the screens need to know beyond what the runner says.
 */
export function createSourceLibrary(core: LibraryCore, { heavyJobs, request = fetch }: SourceLibraryParts) {
  const { platform, log, page, runner, account } = core
  const { system, timers, shell } = platform
  // Handed both to the preparation and to the picture search, which has to look where the
  // preparation wrote.
  const visualCacheDir = join(system.folders.userData, 'visual-cache')
  const searchLibrary = new SearchLibraryList(system.folders.userData)
  const thumbnails = new LibraryThumbnails(searchLibrary, runner)
  const pictures = new PictureIndexes({
    searchLibrary,
    runner,
    heavyJobs,
    page,
    log,
    timers,
    visualCacheDir,
    fileExists: exists,
  })

  // The credential is asked for at each call and not kept, so a change of account counts from the
  // next call on. `params` comes last and would win over a token of the same name.
  const callWithAccount = async (method: RunnerMethod, params: RunnerParams = {}) =>
    runner.call(method, { device_token: await account.deviceCredential(), ...params })

  const analyse = async (file: string, run: UnderRunToken = {}): Promise<IndexedVideo> => {
    const indexed = readIndexedVideo(await callWithAccount('search.index', { media_path: file, ...run }))
    // Without an id the film could be neither listed nor deleted later. Thrown here, the unusable
    // result isn't remembered either.
    if (!indexed.local_video_id) throw new Error('분석 결과를 읽지 못했어요 — 다시 맡겨 주세요.')
    return indexed
  }

  /** Analysed for minutes, when the disk refused the list: the next try only writes them down. */
  const unlisted = new Map<string, IndexedVideo>()
  const index = async (file: string, run?: UnderRunToken): Promise<IndexedVideo> => {
    // A file that can't be looked at doesn't stop the analysis; its key then ends in `undefined`,
    // and the runner has to say what is wrong.
    const changedAt = (await stat(file).catch(() => null))?.mtimeMs
    // The change time is part of the key, so a result that is waiting fits only the film it was
    // made from. A file that was edited since is analysed again.
    const film = `${file}:${changedAt}`
    const indexed = unlisted.get(film) ?? (await analyse(file, run))
    // Noted before the list is written, because `add` may throw. It is dropped only after `add`
    // has succeeded, so a failure leaves the result for the next try.
    unlisted.set(film, indexed)
    await searchLibrary.add(file, indexed, new Date(timers.now()).toISOString())
    unlisted.delete(film)
    return indexed
  }

  /** Two accounts may hand in the same film: it is never analysed twice at a time. */
  const films = new KeyedQueue()
  // The queue goes by path. A second request for the same file waits, then does its own work: it
  // analyses again if the first one succeeded or was cancelled, and takes the waiting result if
  // only the list failed.
  const takeIn = (file: string, run?: UnderRunToken): Promise<IndexedVideo> =>
    films.run(file, async () => {
      // Announces the film before its analysis, so that the preparation knows more is coming while
      // earlier films finish.
      const hasCome = pictures.expectFilm()
      try {
        const indexed = await index(file, run)
        // Not awaited: the caller gets the analysis without waiting for the pictures. It is called
        // before `hasCome`, so there is no moment at which the film is neither expected nor in
        // preparation.
        void pictures.prewarmVisualIndex(indexed.local_video_id, file)
        return indexed
      } finally {
        // In `finally`, because a failed analysis would otherwise leave a film expected that never
        // comes.
        hasCome()
      }
    })

  const deleteFromRunner = (id: string) => {
    // Forgets waiting results first. Otherwise a later `index` could list an id that the runner
    // has deleted. A `Map` allows deleting entries while it is being walked.
    for (const [film, { local_video_id }] of unlisted) if (local_video_id === id) unlisted.delete(film)
    return callWithAccount('search.local_delete', { local_video_id: id })
  }
  const removeFilm = async (id: string): Promise<void> => {
    // The runner comes first: if it fails, the entry stays in the list and the user can try again.
    await deleteFromRunner(id)
    await searchLibrary.remove(id)
  }

  const presence = new FilmPresence(timers)
  // Asks for the paths together and gives back the entries in their order, with `file_missing`
  // added to copies of them.
  const listed = async <Video extends { readonly file_path: string }>(videos: readonly Video[]) => {
    const missing = await presence.findMissing(videos.map(({ file_path }) => file_path))
    return videos.map((video) => ({ ...video, file_missing: missing.has(video.file_path) }))
  }

  const enrichSearchResult = async (result: SearchResult<FoundSegment>): Promise<SearchResult> => {
    const sharedIds = result.segments.filter(({ source }) => source === 'shared').map(({ video_id }) => video_id)
    // The runner isn't asked when no segment is from a shared video. The `null` then reads as no
    // facts, and the map below stays empty.
    const facts = sharedIds.length === 0 ? null : await callWithAccount('search.video_meta', { video_ids: sharedIds })
    const sharedVideos = new Map(readSharedVideos(recordOf(facts).meta).map((video) => [video.video_id, video]))
    const foundIds = new Set(result.segments.map(({ video_id }) => video_id))
    // Narrowed to the films that were found, so that the disk isn't searched for the whole library
    // after each search.
    const found = (await searchLibrary.list()).filter(({ local_video_id }) => foundIds.has(local_video_id))
    // This `films` is a map by id and hides the queue of the same name outside.
    const films = new Map((await listed(found)).map((video) => [video.local_video_id, knownFilm(video)]))
    // Other fields of the result, such as the verdict, pass through unchanged.
    return { ...result, segments: decorateSegments(result.segments, films, sharedVideos) }
  }

  // Takes the promise of a reply, so a runner that fails rejects here and the error goes straight
  // to the caller.
  const found = async (reply: Promise<unknown>) => enrichSearchResult(readSearchResult(await reply))

  /** The films in which clips are looked for by picture. */
  const librarySources = async () =>
    (await searchLibrary.list())
      .filter(({ status }) => status === 'completed' || status === 'indexing')
      .map(({ local_video_id, file_path }) => ({ local_video_id, file_path }))

  // The list is read anew for each search, so a film that was just added is looked through as
  // well.
  const pictureSearch = async (method: RunnerMethod, clip: RunnerParams) =>
    runner.call(method, { ...clip, sources: await librarySources(), cache_dir: visualCacheDir })

  const operations = {
    searchIndex: (_call: Call, file: string, run?: UnderRunToken) => takeIn(file, run),
    /** Analyses a film anew, also when it has moved. Its earlier entry goes. */
    searchReindex: async (_call: Call, oldId: string, file: string, run?: UnderRunToken): Promise<IndexedVideo> => {
      // The new analysis has to succeed before anything is deleted. If it fails, the earlier entry
      // is still there.
      const indexed = await takeIn(file, run)
      // With the same id, `add` has already replaced the entry, and deleting it would remove the
      // new one.
      if (indexed.local_video_id !== oldId) {
        const warn = (error: unknown) => log.warn('main', '[library] 옛 항목을 못 지움', error)
        // Each for itself: an entry that stays in the list could never be removed again.
        await deleteFromRunner(oldId).catch(warn)
        await searchLibrary.remove(oldId).catch(warn)
      }
      return indexed
    },
    searchListLibrary: async (_call: Call) => {
      const films = await listed(await searchLibrary.list())
      // Asked for after the list was read, since it is the reading that comes upon the damage.
      // Taking it also clears it, so the user is told once.
      const damage = searchLibrary.takeDamage()
      if (damage) page.send('onToast', { kind: 'error', text: damageText(damage) })
      return films
    },
    // Turns a `null` into `undefined`, but keeps second 0 as a request of its own.
    searchLocalThumbnail: (_call: Call, id: string, second?: number | null) =>
      thumbnails.thumbnail(id, second ?? undefined),
    searchDeleteLocalVideo: async (_call: Call, id: string): Promise<{ readonly ok: true }> => {
      await removeFilm(id)
      return { ok: true }
    },

    searchByFile: (_call: Call, clip: string, run?: UnderPassingToken) =>
      found(callWithAccount('search.query', { audio_path: clip, ...soundSearch, ...run })),
    // `async` so that an address refused by `webLink` arrives as a rejected promise and not as an
    // exception at the call.
    searchByUrl: async (_call: Call, url: string, run?: UnderPassingToken) =>
      found(callWithAccount('search.query_url', { url: webLink(url), ...soundSearch, ...run })),
    searchVisualByFile: (_call: Call, clip: string, run?: UnderPassingToken) =>
      found(pictureSearch('search.visual_query', { clip_path: clip, ...run })),
    searchVisualByUrl: async (_call: Call, url: string, run?: UnderPassingToken) =>
      found(pictureSearch('search.visual_query_url', { url: webLink(url), ...run })),

    searchSubscribeChannel: async (_call: Call, url: string) =>
      readChannelSubscribed(await callWithAccount('search.subscribe_channel', { url: channelAddress(url) })),
    searchListSubscriptions: async (_call: Call) => {
      const { subscriptions } = recordOf(await callWithAccount('search.list_subscriptions'))
      // An answer without a list doesn't say that there is no channel.
      if (!Array.isArray(subscriptions)) throw new Error('채널 목록을 읽지 못했어요.')
      return readChannelSubscriptions(subscriptions)
    },
    searchUnsubscribe: (_call: Call, channel_id: string) => callWithAccount('search.unsubscribe', { channel_id }),
    searchHideChannel: (_call: Call, channel_id: string) => callWithAccount('search.hide_channel', { channel_id }),
    searchChannelProgress: async (_call: Call, channel_id: string) =>
      readChannelProgress(recordOf(await callWithAccount('search.channel_progress', { channel_id })).progress),
    searchChannelProgressAll: async (_call: Call) =>
      readProgressOfChannels(recordOf(await callWithAccount('search.channel_progress_all')).progress),
    /** Films are analysed only when the user adds them. */
    searchAutoIndexEnabled: (_call: Call) => false,

    searchOpenExternal: async (_call: Call, address: string): Promise<{ readonly ok: true }> => {
      // `URL.parse` gives null for text that is no address, where the constructor would throw.
      // Null has no protocol, so it fails both comparisons and is refused like any other scheme.
      const url = URL.parse(address)
      if (url?.protocol !== 'http:' && url?.protocol !== 'https:') throw new Error('브라우저로 열 수 없는 주소예요.')
      await shell.openExternal(url.href)
      return { ok: true }
    },
    searchYoutubeStatus: (_call: Call, address: string) => askVideoPlatform(address, request),
  }

  return {
    operations,
    /** Start-up step, once the runner runs. */
    resumeInterruptedIndexing: () => pictures.resumeInterruptedIndexing(),
    /** Start-up step. */
    startVisualSweep: () => {
      log.info('auto-index', '자동 인덱싱 정지 — auto-index-switch 가 꺼져 있다')
      pictures.startVisualSweepTimers()
    },
    enrichSearchResult,
    /** Films that production may look for originals in, in the library's order. */
    completedFiles: async (): Promise<readonly string[]> =>
      (await searchLibrary.list()).filter(({ status }) => status === 'completed').map(({ file_path }) => file_path),
    /** Folders that the user has shown films from. */
    libraryFolders: () => searchLibrary.lastSeenFolders(),
    // Null for an id that is not in the list; whether the file is still there isn't checked.
    fileOf: async (id: string): Promise<string | null> => (await searchLibrary.find(id))?.file_path ?? null,
  }
}

/**
 * With 2 films rescued the text gives their number and asks for what is missing. With 0 it asks
 * the user to hand in the films again.
 */
const damageText = ({ asideName, rescued }: ListDamage) =>
  `원본 목록 파일이 깨져 있어서 ${asideName} 으로 옮겨 뒀어요. ${
    rescued > 0
      ? `그 안에서 ${rescued}편을 되살렸어요 — 빠진 원본이 있으면 다시 맡겨 주세요.`
      : '원본을 다시 맡겨 주시면 새로 적어 둘게요.'
  }`

/**
 * Cuts an entry down to what the segments need. The chunks go along because the length of a film
 * is derived from them: in the tests 30 chunks become 300 seconds.
 */
const knownFilm = ({ file_path, chunks, file_missing }: ListedLibraryVideo) => ({
  file_path,
  chunks,
  missing: file_missing,
})

export interface VideoStatus {
  /** Null when the platform could not be asked. */
  readonly alive: boolean | null
  /**
   * Also null for a video that is there but whose answer held no readable title.
   */
  readonly title: string | null
}

/**
 * In milliseconds. When it is over, the signal aborts the request and the answer is that nothing
 * is known.
 */
const platformLimitMs = 5_000

/** Is the video still there, and what is it called? */
async function askVideoPlatform(address: string, request: typeof fetch): Promise<VideoStatus> {
  try {
    const url = `https://www.youtube.com/oembed?url=${encodeURIComponent(address)}&format=json`
    const response = await request(url, { signal: AbortSignal.timeout(platformLimitMs) })
    // A platform that is busy or broken has said nothing of the video.
    if (response.status === 429 || response.status >= 500) return { alive: null, title: null }
    // Busy and broken platforms were sorted out above, so what remains, such as a 404, speaks of
    // the video itself.
    if (!response.ok) return { alive: false, title: null }
    return { alive: true, title: textOrNull(recordOf(parseJson(await response.text())).title) }
  } catch {
    // No connection, a timeout and a body that breaks off end here. None of them proves that the
    // video is gone, so `alive` is null and not false.
    return { alive: null, title: null }
  }
}
