/*
 * Plays turns through the bridge against a scripted agent, with threads stored in a temporary
 * directory and a clock that the tests move by hand. A test typically opens a thread, starts a
 * turn, waits until the scripted session has been sent a message, and then lets that session speak
 * or exit. What counts is the notifications told, the arguments of each program start, the answers
 * to the agent and the JSON on disk. The bridge is closed before the directory goes.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, recordOf } from '../../../common/json-fields.ts'
import { bridgeForTests, type ScriptedSession, scriptedEngine } from './agent-for-tests.ts'

let root: string
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'assistant-'))
})
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 5 }))

const text = (words: string) => [{ type: 'text', text: words }]
/**
 * Each result brings 5 + 2 = 7 tokens, on which the total of a later test rests.
 */
const success = (...user_message_uuids: readonly (string | undefined)[]) => ({
  type: 'result',
  subtype: 'success',
  user_message_uuids,
  usage: { input_tokens: 5, output_tokens: 2 },
})

async function openThread(engine = scriptedEngine()) {
  const running = bridgeForTests(root, engine)
  const { bridge, timers } = running
  const { thread } = recordOf(await bridge.handle('thread/start', { cwd: root }))
  const threadId = String(recordOf(thread).id)
  const startTurn = async (words = '안녕', more: JsonRecord = {}) => {
    const result = recordOf(await bridge.handle('turn/start', { threadId, input: text(words), ...more }))
    return String(recordOf(result.turn).id)
  }
  // A turn's start is answered before the agent has its message, so this polls until the session
  // has been sent something. The index counts program starts: 1 is the session after the first was
  // replaced or had exited.
  const session = async (index = 0): Promise<ScriptedSession> => {
    await expect.poll(() => engine.sessions[index]?.sent.length ?? 0).toBeGreaterThan(0)
    const found = engine.sessions[index]
    if (!found) throw new Error('no session')
    return found
  }
  const steer = (words: string) => bridge.handle('turn/steer', { threadId, input: text(words) })
  const ends = () => running.told('turn/completed').map((params) => ('turn' in params ? params.turn.status : null))
  const stored = () => JSON.parse(readFileSync(join(root, 'threads', `${threadId}.json`), 'utf8'))
  return { ...running, engine, threadId, startTurn, session, steer, ends, stored, settle: () => timers.advance(0) }
}
type Opened = Awaited<ReturnType<typeof openThread>>

describe('a turn ends once, whatever comes at its end', () => {
  const interrupt = ({ bridge, threadId }: Opened) => bridge.handle('turn/interrupt', { threadId })
  // Each case gives the one status that must be told, and what happens after the turn has begun.
  // Several let a second possible end follow the first, which must change nothing.
  const cases: readonly (readonly [name: string, end: string, run: (opened: Opened, s: ScriptedSession) => unknown])[] =
    [
      ['a result, then the exit', 'completed', (_o, s) => [s.say(success(s.messages[0])), s.exit()]],
      ['two results', 'completed', (_o, s) => [s.say(success(s.messages[0])), s.say(success(s.messages[0]))]],
      ['the exit alone', 'failed', (_o, s) => s.exit(1, 'overloaded')],
      ['a failed result', 'failed', (_o, s) => s.say({ type: 'result', subtype: 'error_max_turns', is_error: true })],
      [
        'an interrupt, then its result',
        'interrupted',
        async (opened, s) => [await interrupt(opened), s.say(success(s.messages[0]))],
      ],
      ['an interrupt, then the exit', 'interrupted', async (opened, s) => [await interrupt(opened), s.exit()]],
      ['an interrupt that the agent ignores', 'interrupted', (opened) => interrupt(opened)],
      [
        'two interrupts and a close',
        'interrupted',
        async (opened) => [await interrupt(opened), await interrupt(opened), await opened.bridge.close()],
      ],
      [
        'the result of a steered message, after that of the first',
        'completed',
        async (opened, s) => {
          await opened.steer('하나 더')
          s.say(success(s.messages[0]))
          // Two messages were pending and this result named the first, so one is left and the turn
          // has to stay open.
          expect(opened.ends()).toEqual([])
          s.say(success(s.messages[1]))
        },
      ],
      [
        'a steered message that the agent gives up',
        'completed',
        async (opened, s) => {
          await opened.steer('하나 더')
          s.say(success(s.messages[0]))
          // The first message is answered and the second is dropped by its id. With nothing
          // pending any more the turn is complete, though no second result ever comes.
          s.say({ type: 'command_lifecycle', state: 'cancelled', command_uuid: s.messages[1] })
        },
      ],
      ['a close', 'interrupted', ({ bridge }) => bridge.close()],
      [
        'deleting the conversation',
        'interrupted',
        ({ bridge, threadId }) => bridge.handle('thread/delete', { threadId }),
      ],
      ['signing out', 'interrupted', ({ bridge }) => bridge.handle('claude/logout')],
    ]
  it.each(cases)('%s: %s', async (_name, end, run) => {
    const opened = await openThread()
    await opened.startTurn()
    const session = await opened.session()
    session.say({
      type: 'stream_event',
      event: { type: 'content_block_delta', delta: { type: 'text_delta', text: '음' } },
    })
    await run(opened, session)
    // Ten seconds go past the 8,000 ms after which an ignored interrupt stops the agent. They also
    // give a wrong second end the time to show itself.
    await opened.timers.advance(10_000)
    expect(opened.ends()).toEqual([end])
    const idle = opened.told('thread/status/changed').at(-1)
    expect(idle).toMatchObject({ status: { type: 'idle' } })
    await opened.bridge.close()
  })
})

