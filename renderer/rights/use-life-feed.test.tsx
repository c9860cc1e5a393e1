// @vitest-environment happy-dom

import { act } from 'react'
import { expect, test } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import type { LifeFeed } from '../../common/monitor/life-records.ts'
import { mountForTest } from '../kit/mount-for-test.tsx'
import { createDesktopDouble } from '../kit/service/desktop-double.ts'
import { useLifeFeed } from './use-life-feed.ts'

/**
 * `asOf` serves as a name tag, so the page text tells which answer is on show.
 */
const feedOf = (asOf: string): LifeFeed => ({
  asOf,
  records: [],
  feed: { got: 0, partial: false, failed: false, localFailed: false },
})

/**
 * Not moved on in this test, so the periodic reload adds no request to the count.
 */
const timers = createHandDrivenTimers()

function Shown({ days }: { readonly days: number }) {
  const { life, error } = useLifeFeed(days, timers)
  return `${life?.asOf} ${error}`
}

test('a longer period is loaded at once, and a late answer for the shorter one is dropped', async () => {
  // Each request stays open until the test settles it, which lets answers come in the wrong order.
  const answers: { days: number; give: (feed: LifeFeed) => void; fail: (reason: Error) => void }[] = []
  const { desktop } = createDesktopDouble({
    deletionFeedGet: (days = 0) => new Promise((give, fail) => answers.push({ days, give, fail })),
  })
  const page = await mountForTest(<Shown days={30} />, desktop)
  await page.render(<Shown days={180} />)
  // The newer request is answered first; the older answer then belongs to an effect already
  // cleaned up and must change nothing.
  await act(async () => answers[1]?.give(feedOf('half a year')))
  await act(async () => answers[0]?.give(feedOf('90 days')))
  expect(page.container.textContent).toBe('half a year null')

  await page.render(<Shown days={30} />)
  // 30 days ask for the least span of 90, and 180 widens it. Going back to 30 still asks for 180.
  expect(answers.map(({ days }) => days)).toEqual([90, 180, 180])
  await act(async () => answers[2]?.fail(new Error('끊김')))
  // A failed load keeps the last records beside its error.
  expect(page.container.textContent).toBe('half a year 끊김')
  await page.unmount()
})
