// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { followLibrary } from './follow-library.ts'

// The test switches to fake timers, which would otherwise stay in force for the tests after it.
afterEach(() => void vi.useRealTimers())

it('tries a list again that could not be read, until it has been', async () => {
  vi.useFakeTimers()
  const searchListLibrary = vi.fn(async () => []).mockRejectedValueOnce(new Error('EBUSY'))
  const { desktop } = createDesktopDouble({ searchListLibrary })
  const told: string[] = []
  const { end } = followLibrary(desktop, { onListed: () => told.push('listed'), onFailed: () => told.push('failed') })
  // The retry is due 5 s after the failure, so a minute of fake time covers it; the second read
  // succeeds and is told once.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(told).toEqual(['failed', 'listed'])
  end()
})
