// @vitest-environment happy-dom
import { act } from 'react'
import { expect, it } from 'vitest'
import { listOf, recordOf } from '../../../common/json-fields.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { remakeProjectRecord } from '../../desks/remake/project/remake-project-record.ts'
import { remakeProjects } from '../../desks/remake/project/remake-projects.ts'
import { startRemakeOver } from '../../desks/remake/run/start-over.ts'
import { enterAccount, registerAccountReset, runAccountResets } from '../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { mountForTest } from '../../kit/mount-for-test.tsx'
import { noteUnsaved, unsavedWork } from '../../kit/saving/unsaved-work.tsx'
import { openOfficeForTests } from '../../office/actions/office-for-tests.ts'
import { openRecentProject } from '../../office/projects/project-actions.ts'
import { draftCache, notifyDraftListeners } from '../draft/production-stores.ts'
import {
  appendExportLog,
  createProject,
  registerProjectSave,
  scheduleProjectSave,
  setExportError,
  useSaveState,
} from './project-saving.ts'

const member = 'zorrow'
const Mark = () => useSaveState(member) ?? 'nothing'

/** A desk with a project, and a service process that answers each save when and as the test says. */
function openDesk(given: Parameters<typeof openOfficeForTests>[0] = {}) {
  const answers: ((ok: boolean, detail?: string) => void)[] = []
  const office = openOfficeForTests({
    projectsClose: () => undefined,
    projectsPatchState: () =>
      new Promise((answer) => {
        answers.push((ok, detail) => answer({ ok, detail, ...(!ok && { reason: 'refused' }) }))
      }),
    remakeNewProject: () => ({ dir: '/jobs/2', projectId: 'p2', openToken: 't2' }),
    ...given,
  })
  const extract: ReferenceExtract = {
    style_id: 'viral',
    title: '',
    top_text: '',
    segments: [],
    screen_texts: [],
    raw: '',
    analysis: '',
  }
  const { context, calls } = office
  context.tokens.hold(member, 't1')
  context.patch(member, { extract, rmProjectId: 'p1' })
  return {
    ...office,
    answers,
    type: (topText: string) => {
      const nothing = { scripts: null, slots: [], refKinds: null, screenTexts: [], refLines: null, refDirty: false }
      draftCache.set(extract, { ...nothing, topText })
      notifyDraftListeners(extract)
    },
    register: (stored = false) => {
      const log = { exports: [], exportError: null }
      const record = stored ? remakeProjectRecord(member, context.member(member), log) : null
      registerProjectSave(context, remakeProjects, member, { projectId: 'p1', t: 't1' }, record)
    },
    /** Every save by what was typed, and every closed token. */
    sent: () =>
      calls.map(([name, request]) => {
        const { t, patch } = recordOf(request)
        const { compose } = recordOf(recordOf(patch).state)
        return name === 'projectsClose' ? `close ${t}` : recordOf(compose).topText
      }),
  }
}

it('puts the changes of a second into one save, and sends what was refused again', async () => {
  const { timers, answers, type, register, sent, leave } = openDesk()
  register()
  for (const text of ['가', '가나', '가나다']) type(text)
  await timers.advance(1_000)
  type('가나다')
  await timers.advance(1_000)
  expect(sent()).toEqual(['가나다'])
  answers[0]?.(false)
  await timers.advance(0)
  // Nobody has typed since, and still it must not be lost with the window.
  window.dispatchEvent(new Event('pagehide'))
  expect(sent()).toEqual(['가나다', '가나다'])
  leave()
})

it('sends the last change before the project is closed, again until it is stored, and nothing afterwards', async () => {
  const { context, timers, answers, type, register, sent } = openDesk()
  register()
  type('마지막 글')
  context.tokens.releaseProjectToken(member)
  context.patch(member, { extract: null, rmProjectId: null })
  type('늦은 글')
  scheduleProjectSave(member)
  await timers.advance(5_000)
  expect(sent()).toEqual(['마지막 글'])
  answers[0]?.(false)
  await timers.advance(5_000)
  for (const { retry } of unsavedWork.get().values()) retry()
  await timers.advance(0)
  expect(sent()).toEqual(['마지막 글', '마지막 글'])
  answers[1]?.(true)
  await timers.advance(0)
  expect([sent().at(-1), unsavedWork.get().size]).toEqual(['close t1', 0])
})

