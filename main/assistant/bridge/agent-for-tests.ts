/*
 * Lets tests drive the bridge without a real agent program or a real clock. The bridge starts a
 * session through the scripted engine; the test finds it in `sessions`, reads what it was sent,
 * and speaks for the program with `say` and `exit`. What the bridge emits, asks and logs is
 * gathered in arrays in the order of arrival. Threads are still kept in real files under the given
 * root.
 */
import type {
  ApprovalRequest,
  AssistantNotifications,
  NotificationMethod,
} from '../../../common/assistant/assistant-events.ts'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { ClaudeEngine } from '../program/claude-engine.ts'
import type { ClaudeLocation } from '../program/claude-program.ts'
import type { ClaudeSession, ControlAnswer, SessionOptions } from '../program/claude-session.ts'
import { createBridge } from './agent-bridge.ts'

/**
 * What `locate` finds unless a test puts another program, or null, in its place.
 */
const location: ClaudeLocation = { command: 'claude', args: [], path: 'claude', source: 'app' }
const succeeded: ControlAnswer = { ok: true, response: {} }

/** An agent program that does only what the test says. */
export class ScriptedSession implements ClaudeSession {
  readonly pid = 1
  readonly stderrTail = ''
  readonly options: Omit<SessionOptions, 'timers'>
  /**
   * Holds only messages that came while the session was alive, unlike `responses` and `requests`,
   * which also record later ones.
   */
  readonly sent: JsonRecord[] = []
  readonly responses: JsonRecord[] = []
  readonly requests: JsonRecord[] = []
  alive = true

  constructor(options: Omit<SessionOptions, 'timers'>) {
    this.options = options
  }

  /**
   * Calls the bridge's listener at once, but work that the bridge does asynchronously may end
   * after this returns.
   */
  say(message: JsonRecord): void {
    this.options.onMessage(message)
  }

  /**
   * Only the first exit is told. A `close` or `stop` after it stays silent, so `onExit` runs at
   * most once.
   */
  exit(code: number | null = 0, stderrTail = ''): void {
    if (!this.alive) return
    this.alive = false
    this.options.onExit({ code, stderrTail })
  }

  /** Names of the user's messages, in the order in which they came. */
  get messages(): readonly string[] {
    return this.sent.map(({ uuid }) => String(uuid))
  }

  /**
   * After an exit the message is dropped and the caller gets false, as its sign that nobody
   * received it.
   */
  send(message: JsonRecord): boolean {
    if (this.alive) this.sent.push(message)
    return this.alive
  }
  /**
   * Succeeds with an empty response even after an exit; a test that needs another answer has to
   * replace this method.
   */
  async control(request: JsonRecord): Promise<ControlAnswer> {
    this.requests.push(request)
    return succeeded
  }
  respond(_id: string, response: JsonRecord): boolean {
    this.responses.push(response)
    return this.alive
  }
  reject(_id: string, error: string): boolean {
    this.responses.push({ error })
    return this.alive
  }
  async close(): Promise<void> {
    this.exit()
  }
  async stop(): Promise<void> {
    // Null is the exit code Node gives for a process ended by a signal.
    this.exit(null)
  }
}

export interface ScriptedEngine extends ClaudeEngine {
  readonly sessions: readonly ScriptedSession[]
}

/**
 * `changes` come last and win over the defaults. A test that replaces `start` must keep its own
 * sessions, since `sessions` is filled only by the default one.
 */
export function scriptedEngine(changes: Partial<ClaudeEngine> = {}): ScriptedEngine {
  const sessions: ScriptedSession[] = []
  return {
    sessions,
    locate: async () => location,
    install: async () => ({ path: 'claude', installed: true, version: '1' }),
    authStatus: async () => ({ signedIn: true, account: null }),
    // This login window never closes by itself, so only a sign-in or the end of the bridge can
    // finish the wait for it.
    openLogin: async () => ({ exited: new Promise(() => undefined) }),
    logout: async () => true,
    probe: async () => ({ ok: true, models: [], account: null, usage: null, error: null }),
    start: (options) => {
      const session = new ScriptedSession(options)
      sessions.push(session)
      return session
    },
    ...changes,
  }
}

/** A bridge over such a program, and everything that it told. */
export function bridgeForTests(root: string, engine: ClaudeEngine) {
  // Time stands still until the test calls `timers.advance`.
  const timers = createHandDrivenTimers()
  const news: { readonly method: NotificationMethod; readonly params: AssistantNotifications[NotificationMethod] }[] =
    []
  const asks: {
    readonly request: ApprovalRequest
    readonly signal: AbortSignal
    readonly answer: (decision: unknown) => void
  }[] = []
  const logged: string[] = []
  const bridge = createBridge({
    root,
    engine,
    timers,
    env: {},
    serviceEnv: {},
    version: '1.2.3',
    emit: (method, params) => void news.push({ method, params }),
    // The bridge waits until the test calls `answer`. An aborted signal alone doesn't settle the
    // promise; the test can only look at it.
    ask: (request, signal) =>
      new Promise((resolve) => asks.push({ request, signal, answer: (decision) => resolve({ decision }) })),
    // Parts are joined with a space, so a test compares one line such as `claude_update
    // claude_download_failed`.
    log: (...details) => void logged.push(details.join(' ')),
  })
  const told = (method: NotificationMethod) =>
    news.filter((entry) => entry.method === method).map(({ params }) => params)
  return { bridge, timers, news, told, asks, logged }
}
