// @vitest-environment happy-dom

import { act } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mountForTest } from '../kit/mount-for-test.tsx'
import { StandingFigure } from './standing-figure.tsx'

/**
 * No signal is set, so each test spreads this and changes only the one it is about.
 */
const calm = { error: false, matching: false, exporting: false, processing: false, lastDoneAt: null }

// The frozen clock makes the age of the finished piece exact and lets a minute pass at once.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.UTC(2026, 11, 21) })
})
afterEach(() => {
  vi.useRealTimers()
})

// The piece is 9.5 minutes old at first and 10.5 after the advance, so the limit must lie between
// the two.
test('joy over a finished piece ends by itself', async () => {
  const page = await mountForTest(
    <StandingFigure
      name="Zorrow PD"
      signals={{ ...calm, lastDoneAt: Date.now() - 9.5 * 60_000 }}
      lines={{ done: '다 됐어요!', idle: '링크만 주세요.' }}
      images={{ cheer: 'cheer.svg' }}
      style={null}
    />,
  )
  // Looked up anew each time, because the image is keyed by pose and a new pose replaces the
  // element.
  const picture = () => page.container.querySelector('img')
  expect(page.container.textContent).toBe('다 됐어요!')
  expect(picture()?.alt).toBe('Zorrow PD — cheer')
  expect(picture()?.getAttribute('src')).toBe('cheer.svg')

  // One minute is one tick of the figure's clock, and act lets the resulting render finish before
  // the checks.
  await act(async () => vi.advanceTimersByTime(60_000))
  expect(page.container.textContent).toBe('링크만 주세요.')
  // A pose without a picture still shows somebody.
  expect(picture()?.getAttribute('src')).toMatch(/^data:image/)
  await page.unmount()
})

test('what a desk leaves out comes from the variety PD', async () => {
  const page = await mountForTest(<StandingFigure name="Pelby PD" signals={{ ...calm, matching: true }} />)
  expect(page.container.textContent).toContain('원본에서 그 장면을 찾고 있어요, 잠깐만요!')
  expect(page.container.textContent).toContain('🎬 원본음성사용')
  await page.unmount()
})
