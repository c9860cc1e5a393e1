/*
 * Feeds whole lists and news to a `MatchCopy` in several orders and checks that it ends in the
 * same state. The index in `states` is the revision, and `newsBetween` derives its news from two
 * states through the real `matchChanges`, so both are tested together.
 */
import { expect, it } from 'vitest'
import { MatchCopy, matchChanges } from './match-copy.ts'
import type { MonitorMatch } from './monitor-records.ts'

const video = (videoId: string, viewCount = 1) => ({ videoId, viewCount, channelId: 'UC' }) as MonitorMatch

/** Every state of the list, the first under revision 0. */
const [a, b, c] = [video('a'), video('b'), video('c')]
/**
 * `matchChanges` compares objects, not fields, so `a` and `b` are shared between states, and the
 * fresh `video('a', 2)` counts as changed.
 */
const states = [[a], [b, a], [b, video('a', 2)], [c, b], []]

const newsBetween = (since: number, revision: number) => ({
  since,
  revision,
  ...matchChanges(states[since] ?? [], states[revision] ?? []),
})

it('a copy ends as the list is, whatever overtakes what on the way', () => {
  const list = (revision: number) => (copy: MatchCopy) => copy.takeList({ matches: states[revision] ?? [], revision })
  const news = (since: number, revision: number) => (copy: MatchCopy) => copy.takeNews(newsBetween(since, revision))
  const orders = [
    [list(0), news(0, 1), news(1, 2), news(2, 3)],
    // News comes while the list is read.
    [news(1, 2), list(1), news(2, 3)],
    [list(0), news(0, 2), list(1), news(2, 3)],
    // The list was read between two pieces of news.
    [list(2), news(1, 3)],
    [list(0), news(2, 3), list(2)],
  ]
  for (const steps of orders) {
    const copy = new MatchCopy()
    for (const step of steps) step(copy)
    expect(copy.matches).toEqual(states[3])
  }
})

it('news that leaves something out has the list read anew', () => {
  const copy = new MatchCopy()
  expect([copy.matches, copy.takeNews(newsBetween(0, 1))]).toEqual([null, false])
  copy.takeList({ matches: states[0] ?? [], revision: 0 })
  // `takeList` has replayed the early news, so the copy stands at revision 1; news since 2 leaves
  // a gap.
  expect(copy.takeNews(newsBetween(2, 4))).toBe(false)
  expect(copy.matches).toEqual(states[1])
})
