// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AccountStatus } from '../../../../common/account/account-session.ts'
import type { AssistantEvent } from '../../../../common/assistant/assistant-events.ts'
import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { type JsonRecord, recordOf } from '../../../../common/json-fields.ts'
import { accountScope, enterAccount } from '../../../kit/account/account-resets.ts'
import { createDesktopDouble } from '../../../kit/service/desktop-double.ts'
import { presetsStore } from '../presets/preset-store.ts'
import { refreshConnection, refreshUsage } from './agent-connection.ts'
import { answerApproval } from './approvals.ts'
import { initAssistant } from './assistant-start.ts'
import {
  assistantStore,
  initialAssistantState,
  patchAssistantState,
  patchTalk,
  shownPlace,
  shownTalk,
} from './assistant-state.ts'
import {
  beginConversation,
  openAssistantThread,
  sendAssistantMessage,
  stopAssistantTurn,
  switchAssistantDesk,
} from './conversation.ts'
import { currentModelChoice, setModelChoice } from './model-choice.ts'

/**
 * Gets the parameters of one request and returns the bare result, or a value from fail.
 */
type Answer = (params: JsonRecord) => unknown

/**
 * The ok: false is what handle looks for to pass the value on as a failure instead of wrapping it
 * as a result.
 */
const fail = (reason: string, code: number | null = null) => ({ ok: false, code, reason, message: '' })
/**
 * The spread comes last, so a test can override any of the usual fields, such as the idle status.
 */
const thread = (id: string, more: object = {}) => ({
  id,
  preview: '',
  status: { type: 'idle' },
  cwd: `/videos/${id}`,
  ...more,
})

/** The service process with an agent program that is installed and signed in to. */
function openService(answers: Readonly<Record<string, Answer>> = {}, status: AccountStatus = 'valid') {
  // Calls are noted before they are answered, so requests that fail are counted too.
  const asked: (readonly [method: string, params: unknown])[] = []
  // A test's own answers replace these method by method. A method found in neither gets an empty
  // object as its result.
  const usual: Readonly<Record<string, Answer>> = {
    'claude/status': () => ({ installed: true, signedIn: true, account: { email: 'maker@example.com' } }),
    'thread/list': () => ({ data: [] }),
    'pobbin/pending': () => [],
    'thread/start': () => ({ thread: thread('a') }),
    'thread/resume': () => ({ thread: { ...thread('a'), turns: [] }, model: 'claude:sonnet', reasoningEffort: 'high' }),
  }
  const handle = (method: string, params: unknown) => {
    asked.push([method, params])
    const result = ({ ...usual, ...answers }[method] ?? (() => ({})))(recordOf(params))
    return recordOf(result).ok === false ? result : { ok: true, result }
  }
  // All four ways into the service share one handler, so a test finds a request by its method,
  // whichever way it took.
  const scopes = { pobbinView: handle, pobbinAccount: handle, pobbinWork: handle, pobbinStop: handle }
  const double = createDesktopDouble(scopes)
  const timers = createHandDrivenTimers()
  return {
    context: { bridge: double.desktop, timers, session: () => ({ status }) },
    timers,
    // Sends an event of any type as it stands, while tell wraps a method and its parameters as a
    // notification. The assistant handles either only after initAssistant has subscribed to this
    // bridge.
    hear: (event: unknown) => double.emit('onPobbinEvent', event as AssistantEvent),
    tell: (method: string, params: object) =>
      double.emit('onPobbinEvent', { type: 'notify', method, params } as AssistantEvent),
    paramsOf: (method: string) => asked.filter(([name]) => name === method).map(([, params]) => params),
  }
}

/**
 * Reads what is folded in so far, not what was last drawn, so tests needn't wait for a frame.
 */
const state = () => assistantStore.get()
const talk = () => shownTalk(state())

