/*
 * Checks the path from the agent's raw messages to the items and notifications of a turn, along
 * with the line diff and the texts for failures. Most turn tests feed a real StreamRouter or
 * TurnAssembler and look at the finished items or at what was emitted. Time comes from a clock
 * that the tests move by hand, so durations and the pace of announcements are exact. The diff and
 * failure tests call their functions directly.
 */
import { describe, expect, it } from 'vitest'
import type { AssistantNotifications, NotificationMethod } from '../../../common/assistant/assistant-events.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import { describeClaudeFailure } from './failure-text.ts'
import { lineDiff, unifiedHunks } from './line-diff.ts'
import { StreamRouter } from './stream-router.ts'
import { TurnAssembler } from './turn-assembler.ts'

/**
 * Gives a fresh turn with its router, a list of all that it emits, and a clock that starts at
 * 10,000 ms and moves just when pass is called.
 */
function startTurn() {
  let now = 10_000
  const told: { readonly method: NotificationMethod; readonly params: AssistantNotifications[NotificationMethod] }[] =
    []
  const turn = new TurnAssembler({
    threadId: 'thread',
    turnId: 'turn',
    cwd: '/work',
    emit: (method, params) => void told.push({ method, params }),
    now: () => now,
  })
  const router = new StreamRouter(turn)
  const event = (value: JsonRecord) => router.route({ type: 'stream_event', event: value })
  // The index is the number of the content block; pieces of tool input find their draft by it.
  const delta = (value: JsonRecord, index = 0) => event({ type: 'content_block_delta', index, delta: value })
  // The shared "item/" prefix is cut off, so "item/started" reads "started" while "turn/completed"
  // stays whole.
  const methods = () => told.map(({ method }) => method.replace('item/', ''))
  const pass = (ms: number) => {
    now += ms
  }
  return { turn, router, event, delta, told, methods, pass }
}
/**
 * The id is the one that the message_start event below announces, so text in this message counts
 * as already streamed.
 */
const message = (...content: readonly JsonRecord[]) => ({ type: 'assistant', message: { id: 'm', content } })
/**
 * Further fields land beside the message, not in it, which is where the router looks for
 * tool_use_result.
 */
const result = (id: string, content: unknown, more: JsonRecord = {}) => ({
  type: 'user',
  message: { content: [{ type: 'tool_result', tool_use_id: id, content }] },
  ...more,
})

it('tells a turn in the order in which the agent works', () => {
  const { turn, router, event, delta, methods, pass } = startTurn()
  turn.userMessage([{ type: 'text', text: '안녕' }])
  event({ type: 'message_start', message: { id: 'm' } })
  delta({ type: 'thinking_delta', thinking: '음' })
  delta({ type: 'text_delta', text: '볼게' }, 1)
  delta({ type: 'text_delta', text: '요' }, 1)
  event({ type: 'content_block_start', index: 2, content_block: { type: 'tool_use', id: 't', name: 'Bash' } })
  // The JSON is broken in the middle of a key, as no piece has to be readable by itself.
  for (const partial_json of ['{"comm', 'and":"ls"}']) delta({ type: 'input_json_delta', partial_json }, 2)
  // The text repeats the two streamed pieces and must not be added again. The tool use has the id
  // of the draft, so it fills that item rather than making a second one.
  router.route(
    message({ type: 'text', text: '볼게요' }, { type: 'tool_use', id: 't', name: 'Bash', input: { command: 'ls' } }),
  )
  // The one move of the clock in this test, which is why the tool and the whole turn both last 40
  // ms.
  pass(40)
  router.route(result('t', 'a.txt', { tool_use_result: { stdout: 'a.txt\n', stderr: '' } }))
  // Carries a parent tool id, so the router drops it and no item comes of it.
  router.route({ ...message({ type: 'text', text: '하위 작업의 말' }), parent_tool_use_id: 't' })
  // No message_start came for this id, so its text is taken from the whole message.
  router.route({ type: 'assistant', message: { id: 'other', content: [{ type: 'text', text: '됐어요' }] } })
  const { items, durationMs } = turn.finish('completed')
  // A second finish with another status gives back the first record.
  expect(turn.finish('failed').status).toBe('completed')
  expect(durationMs).toBe(40)
  expect(items).toEqual([
    expect.objectContaining({ id: 'turn-i1', type: 'userMessage', clientId: null }),
    expect.objectContaining({ type: 'reasoning', summary: ['음'] }),
    expect.objectContaining({ type: 'agentMessage', text: '볼게요', phase: 'commentary' }),
    expect.objectContaining({
      command: 'ls',
      status: 'completed',
      aggregatedOutput: 'a.txt\n',
      exitCode: 0,
      durationMs: 40,
    }),
    expect.objectContaining({ id: 'turn-i5', text: '됐어요', phase: 'final_answer' }),
  ])
  // One row for each item. The tool has two starts, one for the draft and one for the whole input;
  // its two pieces in between come without any time passing and are not announced.
  expect(methods()).toEqual([
    ...['started', 'completed'],
    ...['started', 'reasoning/summaryPartAdded', 'reasoning/summaryTextDelta', 'completed'],
    ...['started', 'agentMessage/delta', 'agentMessage/delta', 'completed'],
    ...['started', 'started', 'completed'],
    ...['started', 'agentMessage/delta', 'completed', 'turn/completed'],
  ])
})

