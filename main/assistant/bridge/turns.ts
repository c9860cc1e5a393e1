/*
 * Runs the threads' turns: a user's message goes to an agent session, and what that session
 * reports becomes notifications and stored records. A start claims the thread, enters a run in the
 * map, saves the turn and then launches the agent in the background. Messages and exits come back
 * through the listener methods and find their run by thread id. All ends meet in #finish, which
 * acts only while its run is still the one in the map. Code that has awaited something must
 * therefore check again that its run is current.
 */
import { agentErrorCodes, modelIdPrefix } from '../../../common/assistant/agent-account.ts'
import type { AssistantNotifications, EmitNotification } from '../../../common/assistant/assistant-events.ts'
import type { ThreadStatus, TokenUsage, TurnRecord, UserInput } from '../../../common/assistant/thread-records.ts'
import { messageOf } from '../../../common/error-message.ts'
import { isRecord, type JsonRecord, listOf, recordOf, textOrNull } from '../../../common/json-fields.ts'
import type { ClaudeSession } from '../program/claude-session.ts'
import type { ThreadHead } from '../threads/thread-record.ts'
import type { ThreadStore } from '../threads/thread-store.ts'
import { describeClaudeFailure, tellsOfLostConversation, tellsOfSignOut } from '../turns/failure-text.ts'
import { type ContentBlock, saysSomething, toInputBlocks } from '../turns/input-blocks.ts'
import type { AgentProgram } from './agent-program.ts'
import { AgentSessions, type SessionListener } from './agent-sessions.ts'
import { addTokens, rateLimitWindows, tokenUsageOf } from './agent-usage.ts'
import { askPermission } from './approvals.ts'
import { AgentRpcError, type BridgeOptions } from './bridge-options.ts'
import { permissionModeFor, type SessionSettings } from './session-arguments.ts'
import { resultComplaint, type SentMessage, type TurnEnd, TurnRun, turnOutcome } from './turn-run.ts'

const interruptLimitMs = 5_000
/** An agent that goes on after an interrupt is stopped after this long. */
const stopAfterMs = 8_000
/** What a running turn has done so far reaches the disk at most this often. */
const savePeriodMs = 1_000
const previewChars = 200

const notStarted = 'Claude를 시작하지 못했어요. 다시 보내 주세요.'
const signInNeeded = 'Claude 로그인이 필요해요. Pobbin 화면 위쪽 Claude 연결 칸에서 로그인해 주세요.'

const refuse = (reason: string) => new AgentRpcError(agentErrorCodes.badRequest, reason)

/** The turns that run, one at most for each thread. Many things can end a turn; the first of them does. */
export class Turns implements SessionListener {
  readonly #options: BridgeOptions
  readonly #threads: ThreadStore
  readonly #program: AgentProgram
  /**
   * By thread id. Being in this map is what makes a run current; taking it out is the first step
   * of ending it.
   */
  readonly #running = new Map<string, TurnRun>()
  /** Threads whose next turn is being prepared. */
  readonly #starting = new Set<string>()
  /**
   * Totals by thread, held in memory only, so a new instance counts from nothing.
   */
  readonly #tokens = new Map<string, TokenUsage>()
  #closed = false
  readonly sessions: AgentSessions

  constructor(options: BridgeOptions, threads: ThreadStore, program: AgentProgram) {
    this.#options = options
    this.#threads = threads
    this.#program = program
    this.sessions = new AgentSessions(options, program, this)
  }

  /**
   * Turns still in preparation count as well, since they have no run in the map yet.
   */
  get isWorking(): boolean {
    return this.#running.size + this.#starting.size > 0
  }

  /** The thread's running turn, with what it has done so far. */
  current(threadId: string): TurnRecord | null {
    return this.#running.get(threadId)?.assembler.turn() ?? null
  }

  statusOf(threadId: string): ThreadStatus {
    const run = this.#running.get(threadId)
    if (!run) return { type: 'idle' }
    return { type: 'active', activeFlags: run.waitsForUser ? ['waitingOnApproval'] : [] }
  }

