// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { initialMemberState } from '../state/member-state.ts'
import { typedAt } from '../state/typed-link.ts'
import { openOwnerPage, openStudio } from '../state/workspace-state.ts'
import { handOff } from './hand-off.ts'
import { runMemberTask } from './member-task.ts'
import { openOfficeForTests } from './office-for-tests.ts'

const openOffice = () => openOfficeForTests({ projectsClose: () => undefined })

/** An answer that comes when the test says so. */
function awaited<T>() {
  const { promise, resolve } = Promise.withResolvers<T>()
  return { promise, resolve }
}

it('drops the late answer of a member who was handed other work', async () => {
  const { context, calls } = openOffice()
  const answer = awaited<string>()
  context.tokens.hold('zorrow', 't1')
  const run = runMemberTask(context, 'zorrow', async (task) => {
    task.patch({ stage: 'analyzing' })
    task.patch({ srcUrl: await task.call('mode_c_extract', () => answer.promise), stage: 'compose' })
  })
  expect(context.member('zorrow').stage).toBe('analyzing')
  handOff(context, 'zorrow', 'Kivra 영상 모으기 · 첫 장면', 'https://youtu.be/b')
  answer.resolve('https://youtu.be/a')
  await run
  expect(context.member('zorrow')).toEqual(initialMemberState('zorrow'))
  expect(context.state()).toMatchObject({
    member: 'zorrow',
    tabId: 'movie',
    received: { zorrow: { note: 'Kivra 영상 모으기 · 첫 장면' } },
  })
  expect(typedAt('zorrow')).toBe('https://youtu.be/b')
  expect(calls).toEqual([
    ['runnerCancel', expect.stringMatching(/^run-/)],
    ['projectsClose', { t: 't1' }],
  ])
})

it('asks the runner for nothing that nobody waits for any more', async () => {
  const { context } = openOffice()
  const run = runMemberTask(context, 'zorrow', async (task) => {
    context.beginMemberRequest('zorrow')
    await task.call('library_search', () => expect.fail('asked all the same'))
  })
  await expect(run).rejects.toThrow('cancelled')
})

it('writes the log of the script writer to whom it writes for', () => {
  const { context, emit, actions, leave } = openOffice()
  emit('onLongformAgent', { kind: 'text', text: '누구에게도 아님' })
  context.patch('marlo', { lfPhase: 'writing' })
  actions.select('teodin')
  for (let line = 0; line < 300; line += 1) emit('onLongformAgent', { kind: 'text', text: `${line}` })
  emit('onLongformAgent', { kind: 'tool', tool: 'read', detail: 'notes.md' })
  emit('onLongformAgent', { kind: 'done', ok: false, summary: '중단됨' })
  const { lfAgentLog } = context.member('marlo')
  expect([lfAgentLog.length, lfAgentLog[0], ...lfAgentLog.slice(-2)]).toEqual([300, '2', '▸ read notes.md', '✗ 중단됨'])
  expect(context.state().members.teodin).toBeUndefined()
  leave()
  emit('onLongformAgent', { kind: 'text', text: '아무도 없음' })
  expect(context.member('marlo').lfAgentLog).toBe(lfAgentLog)
})

it('shows the desk again to whoever is signed out, and only then', () => {
  const { store, context, setSession } = openOffice()
  store.change(openOwnerPage)
  const signedIn = context.session()
  for (const status of ['valid', 'unvalidated'] as const) {
    setSession({ ...signedIn, status })
    expect(context.state().view).toBe('owner')
  }
  setSession({ ...signedIn, status: 'invalid' })
  expect(context.state().view).toBe('desk')
  store.change(openStudio)
  setSession({ ...signedIn, status: 'unvalidated' })
  expect(context.state().view).toBe('studio')
})

it('lets a desk without work of its own take its time', async () => {
  const { context, timers } = openOffice()
  context.simulated.start('orrin')
  await timers.advance(80)
  expect(context.member('orrin')).toMatchObject({ stage: 'concierge', pct: 100 })
  context.simulated.start('zorrow')
  await timers.advance(1_440)
  expect(context.member('zorrow')).toMatchObject({ stage: 'analyzing', pct: 51 })
  await timers.advance(1_440)
  expect(context.member('zorrow')).toMatchObject({ stage: 'compose', pct: 100 })
  expect(timers.waiting).toEqual([])
})
