import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { createDesktopDouble } from './desktop-double.ts'
import { RunnerRuns } from './runner-runs.ts'

/** A long call that ends when the test says so. */
function begin(runs: RunnerRuns, owner: string, job = 'library_search') {
  const end = Promise.withResolvers<void>()
  const heard: number[] = []
  let token = ''
  const send = (run_token: string) => {
    token = run_token
    return end.promise
  }
  const done = runs.call({ owner, job, send, onNews: ({ percent }) => void heard.push(percent) })
  return { token, heard, done, end: end.resolve }
}

it('hands news only to whoever began the work, and stops one piece of work at a time', async () => {
  const { desktop, calls } = createDesktopDouble({ runnerCancel: () => ({ requested: true }) })
  const runs = new RunnerRuns(desktop, createHandDrivenTimers())
  const [first, second, other] = [begin(runs, 'zorrow'), begin(runs, 'zorrow'), begin(runs, 'merrit')]
  const tell = (percent: number, run_token?: string) =>
    runs.tell({ job_id: 'library_search', stage: '', percent, ...(run_token && { run_token }) })
  tell(1, first.token)
  tell(2, 'run-of-somebody-else')
  // Old runners name no run: then it is the latest of that kind.
  tell(3)
  runs.drop('zorrow', 'library_search')
  expect(calls).toEqual([first, second].map(({ token }) => ['runnerCancel', token]))
  tell(4, first.token)
  tell(5, other.token)
  expect([first.heard, second.heard, other.heard]).toEqual([[1], [], [3, 5]])
  expect([runs.isRunning('zorrow'), runs.isRunning('merrit')]).toEqual([false, true])
  expect(['zorrow', 'merrit'].map((owner) => runs.isStopping(owner, 'library_search'))).toEqual([true, false])
  runs.drop('zorrow')
  expect(runs.isStopping('zorrow', 'library_search')).toBe(false)
  other.end()
  await other.done
  tell(6, other.token)
  // What is still at work was given up, so nobody hears of it.
  tell(7)
  expect(other.heard).toEqual([3, 5])
  runs.dropAll()
  expect(calls).toHaveLength(2)
})
