/*
 * Drives the ordered shutdown by a hand-moved clock while the window close and the last step both
 * hang.
 */
import { expect, test } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { endInOrder } from './end-in-order.ts'

const never = () => new Promise<void>(() => undefined)

test('what is unsaved is written although the browser hangs and another step fails', async () => {
  const timers = createHandDrivenTimers()
  const done: string[] = []
  const ending = endInOrder(timers, never, [
    () => Promise.reject(new Error('broken')),
    () => void done.push('saved'),
    never,
  ]).then(() => done.push('ended'))
  await timers.advance(2_900)
  expect(done).toEqual([])
  await timers.advance(200)
  expect(done).toEqual(['saved'])
  // Steps began at 3000 ms, so their 8000 ms limit passes at 11000; the clock now reaches 11100.
  await timers.advance(8_000)
  await ending
  expect(done).toEqual(['saved', 'ended'])
})
