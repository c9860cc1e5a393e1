// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { PendingAsk } from '../../../common/assistant/assistant-events.ts'
import type { ThreadItem } from '../../../common/assistant/thread-records.ts'
import { findByText, press, pressKey, typeInto } from '../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../office/shell/desk-for-tests.tsx'
import { showMember } from '../../office/state/workspace-state.ts'
import AssistantScreen from './assistant-screen.tsx'
import { presetsStore } from './presets/preset-store.ts'
import type { AssistantThread, AssistantTurn } from './store/assistant-records.ts'
import {
  assistantStore,
  initialAssistantState,
  patchAssistantState,
  patchTalk,
  shownTalk,
  talkPlace,
} from './store/assistant-state.ts'

let close: (() => Promise<void>) | null = null
afterEach(async () => {
  await close?.()
  close = null
  patchAssistantState(initialAssistantState)
  presetsStore.reset()
})

const status = { installed: true, signedIn: true, account: null }
type Answers = Readonly<Record<string, unknown>>

/** The Korean desk; every call to the agent is answered with what stands under its name. */
async function openDesk(answers: Answers = {}) {
  const answer = vi.fn((method: string) => ({
    ok: true,
    result: { 'claude/status': status, ...answers }[method] ?? {},
  }))
  const ask = async (method: string) => answer(method)
  const scopes = { pobbinView: ask, pobbinAccount: ask, pobbinWork: ask, pobbinStop: ask }
  const desk = await openDeskForTests('pobbin', AssistantScreen, {
    ...scopes,
    pobbinAnswer: () => true,
    getLongformProfile: () => null,
  })
  close = desk.close
  const field = () => findByText('textarea', 'Pobbin에게 할 말') as HTMLTextAreaElement
  return { ...desk, answer, field }
}

const thread: AssistantThread = {
  id: 'a',
  name: null,
  preview: '',
  updatedAt: 0,
  active: false,
  model: null,
  effort: null,
  preset: 'korea',
  prodPreset: null,
  cwd: '/videos/a',
}
const view = { id: 'a', preset: 'korea', cwd: '/videos/a' }
const listed = { 'thread/list': { data: [view] } }
const showTurn = (turn: AssistantTurn) =>
  act(async () => {
    patchAssistantState({ threads: [thread], turns: { a: [turn] } })
    patchTalk(talkPlace('korea'), { activeId: 'a' })
  })

it('offers examples to go on from, and keeps what is typed while a message goes out', async () => {
  const { field, answer, text } = await openDesk({ 'thread/start': { thread: view } })
  expect(text()).toContain('세 번만 답해 주시면 돼요.')
  await press(findByText('button', '이 영상으로 만들어 줘: …'))
  expect(field().value).toBe('이 영상으로 만들어 줘: ')
  const sent = Promise.withResolvers<void>()
  answer.mockImplementationOnce((method) => {
    void typeInto(field(), '그리고').then(sent.resolve)
    return { ok: true, result: method === 'thread/start' ? { thread: view } : {} }
  })
  field().focus()
  await pressKey('Enter')
  await sent.promise
  expect(field().value).toBe('그리고')
  expect(answer).toHaveBeenCalledWith('turn/start')
})

it('adds a message to the running turn once, however often the key is pressed', async () => {
  const { field, answer } = await openDesk(listed)
  const running: AssistantTurn = {
    id: 't',
    status: 'inProgress',
    items: [{ type: 'reasoning', id: 'r', summary: ['먼저'], content: [] }],
    error: null,
    durationMs: null,
  }
  await showTurn(running)
  await typeInto(field(), '하나 더')
  await act(async () => {
    for (const _ of [1, 2]) field().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  })
  expect(answer.mock.calls.filter(([method]) => method === 'turn/steer')).toHaveLength(1)
  expect(field().value).toBe('')
})

it('counts approvals of other conversations, and leads there', async () => {
  const ask = (id: string, threadId: string) =>
    ({
      id,
      method: 'item/commandExecution/requestApproval',
      params: { threadId, turnId: 't', command: `rm ${id}` },
    }) as PendingAsk
  const { text, calls } = await openDesk({
    ...listed,
    'pobbin/pending': [ask('one', 'a'), ask('two', 'b')],
    'thread/resume': { thread: view },
  })
  expect(text()).not.toContain('rm one')
  const line = (count: number) =>
    `다른 대화에서 승인을 기다리는 게 ${count}개 있어요 — 왼쪽 목록(다른 버전일 수도 있어요)에서 열어 주세요.`
  await press(findByText('button', line(2)))
  expect(text()).toContain('Pobbin가 명령을 실행하려고 해요rm one')
  findByText('button', line(1))
  await press(findByText('button', '이 대화 동안 허용'))
  expect(text()).not.toContain('rm one')
  expect(calls).toContainEqual(['pobbinAnswer', 'one', 'acceptForSession'])
})

