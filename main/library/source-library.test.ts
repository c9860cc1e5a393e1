/*
 * Runs `createSourceLibrary` against a temporary folder, a recorded platform whose clock the tests
 * move by hand, and a fake runner. A test puts the runner's replies into `answers` by method name,
 * calls an operation and then reads three things: the result, the list file on disk, and what was
 * gathered in `calls` and `news`. Pictures are prepared in the background after an operation has
 * returned, so tests poll for their effects instead of awaiting them. The files handed in are
 * small real ones, because the library looks at their presence and change time.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { parseJson } from '../../common/json-fields.ts'
import type { RunnerParams } from '../app-core/core.ts'
import { callForTests as call, silentLog as log } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../platform/recorded-platform.ts'
import { createHeavyJobs } from '../runner/heavy-jobs.ts'
import { cancelledByUserError } from '../runner/runner-errors.ts'
import { createSourceLibrary } from './source-library.ts'

const quiet = () => {}

/**
 * May return a value or a promise, since the fake runner awaits it. A rejected promise plays the
 * part of a runner that fails.
 */
type Answer = (params: RunnerParams) => unknown

let folder: string
let platform: RecordedPlatform
/**
 * Kept in the order of calling, which some tests rely on when they look at `calls[0]` and
 * `calls[1]`.
 */
let calls: (readonly [method: string, params: RunnerParams])[]
let news: (readonly [event: string, payload: unknown])[]
/**
 * A method without an entry here answers `undefined`, which is enough for tests that only care
 * that the call was made.
 */
let answers: Record<string, Answer>
/**
 * A function, not a constant, because `folder` is a new one for each test.
 */
const listFile = () => join(folder, 'data', 'Tallowin', 'search-library.json')
const stored = () => parseJson(readFileSync(listFile(), 'utf8'))
/**
 * A string is written exactly as it is, so that a test can leave broken JSON on the disk; other
 * content is serialised first.
 */
const writeList = (content: unknown) => {
  mkdirSync(join(listFile(), '..'), { recursive: true })
  writeFileSync(listFile(), typeof content === 'string' ? content : JSON.stringify(content))
}
/**
 * The library reads the change time of this file, and tests move it with `utimesSync` to make the
 * film count as changed.
 */
const film = (name: string) => {
  const path = join(folder, name)
  writeFileSync(path, name)
  return path
}
/**
 * The defaults describe a film that has been analysed. Its 30 chunks come back as 300 seconds in
 * the test of matches, while 0 chunks give no length.
 */
const entry = (id: string, path: string, status = 'completed', chunks = 30) => ({
  local_video_id: id,
  file_name: id,
  file_path: path,
  status,
  chunks,
  indexed_at: '2026-01-01T00:00:00.000Z',
  error: null,
})

// Puts new arrays and a new object in place instead of emptying the old ones. What a library of an
// earlier test still reports then lands in the collections of that test.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'library-'))
  platform = createRecordedPlatform({ folder })
  calls = []
  news = []
  answers = {}
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/**
 * A test passes its own `heavyJobs` when it has to start and end jobs itself, and its own
 * `request` when it plays the video platform.
 */
function createLibrary(heavyJobs = createHeavyJobs(log, platform.timers.now), request?: typeof fetch) {
  // An earlier test's library may still be at work.
  const [ownCalls, ownNews, ownAnswers] = [calls, news, answers]
  // The library holds the same `answers` object as the test, so replies that are added or
  // exchanged after this call still count. Assigning a whole new object to `answers` would not
  // reach it.
  return createSourceLibrary(
    {
      platform,
      log,
      page: { send: (event, payload) => void ownNews.push([event, payload]) },
      runner: {
        call: async (method, params) => {
          // Recorded before the answer is looked up, so a call that fails or never ends is counted
          // too.
          ownCalls.push([method, params])
          const heavy = method === 'search.visual_prewarm'
          // The preparation of pictures is reported as heavy work here, so that the library sees
          // its own jobs in `heavyJobs` beside those a test starts.
          if (heavy) heavyJobs.heavyJobStarted(method)
          try {
            return await ownAnswers[method]?.(params)
          } finally {
            // Also reached when the answer rejects. Without it the job would count as running for
            // the rest of the test.
            if (heavy) heavyJobs.heavyJobEnded(method)
          }
        },
        onProgress: () => quiet,
      },
      account: { deviceCredential: async () => 'credential' },
    },
    { heavyJobs, ...(request && { request }) },
  )
}

/**
 * Gives timers that are due at this moment their turn without moving the clock.
 */
const settled = () => platform.timers.advance(0)