it('stores each turn, and takes up the conversation with the settings that changed', async () => {
  const opened = await openThread()
  await opened.startTurn('첫 말', { model: 'claude:sonnet', effort: 'high' })
  const first = await opened.session()
  // The id told here is stored with the thread and comes back below as the argument that resumes
  // the conversation.
  first.say({ type: 'system', subtype: 'init', session_id: 'session-1' })
  first.say(success(first.messages[0]))
  await opened.startTurn('둘째 말')
  // With unchanged settings the second turn goes to the program that already runs, so the same
  // session now has two messages.
  await expect.poll(() => first.sent.length).toBe(2)
  first.say(success(first.messages[1]))
  await opened.startTurn('셋째 말', { model: 'claude:haiku' })
  const next = await opened.session(1)
  expect(first.alive).toBe(false)
  expect(next.options.args).toEqual(expect.arrayContaining(['--model', 'haiku', '--resume=session-1']))
  // The thread still carries the effort 'high' from its first turn, but a level that the new model
  // doesn't list is left out of the settings.
  expect(next.options.args).not.toContain('--effort')
  next.say(success(next.messages[0]))
  await opened.bridge.close()
  const { turns, ...head } = opened.stored()
  expect(turns.map(({ status }: JsonRecord) => status)).toEqual(['completed', 'completed', 'completed'])
  // The preview comes from the first turn; later ones don't replace it.
  expect(head).toMatchObject({ preview: '첫 말', model: 'claude:haiku', status: { type: 'idle' } })
  // Three results of 7 tokens make 21, although two programs gave them.
  expect(opened.told('thread/tokenUsage/updated').at(-1)).toMatchObject({ tokenUsage: { total: { totalTokens: 21 } } })
})

const forgotten = 'No conversation found with session ID: session-1'
it.each([
  ['its exit', (session: ScriptedSession) => session.exit(1, forgotten)],
  [
    'a result',
    (session: ScriptedSession) =>
      session.say({ type: 'result', subtype: 'error_during_execution', is_error: true, errors: [forgotten] }),
  ],
])('begins anew, once, where the agent no longer knows the conversation, told by %s', async (_by, tell) => {
  const opened = await openThread()
  await opened.startTurn('첫 말')
  const first = await opened.session()
  first.say({ type: 'system', subtype: 'init', session_id: 'session-1' })
  first.say(success(first.messages[0]))
  // The exit falls between two turns, so it ends none. The next turn needs a new program, which is
  // asked to resume.
  first.exit()
  await opened.startTurn('둘째 말')
  const second = await opened.session(1)
  expect(second.options.args).toContain('--resume=session-1')
  tell(second)
  const third = await opened.session(2)
  expect(third.options.args).not.toContain('--resume=session-1')
  // The message was never answered, so it is still pending and goes out again with the same id. To
  // the user this remains one turn, and no end has been told for the second program.
  expect(third.sent).toEqual(second.sent)
  expect(opened.ends()).toEqual(['completed'])
  third.exit(1, 'overloaded')
  expect(opened.ends()).toEqual(['completed', 'failed'])
  // The failure of the third program ends the turn and starts no fourth.
  expect(opened.engine.sessions).toHaveLength(3)
  await opened.bridge.close()
})