// The stubbed frame never runs its callback, so nothing is drawn on a later frame during a test.
// The phase starts as connected for the tests that send without a connection check first.
beforeEach(() => {
  vi.stubGlobal('requestAnimationFrame', () => 0)
  vi.stubGlobal('cancelAnimationFrame', () => undefined)
  patchAssistantState({ conn: { ...initialAssistantState.conn, phase: 'connected' } })
})
// The store lives as long as the module, so each test has to hand it back in its initial state.
// The account entered by a test isn't changed back here.
afterEach(() => {
  patchAssistantState(initialAssistantState)
  presetsStore.reset()
  vi.unstubAllGlobals()
})

// The news of the new conversation arrives before the answer to the request that began it. Both
// describe conversation 'a', and it must end up in the list once, with what each of them brought.
it('opens a conversation with the first message, whichever of its news comes first', async () => {
  const service = openService({
    'thread/start': () => {
      // Only the news names a model. The answer lacks one, so the later turn/start with
      // 'claude:sonnet' proves that merging the answer didn't wipe it out.
      service.tell('thread/started', { thread: thread('a', { model: 'claude:sonnet' }) })
      return { thread: thread('a') }
    },
  })
  await initAssistant(service.context)
  switchAssistantDesk('vietnam')
  expect(await sendAssistantMessage(service.context, '  이 영상으로 만들어 줘  ')).toBe(true)
  expect(service.paramsOf('thread/start')).toMatchObject([{ preset: 'vietnam', model: 'claude:default' }])
  expect(service.paramsOf('turn/start')).toEqual([
    {
      threadId: 'a',
      input: [{ type: 'text', text: '이 영상으로 만들어 줘' }],
      model: 'claude:sonnet',
      effort: 'default',
    },
  ])
  // The entry must exist even though it is empty, because a conversation without one counts as not
  // loaded.
  expect(state().turns).toEqual({ a: [] })
  expect(talk()).toMatchObject({ activeId: 'a', sending: false })
  expect(state().threads).toMatchObject([{ id: 'a', preset: 'vietnam', preview: '이 영상으로 만들어 줘' }])
})

// The desk changes while thread/start is being answered. The conversation must go to the place
// from which it was sent, not to the desk on show when the answer comes.
it('leaves a conversation at the desk where it was begun', async () => {
  const service = openService({
    'thread/start': () => {
      switchAssistantDesk('japan')
      return { thread: thread('a') }
    },
  })
  switchAssistantDesk('korea')
  await sendAssistantMessage(service.context, '시작')
  expect(talk()).toMatchObject({ activeId: null, sending: false })
  switchAssistantDesk('korea')
  expect(talk()).toMatchObject({ activeId: 'a' })
  expect(state().threads).toMatchObject([{ preset: 'korea' }])
})

// The message fails only after the user has moved to another desk. Neither the sending mark nor
// the note may show up there; both belong to the desk it was sent from.
it('keeps for each desk what is sent from it and what came of that', async () => {
  const { promise, resolve } = Promise.withResolvers<void>()
  const service = openService({ 'turn/start': () => fail('작업 폴더가 없어요') })
  const asked = service.context.bridge.pobbinWork
  const slow = {
    ...service.context.bridge,
    // Holds back whatever goes over pobbinWork until the test resolves the promise, which leaves
    // time to change desks while the message is on its way.
    pobbinWork: async (...args: Parameters<typeof asked>) => {
      await promise
      return asked(...args)
    },
  }
  switchAssistantDesk('korea')
  const sent = sendAssistantMessage({ ...service.context, bridge: slow }, '시작')
  switchAssistantDesk('japan')
  expect(talk()).toMatchObject({ sending: false, note: null })
  resolve()
  expect(await sent).toBe(false)
  expect(talk().note).toBeNull()
  switchAssistantDesk('korea')
  // The conversation stays open despite the failure, since thread/start had succeeded before
  // turn/start was refused.
  expect(talk()).toMatchObject({ sending: false, note: '작업 폴더가 없어요', activeId: 'a' })
})

