// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { AccountPreference } from '../../kit/account-preference.ts'
import { runIndexBatch } from '../../library/index-batch.ts'
import { openOfficeForTests } from '../../office/actions/office-for-tests.ts'
import { searchDesk } from './desk.ts'

it('goes on with films as soon as the account is confirmed, which without a network takes a while', async () => {
  const { context, timers, calls } = openOfficeForTests({
    searchListLibrary: () => [],
    searchIndex: () => ({ local_video_id: '1', chunks: 1 }),
  })
  new AccountPreference('kestrelby:films-to-take-in').writeJson(['/films/1화.mp4'])
  let status: 'unvalidated' | 'valid' = 'unvalidated'
  const end = searchDesk.follow?.({ ...context, session: () => ({ ...context.session(), status }) })
  const taken = () => calls.filter(([name]) => name === 'searchIndex').map(([, path]) => path)
  await timers.advance(60_000)
  expect(taken()).toEqual([])
  // Another film that is handed in meanwhile doesn't take the place of those that wait.
  await runIndexBatch(context.bridge, ['/films/2화.mp4'])
  status = 'valid'
  await timers.advance(30_000)
  expect(taken()).toEqual(['/films/2화.mp4', '/films/1화.mp4'])
  end?.()
})
