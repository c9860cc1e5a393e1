// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { LeftOrder, Order } from '../../common/orders/orders.ts'
import { AccountPreference } from '../kit/account/account-preference.ts'
import { enterAccount } from '../kit/account/account-resets.ts'
import { openOfficeForTests } from '../office/actions/office-for-tests.ts'
import { filmForTests } from './films-for-tests.ts'
import { relinkFilm, runIndexBatch, sourceIndexStatus, stopIndexBatch } from './index-batch.ts'
import { batchNotesText, busyText, classicWords, officeWords } from './library-words.ts'

beforeEach(() => enterAccount('kim'))
afterEach(() => enterAccount('signed-out'))

const known = [
  filmForTests('/films/1화.mp4'),
  filmForTests('/films/2화.mp4', { status: 'indexing' }),
  filmForTests('/films/3화.mp4', { status: 'failed' }),
]
const notes = (words = officeWords) => {
  const left = sourceIndexStatus.get().notes
  return left && batchNotesText(left, words)
}

/** A library that analyses a film when the test says so. */
function openLibrary(left: readonly LeftOrder[] = [], status = 'valid') {
  const films: { readonly path: string; readonly run: string; readonly end: (failure?: string) => void }[] = []
  const orders = new Map<string, Order>()
  const office = openOfficeForTests({
    searchListLibrary: () => [],
    accountSession: () => ({ status }),
    ordersLeft: () => left,
    orderOpen: (order) => void orders.set(order.id, order),
    orderEnd: (id) => void orders.delete(id),
    searchIndex: (path, run) =>
      new Promise((resolve, reject) => {
        const end = (failure?: string) =>
          failure ? reject(new Error(failure)) : resolve({ local_video_id: path, chunks: 1 })
        films.push({ path, run: run?.run_token ?? '', end })
      }),
  })
  return { ...office, films, orders, paths: () => films.map(({ path }) => path) }
}

it('takes in what is missing, one film after the other, and says what was left undone', async () => {
  let atWork = 0
  const { desktop, calls } = openOfficeForTests({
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

it('shows the news of its own film only, and drops the batch with the account, which finds it again', async () => {
  const { desktop, calls, emit, films, orders } = openLibrary()
  void runIndexBatch(desktop, ['/films/1화.mp4', '/films/2화.mp4'])
  await vi.waitFor(() => expect(films).toHaveLength(1))
  const news = { job_id: 'search_index', stage: 'analyze', detail: '소리 읽는 중' }
  emit('onProgress', { ...news, percent: 41.6, run_token: films[0]?.run ?? '' })
  emit('onProgress', { ...news, percent: 90, run_token: 'somebody-else' })
  expect(busyText(sourceIndexStatus.get(), officeWords)).toBe('1/2 · 1화.mp4 · 소리 읽는 중 42%')
  enterAccount('lee')
  films[0]?.end()
  expect(sourceIndexStatus.get()).toMatchObject({ busy: false, done: null })
  expect([films.length, calls.filter(([name]) => name === 'runnerCancel')]).toEqual([1, []])

  enterAccount('kim')
  const next = openLibrary([...orders.values()].map((order) => ({ order, isCutOff: false })))
  await vi.waitFor(() => expect(next.films).toHaveLength(1))
  expect(next.films[0]).toMatchObject({ path: '/films/1화.mp4', run: films[0]?.run })
})

it('goes on with the missing films on the next page, each under its own run token, and tells what failed before', async () => {
  const { desktop, films, orders } = openLibrary()
  void runIndexBatch(desktop, ['/1화.mp4', '/2화.mp4', '/3화.mp4'])
  await vi.waitFor(() => expect(films).toHaveLength(1))
  films[0]?.end('소리가 없어요')
  await vi.waitFor(() => expect(films).toHaveLength(2))
  const left = [...orders.values()].map((order) => ({ order, isCutOff: false }))
  enterAccount('lee')
  enterAccount('kim')
  const next = openLibrary(left)
  await vi.waitFor(() => expect(next.films).toHaveLength(1))
  expect(next.films[0]?.run).toBe(films[1]?.run)
  next.films[0]?.end()
  await vi.waitFor(() => expect(next.paths()).toEqual(['/2화.mp4', '/3화.mp4']))
  next.films[1]?.end()
  await vi.waitFor(() => expect(next.orders.size).toBe(0))
  expect([sourceIndexStatus.get().busy, notes()]).toEqual([false, '1개 실패 — 1화.mp4: 소리가 없어요'])
})

it('goes on after a restart as soon as the account is confirmed, and lets others go first', async () => {
  const facts = { paths: ['/1화.mp4'], replaced: '', state: 'begun', failures: [] } as const
  const order = { id: 'run-of-before', kind: 'indexing', member: 'library', startedAt: 1, facts } as const
  const { desktop, emit, context, films, orders, paths } = openLibrary([{ order, isCutOff: true }], 'unvalidated')
  await vi.waitFor(() => expect(orders.size).toBe(1))
  void runIndexBatch(desktop, ['/2화.mp4'])
  await vi.waitFor(() => expect(paths()).toEqual(['/2화.mp4']))
  emit('onAccountSession', context.session())
  films[0]?.end()
  await vi.waitFor(() => expect(paths()).toEqual(['/2화.mp4', '/1화.mp4']))
})

it('takes over the films that an earlier version had waiting', async () => {
  const waiting = new AccountPreference('kestrelby:films-to-take-in')
  waiting.writeJson(['/1화.mp4'])
  const { paths, films, orders } = openLibrary()
  await vi.waitFor(() => expect(paths()).toEqual(['/1화.mp4']))
  films[0]?.end()
  await vi.waitFor(() => expect(orders.size).toBe(0))
  expect(waiting.read()).toBeNull()
})

it('leaves for good what the user has stopped, and can stop what they hand in while that still ends', async () => {
  const { desktop, calls, films, orders } = openLibrary()
  const first = runIndexBatch(desktop, ['/1화.mp4', '/2화.mp4'])
  await vi.waitFor(() => expect(films).toHaveLength(1))
  stopIndexBatch(desktop)
  expect([sourceIndexStatus.get().busy, orders.size]).toEqual([false, 0])
  void runIndexBatch(desktop, ['/1화.mp4'])
  await vi.waitFor(() => expect(films).toHaveLength(2))
  films[0]?.end('cancelled by user')
  await first
  stopIndexBatch(desktop)
  expect(calls.filter(([name]) => name === 'runnerCancel')).toEqual(films.map(({ run }) => ['runnerCancel', run]))
  expect([films.length, orders.size, notes()]).toEqual([2, 0, null])
})

it('says why a moved film could not be connected again', async () => {
  const { desktop } = openOfficeForTests({
    searchReindex: () => {
      throw new Error('읽을 수 없는 파일이에요')
    },
  })
  await relinkFilm(desktop, 'old', '/films/1화.mp4')
  expect([sourceIndexStatus.get().busy, notes()]).toEqual([false, '읽을 수 없는 파일이에요'])
})