  /**
   * The check and the claim happen without an await between them, so two calls for one thread
   * can't both pass. The claim goes on every way out; after a successful start the map already
   * holds the run by then.
   */
  async start(thread: ThreadHead, params: JsonRecord): Promise<{ readonly turn: TurnRecord }> {
    if (this.#running.has(thread.id) || this.#starting.has(thread.id)) throw refuse('turn_already_running')
    this.#starting.add(thread.id)
    try {
      return await this.#start(thread.id, params)
    } finally {
      this.#starting.delete(thread.id)
    }
  }

  /**
   * What can refuse the input comes before the run enters the map, so a refusal leaves no turn to
   * undo.
   */
  async #start(threadId: string, params: JsonRecord): Promise<{ readonly turn: TurnRecord }> {
    const { emit, timers } = this.#options
    const leading = isRecord(params.additionalContext)
      ? [`<additional_context>\n${JSON.stringify(params.additionalContext)}\n</additional_context>`]
      : []
    const blocks = await this.#blocksOf(params.input, leading)
    if (!saysSomething(blocks, leading.length)) throw refuse('input_empty')
    await this.#program.requireSignIn()
    // The thread may have been deleted meanwhile, or the application be on its way out.
    const thread = this.#threads.get(threadId)
    if (!thread || this.#closed) throw refuse('thread_not_found')

    // A model without the known prefix is ignored in favour of the thread's own.
    const model = textOrNull(params.model)?.startsWith(modelIdPrefix) ? String(params.model) : thread.model
    const effort = askedEffort(params) ?? thread.effort
    const settings = this.#settingsOf(model, effort, params.permissions)
    const input = listOf(params.input) as readonly UserInput[]
    const run = new TurnRun({ threadId, cwd: thread.cwd, emit: this.#emitAndKeep(threadId), now: timers.now })
    // The message is pending before anything is sent. The start later sends all that is pending,
    // this one first.
    run.expectAnswer(blocks)
    this.#running.set(threadId, run)
    // Model and effort are saved with the thread and serve later turns that name none. The preview
    // is set only while it is empty.
    const fields = {
      model,
      effort,
      updatedAt: this.#seconds(),
      status: { type: 'active', activeFlags: [] },
      preview: thread.preview || previewOf(input),
    } as const
    // The turn is announced before the user's message enters the assembler, which reports through
    // the same emit.
    const turn = run.assembler.turn()
    emit('turn/started', { threadId, turn })
    this.#emitStatus(threadId)
    run.assembler.userMessage(input, textOrNull(params.clientUserMessageId))
    try {
      // The save is awaited, but the agent's start is not: the caller gets the turn while the
      // program is still coming up.
      const stored = await this.#threads.putTurn(threadId, run.assembler.turn(), fields)
      if (stored) void this.#begin(run, stored, settings)
    } catch (error) {
      // What can't be kept doesn't begin.
      await this.#finish(threadId, run, 'failed', notStarted)
      throw error
    }
    return { turn }
  }

  /** Nobody waits for this: how it goes is told by the turn. */
  async #begin(run: TurnRun, thread: ThreadHead, settings: SessionSettings): Promise<void> {
    const start = run.starts.begin()
    // False once the turn has ended or a newer start has begun. It is asked after each wait, and
    // the session's own start gets it too.
    const isCurrent = () => this.#running.get(thread.id) === run && !run.starts.isStale(start)
    if (!isCurrent()) return
    // The retry runs this method again with no session id, which sets the field to null. So a turn
    // can begin anew once at most.
    run.beginAnew = thread.sessionId === null ? null : () => this.#begin(run, { ...thread, sessionId: null }, settings)
    run.isStarting = true
    try {
      const session = await this.sessions.ensure(thread, settings, isCurrent)
      // An overtaken start must leave the starting flag alone, because it now belongs to the newer
      // one.
      if (!isCurrent()) return
      run.isStarting = false
      if (run.interrupted) {
        // These messages never went out. Dropping them lets #finish keep the fresh session instead
        // of closing it. The list is copied because dropping shortens the very array that is being
        // walked.
        for (const { id } of [...run.unanswered]) run.dropPending(id)
        await this.#finish(thread.id, run, 'interrupted')
      } else if (!session || !run.unanswered.every((message) => sendMessage(session, message))) {
        // Reached without a session, or at the first message that could not be sent; the ones
        // after it are not tried.
        await this.#finish(thread.id, run, 'failed', notStarted)
      }
    } catch (error) {
      this.#options.log('conversation_start_failed', messageOf(error).slice(0, 200))
      if (isCurrent()) await this.#finish(thread.id, run, run.interrupted ? 'interrupted' : 'failed', notStarted)
    }
  }

  /**
   * The agent program keeps conversations for a while only, and none that was cut off early. One that it doesn't find goes
   * on as a new one, in the same folder. False where that has been tried.
   */
  #beginAnew(threadId: string, run: TurnRun, complaint: string): boolean {
    const { beginAnew } = run
    if (!beginAnew || run.interrupted || !tellsOfLostConversation(complaint)) return false
    this.#options.log('conversation_not_found', complaint.slice(0, 200))
    run.beginAnew = null
    // Makes the earlier start stale, so that its remaining steps can't end the turn. The pending
    // messages stay and are sent again once the old session has closed.
    run.starts.begin()
    void this.sessions.close(threadId).then(beginAnew)
    return true
  }

  /** Another message for the turn that runs. */
  async steer(thread: ThreadHead, params: JsonRecord): Promise<{ readonly turnId: string }> {
    const run = this.#running.get(thread.id)
    const isRunning = () => this.#running.get(thread.id) === run && !run?.interrupted
    if (!run || !isRunning()) throw refuse('no_active_turn')
    if (typeof params.expectedTurnId === 'string' && params.expectedTurnId !== run.id) throw refuse('turn_mismatch')
    if (!this.sessions.live(thread.id)) throw refuse('no_active_turn')
    const blocks = await this.#blocksOf(params.input)
    if (blocks.length === 0) throw refuse('input_empty')
    // Preparing the blocks takes time, in which the session may have gone or the turn ended, so
    // both are looked up again.
    const session = this.sessions.live(thread.id)
    if (!session || !isRunning()) throw refuse('no_active_turn')
    const message = run.expectAnswer(blocks)
    // While the program starts, the message only waits in the queue, and #begin sends it. A
    // message that can't be sent is taken back, or the turn would wait for its answer in vain.
    if (!run.isStarting && !sendMessage(session, message)) {
      run.dropPending(message.id)
      throw refuse('no_active_turn')
    }
    run.assembler.userMessage(listOf(params.input) as readonly UserInput[], textOrNull(params.clientUserMessageId))
    return { turnId: run.id }
  }

  /** Does nothing when that turn is over. The agent gets a moment to end it by itself. */
  async interrupt(threadId: string, turnId?: unknown): Promise<void> {
    const run = this.#running.get(threadId)
    // Without a turn id, whichever turn runs is meant. With one, a late request can't hit the next
    // turn.
    if (!run || (turnId !== undefined && turnId !== null && turnId !== run.id)) return
    // Set before the agent is told, so that its next result counts as an interruption even if it
    // reports success.
    run.interrupted = true
    run.endQuestions()
    const session = this.sessions.live(threadId)
    if (!session) {
      await this.#finish(threadId, run, 'interrupted')
      return
    }
    void session.control({ subtype: 'interrupt', cancel_queued: true }, { timeoutMs: interruptLimitMs })
    // A repeated interrupt keeps the first timer, so pressing again doesn't extend the 8 seconds.
    run.stopTimer ??= this.#options.timers.after(stopAfterMs, () => {
      void session.stop().then(() => this.#finish(threadId, run, 'interrupted'))
    })
  }

