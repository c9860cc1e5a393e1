import type { ApprovalRequest, EmitNotification } from '../../../common/assistant/assistant-events.ts'
import type { Timers } from '../../../common/races.ts'
import type { ClaudeEngine } from '../program/claude-engine.ts'
import type { Environment } from '../program/claude-program.ts'

export interface BridgeOptions {
  /** Where conversations, the agent program and what is known of it are kept; an absolute folder. */
  readonly root: string
  /** For everything that is started. */
  readonly env: Environment
  /** What this process itself runs in; it may be a sandbox. */
  readonly serviceEnv: Environment
  readonly emit: EmitNotification
  /** Asks the user, until the signal says that nobody waits any more. Every answer but the known decisions refuses. */
  readonly ask: (request: ApprovalRequest, signal: AbortSignal) => Promise<{ readonly decision?: unknown }>
  readonly version: string
  readonly engine: ClaudeEngine
  readonly timers: Timers
  /** A code word and what explains it. */
  readonly log: (...details: readonly unknown[]) => void
}

/** A failure that the caller can tell from others by its number; see `agentErrorCodes`. */
export class AgentRpcError extends Error {
  readonly code: number

  constructor(code: number, message: string) {
    super(message)
    this.code = code
  }
}
