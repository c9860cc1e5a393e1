// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import type { OpenedProject, OpenResult } from '../../../common/projects/open-result.ts'
import { landLongform, landReview } from '../../desks/longform/reopening/land-longform.ts'
import { landRemake } from '../../desks/remake/project/land-remake.ts'
import { keepUnsent } from '../../kit/saving/unsent-work.ts'
import { draftCache, notifyDraftListeners, sentReferences } from '../../production/draft/production-stores.ts'
import { openedProjectForTests } from '../../production/reopening/opened-project-for-tests.ts'
import { appendExportLog } from '../../production/saving/project-saving.ts'
import { openOfficeForTests, type UserForTests } from '../actions/office-for-tests.ts'
import { signOut } from '../actions/sign-out.ts'
import { desks } from '../desks.ts'
import { typeAt, typedAt } from '../state/typed-link.ts'
import { openProjectAgain } from './project-actions.ts'

const slot = { sec: 1, origSec: 1, line: { text: '첫 줄', kind: 'na' } }
const remakeState = {
  srcUrl: 'https://youtu.be/a',
  remakeWork: null,
  remakeSrt: null,
  extract: { style_id: 'viral', title: '편의점', segments: [{ timecode: '00:01', text: '안녕', kind: 'na' }] },
  compose: {
    v: 1,
    scripts: null,
    slots: [slot],
    refKinds: ['na'],
    screenTexts: [],
    topText: '',
    refLines: null,
    refDirty: false,
  },
  match: { status: 'pending', original: null, origPickMiss: null, error: null },
  originals: { algo: null, files: [] },
  exports: [
    { target: 'capcut', dest: '/drafts/1', at: '2026-01-05T03:00:00Z', warnings: [], style: {} },
    { target: 'premiere', dest: null, at: '2026-01-06T03:00:00Z', warnings: [], style: {} },
  ],
  exportError: null,
  merrit: null,
}
const remake = (projectId: string, more: Partial<OpenedProject> = {}, state: JsonRecord = remakeState) =>
  openedProjectForTests(state, { kind: 'remake', member: 'zorrow', projectId, openToken: `t-${projectId}`, ...more })

/** An office, and a service process that knows these projects. */
function officeWith(projects: Readonly<Record<string, OpenResult>>, user?: UserForTests) {
  const office = openOfficeForTests(
    {
      projectsOpen: async ({ projectId }) => projects[projectId] ?? Promise.reject(new Error('unknown')),
      projectsClose: () => undefined,
      projectsPatchState: async () => ({ ok: true, rev: 2 }),
      accountSignOut: async () => ({ ok: false, reason: 'busy', message: '제작 중인 작업이 있어요' }),
    },
    user,
    // Their modules are here already, so that nothing has to be waited for.
    {
      remake: { ...desks.remake, land: landRemake },
      longform: {
        ...desks.longform,
        land: (opening) => (opening.opened.kind === 'teodin' ? landReview(opening) : landLongform(opening)),
      },
    },
  )
  const open = async (projectId: string, member?: string) => {
    office.actions.openRecentProject(projectId, member)
    await office.timers.advance(0)
  }
  const asked = () => office.questions.map(({ title }) => title)
  const closed = () =>
    office.calls.filter(([name]) => name === 'projectsClose').map(([, request]) => recordOf(request).t)
  return { ...office, open, asked, closed }
}

it('brings a remake back as it was, and saves only what changes from then on', async () => {
  const { context, open, calls, timers, leave } = officeWith({ a: remake('a') })
  await open('a')
  const work = context.member('zorrow')
  expect(context.state().member).toBe('zorrow')
  expect(work).toMatchObject({
    stage: 'compose',
    rmProjectId: 'a',
    rmMatchStalled: true,
    rmLastResult: { dest: '/drafts/1' },
  })
  const { extract } = work
  const draft = extract ? draftCache.get(extract) : undefined
  if (!extract || !draft) expect.fail()
  expect(draft.slots).toEqual([slot])
  expect(sentReferences.has(extract)).toBe(true)
  notifyDraftListeners(extract)
  await timers.advance(1_000)
  draftCache.set(extract, { ...draft, topText: '새 윗글' })
  notifyDraftListeners(extract)
  await timers.advance(1_000)
  const saves = calls
    .filter(([name]) => name === 'projectsPatchState')
    .map(([, request]) => recordOf(recordOf(request).patch))
  expect(saves).toHaveLength(1)
  expect(saves[0]).toMatchObject({
    stage: 'made',
    state: {
      match: { status: 'pending' },
      compose: { topText: '새 윗글', slots: [slot] },
      exports: remakeState.exports,
    },
  })
  leave()
})