it('is not connected again by an answer from before the sign-out', async () => {
  // The first promise tells the test that the earlier check has reached its list request; the
  // second keeps it waiting there until the newer check is through.
  const [asked, listed] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  let signedIn = true
  const service = openService({ 'claude/status': () => ({ installed: true, signedIn }) })
  const { bridge } = service.context
  const pobbinView: typeof bridge.pobbinView = async (method, params) => {
    if (method === 'thread/list') {
      asked.resolve()
      await listed.promise
    }
    return bridge.pobbinView(method, params)
  }
  // This check starts while signedIn is still true and finishes last. Its outdated result must not
  // replace the 'needs_login' that the newer check has found.
  const earlier = refreshConnection({ ...service.context, bridge: { ...bridge, pobbinView } }, false)
  await asked.promise
  signedIn = false
  await refreshConnection(service.context, true)
  listed.resolve()
  await earlier
  expect(state().conn.phase).toBe('needs_login')
})

// The last conversation has to be remembered outside assistantStore, because the reload empties
// that. The list puts 'b' first, so getting 'a' back can't come from simply taking the newest one.
it('leads each account back to its own last conversation after the page was loaded anew', async () => {
  const service = openService({ 'thread/list': () => ({ data: [thread('b'), thread('a')] }) })
  const reload = async () => {
    // Stands for a new page: everything in the store is initial again except the desk on show.
    patchAssistantState({ ...initialAssistantState, desk: 'korea' })
    await initAssistant(service.context)
  }
  enterAccount('user-first')
  switchAssistantDesk('korea')
  await sendAssistantMessage(service.context, '시작')
  enterAccount('user-other')
  await reload()
  expect(talk()).toMatchObject({ activeId: null, leftId: null })
  enterAccount('user-first')
  await reload()
  expect(talk()).toMatchObject({ activeId: null, leftId: 'a' })
})

// Changing the account empties the threads, turns and asks at once, while the talks stay under the
// key of their own account. That is why the first account finds its open conversation again on its
// return.
it('shows nobody the conversation of another account, and lets nobody work who is signed out', async () => {
  const service = openService()
  switchAssistantDesk('korea')
  await sendAssistantMessage(service.context, '시작')
  service.hear({ type: 'ask', id: 'one', method: 'item/commandExecution/requestApproval', params: { threadId: 'a' } })
  const first = accountScope()
  enterAccount('user-other')
  expect(talk().activeId).toBeNull()
  expect(state()).toMatchObject({ threads: [], turns: {}, asks: [] })
  // With the account status 'none' the message is refused before any conversation is begun, and
  // the reason stands on the desk.
  const signedOut = openService({}, 'none')
  expect(await sendAssistantMessage(signedOut.context, '시작')).toBe(false)
  expect(talk().note).toBe('로그인하면 직원들이 일을 시작할 수 있어요.')
  expect(signedOut.paramsOf('thread/start')).toEqual([])
  enterAccount(first)
  await initAssistant(service.context)
  expect(talk().activeId).toBe('a')
  // The turns were emptied with the change of account, so the conversation has to be loaded again,
  // and just once.
  expect(service.paramsOf('thread/resume')).toEqual([{ threadId: 'a' }])
})

// Follows one turn through its stages: begun without items, where nothing can be added; with a
// first item, where a message steers it; then interrupted and ended.
it('adds to a running turn once the agent has reacted, and stops it', async () => {
  const service = openService()
  await initAssistant(service.context)
  await sendAssistantMessage(service.context, '시작')
  service.tell('turn/started', { threadId: 'a', turn: { id: 't', items: [] } })
  expect(await sendAssistantMessage(service.context, '하나 더')).toBe(false)
  expect(talk().note).toBe('Pobbin가 막 일을 시작했어요. 첫 반응이 보이면 그때 덧붙여 주세요.')
  service.tell('item/started', { threadId: 'a', turnId: 't', item: { id: 'r', type: 'reasoning', summary: [] } })
  expect(await sendAssistantMessage(service.context, '하나 더')).toBe(true)
  expect(service.paramsOf('turn/steer')).toMatchObject([{ threadId: 'a', expectedTurnId: 't' }])
  // Has no effect while the turn runs, so the desk can't lose sight of work that is still going
  // on.
  beginConversation()
  expect(talk().activeId).toBe('a')
  await stopAssistantTurn(service.context)
  expect(service.paramsOf('turn/interrupt')).toEqual([{ threadId: 'a', turnId: 't' }])
  // Once the news of the end has come, a new conversation can begin, and the one before it is kept
  // as leftId.
  service.tell('turn/completed', { threadId: 'a', turn: { id: 't', status: 'interrupted' } })
  beginConversation()
  expect(talk()).toMatchObject({ activeId: null, leftId: 'a' })
})

