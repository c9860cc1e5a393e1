/*
 * Feeds notifications to the reducer and checks the state that comes out, with no store or bridge
 * involved. `opened` gives one conversation with one running turn, `hear` folds a list of news in
 * order, and `turnAfter` picks the last turn of that conversation. The last test leaves the
 * reducer aside and checks the functions that read the agent program's records.
 */
import { expect, it } from 'vitest'
import { reduceAssistantNotification } from './assistant-news.ts'
import type { AssistantTurn } from './assistant-records.ts'
import { normaliseAgentAccount, normaliseModels, normaliseThread, normaliseUsage } from './assistant-records.ts'
import { type AssistantState, initialAssistantState, talkOf, talkPlace, withTalk } from './assistant-state.ts'

type Told = readonly (readonly [method: string, params: object])[]

const inTurn = { threadId: 'a', turnId: 't' }
/**
 * The turn's record says 'completed', so the first test can show that its start marks it as
 * running whatever the record says.
 */
const opened: Told = [
  ['thread/started', { thread: { id: 'a', preset: 'korea', cwd: '/videos/a', status: { type: 'idle' } } }],
  ['turn/started', { threadId: 'a', turn: { id: 't', status: 'completed', items: [] } }],
]

/**
 * The clock stands at 5_900 ms, which becomes 5 in `updatedAt`, as threads count in whole seconds.
 */
const hear = (news: Told, state: AssistantState = initialAssistantState) =>
  news.reduce((before, [method, params]) => reduceAssistantNotification(before, method, params, 5_900), state)

const turnAfter = (...news: Told): AssistantTurn | undefined => hear([...opened, ...news]).turns.a?.at(-1)

it('follows a turn from its start to its end', () => {
  // The turn's start is told twice, and the second telling must not add a second turn.
  const state = hear([...opened, ...opened.slice(1)])
  expect(state.threads).toMatchObject([{ id: 'a', active: true, updatedAt: 5, preset: 'korea' }])
  expect(state.turns.a).toMatchObject([{ id: 't', status: 'inProgress' }])
  // The message comes with the 'error' news, while the ended turn has null there; the end must not
  // wipe it out.
  const ended = hear(
    [
      ['error', { ...inTurn, error: { message: '한도를 다 썼어요.' } }],
      [
        'turn/completed',
        { threadId: 'a', turn: { id: 't', status: 'failed', items: [], error: null, durationMs: 40 } },
      ],
    ],
    state,
  )
  expect(ended.turns.a).toMatchObject([{ status: 'failed', error: '한도를 다 썼어요.', durationMs: 40 }])
  expect(ended.threads[0]?.active).toBe(false)
})

it('builds texts out of their pieces until the whole item comes', () => {
  const reasoning = ['item/started', { ...inTurn, item: { id: 'r', type: 'reasoning', summary: [] } }] as const
  const think = (delta: string, summaryIndex?: number) =>
    ['item/reasoning/summaryTextDelta', { ...inTurn, itemId: 'r', delta, summaryIndex }] as const
  const part = ['item/reasoning/summaryPartAdded', { ...inTurn, itemId: 'r' }] as const
  // '먼저' finds no part and opens the first one, then an empty second part is added. Index 0 sends
  // ' 자막' back to the first part; index 5 doesn't exist and ' 대본' has no index, so both go to the
  // last.
  const thought = turnAfter(reasoning, think('먼저'), part, think(' 자막', 0), think('그다음', 5), think(' 대본'))
  expect(thought?.items).toMatchObject([{ summary: ['먼저 자막', '그다음 대본'] }])

  const message = ['item/started', { ...inTurn, item: { id: 'm', type: 'agentMessage', text: '' } }] as const
  const say = (itemId: string, delta: string) => ['item/agentMessage/delta', { ...inTurn, itemId, delta }] as const
  const whole = { id: 'm', type: 'agentMessage', text: '네, 대표님.' }
  // Only the pieces for 'm' count: 'r' is a reasoning item in the first check and absent in the
  // second, and 'none' names no item.
  const spoken = [message, say('m', '네, '), say('r', 'x'), say('none', 'x'), say('m', '대표')] as const
  expect(turnAfter(reasoning, ...spoken)?.items).toMatchObject([{ summary: [] }, { text: '네, 대표' }])
  // The completed item replaces the gathered '네, 대표' instead of being added to it.
  expect(turnAfter(...spoken, ['item/completed', { ...inTurn, item: whole }])?.items).toEqual([whole])
})

