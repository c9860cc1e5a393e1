/*
 * Runs the display hold and the runner check against a fake power source and timers that move only
 * when the test advances them. Heavy jobs are started and ended by hand, so each expectation sits
 * just before or just after a delay runs out.
 */
import { expect, test } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { silentLog as log } from '../app-core/core-for-tests.ts'
import type { Power, PowerEvent } from '../platform/platform.ts'
import { createHeavyJobs } from './heavy-jobs.ts'
import { scheduleRunnerMaintain, watchPower } from './power-watch.ts'

function createPower() {
  const blockers: { active: boolean }[] = []
  const listeners = new Map<PowerEvent, Set<(at: number) => void>>()
  const power: Power = {
    keepDisplayAwake: () => {
      const blocker = { active: true, release: () => void Object.assign(blocker, { active: false }) }
      blockers.push(blocker)
      return blocker
    },
    on: (event, listener) => {
      const known = listeners.get(event) ?? new Set()
      listeners.set(event, known.add(listener))
      return () => void known.delete(listener)
    },
  }
  const happen = (event: PowerEvent) => {
    for (const listener of listeners.get(event) ?? []) listener(0)
  }
  // One entry for each blocker ever requested, in order, so a single true also proves that no
  // second one was made.
  return { power, happen, held: () => blockers.map((blocker) => blocker.active) }
}

test('the display stays awake during heavy jobs and for a minute after the last', async () => {
  const timers = createHandDrivenTimers()
  const heavyJobs = createHeavyJobs(log, timers.now)
  const { power, held } = createPower()
  watchPower({ power, heavyJobs, timers, log })
  // An end without a start leaves the count at 0, and with no blocker held there is nothing to
  // release.
  heavyJobs.heavyJobEnded('stray')
  heavyJobs.heavyJobStarted('a')
  heavyJobs.heavyJobStarted('b')
  heavyJobs.heavyJobEnded('a')
  await timers.advance(120_000)
  expect(held()).toEqual([true])
  heavyJobs.heavyJobEnded('b')
  await timers.advance(59_000)
  // Comes 1 s before the release is due and cancels it. The minute then counts from the end of
  // this job, so 59 s later the display is still held.
  heavyJobs.heavyJobStarted('c')
  heavyJobs.heavyJobEnded('c')
  await timers.advance(59_000)
  expect(held()).toEqual([true])
  await timers.advance(1_000)
  expect(held()).toEqual([false])
})

test('several resumes bring one check of the runner, 20 s after the last', async () => {
  const timers = createHandDrivenTimers()
  const { power, happen } = createPower()
  const triggers: string[] = []
  const stop = scheduleRunnerMaintain({ maintain: async (trigger) => triggers.push(trigger), power, timers })
  happen('resume')
  await timers.advance(15_000)
  // Moves the check from 20 s to 35 s after the first resume; the next expectation is made at 34
  // s.
  happen('resume')
  await timers.advance(19_000)
  expect(triggers).toEqual([])
  // Reaches 1,834 s in all, which takes in both the check after the resume and the first periodic
  // one at 1,800 s.
  await timers.advance(30 * 60_000)
  expect(triggers).toEqual(['깨어남', '30분 점검'])
  stop()
  // Stopping has to cancel the periodic timer too, or it would still be waiting here.
  expect(timers.waiting).toEqual([])
})
