// @vitest-environment happy-dom
import { act } from 'react'
import { expect, test, vi } from 'vitest'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { findByText, press } from '../../../kit/mount-for-test.tsx'
import { preferences } from '../../../kit/saving/preferences.ts'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import HotClipPanel from './hot-clip-panel.tsx'

const video = (videoId: string, channelId: string) => ({
  videoId,
  url: '',
  title: videoId,
  thumbnailUrl: '',
  channelThumbnailUrl: '',
  viewCount: 60_000,
  durationSec: 300,
  publishedAt: '2026-12-20T00:00:00Z',
  channelId,
  channelTitle: '',
  regionCode: '',
  subscriberCount: null,
})

const choose = (label: string, value: string) =>
  act(async () => {
    const field = [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label))
    const select = field?.querySelector('select')
    if (!select) throw new Error(`no choice ${label}`)
    select.value = value
    select.dispatchEvent(new Event('change', { bubbles: true }))
  })

test('a list that couldn’t be had is asked for again at a press', async () => {
  preferences.write('kivra.hotclipRegion.v4', 'GB')
  let isConnected = false
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    youtubeTrending: () => (isConnected ? [video('개', 'UCdog')] : Promise.reject(new Error('fetch failed'))),
  })
  expect(desk.text()).toContain('인터넷 연결이 끊겨서')
  isConnected = true
  await press(findByText('button', '다시 받아오기'))
  expect(document.querySelector('article')?.textContent).toContain('개')
  await desk.close()
})

test('a link that can’t be copied is told once', async () => {
  preferences.write('kivra.hotclipRegion.v4', 'GB')
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('denied'))
  const toasts: unknown[] = []
  const endToasts = onAppEvent(appEvents.localToast, (toast) => toasts.push(toast))
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    youtubeTrending: () => [video('개', 'UCdog')],
  })
  await press(findByText('button', '영상 링크 복사'))
  expect([desk.text(), toasts]).toEqual([expect.stringContaining('링크를 복사하지 못했어요.'), []])
  endToasts()
  write.mockRestore()
  await desk.close()
})

test('a tab without a category offers the folders of the pool and the charts, and never one under the name of another', async () => {
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    hotclipPool: () => ({
      videos: [video('개', 'UCdog'), video('고양이', 'UCcat')],
      fetchedAt: Date.now(),
      channels: 2,
      lastError: 'hotclip hotclip_feed: http 503 Service Unavailable',
      folders: [{ id: 'f', title: '동물', owner: '하늘', owned: true }],
      channelFolder: { UCcat: ['f'] },
    }),
    youtubeTrending: (region) => {
      if (region === 'JP') throw new Error('YouTube API 키가 없어요')
      return [video(`chart ${region}`, 'UC')]
    },
  })
  const titles = () =>
    [...document.querySelectorAll('article [aria-label]')].map((one) => one.getAttribute('aria-label'))
  expect(titles()).toContain('개')
  expect(desk.text()).toContain('새로 못 받아오는 중: 서버가 잠깐 말썽이에요')
  await choose('묶음', 'POOL:f')
  expect(desk.text()).toContain('우리 채널 · 동물')
  expect([titles().includes('고양이'), titles().includes('개')]).toEqual([true, false])
  await choose('보기', 'ALL')
  expect(titles()).toContain('chart KR')
  await choose('나라', 'JP')
  expect(desk.text()).toContain('Hadric 개발자 페이지에서 등록하실 수 있습니다.')
  expect(titles()).toEqual([])
  expect(findByText('h2', '일본')).toBeTruthy()
  await desk.close()
})

test('what was asked for beyond the first videos stays while the platform answers about them', async () => {
  preferences.write('kivra.hotclipRegion.v4', 'JP')
  const answers: (() => void)[] = []
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    youtubeTrending: () =>
      Array.from({ length: 150 }, (_, index) => ({ ...video(`v${index}`, 'UC'), durationSec: 60 })),
    videoProbeForm: () => new Promise((resolve) => answers.push(() => resolve('shorts'))),
  })
  const count = () => document.querySelectorAll('article').length
  await press(findByText('button', '더 보기 (100/150)'))
  expect([answers.length, count()]).toEqual([8, 150])
  await act(async () => {
    for (const answer of answers.splice(0)) answer()
  })
  expect([answers.length, count()]).toEqual([8, 150])
  await desk.close()
})

test('whoever has gone to another desk hears there that a channel couldn’t be saved', async () => {
  preferences.write('kivra.hotclipRegion.v4', 'BR')
  const refusal = Promise.withResolvers<never>()
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    youtubeTrending: () => [video('개', 'UCdog')],
    monitorGetHubState: () => refusal.promise,
  })
  const toasts: unknown[] = []
  const leave = onAppEvent(appEvents.localToast, (toast) => toasts.push(toast))
  await press(findByText('button', 'Kivra한테 채널 저장'))
  await desk.close()
  refusal.reject(new Error('fetch failed'))
  await expect.poll(() => toasts).toMatchObject([{ kind: 'error', text: expect.stringContaining('Kivra 저장 실패') }])
  leave()
})
