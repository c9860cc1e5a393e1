// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import type { MonitorMatch } from '../../common/monitor/monitor-records.ts'
import { appEvents, onAppEvent } from '../kit/app-events.ts'
import { ConfirmProvider } from '../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import ClassicHistoryPage from './history/classic-history-page.tsx'
import ClassicMonitorPage from './monitor/classic-monitor-page.tsx'
import { matchesOf, remakeModeFor } from './monitor/match-sections.ts'

let page: MountedForTest | undefined
afterEach(async () => {
  await page?.unmount()
})
const shown = () => document.body.textContent ?? ''

const entry = (id: string, status: string, draft_paths?: readonly string[]) => ({
  id,
  status,
  title: `작업 ${id}`,
  mode: 'B',
  source_url: '',
  short_count: 2,
  cut_count: 9,
  created_at: '',
  updated_at: '2026-03-07T00:05:00Z',
  ...(draft_paths && { draft_paths }),
})

test('earlier work is reopened, and goes only when the user means it', async () => {
  let entries = [entry('a', 'editing'), entry('b', 'completed', ['/d']), entry('c', 'completed'), entry('d', 'failed')]
  const onResume = vi.fn()
  const { desktop, calls } = createDesktopDouble({
    historyList: () => entries,
    historyLoad: (id) => (id === 'b' ? { entry: entries[1], analysis: {}, edits: {} } : null),
    historyDeleteMany: (ids) => {
      entries = entries.filter(({ id }) => !ids.includes(id))
      return ids.length
    },
  })
  page = await mountForTest(
    <ConfirmProvider>
      <ClassicHistoryPage onStartNew={() => undefined} onResume={onResume} />
    </ConfirmProvider>,
    desktop,
  )
  expect(
    [...document.querySelectorAll('article')].map((card) => card.querySelector('div button')?.textContent),
  ).toEqual(['이어서 편집', '다시 편집', '삭제', '삭제'])
  await press(findByText('button', '이어서 편집'))
  expect(shown()).toContain('세션을 불러올 수 없어요 (파일이 삭제됐을 수 있어요).')
  await press(findByText('button', '다시 편집'))
  expect(onResume).toHaveBeenCalledOnce()

  const all = document.querySelector<HTMLInputElement>('label input')
  await press(findByText('input', '작업 a 선택'))
  await press(findByText('input', '작업 c 선택'))
  expect([all?.checked, all?.indeterminate]).toEqual([false, true])
  await press(findByText('button', '선택 삭제'))
  expect(shown()).toContain('선택한 2개를 정말 삭제할까요?')
  await press(findByText('button', '취소'))
  expect(shown()).toContain('2개 선택됨')
  await press(findByText('button', '선택 삭제'))
  await press(findByText('[role="alertdialog"] button', '삭제'))
  expect(calls.filter(([name]) => name === 'historyDeleteMany')).toEqual([['historyDeleteMany', ['a', 'c']]])
  expect(shown()).toContain('0개 선택됨')
})

test('a history that cannot be read is not called empty, and a slow entry calls nobody back', async () => {
  const opened = Promise.withResolvers<unknown>()
  const historyList = vi.fn<() => unknown>(() => Promise.reject(new Error('열 수 없어요')))
  const { desktop } = createDesktopDouble({ historyList, historyLoad: () => opened.promise })
  const onResume = vi.fn()
  const history = (
    <ConfirmProvider>
      <ClassicHistoryPage onStartNew={() => undefined} onResume={onResume} />
    </ConfirmProvider>
  )
  page = await mountForTest(history, desktop)
  expect(shown()).toContain('열 수 없어요')
  expect(shown()).not.toContain('아직 만든 결과물이 없어요')
  await page.unmount()

  historyList.mockReturnValue([entry('a', 'editing')])
  page = await mountForTest(history, desktop)
  await press(findByText('button', '이어서 편집'))
  await page.render(null)
  await act(async () => opened.resolve({ entry: entry('a', 'editing'), analysis: {}, edits: {} }))
  expect(onResume).not.toHaveBeenCalled()
})

const match = (videoId: string, facts: Partial<MonitorMatch> = {}): MonitorMatch => ({
  videoId,
  url: `https://youtu.be/${videoId}`,
  title: `영상 ${videoId}`,
  channelId: 'UC1',
  channelTitle: '골목',
  thumbnailUrl: '',
  viewCount: 10,
  publishedAt: '',
  durationSec: 60,
  matchedAt: 1,
  status: 'discovered',
  matchedRule: { form: 'shorts', withinDays: 30, minViews: 0 },
  todoAt: null,
  remadeAt: null,
  ...facts,
})

