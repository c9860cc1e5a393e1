/*
 * Runs `patiently` on work that fails a set number of times, with timers moved by hand so that no
 * test really waits.
 */
import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { patienceMs, patiently } from './patience.ts'

const failure = (code: string) => Object.assign(new Error(code), { code })

it('tries a busy file again, not one that is gone, and gives up in the end', async () => {
  const timers = createHandDrivenTimers()
  let tries = 0
  const failing = (code: string, times: number) => async () => {
    tries += 1
    if (tries <= times) throw failure(code)
    return 'read'
  }
  const outcome = async (code: string, times: number) => {
    tries = 0
    const answer = patiently(failing(code, times), timers).catch((error: Error) => error.message)
    // The waits add up to 3,850 ms, enough for even the last try to have happened.
    await timers.advance(patienceMs.reduce((sum, delayMs) => sum + delayMs, 0))
    return [await answer, tries]
  }
  expect(await outcome('EBUSY', 3)).toEqual(['read', 4])
  expect(await outcome('ENOENT', 3)).toEqual(['ENOENT', 1])
  // Work that stays busy is tried once for each entry, the first without a wait.
  expect(await outcome('EPERM', 99)).toEqual(['EPERM', patienceMs.length])
})