  /** Lets the agents know, closes them, and ends what they have not ended by then. */
  async stopAll(): Promise<void> {
    // The ids are copied first, since turns leave the map while the steps below run.
    const threadIds = [...this.#running.keys()]
    await Promise.all(threadIds.map((threadId) => this.interrupt(threadId)))
    await this.sessions.closeAll()
    await Promise.all(threadIds.map((threadId) => this.#endNow(threadId)))
  }

  /** Ends one thread's turn and agent; the thread is about to be forgotten. */
  async discard(threadId: string): Promise<void> {
    await this.interrupt(threadId)
    await this.sessions.forget(threadId)
    await this.#endNow(threadId)
    this.#tokens.delete(threadId)
  }

  async #endNow(threadId: string): Promise<void> {
    const run = this.#running.get(threadId)
    if (run) await this.#finish(threadId, run, 'interrupted')
  }

  /** Ends every turn at once; none begins any more. */
  async close(): Promise<void> {
    // Set before the turns end, so that a start still waiting for its input or the sign-in check
    // is refused when it goes on.
    this.#closed = true
    await Promise.all([...this.#running.keys()].map((threadId) => this.#endNow(threadId)))
  }

  onExit(threadId: string, { code, stderrTail, foundNoConversation }: Parameters<SessionListener['onExit']>[1]): void {
    const run = this.#running.get(threadId)
    if (!run) return
    // The last three lines are enough for the log and the user. Lost conversations and sign-outs
    // are looked for in the whole tail.
    const complaint = stderrTail.trim().split('\n').slice(-3).join(' ')
    this.#options.log('session_exited', code, complaint.slice(0, 300))
    // A restart keeps the turn alive, so this exit must not finish it.
    if (foundNoConversation && this.#beginAnew(threadId, run, stderrTail)) return
    const isSignedOut = tellsOfSignOut(stderrTail)
    if (isSignedOut) this.#program.noteSignedOut()
    const failure = isSignedOut ? signInNeeded : describeClaudeFailure(complaint)
    void this.#finish(threadId, run, run.interrupted ? 'interrupted' : 'failed', failure)
  }

  onMessage(threadId: string, session: ClaudeSession, message: JsonRecord): void {
    const run = this.#running.get(threadId)
    // Comes before the check for a run, because the agent waits for a reply even when the turn is
    // over.
    if (message.type === 'control_request') {
      this.#answerRequest(threadId, run, session, message).catch((error: unknown) => {
        this.#options.log('request_failed', messageOf(error).slice(0, 200))
      })
      return
    }
    if (message.type === 'control_cancel_request') {
      run?.takeBackQuestion(textOrNull(message.request_id) ?? '')
      return
    }
    // There is no return here: the message goes on to the router as well.
    if (message.type === 'system' && message.subtype === 'init') this.#keepSessionId(threadId, message.session_id)
    if (message.type === 'rate_limit_event') {
      // Usage limits are noted on the program and not on a turn, so they count without a run too.
      this.#program.noteUsageWindows(rateLimitWindows(message.rate_limit_info))
      return
    }
    if (!run) return
    if (message.type === 'result') this.#onResult(threadId, run, message)
    else if (message.type !== 'command_lifecycle') run.router.route(message)
    else if (message.state === 'cancelled' && run.dropPending(textOrNull(message.command_uuid) ?? '')) {
      // The message given up was the last one pending, so no further result will come to end the
      // turn.
      if (run.answersAll) void this.#finish(threadId, run, run.interrupted ? 'interrupted' : 'completed')
    }
  }

  #onResult(threadId: string, run: TurnRun, result: JsonRecord): void {
    const outcome = turnOutcome(result, run.interrupted)
    const complaint = outcome === 'failed' ? resultComplaint(result) : ''
    // While a conversation is being resumed, a failure may only mean that it is gone. Returning
    // here leaves the tokens uncounted and the message pending for the new start.
    if (outcome === 'failed' && this.sessions.isFindingConversation(threadId)) {
      if (this.#beginAnew(threadId, run, complaint)) return
    }
    const last = tokenUsageOf(result.usage)
    if (last) {
      // Results of 7 tokens each bring the total to 7, 14 and then 21, while `last` stays at 7.
      const total = addTokens(this.#tokens.get(threadId), last)
      this.#tokens.set(threadId, total)
      const tokenUsage = { total, last, modelContextWindow: null }
      this.#options.emit('thread/tokenUsage/updated', { threadId, turnId: run.id, tokenUsage })
    }
    run.noteResult(result)
    // With two messages pending, a completed result for the first leaves one and the turn goes on.
    // A failed or interrupted result ends it regardless of what is left.
    if (outcome === 'completed' && !run.answersAll) return
    if (tellsOfSignOut(complaint)) this.#program.noteSignedOut()
    void this.#finish(threadId, run, outcome, describeClaudeFailure(complaint))
  }

  async #answerRequest(
    threadId: string,
    run: TurnRun | undefined,
    session: ClaudeSession,
    message: JsonRecord,
  ): Promise<void> {
    const id = textOrNull(message.request_id) ?? ''
    const request = recordOf(message.request)
    if (request.subtype !== 'can_use_tool') {
      session.reject(id, `unsupported:${textOrNull(request.subtype) ?? 'unknown'}`)
    } else if (!run || run.assembler.finished) {
      session.respond(id, { behavior: 'deny', message: '이번 요청이 이미 끝났어요.', interrupt: true })
    } else {
      const onWaiting = () => {
        if (this.#running.get(threadId) === run) this.#emitStatus(threadId)
      }
      const answer = await askPermission(run, { request, id }, this.#options.ask, onWaiting)
      // Null means that the agent took the question back, so it gets no reply.
      if (answer) session.respond(id, answer)
    }
  }

  /** What the agent calls the conversation, so that a later run of the program can go on with it. */
  #keepSessionId(threadId: string, sessionId: unknown): void {
    // An id that is already stored causes no further write.
    if (typeof sessionId !== 'string' || this.#threads.get(threadId)?.sessionId === sessionId) return
    this.#threads.update(threadId, { sessionId }).catch(this.#saveFailed)
  }

  /** Only the first end of a turn counts; `message` tells the user why it failed. */
  async #finish(threadId: string, run: TurnRun, status: TurnEnd, message?: string): Promise<void> {
    if (this.#running.get(threadId) !== run) return
    // Done before anything is emitted or awaited: a second end then stops at the check above, and
    // the status told below is already idle.
    this.#forget(threadId, run)
    const isFailure = status === 'failed' && message !== undefined
    const error = isFailure ? { message, codexErrorInfo: null, additionalDetails: null } : null
    const { emit } = this.#options
    if (error) emit('error', { threadId, turnId: run.id, error, willRetry: false })
    const turn = run.assembler.finish(status, error)
    this.#emitStatus(threadId)
    // An agent that still has messages would go on with them, unseen, and answer them in the next turn.
    if (run.answersAll) this.sessions.rest(threadId)
    else void this.sessions.close(threadId)
    const fields = { status: { type: 'idle' }, updatedAt: this.#seconds() } as const
    // The end has been told by now, so a failed save is only logged.
    await this.#threads.putTurn(threadId, turn, fields).catch(this.#saveFailed)
  }

  #forget(threadId: string, run: TurnRun): void {
    this.#running.delete(threadId)
    run.stopTimer?.cancel()
    // A delayed save must not run after the end and compete with the final record.
    run.saveTimer?.cancel()
    run.endQuestions()
  }

  /** A crash in the middle of a long turn must not cost what was on the screen already. */
  #emitAndKeep(threadId: string): EmitNotification {
    return (method, params) => {
      this.#options.emit(method, params)
      const run = this.#running.get(threadId)
      // One waiting save covers every item that completes before it runs: items at 0, 300 and 900
      // ms lead to a single write at 1,000 ms.
      if (method !== 'item/completed' || !run || run.saveTimer) return
      run.saveTimer = this.#options.timers.after(savePeriodMs, () => {
        // Cleared before the write, so an item that completes during it schedules another.
        run.saveTimer = null
        this.#threads.putTurn(threadId, run.assembler.turn()).catch(this.#saveFailed)
      })
    }
  }

  /**
   * An arrow function in a field keeps `this` when it is handed to catch by itself.
   */
  readonly #saveFailed = (error: unknown) => this.#options.log('thread_save_failed', messageOf(error).slice(0, 200))

  #emitStatus(threadId: string): void {
    const params: AssistantNotifications['thread/status/changed'] = { threadId, status: this.statusOf(threadId) }
    this.#options.emit('thread/status/changed', params)
  }

  /**
   * An effort that the model doesn't list becomes null for the session only. The thread keeps it,
   * so it applies again after a change to a model that lists it.
   */
  #settingsOf(model: string, effort: string | null, permissions: unknown): SessionSettings {
    const entry = this.#program.findModel(model)
    return {
      model: entry.value,
      effort: effort !== null && entry.supportedEffortLevels?.includes(effort) ? effort : null,
      permissionMode: permissionModeFor(permissions, entry, this.#options.serviceEnv),
    }
  }

  #blocksOf(input: unknown, leading?: readonly string[]): Promise<readonly ContentBlock[]> {
    const onSkipped = (type: string, why: string) => this.#options.log('input_skipped', type, why.slice(0, 200))
    return toInputBlocks(input, { onSkipped, ...(leading && { leading }) })
  }

  #seconds(): number {
    return Math.floor(this.#options.timers.now() / 1_000)
  }
}

/**
 * The pending message's id travels as the uuid, by which a result or a cancellation names it
 * later. False means that it did not go out.
 */
function sendMessage(session: ClaudeSession, { id, blocks }: SentMessage): boolean {
  return session.send({ type: 'user', message: { role: 'user', content: blocks }, parent_tool_use_id: null, uuid: id })
}

/** Some callers name it as the agent's settings do. */
export function askedEffort({ effort, config }: JsonRecord): string | null {
  // An empty effort counts as none: '' with 'low' in the config gives 'low'.
  return textOrNull(effort) || textOrNull(recordOf(config).model_reasoning_effort) || null
}

/**
 * Entries without text add nothing. If none has text the preview stays empty, and a later turn may
 * still set it.
 */
function previewOf(input: readonly UserInput[]): string {
  const texts = input.flatMap((entry) => ('text' in entry && typeof entry.text === 'string' ? [entry.text] : []))
  return texts.join(' ').trim().slice(0, previewChars)
}