describe('the list of films', () => {
  it('names films as people type them, while their paths stay as the disk has them', async () => {
    // NFD splits a Hangul syllable into its letters. The name looks the same on the screen but is
    // a different string, so a search for the typed form would miss it. The path has to keep the
    // split form, because that is how the file was created.
    const path = film('별빛정원.mp4'.normalize('NFD'))
    writeList([{ ...entry('a', path), file_name: '별빛정원.mp4'.normalize('NFD') }])
    const { operations } = createLibrary()
    expect(await operations.searchListLibrary(call)).toMatchObject([{ file_name: '별빛정원.mp4', file_path: path }])
  })

  it('holds each film once, the latest analysed at the end, and says once when all their pictures are ready', async () => {
    const { operations } = createLibrary()
    const [a, b] = [film('a.mp4'), film('b.mp4')]
    // The id depends on the path alone, so handing in `a` a second time yields the id that is
    // already listed.
    answers['search.index'] = ({ media_path }) => ({ local_video_id: media_path === a ? 'A' : 'B', chunks: 3 })
    await operations.searchIndex(call, a)
    await operations.searchIndex(call, b)
    // The entry of A is replaced and moves behind B, which gives the order B, A below.
    expect(await operations.searchIndex(call, a)).toMatchObject({ local_video_id: 'A' })
    // The operations return before the pictures are ready, hence the poll for one event from each
    // of the three preparations.
    await expect.poll(() => news.length).toBe(3)
    // The last one is still on its way when the others are ready.
    await platform.timers.advance(2_000)
    expect(await operations.searchListLibrary(call)).toMatchObject([
      { local_video_id: 'B', status: 'completed', file_missing: false },
      { local_video_id: 'A', file_name: 'a.mp4', status: 'completed', error: null },
    ])
    // Three preparations, a, b and a again, end in a single message: one name and two others.
    expect(news.slice(3)).toEqual([['onToast', { kind: 'success', text: '화면 인덱스 준비 완료 · a.mp4 외 2편' }]])
    expect(calls.find(([method]) => method === 'search.visual_prewarm')?.[1]).toEqual({
      local_video_id: 'A',
      media_path: a,
      cache_dir: join(folder, 'data', 'Tallowin', 'visual-cache'),
    })
  })

  it('follows a film that moved, and drops the entry of its old place', async () => {
    const { operations } = createLibrary()
    // Neither path exists on the disk. Only `old` is to go in the first step; `same` shows that
    // other entries stay.
    writeList([entry('old', '/gone.mp4'), entry('same', '/other.mp4')])
    answers['search.index'] = () => ({ local_video_id: 'new', chunks: 1 })
    // A film whose pictures fail stays `completed`, since its analysis is still good; the reason
    // is kept in `error`.
    answers['search.visual_prewarm'] = () => Promise.reject(new Error('모델 없음'))
    await operations.searchReindex(call, 'old', film('moved.mp4'))
    await expect.poll(() => news.length).toBe(1)
    expect(stored()).toMatchObject([
      { local_video_id: 'same' },
      { local_video_id: 'new', status: 'completed', error: '화면 인덱스 준비 실패: 모델 없음' },
    ])
    // The analysis returns the id that was handed in, so there is no earlier entry to delete and
    // the count of deletions stays at one.
    await operations.searchReindex(call, 'new', film('moved.mp4'))
    expect(calls.filter(([method]) => method === 'search.local_delete')).toHaveLength(1)
    // Even when the runner refuses the deletion, the entry has to leave the list.
    answers['search.local_delete'] = () => Promise.reject(new Error('모르는 영상'))
    await operations.searchReindex(call, 'same', film('moved.mp4'))
    expect(stored()).toMatchObject([{ local_video_id: 'new' }])
  })

  it('is never replaced by a list of one because it could not be read', async () => {
    const { operations } = createLibrary()
    answers['search.index'] = () => ({ local_video_id: 'new', chunks: 1 })
    // A folder in the place of the file makes reading fail for a reason other than absence. That
    // must end in an error, because an empty list would be written over the real one at the next
    // change.
    mkdirSync(listFile(), { recursive: true })
    await expect(operations.searchListLibrary(call)).rejects.toThrow()
    // The analysis itself succeeds here and only the writing fails, so the library remembers the
    // result for the next try.
    await expect(operations.searchIndex(call, '/a.mp4')).rejects.toThrow()
    rmSync(listFile(), { recursive: true })
    expect(await operations.searchListLibrary(call)).toEqual([])

    // This time the file can be read but not parsed. It is set aside with its content unchanged,
    // and a new list is begun.
    writeList('[{"local_video_id":')
    await operations.searchIndex(call, '/a.mp4')
    expect(readFileSync(`${listFile()}.corrupt`, 'utf8')).toBe('[{"local_video_id":')
    expect(stored()).toHaveLength(1)
    // The film had been analysed before.
    expect(calls.filter(([method]) => method === 'search.index')).toHaveLength(1)
  })

  it('is put together again out of a damaged file, which the user hears of once', async () => {
    const { operations } = createLibrary()
    // The braces in the path of A lie inside a string. Whoever looks for the end of an entry by
    // counting braces must not be misled by them.
    const whole = JSON.stringify([entry('A', '/{a}.mp4'), entry('B', '/b.mp4'), entry('C', '/c.mp4')], null, 2)
    // Cuts in the middle of the third entry, so two whole ones can be rescued.
    writeList(whole.slice(0, whole.indexOf('/c.mp4')))
    // The first reading repairs the file and reports it. The second finds a sound file and has
    // nothing to report.
    for (const _time of [1, 2]) {
      expect(await operations.searchListLibrary(call)).toMatchObject([{ local_video_id: 'A' }, { local_video_id: 'B' }])
    }
    expect(stored()).toHaveLength(2)
    expect(news).toEqual([['onToast', { kind: 'error', text: expect.stringContaining('search-library.json.corrupt') }]])
    writeList('{')
    expect(await operations.searchListLibrary(call)).toEqual([])
    // Nothing could be rescued from a single brace, so no new list is written, and the file set
    // aside takes the place of the earlier one.
    expect(readdirSync(join(listFile(), '..'))).toEqual(['search-library.json.corrupt'])
  })

  it('forgets what it could not write down of a film that has changed or was deleted since', async () => {
    const { operations } = createLibrary()
    const a = film('a.mp4')
    answers['search.index'] = () => ({ local_video_id: 'A', chunks: 3 })
    // Lets the analysis succeed and the list refuse it, which leaves the result waiting in the
    // library's memory. The folder is removed again so that the next step can write.
    const refuseList = async () => {
      mkdirSync(listFile(), { recursive: true })
      await expect(operations.searchIndex(call, a)).rejects.toThrow()
      rmSync(listFile(), { recursive: true })
    }
    const analysed = () => calls.filter(([method]) => method === 'search.index').length
    await refuseList()
    // Deleting A must also drop the waiting result. Otherwise the next try would list an id that
    // the runner was told to forget, and the count would stay at 1.
    await operations.searchDeleteLocalVideo(call, 'A')
    await refuseList()
    expect(analysed()).toBe(2)
    // Another change time makes it another film to the library, so the waiting result no longer
    // fits and a third analysis runs.
    utimesSync(a, new Date(0), new Date(0))
    await operations.searchIndex(call, a)
    expect(analysed()).toBe(3)
  })

  it('analyses a film once at a time, also when the first to hand it in has given it up', async () => {
    const { operations } = createLibrary()
    const analyses: PromiseWithResolvers<unknown>[] = []
    answers['search.index'] = () => {
      // Leaves the analysis open until the test settles it, so that both requests are certain to
      // overlap.
      const analysis = Promise.withResolvers<unknown>()
      analyses.push(analysis)
      return analysis.promise
    }
    // Both are handed in before either can finish. The poll then sees one analysis, as the second
    // waits for the first.
    const [first, second] = [operations.searchIndex(call, '/a.mp4'), operations.searchIndex(call, '/a.mp4')]
    await expect.poll(() => analyses.length).toBe(1)
    analyses[0]?.reject(cancelledByUserError())
    await expect(first).rejects.toMatchObject({ code: -32099 })
    // The cancelling belongs to the first request alone; the second starts an analysis of its own
    // instead of inheriting the error.
    await expect.poll(() => analyses.length).toBe(2)
    analyses[1]?.resolve({ local_video_id: 'A', chunks: 3 })
    expect(await second).toMatchObject({ local_video_id: 'A' })
  })

  it('loses no film when many change at once', async () => {
    const { operations } = createLibrary()
    answers['search.index'] = ({ media_path }) => ({ local_video_id: media_path, chunks: 1 })
    // Twenty different paths don't wait for one another as the same path would, so the additions
    // to the list overlap. If two of them started from the same state of the file, one film would
    // be lost.
    await Promise.all(Array.from({ length: 20 }, (_, number) => operations.searchIndex(call, `/${number}.mp4`)))
    expect(stored()).toHaveLength(20)
  })
})