it('saves a project again that its disk has not taken, before anything is changed', async () => {
  const { open, calls, timers, leave } = officeWith({ a: remake('a', { isUnwritten: true }) })
  await open('a')
  await timers.advance(1_000)
  const saves = calls.filter(([name]) => name === 'projectsPatchState')
  expect(saves).toMatchObject([['projectsPatchState', { patch: { state: { compose: { slots: [slot] } } } }]])
  leave()
})

it('opens what the user asks for though another member’s order has its project opened again', async () => {
  const { context, open, timers, leave } = officeWith({ a: remake('a'), b: remake('b', { member: 'quenna' }) })
  await Promise.all([open('b'), openProjectAgain(context, 'a', 'zorrow'), timers.advance(0)])
  expect(['zorrow', 'quenna'].map((member) => context.member(member).rmProjectId)).toEqual(['a', 'b'])
  leave()
})

it('asks nothing about a project that was pressed once more while its desk was still being fetched', async () => {
  const { context, asked, leave } = officeWith({})
  const isCurrent = () => false
  const opened = remake('a', { status: 'needs_confirm' })
  const answers = await Promise.all([landRemake, landLongform].map((land) => land({ context, opened, isCurrent })))
  expect([answers, asked()]).toEqual([[false, false], []])
  leave()
})

it('keeps a typed link that nobody has taken while projects come and go', async () => {
  const { open, leave } = officeWith({ a: remake('a'), b: remake('b') })
  const typed = () => typedAt('zorrow')
  typeAt('zorrow', 'https://youtu.be/new')
  await open('a')
  expect(typed()).toBe('https://youtu.be/new')
  leave()
})

it('opens what the user asked for last, and closes everything else', async () => {
  const { context, actions, open, calls, closed, timers, leave } = officeWith({ a: remake('a'), b: remake('b') })
  actions.openRecentProject('a')
  actions.openRecentProject('b')
  await timers.advance(0)
  expect([context.member('zorrow').rmProjectId, closed()]).toEqual(['b', ['t-a']])
  actions.select('orrin')
  const callsBefore = calls.length
  await open('b')
  expect([context.state().member, calls.length]).toEqual(['zorrow', callsBefore])
  await open('a')
  expect([context.member('zorrow').rmProjectId, closed()]).toEqual(['a', ['t-a', 't-b']])
  leave()
})

it('opens a project that was just closed with its last change', async () => {
  const { context, open, calls, leave } = officeWith({ a: remake('a') })
  await open('a')
  appendExportLog('zorrow', {
    target: 'capcut',
    dest: null,
    at: '',
    warnings: [],
    style: { ttsProvider: null, ttsVoice: null, ttsSpeed: null, naLines: 0, cutMedia: 0, hasLayout: false },
  })
  context.tokens.releaseProjectToken('zorrow')
  context.patch('zorrow', { rmProjectId: null })
  await open('a')
  expect(calls.map(([name]) => name).filter((name) => String(name).startsWith('projects'))).toEqual([
    'projectsOpen',
    'projectsPatchState',
    'projectsClose',
    'projectsOpen',
  ])
  leave()
})

it.each([
  ['older', '2026-01-06T03:00:00Z', ['projectsOpen', 'projectsPatchState', 'projectsOpen']],
  ['newer', '2026-01-08T03:00:00Z', ['projectsOpen']],
])('gives a project with %s work first what the service process ended before taking', async (_, updatedAt, steps) => {
  keepUnsent('a', '{"kind":"remake"}', Date.parse('2026-01-07T03:00:00Z'))
  const { open, calls, leave } = officeWith({ a: remake('a', { manifest: { updatedAt } }) })
  await open('a')
  expect(calls.map(([name]) => name).filter((name) => String(name).startsWith('projects'))).toEqual(steps)
  leave()
})

it('saves what was typed last before the user leaves, and says why they can’t', async () => {
  const { context, open, calls, asked, leave } = officeWith({ a: remake('a') })
  await open('a')
  const { extract } = context.member('zorrow')
  const draft = extract ? draftCache.get(extract) : undefined
  if (!extract || !draft) expect.fail()
  draftCache.set(extract, { ...draft, topText: '마지막 말' })
  notifyDraftListeners(extract)
  await signOut(context)
  expect(calls.slice(-2).map(([name]) => name)).toEqual(['projectsPatchState', 'accountSignOut'])
  expect(asked()).toEqual(['로그아웃하지 못했어요'])
  leave()
})

