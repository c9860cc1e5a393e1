import { expect, it } from 'vitest'
import { WorkUnderWay } from './work-under-way.ts'

/** A window whose page a test loads anew. */
function openWindow() {
  const listeners = new Set<() => void>()
  const disconnects = new Set<() => void>()
  return {
    onNavigated: (listener: () => void) => void listeners.add(listener),
    onPageGone: () => {},
    onDisconnected: (listener: () => void) => void disconnects.add(listener),
    onClosed: () => {},
    disconnect: () => {
      for (const listener of disconnects) listener()
    },
    reload: () => {
      for (const listener of listeners) listener()
    },
  }
}

const review = { member: 'teodin', run_token: 'run-1', startedAt: 1 } as const

function begin(isStopped = () => false) {
  const works = new WorkUnderWay<typeof review, string>()
  const window = openWindow()
  const { promise, resolve } = Promise.withResolvers<string>()
  const answered = works.follow(window, { whose: 'kim teodin', facts: review }, promise, isStopped)
  // Waits for `follow` as well, so its decision to keep or forget the work has been made before a
  // test looks again.
  const finish = async () => {
    resolve('video')
    await answered
  }
  return { works, window, finish, takeUp: (account = 'kim') => works.takeUp(window, `${account} teodin`) }
}

it('hands work to the page that is there when it ends, and to one alone', async () => {
  const { works, window, finish, takeUp } = begin()
  expect(takeUp()).toEqual([])
  window.reload()
  expect([takeUp(), takeUp()]).toEqual([[review], []])
  const given = works.outcome(window, 'run-1')
  // That page goes as well, and the work ends before the next one asks.
  window.reload()
  await finish()
  await given
  // The work was taken up and its new page left too, so neither `follow` nor `outcome` forgot it.
  expect(takeUp()).toEqual([review])
  expect(await works.outcome(window, 'run-1')).toBe('video')
  window.reload()
  expect(takeUp()).toEqual([])
})

it('shows nobody what another account has ordered or the user has stopped', async () => {
  const other = begin()
  other.window.reload()
  expect(other.takeUp('lee')).toEqual([])
  const stopped = begin(() => true)
  stopped.window.reload()
  // The stop counts as settled, so the work is forgotten although no page awaits it.
  await stopped.finish()
  expect(stopped.takeUp()).toEqual([])
})

it('keeps what was made while its page had no connection, for the same page to ask again', async () => {
  const { works, window, finish, takeUp } = begin()
  window.disconnect()
  await finish()
  expect(takeUp()).toEqual([review])
  expect(await works.outcome(window, 'run-1')).toBe('video')
})