// Each row gives a name, the failure of turn/start, the phase expected afterwards and the note. A
// reason that is already a sentence is shown as it is, a code word gets wording of its own or a
// general line, and a message sent along with 'thread_not_found' is what the user reads.
it.each([
  [
    'a missing sign-in',
    fail('claude_auth_required', -32021),
    'needs_login',
    'Claude 로그인이 필요해요. 위쪽 「Claude 로그인」을 눌러 주세요.',
  ],
  [
    'a turn that runs',
    fail('turn_already_running', -32602),
    'connected',
    '아직 답하는 중이에요. 끝난 뒤 보내거나 「멈추기」를 눌러 주세요.',
  ],
  ['a sentence', fail('작업 폴더가 없어요'), 'connected', '작업 폴더가 없어요'],
  ['a code word', fail('method_not_allowed'), 'connected', '요청을 처리하지 못했어요. 잠시 뒤 다시 해 주세요.'],
  ['a full disk', fail('ENOSPC: no space left on device, mkdir'), 'connected', expect.stringContaining('저장 공간이')],
  [
    'a folder that is away',
    { ...fail('thread_not_found'), message: '이 대화의 작업 폴더를 찾지 못했어요.' },
    'connected',
    '이 대화의 작업 폴더를 찾지 못했어요.',
  ],
])('says under the conversation what came of a message: %s', async (_case, failure, phase, note) => {
  const { context } = openService({ 'turn/start': () => failure })
  expect(await sendAssistantMessage(context, '시작')).toBe(false)
  expect(talk()).toMatchObject({ note, sending: false, activeId: 'a' })
  // The note of the connection stays empty even when the sign-in is missing, so the failure is
  // told in one place only.
  expect(state().conn).toMatchObject({ phase, note: null })
})

// The end of the turn is told while the answer that still calls it running is on its way. Taking
// that answer as the last word would leave a turn that never ends on the screen.
it('asks again for a conversation whose turn ended while it was being loaded, also for a desk that was left', async () => {
  const turn = (status: string) => [{ id: 't', status, items: [] }]
  let status = 'inProgress'
  const service = openService({
    'thread/resume': () => {
      // Built before the status changes below, so the first answer is out of date when it arrives
      // and the next one says 'completed'.
      const answer = { thread: { ...thread('a'), turns: turn(status) }, model: null, reasoningEffort: null }
      if (status === 'inProgress') {
        service.tell('turn/completed', { threadId: 'a', turn: turn('completed')[0] })
        switchAssistantDesk('japan')
      }
      status = 'completed'
      return answer
    },
  })
  await initAssistant(service.context)
  await openAssistantThread(service.context, 'a')
  expect(state().turns).toMatchObject({ a: [{ status: 'completed' }] })
  // The desk on show is now another one, which must not take over the conversation opened from the
  // desk before it.
  expect(talk().activeId).toBeNull()
})

it('sends nothing into a conversation that can’t be read', async () => {
  const service = openService({ 'thread/resume': () => fail('thread_file_damaged') })
  // Opens the conversation without an entry in turns, so sending has to load it first, and that is
  // what fails.
  patchTalk(shownPlace(), { activeId: 'a' })
  expect(await sendAssistantMessage(service.context, '시작')).toBe(false)
  expect(talk()).toMatchObject({ sending: false, note: expect.stringContaining('기록이 손상돼서') })
  expect(service.paramsOf('turn/start')).toEqual([])
})