describe('a match', () => {
  it('is shown with its film, or with the page of the shared video', async () => {
    const { operations } = createLibrary()
    writeList([
      entry('A', film('a.mp4')),
      entry('gone', '/gone.mp4', 'indexing', 0),
      entry('bad', '/bad.mp4', 'failed'),
    ])
    const segment = (source: string, video_id: string, original_range = [0, 1]) => ({
      source,
      video_id,
      original_range,
    })
    // `extra` is a field the library has no use for; it has to come through unchanged.
    answers['search.visual_query'] = () => ({
      verdict: 'confident',
      extra: 1,
      segments: [
        segment('private', 'A'),
        segment('private', 'gone'),
        segment('private', 'unknown'),
        segment('shared', 'vid', [12.9, 20]),
        segment('shared', 'other', [-0.4, 3]),
      ],
    })
    answers['search.video_meta'] = () => ({
      meta: [{ video_id: 'vid', title: '원본', channel_title: '채널', duration_seconds: 60 }],
    })
    // The segments come back in the order of the reply: a film that is there, one that is gone,
    // one that is not in the list, and two shared videos. The start of 12.9 seconds is cut to 12
    // and -0.4 is raised to 0. `other` has no facts, so its title is null, but it still gets a
    // link.
    const result = await operations.searchVisualByFile(call, '/clip.mp4')
    expect(result).toMatchObject({ verdict: 'confident', extra: 1 })
    expect(result.segments).toMatchObject([
      { file_name: 'a.mp4', source_duration_seconds: 300, file_missing: false },
      { file_path: '/gone.mp4', source_duration_seconds: null, file_missing: true },
      { file_path: null, file_missing: null },
      { video_title: '원본', source_duration_seconds: 60, youtube_url: expect.stringMatching(/\/watch\?v=vid&t=12s$/) },
      { video_title: null, youtube_url: expect.stringMatching(/&t=0s$/) },
    ])
    expect(calls[0]?.[1]).toMatchObject({
      clip_path: '/clip.mp4',
      sources: [{ local_video_id: 'A' }, { local_video_id: 'gone' }],
    })
    // Asks in one call about the shared videos only; the ids of private films are not sent along.
    expect(calls[1]?.[1]).toEqual({ device_token: 'credential', video_ids: ['vid', 'other'] })
  })
})