it('sends a message once that comes while the agent still starts, after the one that began the turn', async () => {
  const plain = scriptedEngine()
  const { promise, resolve } = Promise.withResolvers<void>()
  const engine = {
    ...plain,
    // Each control request of the session waits for the test's promise, which holds the start open
    // while another message arrives. The original method is bound first, so that the replacement
    // doesn't call itself.
    start: (options: Parameters<typeof plain.start>[0]) => {
      const session = plain.start(options)
      const control = session.control.bind(session)
      session.control = async (...request) => {
        await promise
        return control(...request)
      }
      return session
    },
  }
  const opened = await openThread(engine)
  await opened.startTurn('하나')
  // The session helper would wait for a sent message, and none can go out yet, so the bare list of
  // sessions is polled.
  await expect.poll(() => plain.sessions.length).toBe(1)
  await opened.steer('둘')
  resolve()
  const session = await opened.session()
  await opened.settle()
  // During a start, steering only queues its message and the start sends the whole queue. If
  // steering sent it too, the second text would be here twice.
  expect(session.sent.map(({ message }) => recordOf(message).content)).toEqual([text('하나'), text('둘')])
  await opened.bridge.close()
})

it('keeps the conversation when the agent only fails to start', async () => {
  const opened = await openThread()
  await opened.startTurn('첫 말')
  const first = await opened.session()
  first.say({ type: 'system', subtype: 'init', session_id: 'session-1' })
  first.say(success(first.messages[0]))
  first.exit()
  await opened.startTurn('둘째 말')
  const second = await opened.session(1)
  // This text doesn't speak of a lost conversation, so the turn fails without a retry and the
  // stored session id stays for the next start.
  second.exit(null, 'spawn EBUSY')
  expect(opened.ends()).toEqual(['completed', 'failed'])
  await opened.startTurn('둘째 말')
  expect((await opened.session(2)).options.args).toContain('--resume=session-1')
  await opened.bridge.close()
})

it('notes that nobody is signed in, also where a result says so', async () => {
  const opened = await openThread()
  await opened.startTurn()
  const session = await opened.session()
  // The error flag outweighs the subtype 'success', so the turn fails. The sign-out is then
  // recognised by the text of the result.
  session.say({ type: 'result', subtype: 'success', is_error: true, result: 'OAuth token has expired' })
  expect(opened.ends()).toEqual(['failed'])
  expect(await opened.bridge.handle('claude/status')).toMatchObject({ signedIn: false })
  await opened.bridge.close()
})

it('keeps what an answer has become so far, so that a crash leaves it interrupted and not lost', async () => {
  const opened = await openThread()
  await opened.startTurn()
  const session = await opened.session()
  const input = { command: 'ls' }
  session.say({ type: 'assistant', message: { content: [{ type: 'text', text: '볼게요' }] } })
  session.say({ type: 'assistant', message: { content: [{ type: 'tool_use', id: 't', name: 'Bash', input }] } })
  await opened.timers.advance(1_000)
  // The three items are the user's message, the text and the command. The 1,000 ms before this let
  // the delayed save run, while the turn itself goes on.
  await expect.poll(() => opened.stored().turns[0]?.items.length).toBe(3)
  expect(opened.stored().status.type).toBe('active')

  // A second bridge on the same directory stands for the application after a crash: it knows the
  // turn from the disk alone, where it is still marked active.
  const { bridge } = bridgeForTests(root, scriptedEngine())
  const { thread } = recordOf(await bridge.handle('thread/read', { threadId: opened.threadId, includeTurns: true }))
  expect(thread).toMatchObject({
    status: { type: 'idle' },
    turns: [{ status: 'interrupted', items: [{}, { text: '볼게요' }, { status: 'failed', exitCode: 1 }] }],
  })
  await Promise.all([bridge.close(), opened.bridge.close()])
})

it('lets no answer to an earlier message end a later turn', async () => {
  const opened = await openThread()
  await opened.startTurn('하나')
  const first = await opened.session()
  await opened.steer('둘')
  // A failed result ends the turn at once, even with the second message pending. Because of that
  // message the session is closed and not kept for the next turn.
  first.say({ type: 'result', subtype: 'error_during_execution', is_error: true, user_message_uuid: first.messages[0] })
  expect(opened.ends()).toEqual(['failed'])
  await opened.startTurn('셋')
  // The agent has gone on with the second message.
  await expect.poll(() => opened.engine.sessions.flatMap(({ messages }) => messages).length).toBe(3)
  // This belongs to the failed turn's session. If it counted, it would complete the third turn
  // before its own message was answered.
  first.say(success(first.messages[1]))
  expect(opened.ends()).toEqual(['failed'])
  const next = await opened.session(1)
  next.say(success(next.messages[0]))
  expect(opened.ends()).toEqual(['failed', 'completed'])
  await opened.bridge.close()
})

