// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { jobRoutes } from '../progress/job-routes.ts'
import { initialMemberState } from '../state/member-state.ts'
import { openOwnerPage, openStudio } from '../state/workspace-state.ts'
import { runMemberTask } from './member-task.ts'
import { openOfficeForTests } from './office-for-tests.ts'

const openOffice = () =>
  openOfficeForTests({ projectsClose: () => undefined, searchPickMediaFile: () => '/clips/a.mp4' })

/** An answer that comes when the test says so. */
function awaited<T>() {
  const { promise, resolve } = Promise.withResolvers<T>()
  return { promise, resolve }
}

it('drops the late answer of a member who was handed other work', async () => {
  const { context, actions, calls } = openOffice()
  const answer = awaited<string>()
  context.tokens.hold('zorrow', 't1')
  const run = runMemberTask(context, 'zorrow', ['mode_c_extract'], async (task) => {
    task.patch({ stage: 'analyzing' })
    task.patch({ srcUrl: await answer.promise, stage: 'compose' })
  })
  expect(context.member('zorrow').stage).toBe('analyzing')
  actions.handoff('zorrow', 'Kivra 영상 모으기 · 첫 장면', 'https://youtu.be/b')
  answer.resolve('https://youtu.be/a')
  await run
  expect(context.member('zorrow')).toEqual(initialMemberState('zorrow'))
  expect(context.state()).toMatchObject({
    active: 'zorrow',
    tabId: 'movie',
    draft: 'https://youtu.be/b',
    received: { zorrow: 'Kivra 영상 모으기 · 첫 장면' },
  })
  expect(jobRoutes.routedMember('mode_c_extract')).toBeUndefined()
  expect(calls).toEqual([['projectsClose', { t: 't1' }]])
})

it('leaves a newer run its progress, and takes it away from one that failed', async () => {
  const { context } = openOffice()
  const answers = [awaited<void>(), awaited<void>()]
  const runs = answers.map((answer) => runMemberTask(context, 'zorrow', ['library_search'], () => answer.promise))
  answers[0]?.resolve()
  await runs[0]
  expect(jobRoutes.routedMember('library_search')).toBe('zorrow')
  answers[1]?.resolve(Promise.reject(new Error('offline')))
  await expect(runs[1]).rejects.toThrow('offline')
  expect(jobRoutes.routedMember('library_search')).toBeUndefined()
})

it('closes a project that was created for nobody any more', () => {
  const { context, calls } = openOffice()
  const { tokens } = context
  const marker = tokens.expect('zorrow')
  const newer = tokens.expect('zorrow')
  expect(tokens.receive('zorrow', marker, 'late')).toBe(false)
  expect(tokens.receive('zorrow', newer, 'wanted')).toBe(true)
  expect(tokens.held('zorrow')).toBe('wanted')
  context.close()
  expect(calls).toEqual([
    ['projectsClose', { t: 'late' }],
    ['projectsClose', { t: 'wanted' }],
  ])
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
  expect(context.state().st.teodin).toBeUndefined()
  leave()
  emit('onLongformAgent', { kind: 'text', text: '아무도 없음' })
  expect(context.member('marlo').lfAgentLog).toBe(lfAgentLog)
})

it('shows the desk again to whoever is signed out, and only then', () => {
  const { store, context, setSession } = openOffice()
  store.change(openOwnerPage)
  const signedIn = context.session()
  setSession({ ...signedIn })
  expect(context.state().view).toBe('owner')
  setSession({ ...signedIn, status: 'invalid' })
  expect(context.state().view).toBe('desk')
  store.change(openStudio)
  setSession({ ...signedIn, status: 'unvalidated' })
  expect(context.state().view).toBe('studio')
})

it('lets a desk without work of its own take its time', async () => {
  const { context, actions, timers } = openOffice()
  actions.startProc('orrin')
  await timers.advance(80)
  expect(context.member('orrin')).toMatchObject({ stage: 'concierge', pct: 100 })
  actions.startProc('zorrow')
  await timers.advance(1_440)
  expect(context.member('zorrow')).toMatchObject({ stage: 'analyzing', pct: 51 })
  await timers.advance(1_440)
  expect(context.member('zorrow')).toMatchObject({ stage: 'compose', pct: 100 })
  expect(timers.waiting).toEqual([])
})

it('takes a picked file in place of the typed link, and says honestly what it can’t do', async () => {
  const { context, actions, questions } = openOffice()
  actions.setDraft('https://youtu.be/a')
  actions.pickSearchFile('nolwen')
  await Promise.resolve()
  await Promise.resolve()
  expect(context.state().draft).toBe('')
  expect(context.member('nolwen').searchFile).toBe('/clips/a.mp4')
  actions.pickLfSourceFile('marlo')
  actions.monCheckNow('hotclip')
  await Promise.resolve()
  expect(context.member('marlo')).toEqual(initialMemberState('marlo'))
  expect(questions.map(({ title }) => title)).toEqual(['이 일은 아직 못 해요'])
})
