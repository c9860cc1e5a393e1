/*
 * Drives the store with a hand-held frame queue: `get` has folded news at once, `shown` waits for
 * the frame, and `change` brings both level immediately.
 */
import { expect, it } from 'vitest'
import { FrameStore } from './frame-store.ts'

it('takes in news at once and shows them once per picture', () => {
  let frames: (() => void)[] = []
  const store = new FrameStore((run) => {
    frames.push(run)
    return () => {
      frames = []
    }
  }, '')
  let drawn = 0
  store.shown.subscribe(() => {
    drawn += 1
  })
  store.fold(() => '1')
  store.fold(() => '2')
  // Hands back the same state, so it asks for no frame.
  store.fold((state) => state)
  expect([store.get(), store.shown.get(), drawn, frames.length]).toEqual(['2', '', 0, 1])
  frames[0]?.()
  expect([store.shown.get(), drawn]).toEqual(['2', 1])
  store.fold(() => '3')
  store.change(() => '4')
  expect([store.shown.get(), drawn, frames.length]).toEqual(['4', 2, 0])
})