it('opens no project whose last work still waits for the disk, and any other at once', async () => {
  const refused = { status: 'refused', reason: 'gone', message: '없어요' }
  const { context, timers, answers, type, register, calls, questions } = openDesk({ projectsOpen: () => refused })
  const opened = () =>
    calls.flatMap(([name, request]) => (name === 'projectsOpen' ? [recordOf(request).projectId] : []))
  register()
  type('마지막 글')
  startRemakeOver(context, member)
  void openRecentProject(context, 'p1')
  await timers.advance(5_000)
  expect([opened(), questions]).toMatchObject([[], [{ body: expect.stringContaining('저장하지 못했어요') }]])
  answers.pop()?.(false)
  await timers.advance(0)
  void openRecentProject(context, 'p9')
  await timers.advance(0)
  expect(opened()).toEqual(['p9'])

  void openRecentProject(context, 'p1')
  await timers.advance(0)
  answers.pop()?.(false)
  await timers.advance(0)
  expect([opened(), questions.at(-1)]).toMatchObject([['p9'], { body: expect.stringContaining('저장하지 못했어요') }])

  void openRecentProject(context, 'p1')
  await timers.advance(0)
  answers.pop()?.(true)
  await timers.advance(0)
  expect([opened(), unsavedWork.get().size]).toEqual([['p9', 'p1'], 0])
})

it('tells the next account nothing of a save that was refused to the one before', async () => {
  const { context, timers, answers, type, register } = openDesk()
  register()
  type('마지막 글')
  startRemakeOver(context, member)
  registerAccountReset('a-desk', () => noteUnsaved('a-desk', { what: '글', retry: () => {} }))
  enterAccount('user-b')
  answers.pop()?.(false)
  await timers.advance(0)
  expect([...unsavedWork.get().keys()]).toEqual([])
  registerAccountReset('a-desk', () => {})
  enterAccount('signed-out')
})

it('says so when the last work of a project can not be stored any more', async () => {
  const { context, timers, answers, type } = openDesk()
  const { projectOn, record } = remakeProjects
  registerProjectSave(context, { projectOn, record }, member, { projectId: 'p1', t: 't1' }, null)
  const told: unknown[] = []
  const endToasts = onAppEvent(appEvents.localToast, (toast) => told.push(toast))
  type('마지막 글')
  startRemakeOver(context, member)
  answers.pop()?.(false, 'corrupt')
  await timers.advance(0)
  for (const { retry } of unsavedWork.get().values()) retry()
  await timers.advance(0)
  answers.pop()?.(false, 'corrupt')
  await timers.advance(0)
  expect([unsavedWork.get().size, told]).toMatchObject([0, [{ kind: 'error' }]])
  endToasts()
})

it.each([
  ['waits for a full disk that has never taken the project', 'no_manifest', 1, 't1'],
  ['goes into a new project where its own can not be used any more', 'corrupt', 0, 't2'],
])('the last work %s', async (_event, detail, waitingAfterwards, keptUnder) => {
  let isRefused = true
  const { context, timers, type, register, calls } = openDesk({
    projectsPatchState: ({ t }) =>
      isRefused && t === 't1' ? { ok: false, reason: 'refused', detail } : { ok: true, rev: 1 },
  })
  const retry = async () => {
    for (const work of unsavedWork.get().values()) work.retry()
    await timers.advance(0)
  }
  register()
  type('마지막 글')
  startRemakeOver(context, member)
  await timers.advance(0)
  await retry()
  expect(unsavedWork.get().size).toBe(waitingAfterwards)
  isRefused = false
  await retry()
  expect(unsavedWork.get().size).toBe(0)
  expect(calls.findLast(([name]) => name === 'projectsPatchState')).toMatchObject([
    'projectsPatchState',
    { t: keptUnder, patch: { state: { compose: { topText: '마지막 글' } } } },
  ])
})

