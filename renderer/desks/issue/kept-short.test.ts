// @vitest-environment happy-dom
import { afterEach, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { enterAccount } from '../../kit/account/account-resets.ts'
import { openPageMemory } from '../../kit/saving/page-memory.ts'
import { unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { isSaveRefused } from '../../production/saving/project-saving.ts'
import { openShortDesk } from '../../retelling/shorts-for-tests.ts'
import { issueBoard } from './issue-board.ts'
import { issueKind } from './issue-kind.ts'

afterEach(() => {
  enterAccount('signed-out')
})

const refusal = { ok: false, reason: 'refused', message: '' }

async function openRefusedDesk() {
  const desk = openShortDesk(issueKind, { projectsPatchState: () => refusal })
  await desk.prepare('가')
  await desk.confirm('첫 줄')
  await desk.timers.advance(3_000)
  return desk
}

const bareMemory = { texts: {}, count: 0 }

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

it('tells the next account nothing of what the one before could not keep', async () => {
  enterAccount('user-a')
  const first = openShortDesk(issueKind)
  const timers = createHandDrivenTimers()
  const endCopies = openPageMemory(bareMemory, { pageMemoryKeep: async () => false }, localStorage, timers)
  issueBoard.board.update((board) => ({ ...board, card: { person: '가' } }))
  await first.timers.advance(1_000)
  expect(isSaveRefused('issuepd')).toBe(true)
  issueBoard.board.update((board) => ({ ...board, card: { person: '나' } }))
  enterAccount('user-b')
  await first.settled()
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: '화면에 적어 둔 글과 설정' }])
  endCopies()
  expect(isSaveRefused('issuepd')).toBe(false)
})

it('names no work on a full disk where there is none', async () => {
  enterAccount('user-new')
  const endCopies = openPageMemory(
    bareMemory,
    { pageMemoryKeep: async () => false },
    localStorage,
    createHandDrivenTimers(),
  )
  const desk = openShortDesk(issueKind)
  await desk.timers.advance(3_000)
  endCopies()
  expect(unsavedWork.get().size).toBe(0)
})

it('leaves a full disk alone between the times at which everything is sent again', async () => {
  enterAccount('user-a')
  const desk = await openRefusedDesk()
  let copies = 0
  const refuse = async () => {
    copies += 1
    return false
  }
  const endCopies = openPageMemory(bareMemory, { pageMemoryKeep: refuse }, localStorage, createHandDrivenTimers())
  issueBoard.board.update((board) => ({ ...board, addText: '공항' }))
  for (let second = 0; second < 8; second += 1) await desk.timers.advance(1_000)
  endCopies()
  expect(copies).toBeLessThan(3)
})

it('keeps the short of a project that was deleted, and calls nothing refused', async () => {
  enterAccount('user-a')
  let isDeleted = false
  const desk = openShortDesk(issueKind, {
    projectsPatchState: () => (isDeleted ? { ...refusal, detail: 'deleted' } : { ok: true, rev: 1 }),
  })
  await desk.prepare('가')
  await desk.confirm('첫 줄')
  await desk.timers.advance(3_000)
  isDeleted = true
  issueBoard.board.update((board) => ({ ...board, addText: '공항' }))
  await desk.timers.advance(3_000)
  expect([desk.board().project, unsavedWork.get().size, isSaveRefused('issuepd')]).toEqual([null, 0, false])
  enterAccount('user-b')
  desk.leave()
  enterAccount('user-a')
  expect(openShortDesk(issueKind).board()).toMatchObject({ addText: '공항', script: { title: '제목' } })
})
