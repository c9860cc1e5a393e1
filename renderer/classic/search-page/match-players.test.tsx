// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { findByText, mountForTest, press } from '../../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { pieceOf } from '../../production/matching/search-results-for-tests.ts'
import { EmbedMatchPlayer } from './embed-match-player.tsx'
import { LocalMatchPlayer } from './local-match-player.tsx'

// Follows one player through its life: the first address, a message from a foreign origin, one
// from its own, a seek and the way back.
it('starts the shared video at the match, and believes only its player about the length', async () => {
  const segment = pieceOf([0, 4], { source: 'shared', video_id: 'a&b', original_range: [12.7, 18], confidence: 0.9 })
  const player = await mountForTest(<EmbedMatchPlayer segment={segment} />)
  const frame = player.container.querySelector('iframe')
  const address = () => new URL(frame?.src ?? '')
  // The ampersand in the id has to be encoded in the path, and the start of 12.7 is cut to 12.
  expect([address().pathname, address().searchParams.get('start')]).toEqual(['/embed/a%26b', '12'])
  // Both calls name the iframe's own window as the source, so the origin alone decides whether the
  // message counts.
  const say = (origin: string, duration: number) =>
    act(async () => {
      const data = JSON.stringify({ info: { duration, currentTime: 13 } })
      window.dispatchEvent(new MessageEvent('message', { origin, data, source: frame?.contentWindow ?? null }))
    })
  await say('https://elsewhere.example', 5)
  // The foreign length of 5 was ignored, so the labels are still the match's 0:12 and 0:18, run
  // together by textContent. With 600 accepted they become 0:00 and 10:00.
  expect(player.container.textContent).toContain('0:120:18')
  await say(address().origin, 600)
  expect(player.container.textContent).toContain('0:0010:00')

  const timeline = player.container.querySelector<HTMLElement>('[title="클릭해서 그 지점으로 이동"]')
  if (!timeline) throw new Error('no timeline')
  // The test sets the box by hand, as there is no real layout: left 100, width 200. A click at 200
  // is halfway, which is second 300 of 600.
  timeline.getBoundingClientRect = () => new DOMRect(100, 0, 200, 10)
  await act(async () => timeline.dispatchEvent(new MouseEvent('click', { clientX: 200, bubbles: true })))
  expect(address().searchParams.get('start')).toBe('300')
  await press(findByText('button', '↩ 매치 지점(0:12)으로'))
  expect(address().searchParams.get('start')).toBe('12')
  await player.unmount()
})

it.each([
  ['missing_file', '파일을 찾을 수 없음(이동/삭제됨)'],
  ['not_found', '원본을 찾을 수 없음'],
] as const)('says so when the film is gone: %s', async (error, text) => {
  // The reply has an error and no url. Comparing the whole text also shows that no player is drawn
  // beside the message.
  const { desktop } = createDesktopDouble({ searchMediaToken: () => ({ error }) })
  const player = await mountForTest(<LocalMatchPlayer segment={pieceOf([0, 4])} />, desktop)
  expect(player.container.textContent).toBe(text)
  await player.unmount()
})
