/*
 * Starts a short session, has it initialise, asks for the usage if that is wanted, and closes it
 * again on every path. A failed initialise gives `ok: false` with an error, while a failed usage
 * request only leaves `usage` null. Exits are gathered on the side, because the program's last
 * stderr output may be the only explanation of a failure.
 */
import { isRecord, type JsonRecord, listOf } from '../../../common/json-fields.ts'
import type { Timers } from '../../../common/races.ts'
import type { ClaudeLocation, Environment } from './claude-program.ts'
import { type SessionExit, type SessionOptions, startClaudeSession } from './claude-session.ts'

/** What the program says of itself without working: its models, and how much of the limits is used. */
export interface ClaudeProbe {
  readonly ok: boolean
  readonly models: readonly unknown[]
  readonly account: JsonRecord | null
  readonly usage: JsonRecord | null
  readonly error: string | null
}

export interface ProbeOptions {
  readonly env: Environment
  readonly cwd: string
  readonly timers: Timers
  readonly usage?: boolean
  readonly timeoutMs?: number
}

const probeArgs = [
  '--no-session-persistence',
  '--setting-sources',
  'project,local',
  '--strict-mcp-config',
  '--tools',
  '',
] as const
const probeLimitMs = 45_000

/** Never leaves a program running. */
export async function probeClaude(
  claude: ClaudeLocation,
  { env, cwd, timers, usage = false, timeoutMs = probeLimitMs }: ProbeOptions,
  start: (options: SessionOptions) => ReturnType<typeof startClaudeSession> = startClaudeSession,
): Promise<ClaudeProbe> {
  const exits: SessionExit[] = []
  const onExit = (exit: SessionExit) => void exits.push(exit)
  const session = start({ claude, env, cwd, timers, args: probeArgs, onMessage: () => undefined, onExit })
  try {
    const answer = await session.control({ subtype: 'initialize' }, { timeoutMs })
    if (!answer.ok) {
      // The first that is not empty counts: the answer's own error, then the stderr of a program
      // that has already ended.
      const error = answer.error || exits[0]?.stderrTail || null
      return { ok: false, models: [], account: null, usage: null, error }
    }
    const { models, account } = answer.response
    // Each request has the full limit to itself, so a probe with usage may wait 2 × 45 = 90
    // seconds by default.
    const used = usage ? await session.control({ subtype: 'get_usage', skip_behaviors: true }, { timeoutMs }) : null
    return {
      ok: true,
      models: listOf(models),
      account: isRecord(account) ? account : null,
      usage: used?.ok ? used.response : null,
      error: null,
    }
  } finally {
    // Awaited in finally, so the early return above and a thrown error also wait until the session
    // is closed.
    await session.close()
  }
}
