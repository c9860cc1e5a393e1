// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, test } from 'vitest'
import { findByText } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import HotClipPanel from './hot-clip-panel.tsx'

afterEach(() => localStorage.clear())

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

test('a tab without a category offers the folders of the pool and the charts, and never one under the name of another', async () => {
  const desk = await openDeskForTests('hotclip', HotClipPanel, {
    monitorGetConfig: () => ({ channels: [] }),
    hotclipPool: () => ({
      videos: [video('개', 'UCdog'), video('고양이', 'UCcat')],
      fetchedAt: Date.now(),
      channels: 2,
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