it('keeps a conversation that was begun while an older list was on its way', async () => {
  const service = openService({
    'thread/list': () => {
      // Told before the list is returned, and the list doesn't contain it. Replacing the threads
      // with the list would lose the new conversation; it has to be kept, ahead of the older one.
      service.tell('thread/started', { thread: thread('new') })
      return { data: [thread('old')] }
    },
  })
  await initAssistant(service.context)
  expect(state().threads.map(({ id }) => id)).toEqual(['new', 'old'])
})

// Only a running conversation is opened by itself, and only at the desk of its own preset: the
// first start at 'japan' opens nothing, the second at 'korea' opens 'a'.
it('shows what runs at its own desk when the page was loaded anew, so that it can be stopped', async () => {
  const running = thread('a', { preset: 'korea', status: { type: 'active', activeFlags: [] } })
  const turns = [{ id: 't', status: 'inProgress', items: [] }]
  const service = openService({
    'thread/list': () => ({ data: [thread('b'), running] }),
    'thread/resume': () => ({ thread: { ...running, turns }, model: null, reasoningEffort: null }),
  })
  switchAssistantDesk('japan')
  await initAssistant(service.context)
  expect(talk().activeId).toBeNull()
  switchAssistantDesk('korea')
  await initAssistant(service.context)
  await stopAssistantTurn(service.context)
  // The turn's id is known solely from the answer to thread/resume, so the interrupt shows that
  // the conversation was opened and loaded too.
  expect(service.paramsOf('turn/interrupt')).toEqual([{ threadId: 'a', turnId: 't' }])
})

it('has the approvals back that wait, each once', async () => {
  const ask = (id: string) => ({
    id,
    method: 'item/commandExecution/requestApproval',
    params: { threadId: 'a', command: 'ls' },
  })
  const service = openService({ 'pobbin/pending': () => [ask('one')] })
  await initAssistant(service.context)
  // 'one' is already there from the pending list and must not be added twice; 'two' is new. Of the
  // two endings that follow, the first removes 'one' and the second names an unknown id and
  // changes nothing.
  for (const id of ['one', 'two']) service.hear({ type: 'ask', ...ask(id) })
  service.hear({ type: 'askDone', id: 'one' })
  service.hear({ type: 'askDone', id: 'nobody' })
  expect(state().asks).toEqual([ask('two')])
  // The agent still waits for an answer that got lost.
  const [two] = state().asks
  const bridge = { ...service.context.bridge, pobbinAnswer: () => Promise.reject(new Error('gone')) }
  // The ask disappears as soon as it is answered and comes back when the answer can't be
  // delivered, for otherwise the user could never answer it again.
  if (two) answerApproval({ ...service.context, bridge }, two, 'accept')
  expect(state().asks).toEqual([])
  await vi.waitFor(() => expect(state().asks).toEqual([ask('two')]))
})

// A check must not throw the user out of a step under way. 'installing' outlasts a status without
// the program, and 'awaiting_login' outlasts one that can't tell about the sign-in.
it('goes on installing and signing in while a check still finds that undone', async () => {
  // The answer hands out this same object each time, so changing it below changes what the next
  // check finds. A signedIn of null means that it couldn't be found out.
  const status = { installed: false, signedIn: false as boolean | null }
  const { context } = openService({ 'claude/status': () => status })
  patchAssistantState({ conn: { ...state().conn, phase: 'installing', install: { received: 5, total: null } } })
  await initAssistant(context)
  expect(state().conn).toMatchObject({ phase: 'installing', install: { received: 5 } })
  Object.assign(status, { installed: true, signedIn: null })
  await initAssistant(context)
  expect(state().conn).toMatchObject({ phase: 'needs_login', note: expect.stringContaining('확인하지 못했어요') })
  patchAssistantState({ conn: { ...state().conn, phase: 'awaiting_login' } })
  await initAssistant(context)
  expect(state().conn).toMatchObject({ phase: 'awaiting_login', note: null })
})

