// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { enterAccount } from '../../kit/account-resets.ts'
import { openShortDesk } from '../../retelling/shorts-for-tests.ts'
import { issueKind } from './issue-kind.ts'

afterEach(() => {
  enterAccount('signed-out')
  localStorage.clear()
})

const refusal = { ok: false, reason: 'refused', message: '' }

async function openRefusedDesk() {
  const desk = openShortDesk(issueKind, { projectsPatchState: () => refusal })
  await desk.prepare('가')
  await desk.confirm('첫 줄')
  await desk.timers.advance(3_000)
  return desk
}

it('has a short that its folder refused again when its account comes back', async () => {
  enterAccount('user-a')
  const first = await openRefusedDesk()
  enterAccount('user-b')
  first.leave()
  const other = openShortDesk(issueKind)
  expect(other.board().script).toBeNull()
  other.leave()
  enterAccount('user-a')
  expect(openShortDesk(issueKind).board().script?.title).toBe('제목')
})