describe('pictures of films', () => {
  it('are made once, and anew after the film has changed', async () => {
    const { operations } = createLibrary()
    const path = film('a.mp4')
    writeList([entry('A', path), entry('gone', '/gone.mp4')])
    answers['search.local_thumbnail'] = () => ({ data_url: 'data:,x' })
    // Three requests but two calls: the second asks for the same picture as the first, while
    // second 3 is a picture of its own.
    for (const second of [undefined, undefined, 3]) await operations.searchLocalThumbnail(call, 'A', second)
    expect(calls).toHaveLength(2)
    utimesSync(path, 1, 1)
    expect(await operations.searchLocalThumbnail(call, 'A')).toEqual({ data_url: 'data:,x' })
    expect(calls).toHaveLength(3)
    expect(await operations.searchLocalThumbnail(call, 'gone')).toEqual({ error: 'missing_file' })
    // A failing runner becomes an answer with `error` and not a rejection. Second 9 has not been
    // asked for yet, so no kept picture can hide the failure.
    answers['search.local_thumbnail'] = () => Promise.reject(new Error('깨진 영상'))
    expect(await operations.searchLocalThumbnail(call, 'A', 9)).toEqual({ error: '깨진 영상' })
  })
})

describe('the preparation in the background', () => {
  it('does one film at a time, and leaves the computer to production', async () => {
    // Shared by the test and the library, so the test can play a production job that the sweep has
    // to respect.
    const heavyJobs = createHeavyJobs(log, platform.timers.now)
    const library = createLibrary(heavyJobs)
    writeList(['a', 'b', 'c'].map((name) => entry(name, film(name))))
    const ready = new Set<unknown>()
    // The film b is refused for good, and the others are ready once they have been prepared.
    answers['search.visual_prewarm_status'] = ({ media_path }) =>
      String(media_path).endsWith('b') ? { ready: false, skip: '너무 김' } : { ready: ready.has(media_path) }
    answers['search.visual_prewarm'] = ({ media_path }) => void ready.add(media_path)
    const prepared = () => calls.filter(([method]) => method === 'search.visual_prewarm').length
    /** Real files take real moments, whatever the clock in the test says. */
    const pass = async (ms: number) => {
      await platform.timers.advance(ms)
      await new Promise((resolve) => setTimeout(resolve, 30))
      await settled()
    }
    library.startVisualSweep()
    heavyJobs.heavyJobStarted('longform.execute')
    await pass(60_000)
    expect(prepared()).toBe(0)
    heavyJobs.heavyJobEnded('longform.execute')
    // Counted from the end of the production job: after 299 seconds nothing has begun, and after
    // 299 + 2 = 301 seconds one film has.
    await pass(299_000)
    expect(prepared()).toBe(0)
    await pass(2_000)
    await expect.poll(prepared).toBe(1)
    await pass(301_000)
    await expect.poll(prepared).toBe(2)
    // An hour later a and c are done and b is skipped, so there is nothing left to prepare.
    await pass(3_600_000)
    expect(prepared()).toBe(2)
    const statusOf = (name: string) =>
      calls.filter(([method, params]) => method.endsWith('_status') && String(params.media_path).endsWith(name)).length
    // The refusal is remembered, so the sweep doesn't ask about b at each round.
    expect(statusOf('b')).toBe(1)
  })

  it('prepares no film that was deleted while it waited for its turn', async () => {
    const { operations } = createLibrary()
    const [a, b] = [film('a.mp4'), film('b.mp4')]
    // Holds the preparation of A open, which keeps B waiting while it is deleted.
    const first = Promise.withResolvers<void>()
    answers['search.index'] = ({ media_path }) => ({ local_video_id: media_path === a ? 'A' : 'B', chunks: 3 })
    answers['search.visual_prewarm'] = () => first.promise
    await operations.searchIndex(call, a)
    await operations.searchIndex(call, b)
    await operations.searchDeleteLocalVideo(call, 'B')
    first.resolve()
    // The preparations are counted only after the second event, so that the turn of B is not
    // judged too early.
    await expect.poll(() => news.filter(([event]) => event === 'onLibraryChanged').length).toBe(2)
    expect(calls.filter(([method]) => method === 'search.visual_prewarm')).toHaveLength(1)
  })

  it('goes on after a restart with the films that were interrupted', async () => {
    writeList([entry('a', film('a'), 'indexing'), entry('gone', '/gone', 'indexing'), entry('c', film('c'))])
    // Just the film that was interrupted and is still on the disk is prepared. The one that is
    // gone keeps its status, and the completed one is left alone.
    await createLibrary().resumeInterruptedIndexing()
    expect(calls.map(([, params]) => params.local_video_id)).toEqual(['a'])
    expect(stored()).toMatchObject([{ status: 'completed' }, { status: 'indexing' }, { status: 'completed' }])
  })
})