it('makes one project, however often the user asks for it meanwhile', async () => {
  const made: ((project: object | null) => void)[] = []
  const { context, timers } = openDesk({ remakeNewProject: () => new Promise((answer) => made.push(answer)) })
  createProject(context, remakeProjects, member, null)
  await timers.advance(0)
  made.pop()?.(null)
  await timers.advance(0)
  for (const { retry } of [...unsavedWork.get().values(), ...unsavedWork.get().values()]) retry()
  await timers.advance(0)
  expect(made).toHaveLength(1)
})

it('calls a run saved once its new project has taken it, not when there is one', async () => {
  const { context, timers, answers, leave } = openDesk()
  const { container, unmount } = await mountForTest(<Mark />)
  const shownAfter = async (step: () => unknown) => {
    await act(async () => {
      await step()
      await timers.advance(1_000)
    })
    return container.textContent
  }
  const { extract } = context.member(member)
  context.patch(member, { extract: null })
  const made = await shownAfter(() => createProject(context, remakeProjects, member, null))
  context.patch(member, { extract })
  await shownAfter(() => scheduleProjectSave(member))
  expect([made, await shownAfter(() => answers.pop()?.(true))]).toEqual(['nothing', 'saved'])
  await unmount()
  leave()
})

it('keeps what was made where no project could be made, also once the desk begins anew', async () => {
  let isFull = true
  const { context, timers, answers, calls } = openDesk({
    remakeNewProject: () => (isFull ? Promise.reject(new Error('full')) : { dir: '/jobs/2', openToken: 't2' }),
  })
  createProject(context, remakeProjects, member, null)
  await timers.advance(0)
  startRemakeOver(context, member)
  const retry = async () => {
    for (const work of unsavedWork.get().values()) work.retry()
    await timers.advance(0)
  }
  await retry()
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: 'Zorrow PD의 작업' }])
  isFull = false
  await retry()
  answers.pop()?.(true)
  await timers.advance(0)
  expect(unsavedWork.get().size).toBe(0)
  expect(calls.slice(-2)).toMatchObject([
    ['projectsPatchState', { t: 't2', patch: { kind: 'remake' } }],
    ['projectsClose', { t: 't2' }],
  ])
})

it('writes nothing when a project comes back as it was, nor into the project of earlier work', async () => {
  const { context, timers, type, register, sent, leave } = openDesk()
  type('지난 글')
  register(true)
  scheduleProjectSave(member)
  await timers.advance(1_000)
  expect(sent()).toEqual([])
  context.patch(member, { rmProjectId: null })
  type('새 작업')
  await timers.advance(1_000)
  expect(sent()).toEqual([])
  leave()
})

it.each([
  ['its folder was deleted', 'deleted'],
  ['its hidden folder was deleted', 'no_manifest'],
])('keeps on saving, in a new project, after %s', async (_event, detail) => {
  const { context, timers, answers, type, register, calls, leave } = openDesk()
  register(true)
  type('가')
  await timers.advance(1_000)
  answers.pop()?.(false, detail)
  await timers.advance(1_000)
  expect(context.member(member).rmProjectId).toBe('p2')
  expect(calls.slice(1)).toMatchObject([
    ['remakeNewProject', { member }],
    ['projectsClose', { t: 't1' }],
    ['projectsPatchState', { t: 't2', patch: { state: { compose: { topText: '가' } } } }],
  ])
  leave()
})

