import { createHash } from 'node:crypto'
import path from 'node:path'
import type { JsonRecord } from '../../../common/json-fields.ts'
import type { Timer } from '../../../common/races.ts'
import { atomicWrite, ensureDir } from '../../files/atomic-write.ts'
import { removePatiently } from '../../files/patience.ts'
import type { ClaudeSession, SessionExit } from '../program/claude-session.ts'
import type { ThreadHead } from '../threads/thread-record.ts'
import { type AgentProgram, setupRequired } from './agent-program.ts'
import type { BridgeOptions } from './bridge-options.ts'
import { denyReadRules, type SessionSettings, sessionArguments } from './session-arguments.ts'
import { type McpServerSpec, mcpConfigText, readMcpServers } from './tool-servers.ts'

/** The agent program that works for a thread, and what it was started with. */
interface SessionEntry {
  readonly key: string
  readonly session: ClaudeSession
  /** It was to go on with an earlier conversation, and has not yet said that it does. */
  isFindingConversation: boolean
  idle: Timer | null
}

export interface SessionListener {
  /** Of the thread's present session; a session that was replaced has no say any more. */
  onMessage(threadId: string, session: ClaudeSession, message: JsonRecord): void
  onExit(threadId: string, exit: SessionExit & { readonly foundNoConversation: boolean }): void
}

const initializeLimitMs = 60_000
/** A resting agent is let go after this long; the next turn takes up its conversation again. */
const idleMs = 15 * 60_000

/** One agent at most for each thread, kept between its turns. */
export class AgentSessions {
  readonly #options: BridgeOptions
  readonly #program: AgentProgram
  readonly #listener: SessionListener
  readonly #denied: readonly string[]
  readonly #entries = new Map<string, SessionEntry>()
  /** Programs on their way out. The next one of the thread reads what they still write. */
  readonly #closing = new Map<string, Promise<void>>()
  #servers: readonly McpServerSpec[] = []

  constructor(options: BridgeOptions, program: AgentProgram, listener: SessionListener) {
    this.#options = options
    this.#program = program
    this.#listener = listener
    this.#denied = denyReadRules(options.env)
  }

  /** For every session that starts from now on. */
  takeMcpServers({ mcpServers }: JsonRecord): void {
    if (Array.isArray(mcpServers)) this.#servers = readMcpServers(mcpServers)
  }

  /** The thread's session, while it lives. */
  live(threadId: string): ClaudeSession | null {
    const session = this.#entries.get(threadId)?.session
    return session?.alive ? session : null
  }

  isFindingConversation(threadId: string): boolean {
    return this.#entries.get(threadId)?.isFindingConversation ?? false
  }

  /** Any living session, for questions that each can answer. */
  anyLive(): ClaudeSession | null {
    return this.#entries.values().find(({ session }) => session.alive)?.session ?? null
  }

  /**
   * The thread's session, started anew where its settings have changed. Null when nobody wants it any more: preparing
   * takes a while, and what began it may be over by then.
   */
  async ensure(thread: ThreadHead, settings: SessionSettings, isWanted: () => boolean): Promise<ClaudeSession | null> {
    const { id } = thread
    const claude = await this.#program.locate()
    if (!claude) throw setupRequired()
    const folder = this.#folder(id)
    await ensureDir(folder)
    const config = mcpConfigText(this.#servers, id)
    const rules = thread.developerInstructions?.trim() ?? ''
    const parts = [settings.model, settings.effort, settings.permissionMode, config, rules]
    const key = createHash('sha256').update(JSON.stringify(parts)).digest('hex')
    const known = this.#entries.get(id)
    if (known?.session.alive && known.key === key) {
      this.#stopIdling(known)
      return known.session
    }
    await this.close(id)
    const mcpConfigFile = path.join(folder, 'mcp.json')
    // The address of our tool server is a secret.
    await atomicWrite(mcpConfigFile, config, { mode: 0o600 })
    if (!isWanted()) return null

    const session = this.#options.engine.start({
      claude,
      env: { ...this.#options.env, BRONTEL_THREAD_ID: id },
      cwd: thread.cwd,
      args: sessionArguments(settings, { mcpConfigFile, denied: this.#denied, resume: thread.sessionId }),
      onMessage: (message) => {
        if (message.type === 'system' && message.subtype === 'init') entry.isFindingConversation = false
        if (this.#entries.get(id) === entry) this.#listener.onMessage(id, session, message)
      },
      onExit: (exit) => {
        this.#stopIdling(entry)
        if (this.#entries.get(id) !== entry) return
        this.#entries.delete(id)
        this.#listener.onExit(id, { ...exit, foundNoConversation: entry.isFindingConversation })
      },
    })
    const entry: SessionEntry = { key, session, isFindingConversation: thread.sessionId !== null, idle: null }
    this.#entries.set(id, entry)
    const request = { subtype: 'initialize', ...(rules && { appendSystemPrompt: rules }) }
    const answer = await session.control(request, { timeoutMs: initializeLimitMs })
    if (answer.ok) void this.#program.rememberModels(answer.response.models)
    else this.#options.log('initialize_failed', answer.error.slice(0, 200))
    if (isWanted()) return session
    if (this.#entries.get(id) === entry) await this.close(id)
    return null
  }

  /** The thread rests; its agent waits a while for the next turn. */
  rest(threadId: string): void {
    const entry = this.#entries.get(threadId)
    if (!entry) return
    this.#stopIdling(entry)
    entry.idle = this.#options.timers.after(idleMs, () => void this.close(threadId))
  }

  async close(threadId: string): Promise<void> {
    const entry = this.#entries.get(threadId)
    if (entry) {
      this.#entries.delete(threadId)
      this.#stopIdling(entry)
      const closing = entry.session.close().finally(() => this.#closing.delete(threadId))
      this.#closing.set(threadId, closing)
    }
    await this.#closing.get(threadId)
  }

  async closeAll(): Promise<void> {
    await Promise.all([...this.#entries.keys(), ...this.#closing.keys()].map((id) => this.close(id)))
  }

  /** With everything that was written for the thread's agents. */
  async forget(threadId: string): Promise<void> {
    await this.close(threadId)
    // What stays behind names only a server that is gone with this run.
    await removePatiently(this.#folder(threadId)).catch(() => undefined)
  }

  #folder(threadId: string): string {
    return path.join(this.#options.root, 'sessions', threadId)
  }

  #stopIdling(entry: SessionEntry): void {
    entry.idle?.cancel()
    entry.idle = null
  }
}