it('opens only web addresses in the browser', async () => {
  const { operations } = createLibrary()
  await operations.searchOpenExternal(call, 'https://example.com/a b')
  // The browser gets the address as the URL parser writes it, with the space as `%20`.
  expect(platform.callsTo('shell.openExternal')).toEqual([['https://example.com/a%20b']])
  for (const address of ['file:///etc/passwd', 'about:blank', 'javascript:alert(1)', 'example.com', '']) {
    await expect(operations.searchOpenExternal(call, address)).rejects.toThrow('브라우저로 열 수 없는 주소예요.')
  }
})

it('hands nothing to the downloader that it could take for an option', async () => {
  const { operations } = createLibrary()
  // The operations are taken off their object and called bare, which works because none of them
  // uses `this`.
  for (const search of [operations.searchByUrl, operations.searchVisualByUrl, operations.searchSubscribeChannel]) {
    await expect(search(call, '--exec=reboot')).rejects.toThrow('주소')
  }
  // The refusal has to come before the runner is called, not from its answer.
  expect(calls).toEqual([])
})

it('tells a deleted video from a platform that does not answer', async () => {
  // Builds a library around each fake `fetch`, so one answer can't influence the next.
  const status = (request: typeof fetch) =>
    createLibrary(undefined, request).operations.searchYoutubeStatus(call, 'a&b')
  const asked: unknown[] = []
  const answer = (body: string, code: number) => async (url: unknown) => {
    asked.push(url)
    return new Response(body, { status: code })
  }
  expect(await status(answer('{"title":"제목"}', 200))).toEqual({ alive: true, title: '제목' })
  // A page that is not JSON still came with status 200: the video is there, and just its title is
  // unknown.
  expect(await status(answer('<html>', 200))).toEqual({ alive: true, title: null })
  expect(await status(answer('', 404))).toEqual({ alive: false, title: null })
  expect(await status(answer('', 429))).toEqual({ alive: null, title: null })
  expect(await status(answer('', 503))).toEqual({ alive: null, title: null })
  expect(await status(() => Promise.reject(new TypeError('fetch failed')))).toEqual({ alive: null, title: null })
  // The ampersand has to be encoded, or it would end the `url` parameter after `a`.
  expect(asked[0]).toBe('https://www.youtube.com/oembed?url=a%26b&format=json')
})
