/*
 * Tests how `RecentProjects` copes with loads that overlap, and what it drops once nobody follows
 * it. A desktop double keeps every list request pending until the test answers it by number, so
 * answers can come in any order.
 */
import { expect, it } from 'vitest'
import type { RecentCard } from '../../../common/projects/recent-card.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { RecentProjects } from './recent-list.ts'

const card = (projectId: string, status: RecentCard['status'] = 'done'): RecentCard => ({
  projectId,
  status,
  kind: 'remake',
  member: 'zorrow',
  title: projectId,
  stage: 'made',
  updatedAt: '2026-12-23T00:00:00Z',
  origin: null,
  check: 'ok',
  missingSince: null,
})

/** A list whose loads end in the order that the test likes. */
function openList() {
  // One resolver per list request, in the order of the requests; the index is the load's number.
  const answers: ((cards: readonly RecentCard[]) => void)[] = []
  const { desktop, emit, calls } = createDesktopDouble({
    projectsList: () => new Promise((resolve) => answers.push((cards) => resolve({ cards }))),
    projectsAttach: ({ projectId }) => ({ running: { projectId } }),
  })
  const projects = new RecentProjects(desktop, 'movie')
  const shown = () => projects.list.get().cards?.map(({ projectId }) => projectId)
  const answer = async (load: number, ...cards: readonly RecentCard[]) => {
    answers[load]?.(cards)
    // Lets the promise callbacks that are already waiting run before the test looks at the list.
    await new Promise(setImmediate)
  }
  return { projects, shown, answer, calls, change: () => emit('onProjectsChanged', { reason: 'updated' }) }
}

it('shows only what the newest load found, in the order that the user already sees', async () => {
  const { projects, shown, answer, change } = openList()
  const leave = projects.follow()
  expect(shown()).toBeUndefined()
  await answer(0, card('a'), card('b'))
  change()
  change()
  // Load 0 came from `follow`, 1 and 2 from the two changes. Newest first: "a" and "b" keep their
  // places and the new "c" goes behind them.
  await answer(2, card('c'), card('b'), card('a'))
  // Load 1 is answered after a newer one and must leave no trace.
  await answer(1, card('old'))
  expect(shown()).toEqual(['a', 'b', 'c'])
  // Whoever folds the list away finds it in the order of work again.
  leave()
  // Nobody is subscribed now, so this starts no load and the next `follow` gets number 3. Were the
  // subscription still alive, that load would be number 4 and the answer below would be stale.
  change()
  projects.follow()
  await answer(3, card('c'), card('b'), card('a'))
  expect(shown()).toEqual(['c', 'b', 'a'])
})

it('asks only about projects that may still run, and forgets the answer when nobody looks any more', async () => {
  const { projects, answer, calls } = openList()
  const leave = projects.follow()
  // Only "works" is asked about: "idle" is done, and the folder of "lost" is missing although its
  // status says running.
  await answer(0, card('idle'), card('works', 'running'), { ...card('lost', 'running'), check: 'missing' })
  expect(calls.filter(([name]) => name === 'projectsAttach')).toEqual([['projectsAttach', { projectId: 'works' }]])
  expect([...projects.list.get().running.keys()]).toEqual(['works'])
  void projects.load()
  leave()
  // Load 1 was under way when the follower left, so its empty answer must not replace the three
  // cards.
  await answer(1)
  expect(projects.list.get().cards).toHaveLength(3)
})