test('found videos stand in order; only a known length makes a short', () => {
  const found = [match('low'), match('high', { viewCount: 20 }), match('new', { matchedAt: 2, durationSec: 181 })]
  const ids = (shortsOnly: boolean) => matchesOf(found, 'discovered', shortsOnly).map(({ videoId }) => videoId)
  expect([ids(false), ids(true)]).toEqual([
    ['new', 'high', 'low'],
    ['high', 'low'],
  ])
  expect([0, 300, 301].map((durationSec) => remakeModeFor({ durationSec }))).toEqual(['B', 'C', 'B'])
})

test('the monitor page moves what was picked, and keeps its lists while the server is away', async () => {
  let matches = [match('a'), match('b'), match('c')]
  const config = {
    channels: [{ id: 'UC1', title: '골목', thumbnailUrl: '' }],
    criteria: [],
    schedules: [],
    lastCheckAt: null,
  }
  const { desktop, emit } = createDesktopDouble({
    monitorGetConfig: () => config,
    monitorGetMatches: () => ({ matches, revision: 1, newCount: 3 }),
    getYoutubeDataApiKey: () => null,
    monitorMarkSeen: () => undefined,
    monitorAddChannel: () => ({ status: 'already_exists', channel: config.channels[0] }),
    monitorSetMatchStatus: (ids, status) => {
      matches = matches.map((one) => (ids.includes(one.videoId) ? { ...one, status } : one))
      return { matches, revision: 2, newCount: 0 }
    },
  })
  const onRemake = vi.fn()
  page = await mountForTest(
    <ClassicMonitorPage owner="me@example.com" onOpenSettings={() => undefined} onRemake={onRemake} />,
    desktop,
  )
  expect(shown()).toContain('YouTube Data API 키가 필요합니다.')
  await typeInto(findByText('input', '채널 URL 또는 @핸들'), '@golmok')
  await press(findByText('button', '추가'))
  expect(shown()).toContain('이미 등록된 채널입니다: 골목')

  await press(findByText('button', '영상 a 선택'))
  await press(findByText('button', '영상 c 선택'))
  await press(findByText('button', '작업 리스트에 추가'))
  expect(findByText('button', '작업 예정2').getAttribute('aria-pressed')).toBe('true')
  await press(findByText('button', '리메이크'))
  expect(onRemake).toHaveBeenCalledWith('https://youtu.be/a', 'C')

  const news = { since: 2, revision: 3, changed: [], gone: ['b'] }
  const nothing = { config: { ...config, channels: [] }, matches: news, newCount: 0, checkedAt: 0 }
  await act(async () => emit('onMonitorUpdate', { ...nothing, owner: 'me@example.com', available: false }))
  expect(shown()).toContain('등록 채널 (1)')
  await act(async () => emit('onMonitorUpdate', { ...nothing, owner: 'me@example.com', available: true }))
  expect(shown()).toContain('등록 채널 (0)')
})

test('the monitor page opened without a connection finds its videos once there is one', async () => {
  let isConnected = false
  const answer = (value: unknown) => () => (isConnected ? value : Promise.reject(new Error('fetch failed')))
  const config = { channels: [], criteria: [], schedules: [], lastCheckAt: null }
  const { desktop, emit } = createDesktopDouble({
    monitorGetConfig: answer(config),
    monitorGetMatches: answer({ matches: [match('a')], revision: 4, newCount: 1 }),
    getYoutubeDataApiKey: () => 'key',
    monitorMarkSeen: () => undefined,
  })
  page = await mountForTest(
    <ClassicMonitorPage owner="me@example.com" onOpenSettings={() => undefined} onRemake={() => undefined} />,
    desktop,
  )
  expect(shown()).toContain('인터넷 연결')
  isConnected = true
  const matches = { since: 4, revision: 4, changed: [], gone: [] }
  const news = { owner: 'me@example.com', available: true, config, matches, newCount: 1, checkedAt: 0 }
  await act(async () => emit('onMonitorUpdate', news))
  expect(shown()).toContain('영상 a')

  // A refusal is told where the user is, not only at the top of the page.
  const toasts: unknown[] = []
  const leave = onAppEvent(appEvents.localToast, (toast) => toasts.push(toast))
  await press(findByText('button', '작업 추가'))
  leave()
  expect(toasts).toMatchObject([{ kind: 'error', text: expect.stringMatching(/[가-힣]/) }])
})