it.each([
  ['nobody knows', 'thread/tokenUsage/updated', inTurn],
  ['of a conversation that is not loaded', 'turn/started', { threadId: 'b', turn: { id: 'u' } }],
  ['of a turn that is not there', 'item/started', { threadId: 'a', turnId: 'u', item: { id: 'i', type: 'reasoning' } }],
  ['with an item without a type', 'item/started', { ...inTurn, item: { id: 'i' } }],
  ['of a thread without an id', 'thread/started', { thread: { id: '' } }],
  ['of a deleted conversation that nobody had', 'thread/deleted', { threadId: 'b' }],
])('lets the state be at news %s', (_case, method, params) => {
  const state = hear(opened)
  // `toBe` asks for the very same object; an equal copy would fail.
  expect(reduceAssistantNotification(state, method, params, 0)).toBe(state)
})

it('forgets a conversation that was put away, also as the open one', () => {
  const place = talkPlace('korea')
  // The conversation is open at this place, so archiving it must clear `activeId` as well as the
  // list and the turns.
  const state = withTalk(hear(opened), place, { activeId: 'a' })
  const left = hear([['thread/archived', { threadId: 'a' }]], state)
  expect(left).toMatchObject({ threads: [], turns: {} })
  expect(talkOf(left, place).activeId).toBeNull()
})

it('keeps how a conversation was opened when its record comes again without it', () => {
  // 'mars' is not taken over and no folder is given, so both values come from the earlier record,
  // while the new name counts.
  const again = hear([...opened, ['thread/started', { thread: { id: 'a', preset: 'mars', name: '첫 편' } }]])
  expect(again.threads).toMatchObject([{ preset: 'korea', cwd: '/videos/a', name: '첫 편' }])
})

it('follows the installation and the sign-in', () => {
  // This news has no byte counts: received starts at 0, and the total stays null for unknown.
  const installing = hear([['claude/install/progress', { stage: 'official_script' }]])
  expect(installing.conn).toMatchObject({ phase: 'installing', install: { received: 0, total: null } })
  const failed = hear([['claude/login/completed', { signedIn: false }]])
  expect(failed.conn).toMatchObject({
    phase: 'needs_login',
    note: expect.stringContaining('로그인이 끝나지 않았어요.'),
  })
  const connected = hear([['claude/login/completed', { signedIn: true }]], failed)
  expect(connected.conn).toMatchObject({ phase: 'connected', note: null })
  // News that doesn't say whether somebody signed in leaves an existing connection alone.
  expect(hear([['claude/login/completed', {}]], connected).conn.phase).toBe('connected')
})

it('reads what the agent program says, and leaves out what it cannot use', () => {
  // Of these efforts only 'high' is kept, and of the three models below only the first, with its
  // id as the label.
  const efforts = ['default', 'high', 'gigantic'].map((reasoningEffort) => ({ reasoningEffort }))
  const models = {
    data: [{ id: 'claude:a', supportedReasoningEfforts: efforts }, { id: 'b' }, { id: 'claude:c', hidden: true }],
  }
  expect(normaliseModels(models)).toEqual([
    { id: 'claude:a', label: 'claude:a', description: '', efforts: ['high'], isDefault: false },
  ])
  // 130 is cut to 100 and the empty reset time becomes null; the second window drops out because
  // its utilization is a string.
  const windows = [
    { id: 'five_hour', utilization: 130, resetsAt: '' },
    { id: 'seven_day', utilization: '9' },
  ]
  expect(normaliseUsage({ available: true, windows })?.windows).toEqual([
    { id: 'five_hour', utilization: 100, resetsAt: null },
  ])
  // The string 'true' doesn't count as true.
  expect(normaliseUsage({ available: 'true' })).toBeNull()
  expect(normaliseAgentAccount({})).toBeNull()
  expect(normaliseAgentAccount({ email: '' })).toMatchObject({ email: null, subscriptionType: null })
  expect(normaliseThread({ id: 'a', updatedAt: 'now' })).toMatchObject({ updatedAt: 0, preview: '', active: false })
})
