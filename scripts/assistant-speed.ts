import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { hostForTests } from '../main/assistant/host/host-for-tests.ts'
import { startClaudeSession } from '../main/assistant/program/claude-session.ts'
import { nodeTimers } from '../main/platform/node-timers.ts'

const conversations = 500
const messages = 200

export interface AssistantSpeed {
  /** The newest hundred of many stored conversations, with what each was opened with. */
  readonly list: number
  /** The longest that the service stood still while the agent looked at a picture of 10 MB. */
  readonly picturePause: number
}

export async function measureAssistant(): Promise<AssistantSpeed> {
  const root = mkdtempSync(path.join(os.tmpdir(), 'tallowin-assistant-speed-'))
  try {
    storeConversations(root)
    const { host, call } = hostForTests(root)
    // An untimed call goes first, so that what the host does once for its first request stays out
    // of the figure.
    await call('view', 'claude/status', {})
    const listAt = performance.now()
    const list = await call('view', 'thread/list', { limit: 100 })
    const took = performance.now() - listAt
    // The preset stands in a file of each conversation's own folder, not in the thread. A row
    // without it shows that this reading was left out, and the time would then measure less work.
    if (!list.ok || list.result.data.some(({ preset }) => preset !== 'korea')) throw new Error('the list is not whole')
    await host.close()
    return { list: took, picturePause: await measurePicture(root) }
  } finally {
    rmSync(root, { recursive: true, force: true })
  }
}

/**
 * Writes 500 threads of 200 messages. A message holds 800 characters of three bytes each in UTF-8,
 * so a thread has about 480 KB of text and all of them about 240 MB. The loop number serves as
 * updatedAt, which makes 499 the newest.
 */
function storeConversations(root: string): void {
  const threads = path.join(root, 'state', 'threads')
  mkdirSync(threads, { recursive: true })
  const items = Array.from({ length: messages }, (_, id) => ({ type: 'agentMessage', id, text: '가'.repeat(800) }))
  for (let number = 0; number < conversations; number += 1) {
    const id = `claude-${String(number).padStart(12, '0')}`
    const cwd = path.join(root, 'pobbin', String(number))
    mkdirSync(cwd, { recursive: true })
    writeFileSync(path.join(cwd, '.pobbin.json'), '{"preset":"korea"}\n')
    const thread = { id, cwd, updatedAt: number, status: { type: 'idle' }, turns: [{ id: 'turn', items }] }
    writeFileSync(path.join(threads, `${id}.json`), JSON.stringify(thread))
  }
}

async function measurePicture(cwd: string): Promise<number> {
  const program = path.resolve(import.meta.dirname, '..', 'stand-ins', 'agent-program', 'agent-program.ts')
  // Settles on the result message or on the program's exit, whichever comes first, so a program
  // that ends early does not leave the measure waiting.
  const { promise: answered, resolve } = Promise.withResolvers<void>()
  const session = startClaudeSession({
    claude: { command: process.execPath, args: [program], path: program, source: 'environment' },
    env: process.env,
    cwd,
    timers: nodeTimers,
    onExit: () => resolve(),
    onMessage: ({ type }) => type === 'result' && resolve(),
  })
  await session.control({ subtype: 'initialize' })
  // Watching starts after the handshake, so the start of the program is not counted.
  const delay = monitorEventLoopDelay({ resolution: 1 })
  delay.enable()
  session.send({
    type: 'user',
    uuid: 'u',
    message: { role: 'user', content: [{ type: 'text', text: '그림을 봐 줘' }] },
  })
  await answered
  delay.disable()
  await session.close()
  // The histogram counts in nanoseconds: 25,000,000 becomes 25 ms.
  return delay.max / 1e6
}