it('lets one of two starts through, and none after an empty message', async () => {
  const opened = await openThread()
  await expect(opened.startTurn('  ')).rejects.toMatchObject({ code: -32602, message: 'input_empty' })
  // Both starts are called without waiting in between, so the second meets the first's claim on
  // the thread. The refused empty message before them must have left no claim behind.
  const starts = await Promise.allSettled([opened.startTurn('하나'), opened.startTurn('둘')])
  expect(starts.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  await opened.session()
  expect(opened.engine.sessions).toHaveLength(1)
  await opened.bridge.close()
})

it('starts no agent for a turn that is over before the program was found', async () => {
  const { promise, resolve } = Promise.withResolvers<void>()
  let asked = 0
  const plain = scriptedEngine()
  const engine = {
    ...plain,
    locate: async () => {
      asked += 1
      // Only the session's own look-up, after those of the sign-in state.
      if (asked > 3) await promise
      return { command: 'claude', args: [], path: 'claude', source: 'app' } as const
    },
  }
  const opened = await openThread(engine)
  await opened.startTurn()
  await expect.poll(() => asked).toBe(4)
  // The program is still being looked up, so there is no session to wait for and the turn ends
  // immediately. When the look-up returns, the start finds its turn gone and must not launch
  // anything.
  await opened.bridge.handle('thread/delete', { threadId: opened.threadId })
  resolve()
  await opened.timers.advance(20_000)
  expect(plain.sessions).toHaveLength(0)
  expect(opened.ends()).toEqual(['interrupted'])
  // No late save may bring the deleted thread's file back.
  expect(readdirSync(join(root, 'threads'))).toEqual([])
})

describe('approvals', () => {
  const request = (name: string, input: JsonRecord) => ({
    type: 'control_request',
    request_id: 'r',
    request: { subtype: 'can_use_tool', tool_name: name, input, tool_use_id: 'tool', permission_suggestions: ['rule'] },
  })
  // Declining lets the agent go on without the tool, while cancelling also interrupts it. An
  // unknown decision such as 'yes' is treated as cancelling. Accepting for the session hands the
  // suggested rules back.
  it.each([
    ['accept', { behavior: 'allow', updatedInput: { command: 'ls' } }],
    ['acceptForSession', { behavior: 'allow', updatedPermissions: ['rule'] }],
    ['decline', { behavior: 'deny', interrupt: false }],
    ['cancel', { behavior: 'deny', interrupt: true }],
    ['yes', { behavior: 'deny', interrupt: true }],
  ])('%s', async (decision, response) => {
    const opened = await openThread()
    await opened.startTurn()
    const session = await opened.session()
    session.say(request('Bash', { command: 'ls' }))
    expect(opened.asks[0]?.request).toMatchObject({
      method: 'item/commandExecution/requestApproval',
      params: { command: 'ls', commandActions: [{ type: 'unknown' }], reason: null },
    })
    const flags = () => opened.told('thread/status/changed').at(-1)
    expect(flags()).toMatchObject({ status: { activeFlags: ['waitingOnApproval'] } })
    opened.asks[0]?.answer(decision)
    await opened.settle()
    expect(flags()).toMatchObject({ status: { activeFlags: [] } })
    expect(session.responses).toEqual([expect.objectContaining(response)])
    await opened.bridge.close()
  })

  it('lets go of a question that the agent takes back', async () => {
    const opened = await openThread()
    await opened.startTurn()
    const session = await opened.session()
    session.say(request('Bash', { command: 'ls' }))
    session.say({ type: 'control_cancel_request', request_id: 'r' })
    await opened.settle()
    expect(opened.asks[0]?.signal.aborted).toBe(true)
    // The agent no longer waits for this request, so it gets no answer, not even a denial.
    expect(session.responses).toEqual([])
    const [ids, flags] = [opened.told('item/completed'), opened.told('thread/status/changed').at(-1)]
    expect(JSON.stringify(ids)).not.toContain('declined')
    expect(flags).toMatchObject({ status: { activeFlags: [] } })
    await opened.bridge.close()
  })

  it('refuses what is asked after the turn, and what it does not know', async () => {
    const opened = await openThread()
    await opened.startTurn()
    const session = await opened.session()
    session.say({ type: 'control_request', request_id: 'x', request: { subtype: 'hook_callback' } })
    session.say(request('Write', { file_path: '/a.txt', content: 'a' }))
    expect(opened.asks[0]?.request.method).toBe('item/fileChange/requestApproval')
    // The question about the file is still open when the result ends the turn. That end cancels
    // it, which gives the denial in the middle of the list below.
    session.say(success(session.messages[0]))
    await opened.settle()
    session.say(request('Bash', { command: 'ls' }))
    await opened.settle()
    expect(session.responses).toEqual([
      { error: 'unsupported:hook_callback' },
      expect.objectContaining({ behavior: 'deny' }),
      { behavior: 'deny', message: '이번 요청이 이미 끝났어요.', interrupt: true },
    ])
    await opened.bridge.close()
  })
})