it('draws streamed text once per picture', async () => {
  const service = openService()
  await initAssistant(service.context)
  service.tell('thread/started', { thread: thread('a') })
  // Counts the requests for a frame without ever running one, so whatever drawing waits for a
  // frame stays undone.
  const frames = vi.fn(() => 0)
  vi.stubGlobal('requestAnimationFrame', frames)
  // The items and pieces of text that follow name this turn, so it has to be there before they
  // come.
  patchAssistantState({ turns: { a: [{ id: 't', status: 'inProgress', items: [], error: null, durationMs: null }] } })
  const drawn = vi.fn()
  const leave = assistantStore.shown.subscribe(drawn)
  const inTurn = { threadId: 'a', turnId: 't' }
  service.tell('item/started', { ...inTurn, item: { id: 'm', type: 'agentMessage', text: '' } })
  for (const delta of ['네, ', '대표', '님']) service.tell('item/agentMessage/delta', { ...inTurn, itemId: 'm', delta })
  leave()
  expect(state().turns.a?.[0]?.items).toMatchObject([{ text: '네, 대표님' }])
  // Four pieces of news ask for one frame between them, and the subscriber hears nothing before it
  // runs, although the store already holds the joined text.
  expect([drawn.mock.calls.length, frames.mock.calls.length]).toEqual([0, 1])
})

it('offers the sign-in as soon as a turn has failed for want of it', async () => {
  const status = { installed: true, signedIn: true }
  const service = openService({ 'claude/status': () => status })
  await initAssistant(service.context)
  // Changes the status without any news of it. Only the check that follows a failed turn can
  // discover this.
  status.signedIn = false
  service.tell('turn/completed', { threadId: 'a', turn: { id: 't', status: 'failed' } })
  await vi.waitFor(() => expect(state().conn.phase).toBe('needs_login'))
  patchTalk(shownPlace(), { note: 'Claude 로그인이 필요해요.' })
  service.tell('claude/login/completed', { signedIn: true })
  // Read right after the news, before the check that it sets off can have answered. The status
  // still says signed out, so 'connected' comes from the news itself.
  expect([talk().note, state().conn.phase]).toEqual([null, 'connected'])
})

it('joins an installation that an earlier page has begun, and hears its end', async () => {
  const service = openService({ 'claude/status': () => ({ installed: false }) })
  await initAssistant(service.context)
  // The first piece of progress makes this page join the installation. The second must find it
  // already 'installing', or the request would go out twice.
  for (const receivedBytes of [5, 9]) service.tell('claude/install/progress', { receivedBytes, totalBytes: 10 })
  await vi.waitFor(() => expect(state().conn.phase).toBe('needs_install'))
  expect(service.paramsOf('claude/install')).toHaveLength(1)
})

// Of four calls three reach the service: the second is held back as too early, the third goes
// through because it must be fresh, and the last is allowed once 60,000 milliseconds have passed.
it('asks for the usage once a minute, unless it has to be fresh', async () => {
  const { context, timers, paramsOf } = openService({ 'claude/usage': () => ({ available: false, windows: [] }) })
  await refreshUsage(context, false)
  await refreshUsage(context, false)
  await refreshUsage(context, true)
  await timers.advance(60_000)
  await refreshUsage(context, false)
  expect(paramsOf('claude/usage')).toEqual([{}, { fresh: true }, {}])
})

it('lets each conversation go on with its own model', () => {
  const models = [
    { id: 'claude:sonnet', label: 'Sonnet', description: '', efforts: ['high' as const], isDefault: false },
  ]
  patchAssistantState({ models })
  setModelChoice({ model: 'claude:sonnet', effort: 'high' })
  expect(talk().newChoice).toEqual({ model: 'claude:sonnet', effort: 'high' })
  // This model isn't among those the state knows, so the effort 'high' chosen for the other one
  // isn't carried over and falls back to 'default'.
  setModelChoice({ model: 'claude:haiku' })
  expect(talk().newChoice).toEqual({ model: 'claude:haiku', effort: 'default' })
  // For an open conversation that isn't in the list the default choice applies, not the
  // 'claude:haiku' that the desk keeps for its next new one.
  expect(currentModelChoice(state(), { ...talk(), activeId: 'nobody' })).toEqual({
    model: 'claude:default',
    effort: 'default',
  })
})