it('leads to the desk whose conversation waits, and keeps this one’s and what is typed here', async () => {
  const ask = {
    id: 'one',
    method: 'item/commandExecution/requestApproval',
    params: { threadId: 'b', command: 'rm one' },
  }
  const { field, text, context } = await openDesk({
    'thread/list': { data: [view, { ...view, id: 'b', preset: 'japan' }] },
    'pobbin/pending': [ask],
    'thread/resume': { thread: view },
  })
  await act(async () => patchTalk(talkPlace('korea'), { activeId: 'a' }))
  await typeInto(field(), '아직 안 보낸 말')
  await press(findByText('button', '다른 대화에서 승인을 기다리는 게 1개'))
  expect(context.state().member).toBe('pobbinjp')
  expect(text()).toContain('rm one')
  expect(field().value).toBe('')
  await act(async () => context.change(showMember('pobbin')))
  expect(text()).not.toContain('rm one')
  expect(field().value).toBe('아직 안 보낸 말')
  expect(shownTalk(assistantStore.get()).activeId).toBe('a')
})

it('lets no double click approve what nobody has read', async () => {
  const asks = ['one', 'two'].map((id) => ({
    id,
    method: 'item/commandExecution/requestApproval',
    params: { threadId: 'a', command: `rm ${id}` },
  }))
  const { calls, timers, text } = await openDesk({
    ...listed,
    'pobbin/pending': asks,
    'thread/resume': { thread: view },
  })
  await act(async () => patchTalk(talkPlace('korea'), { activeId: 'a' }))
  const click = () =>
    act(async () => {
      const [first] = [...document.querySelectorAll('button')].filter((button) => button.textContent === '허용')
      first?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 1 }))
    })
  await timers.advance(1_000)
  await click()
  await click()
  await click()
  expect(calls.filter(([name]) => name === 'pobbinAnswer')).toEqual([['pobbinAnswer', 'one', 'accept']])
  expect(text()).toContain('rm two')
  await timers.advance(1_000)
  await click()
  expect(text()).not.toContain('rm two')
})

it('shows what the agent did, each kind in its way', async () => {
  const draft = { chars: 12_400, target: 'plan.json' }
  const items = [
    {
      type: 'userMessage',
      content: [
        { type: 'text', text: '써 줘' },
        { type: 'image', url: 'https://x' },
        { type: 'text', text: '지금' },
      ],
    },
    { type: 'reasoning', summary: ['', '먼저'], content: [] },
    { type: 'commandExecution', command: 'ls -la', status: 'declined', aggregatedOutput: null },
    { type: 'fileChange', changes: [{ path: 'C:\\일\\대본.txt', diff: '+한 줄' }], status: 'failed' },
    { type: 'fileChange', changes: [], status: 'inProgress', quDraft: draft },
    { type: 'webSearch', query: '', action: { type: 'openPage', url: 'https://example.com' } },
    { type: 'mcpToolCall', server: 'tlw', tool: 'edit_guideline', status: 'completed', error: null },
    { type: 'mcpToolCall', server: 'maps', tool: 'find', status: 'failed', error: { message: '지도가 없어요' } },
    { type: 'future', text: '모르는 것' },
  ]
  const turn: AssistantTurn = {
    id: 't',
    status: 'completed',
    items: items.map((item, index) => ({ id: `i${index}`, ...item }) as unknown as ThreadItem),
    error: null,
    durationMs: 300,
  }
  const { mounted } = await openDesk(listed)
  await showTurn(turn)
  const rows = [...mounted.container.querySelectorAll('article > *')].map((row) => row.textContent)
  expect(rows).toEqual([
    '써 줘\n지금',
    '생각먼저',
    '⌘ls -la거절함',
    '✎파일 대본.txt못 함C:\\일\\대본.txt\n+한 줄',
    '✎plan.json 쓰는 중 · 12,400자하는 중',
    '🔎https://example.com',
    '🧠지침서 고쳐 기억에 남김끝',
    '🧩maps · find못 함지도가 없어요',
    '1초',
  ])
})