it('asks nobody whether to leave where work keeps them', async () => {
  const { context, questions, calls } = openOfficeForTests({ accountSwitchRefusal: () => '제작 중인 작업이 있어요' })
  await signOut(context)
  expect(questions).toMatchObject([{ title: '로그아웃하지 못했어요', body: '제작 중인 작업이 있어요' }])
  expect(calls).toEqual([['accountSwitchRefusal']])
})

it('never opens over work that goes on, but lets the user stop it', async () => {
  const { context, open, asked, closed, leave } = officeWith(
    { a: remake('a') },
    { choose: ({ choices }) => choices.find(({ key }) => key === 'stop')?.key ?? null },
  )
  context.patch('zorrow', { stage: 'compose', origMatching: true, srcUrl: 'https://youtu.be/b' })
  await open('a')
  expect(asked()).toEqual([expect.stringContaining('만드는 중이에요')])
  expect(closed()).toEqual(['t-a'])
  expect(context.member('zorrow')).toMatchObject({ origMatching: false, rmMatchStalled: true, rmProjectId: null })
  await open('a')
  expect(context.member('zorrow').rmProjectId).toBe('a')
  leave()
})

const lossy = { ...remakeState, compose: { ...remakeState.compose, slots: [slot, slot] } }
const refusal = { status: 'refused', reason: 'corrupt', message: '깨져 있어요' } as const

it.each([
  ['that is damaged', remake('a', {}, { ...remakeState, exports: null }), '이 프로젝트는 열 수 없어요'],
  ['whose script no longer fits', remake('a', {}, lossy), '조합 대본이 사라져요 — 그래도 열까요?'],
  ['that needs a yes first', remake('a', { status: 'needs_confirm' }), '이 프로젝트를 열까요?'],
  ['without a script', openedProjectForTests({}, { files: {} }), '대본 파일이 없어요'],
  [
    'without a finished episode',
    openedProjectForTests({}, { kind: 'teodin', member: 'teodin' }),
    '아직 완성한 편이 없어요',
  ],
  [
    'with a plot of a newer version',
    openedProjectForTests({}, { kind: 'plotpd', member: 'plotpd', mode: 'view' }),
    '이 작품은 열 수 없어요',
  ],
])('says why it doesn’t open a project %s, and closes it', async (_, opened, title) => {
  const { context, open, asked, closed, leave } = officeWith({ a: opened }, { confirm: () => false })
  await open('a')
  expect([asked(), closed(), context.state().members]).toEqual([[title], [opened.openToken], {}])
  leave()
})

it('tells of refusals and failures, and offers to stop what holds the project', async () => {
  const running = {
    op: 'execute',
    member: 'marlo',
    sameBoot: true,
    startedAt: '',
    projectId: null,
    title: null,
  } as const
  const busy = { ...refusal, reason: 'busy_project', running } as const
  const packing = { ...busy, running: { ...running, op: 'export' } } as const
  const { open, asked, questions, leave } = officeWith({ a: refusal, b: busy, d: packing })
  for (const project of ['a', 'b', 'c']) await open(project)
  expect(asked()).toEqual(['이 프로젝트는 열 수 없어요', '만드는 중인 프로젝트예요', '이 프로젝트는 열 수 없어요'])
  await open('d')
  // A bundle is stopped in its own dialog.
  expect([1, 3].map((place) => JSON.stringify(questions[place]).includes('멈추기'))).toEqual([true, false])
  leave()
})

it('puts longform pieces on their desks', async () => {
  const finished = { runs: [{ status: 'ok', result: { draftName: '겨울' } }] }
  const review = openedProjectForTests(finished, { kind: 'teodin', member: 'teodin', projectId: 'r', openToken: 't-r' })
  const { context, open, closed, leave } = officeWith({ a: openedProjectForTests(finished), r: review })
  await open('a')
  await open('r')
  expect(context.member('marlo')).toMatchObject({
    stage: 'result',
    lfPhase: 'done',
    lfProjectId: 'p1',
    lfOpenToken: 't1',
  })
  expect(context.member('teodin')).toMatchObject({ stage: 'result', lfResult: { draftName: '겨울' } })
  expect([context.tokens.held('marlo'), context.tokens.held('teodin'), closed()]).toEqual(['t1', 't-r', []])
  leave()
})
