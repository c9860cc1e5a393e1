// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { runAccountResets } from '../kit/account-resets.ts'
import { createDesktopDouble } from '../kit/desktop-double.ts'
import { filmForTests } from './films-for-tests.ts'
import { relinkFilm, resumeIndexBatch, runIndexBatch, sourceIndexStatus, stopIndexBatch } from './index-batch.ts'
import { batchNotesText, busyText, classicWords, officeWords } from './library-words.ts'

beforeEach(() => {
  runAccountResets()
})

const known = [
  filmForTests('/films/1화.mp4'),
  filmForTests('/films/2화.mp4', { status: 'indexing' }),
  filmForTests('/films/3화.mp4', { status: 'failed' }),
]
const notes = (words = officeWords) => {
  const left = sourceIndexStatus.get().notes
  return left && batchNotesText(left, words)
}

it('takes in what is missing, one film after the other, and says what was left undone', async () => {
  let atWork = 0
  const { desktop, calls } = createDesktopDouble({
    searchListLibrary: () => known,
    searchIndex: async (path) => {
      atWork += 1
      expect(atWork).toBe(1)
      await Promise.resolve()
      atWork -= 1
      if (path.includes('4화')) throw new Error('소리가 없어요')
      return { local_video_id: path, chunks: 1 }
    },
  })
  const paths = ['1화', '2화', '3화', '4화', '5화'].map((name) => `/films/${name}.mp4`)
  const batch = runIndexBatch(desktop, paths)
  // The window has room for one batch.
  await expect(runIndexBatch(desktop, ['/films/6화.mp4'])).rejects.toThrow('끝난 뒤 다시 맡겨 주세요')
  await batch
  expect(calls.filter(([name]) => name === 'searchIndex').map(([, path]) => path)).toEqual(paths.slice(2))
  expect(sourceIndexStatus.get()).toMatchObject({ busy: false, batch: null, done: { total: 2, name: '5화.mp4' } })
  expect(notes()).toBe('2개 이미 인덱싱됨(건너뜀) · 1개 실패 — 4화.mp4: 소리가 없어요')

  await runIndexBatch(desktop, paths.slice(0, 2))
  expect(notes(classicWords)).toBe('선택한 2개 파일은 이미 분석됐거나 진행 중입니다.')
})

it('shows the news of its own film only, and drops the batch with the account', async () => {
  const films: { readonly run: string; readonly done: () => void }[] = []
  const { desktop, calls, emit } = createDesktopDouble({
    searchListLibrary: () => [],
    runnerCancel: () => ({ requested: true }),
    searchIndex: (_path, run) =>
      new Promise((resolve) => {
        films.push({ run: run?.run_token ?? '', done: () => resolve({ local_video_id: '1', chunks: 1 }) })
      }),
  })
  const batch = runIndexBatch(desktop, ['/films/1화.mp4', '/films/2화.mp4'])
  await Promise.resolve()
  await Promise.resolve()
  const [film] = films
  const news = { job_id: 'search_index', stage: 'analyze', detail: '소리 읽는 중' }
  emit('onProgress', { ...news, percent: 41.6, run_token: film?.run ?? '' })
  emit('onProgress', { ...news, percent: 90, run_token: 'somebody-else' })
  expect(busyText(sourceIndexStatus.get(), officeWords)).toBe('1/2 · 1화.mp4 · 소리 읽는 중 42%')

  runAccountResets()
  film?.done()
  await batch
  expect(calls).toContainEqual(['runnerCancel', film?.run])
  expect(films).toHaveLength(1)
  expect(sourceIndexStatus.get()).toMatchObject({ busy: false, done: null })
})

it('goes on with the films that nobody had analysed when the page went away', async () => {
  const taken: string[] = []
  const { desktop } = createDesktopDouble({
    searchListLibrary: () => [],
    runnerCancel: () => ({ requested: true }),
    searchIndex: async (path) => {
      taken.push(path)
      // The page goes away during the second film.
      if (taken.length === 2) runAccountResets()
      return { local_video_id: path, chunks: 1 }
    },
  })
  await runIndexBatch(desktop, ['/1화.mp4', '/2화.mp4', '/3화.mp4'])
  await resumeIndexBatch(desktop)
  await resumeIndexBatch(desktop)
  expect(taken).toEqual(['/1화.mp4', '/2화.mp4', '/2화.mp4', '/3화.mp4'])
  expect(notes()).toBeNull()
})

it('leaves for good what the user has stopped, until they hand it in again', async () => {
  const taken: string[] = []
  const { desktop } = createDesktopDouble({
    searchListLibrary: () => [],
    runnerCancel: () => ({ requested: true }),
    searchIndex: async (path) => {
      taken.push(path)
      if (taken.length > 1) return { local_video_id: path, chunks: 1 }
      stopIndexBatch()
      throw new Error('cancelled by user')
    },
  })
  await runIndexBatch(desktop, ['/1화.mp4', '/2화.mp4'])
  await resumeIndexBatch(desktop)
  expect([sourceIndexStatus.get().busy, taken]).toEqual([false, ['/1화.mp4']])
  await runIndexBatch(desktop, ['/1화.mp4'])
  expect([taken.slice(1), notes()]).toEqual([['/1화.mp4'], null])
})

it('leaves films that wait from before alone when others are stopped', async () => {
  const taken: string[] = []
  const { desktop } = createDesktopDouble({
    searchListLibrary: () => [],
    runnerCancel: () => ({ requested: true }),
    searchIndex: async (path) => {
      taken.push(path)
      // The application ends during the first film, and the user stops the second.
      if (taken.length === 1) runAccountResets()
      if (taken.length === 2) stopIndexBatch()
      return { local_video_id: path, chunks: 1 }
    },
  })
  await runIndexBatch(desktop, ['/1화.mp4'])
  await runIndexBatch(desktop, ['/2화.mp4'])
  await resumeIndexBatch(desktop)
  expect(taken).toEqual(['/1화.mp4', '/2화.mp4', '/1화.mp4'])
})

it('can stop a film that was handed in while a stopped one still ended', async () => {
  const ends: (() => void)[] = []
  const { desktop, calls } = createDesktopDouble({
    searchListLibrary: () => [],
    runnerCancel: () => ({ requested: true }),
    searchIndex: () =>
      new Promise((_, fail) => {
        ends.push(() => fail(new Error('cancelled by user')))
      }),
  })
  const first = runIndexBatch(desktop, ['/1화.mp4'])
  await vi.waitFor(() => expect(ends).toHaveLength(1))
  stopIndexBatch()
  const second = runIndexBatch(desktop, ['/2화.mp4'])
  await vi.waitFor(() => expect(ends).toHaveLength(2))
  ends[0]?.()
  await first
  stopIndexBatch()
  expect(calls.filter(([name]) => name === 'runnerCancel')).toHaveLength(2)
  ends[1]?.()
  await second
})

it('says why a moved film could not be connected again', async () => {
  const { desktop } = createDesktopDouble({
    searchReindex: () => {
      throw new Error('읽을 수 없는 파일이에요')
    },
  })
  await relinkFilm(desktop, 'old', '/films/1화.mp4')
  expect([sourceIndexStatus.get().busy, notes()]).toEqual([false, '읽을 수 없는 파일이에요'])
})