it('shows how far the agent is in writing a file, but not with every letter', () => {
  const { event, delta, told, pass } = startTurn()
  event({ type: 'content_block_start', index: 0, content_block: { type: 'tool_use', id: 't', name: 'Write' } })
  // The pieces arrive 0, 300, 600 and 900 ms after the draft began. Just the last is past the 800
  // ms period, so one announcement follows the first. Their lengths are 23, 17, 1 and 1, which
  // makes 42 characters, and the name of the file is readable from the second piece on, where its
  // quote closes.
  for (const partial_json of ['{"file_path":"C:\\\\a\\\\대본', '.txt","content":"', '가', '나']) {
    delta({ type: 'input_json_delta', partial_json })
    pass(300)
  }
  expect(told).toHaveLength(2)
  expect(told[1]?.params).toMatchObject({ item: { quDraft: { chars: 42, target: '대본.txt' } }, startedAtMs: 10_000 })
})

// The third column is the change as guessed from the input alone, before any result.
it.each([
  ['Edit', { file_path: 'a', old_string: 'x', new_string: 'y' }, { diff: '@@ -1,1 +1,1 @@\n-x\n+y\n' }],
  ['Write', { file_path: 'a', content: 'whole' }, { kind: { type: 'add' }, diff: 'whole' }],
  ['NotebookEdit', { notebook_path: 'n', new_source: 'z' }, { path: 'n', diff: '@@ -0,0 +1,1 @@\n+z\n' }],
])('shows the change that %s makes', (name, input, change) => {
  const { turn } = startTurn()
  turn.toolStart({ id: 't', name, input })
  expect(turn.turn().items[0]).toMatchObject({ type: 'fileChange', changes: [change] })
  // The result names another path and another patch, and both must win over the guess. A Write
  // also turns from an added file into an update.
  const structured = {
    type: 'update',
    filePath: 'real',
    structuredPatch: [{ oldStart: 1, oldLines: 1, newStart: 1, newLines: 1, lines: ['-a', '+b'] }],
  }
  turn.toolResult({ id: 't', isError: false, content: '', structured })
  const patched = { path: 'real', kind: { type: 'update', move_path: null }, diff: '@@ -1,1 +1,1 @@\n-a\n+b' }
  expect(turn.turn().items[0]).toMatchObject({ status: 'completed', changes: [patched] })
})

describe('tools that don’t end well', () => {
  it('say why', () => {
    const { turn } = startTurn()
    // Three tools for three endings: one refused, one with an error result, and one still open
    // when the turn fails.
    for (const id of ['declined', 'failed', 'open']) turn.toolStart({ id, name: `mcp__tlw__${id}`, input: {} })
    turn.declined('declined')
    turn.toolResult({
      id: 'failed',
      isError: true,
      content: [{ type: 'text', text: '안 돼요' }, { type: 'image' }],
      structured: null,
    })
    expect(turn.finish('failed').items).toEqual([
      expect.objectContaining({
        server: 'tlw',
        tool: 'declined',
        status: 'failed',
        error: { message: '사용자가 거절했어요.' },
      }),
      expect.objectContaining({ status: 'failed', error: { message: '안 돼요\n[그림]' } }),
      expect.objectContaining({ status: 'failed', error: { message: '도구가 끝나지 못했어요.' } }),
    ])
  })
})

it('keeps changes that stand close together in one hunk', () => {
  const lines = (count: number) => Array.from({ length: count }, (_, index) => `${index}`)
  // The two changes have the given number of equal lines between them. With three lines of
  // context, six are covered from both sides and the windows touch; with seven, one line is left
  // over and splits them.
  const hunks = (between: number) =>
    unifiedHunks(['a', ...lines(between), 'b'].join('\n'), ['c', ...lines(between), 'd'].join('\n'))
  expect([hunks(6), hunks(7)].map((text) => text.match(/^@@/gm)?.length)).toEqual([1, 2])
  expect(unifiedHunks('a\r\nb\r\n', 'a\nb')).toBe('')
  // Keeping "a" or keeping "b" would be equally long. The removal goes first, so "b" is the line
  // that stays.
  expect(lineDiff(['a', 'b'], ['b', 'a']).map(({ op, line }) => op + line)).toEqual(['-a', ' b', '+a'])
  // 2,001 × 2,000 is 4,002,000 pairs, just over the limit. The first 2,000 lines are equal, yet
  // none may show as unchanged.
  const many = lineDiff(lines(2_001), lines(2_000))
  expect(many.filter(({ op }) => op === ' ')).toEqual([])
})

// The columns are the raw error, a phrase that the explanation must hold and the way it must end.
// The first row also expects the line break and the space after it to become one space.
it.each([
  ['OAuth token\n expired', '로그인이 풀렸어요', ' (OAuth token expired)'],
  ['Credit balance is too low', '크레딧', ''],
  ["You've hit your weekly limit", '한도를 다 썼어요', ''],
  ['overloaded_error', '바빠요', ''],
  ['boom', '답하지 못했어요', '(boom)'],
  ['  ', '답하지 못했어요. 다시 보내 주세요.', ''],
])('explains %j', (error, text, end) => {
  const explained = describeClaudeFailure(error)
  expect(explained).toContain(text)
  expect(explained.endsWith(end)).toBe(true)
})
