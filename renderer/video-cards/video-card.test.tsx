// @vitest-environment happy-dom

import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test, vi } from 'vitest'
import type { HubItem } from '../../common/monitor/hub-item.ts'
import type { MonitoredChannel } from '../../common/monitor/monitor-records.ts'
import type { ReferenceItem } from '../../common/references/reference-records.ts'
import { findByText, mountForTest, press } from '../kit/mount-for-test.tsx'
import { VideoCard, type VideoCardActions } from './video-card.tsx'

const now = Date.UTC(2026, 11, 23, 3)
const hour = 3_600_000

const collected: HubItem = {
  id: 'abcdefghijk',
  src: 'channel',
  fav: false,
  form: 'shorts',
  country: '',
  score: null,
  status: 'todo',
  title: '냉장고를 여는 강아지',
  note: '',
  views: '6만',
  dur: '0:30',
  tags: [],
  url: 'https://example.org/abcdefghijk',
  videoId: 'abcdefghijk',
  channelTitle: '댕댕이',
  channelId: 'UCdog',
  age: '오늘',
  viewCount: 60_000,
  publishedMs: now - 2 * hour,
  durationSec: 30,
}

/**
 * The cast is needed because just these fields are filled in; subscriberCount is what the last of
 * the four figures is divided by.
 */
const channel = { id: 'UCdog', title: '댕댕이', thumbnailUrl: '', subscriberCount: 5_000 } as MonitoredChannel

/**
 * Each call makes new mocks, so no test sees the calls of another.
 */
function doubleActions(): VideoCardActions {
  return {
    open: vi.fn(),
    openChannel: vi.fn(),
    openMenu: vi.fn(),
    toggleFavorite: vi.fn(),
    enter: vi.fn(),
    leave: vi.fn(),
    toggleSound: vi.fn(),
  }
}

/**
 * Spread first in each card, so that props written after it win, as marksOwn and preview do below.
 */
const usual = { favorite: false, showsChannel: true, marksOwn: false, preview: 'none', now } as const

/**
 * Measure puts its value in a b right after a small. Just the last four matches count, whatever
 * else on the card has that shape.
 */
const measures = (container: HTMLElement) =>
  [...container.querySelectorAll('small + b')].slice(-4).map((value) => value.textContent)

// The figures are views, views an hour, a label for the speed, and views per subscriber. 60,000
// views in 2 hours make 3만 an hour, and over 5,000 subscribers 12배. Without a publish time or
// views the speed and its label are dashes, while the last figure stays.
test.each([
  ['a fast short', collected, ['6만', '3만', '떡상', '12배']],
  ['no publish time', { ...collected, publishedMs: 0 }, ['6만', '—', '—', '12배']],
  ['nobody has watched', { ...collected, viewCount: 0, views: '0' }, ['0', '—', '—', '0.0배']],
  // Long by its length, whatever it is filed as: ten times the speed of a usual long video.
  [
    'a long one',
    { ...collected, durationSec: 200, viewCount: 3_000, views: '3,000' },
    ['3,000', '1,500', '떡상', '0.6배'],
  ],
])('the four figures of %s', async (_what, item, figures) => {
  const page = await mountForTest(<VideoCard {...usual} item={item} channel={channel} actions={doubleActions()} />)
  expect(measures(page.container)).toEqual(figures)
  // The badge follows the length: form stays shorts in every row, yet the one of 200 seconds is
  // called 롱폼.
  expect(page.container.textContent?.includes('롱폼')).toBe(item.durationSec === 200)
  await page.unmount()
})

test('the parts of a card lead to different places', async () => {
  const actions = doubleActions()
  const saved: HubItem = { ...collected, src: 'direct', origin: 'mine', ref: { id: 'r1' } as ReferenceItem }
  const rightClick = () =>
    findByText('button', saved.title).dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, clientX: 7 }))
  const page = await mountForTest(<VideoCard {...usual} item={collected} channel={channel} actions={actions} />)
  // The button's text runs together: the avatar's first letter 댕, the title 댕댕이 and the subscriber
  // count.
  await press(findByText('button', '댕댕댕이5,000'))
  expect(actions.openChannel).toHaveBeenCalledWith(channel)
  // The collected item gets no menu; the saved one below, with its src, origin and ref, does.
  rightClick()
  expect(actions.openMenu).not.toHaveBeenCalled()

  await page.render(<VideoCard {...usual} item={saved} marksOwn actions={actions} />)
  expect(page.container.textContent).toContain('내 영상')
  await press(findByText('button', '즐겨찾기'))
  expect(actions.toggleFavorite).toHaveBeenCalledWith(saved)
  rightClick()
  expect(actions.openMenu).toHaveBeenCalledWith(saved, { x: 7, y: 0 })
  // Checked before the title is pressed: neither the channel, the favorite button nor the right
  // clicks may open the video.
  expect(actions.open).not.toHaveBeenCalled()
  await press(findByText('button', saved.title))
  expect(actions.open).toHaveBeenCalledWith(saved)
  await page.unmount()
})

test('a preview plays the video itself, with the sound that the user chose', () => {
  const html = renderToStaticMarkup(
    <VideoCard {...usual} item={{ ...collected, videoId: 'a/b?c' }} preview="silent" actions={doubleActions()} />,
  )
  // The slash and question mark of the id have to be escaped, or they would cut the path short.
  // The ampersand appears as an entity because this is HTML.
  expect(html).toContain('/embed/a%2Fb%3Fc?autoplay=1&amp;mute=1')
})