it('goes on in the same project when its drive comes back, also once the desk has begun anew', async () => {
  let isAway = true
  const made = () => (isAway ? Promise.reject(new Error('ENOENT')) : { dir: '/jobs/2', openToken: 't2' })
  const { context, timers, answers, type, register, calls } = openDesk({ remakeNewProject: made })
  const retry = async (...answer: [boolean, string?]) => {
    for (const work of unsavedWork.get().values()) work.retry()
    await timers.advance(0)
    answers.pop()?.(...answer)
    await timers.advance(0)
  }
  register(true)
  type('가')
  await timers.advance(1_000)
  answers.pop()?.(false, 'no_folder')
  await timers.advance(0)
  expect([context.member(member).rmProjectId, unsavedWork.get().size]).toEqual(['p1', 1])
  await retry(true)
  expect(unsavedWork.get().size).toBe(0)

  type('가나')
  startRemakeOver(context, member)
  await timers.advance(0)
  answers.pop()?.(false, 'no_folder')
  await timers.advance(0)
  await retry(false, 'no_folder')
  expect(unsavedWork.get().size).toBe(1)
  isAway = false
  await retry(true)
  expect(unsavedWork.get().size).toBe(0)
  expect(calls.at(-1)).toEqual(['projectsClose', { t: 't1' }])
  expect(calls.filter(([, request]) => recordOf(request).t === 't2')).toEqual([])
})

it('makes no further folder while the new one can not be written', async () => {
  const { timers, answers, type, register, calls, leave } = openDesk()
  register()
  for (const text of ['가', '가나']) {
    type(text)
    await timers.advance(1_000)
    answers.pop()?.(false, 'no_manifest')
  }
  await timers.advance(1_000)
  expect(calls.map(([name]) => name)).toEqual(['projectsPatchState', 'projectsPatchState'])
  leave()
})

it('says that work is saved only when it is', async () => {
  const { timers, answers, type, register, leave } = openDesk()
  const { container, unmount } = await mountForTest(<Mark />)
  const shownAfter = async (step: () => unknown) => {
    await act(async () => {
      await step()
      await timers.advance(1_000)
    })
    return container.textContent
  }
  expect([
    await shownAfter(register),
    await shownAfter(() => type('가')),
    await shownAfter(() => answers.pop()?.(true)),
    await shownAfter(() => type('가나')),
    await shownAfter(() => timers.advance(3_000)),
    await shownAfter(() => answers.pop()?.(false)),
    await shownAfter(() => type('가나다')),
    await shownAfter(() => answers.pop()?.(true)),
    await shownAfter(() => type('라')),
    await shownAfter(() => type('라마')),
    await shownAfter(() => answers.pop()?.(false)),
    // An older save that went well says nothing of what was typed after it.
    await shownAfter(() => answers.pop()?.(true)),
  ]).toEqual([
    'saving',
    'saving',
    'saved',
    'saved',
    'refused',
    'refused',
    'refused',
    'saved',
    'saved',
    'saved',
    'refused',
    'refused',
  ])
  expect([...unsavedWork.get().values()]).toMatchObject([{ what: 'Zorrow PD의 작업' }])
  await shownAfter(() => type('바'))
  expect([await shownAfter(() => answers.pop()?.(true)), unsavedWork.get().size]).toEqual(['saved', 0])
  expect(await shownAfter(runAccountResets)).toBe('nothing')
  await unmount()
  leave()
})

it('keeps the last exports with the project, and a failure until the next success', async () => {
  const { timers, answers, register, calls, leave } = openDesk()
  register()
  const style = { ttsProvider: null, ttsVoice: null, ttsSpeed: null, naLines: 0, hasLayout: false, cutMedia: 0 }
  const entry = (dest: string) => ({ target: 'capcut', dest: dest || null, at: '', warnings: [], style }) as const
  for (let index = 0; index < 22; index += 1) appendExportLog(member, entry(`/drafts/${index}`))
  const lastSaved = async () => {
    await timers.advance(1_000)
    answers.pop()?.(true)
    const patch = recordOf(recordOf(calls.at(-1)?.[1]).patch)
    const { exports, exportError } = recordOf(patch.state)
    return { stage: patch.stage, exportError, exports: listOf(exports).map((one) => recordOf(one).dest) }
  }
  const kept = Array.from({ length: 20 }, (_, index) => `/drafts/${index + 2}`)
  setExportError(member, '')
  expect(await lastSaved()).toEqual({ stage: 'export_failed', exportError: '내보내기에 실패했어요', exports: kept })
  appendExportLog(member, entry(''))
  expect(await lastSaved()).toEqual({ stage: 'made', exportError: null, exports: [...kept.slice(1), null] })
  leave()
})
