/*
 * Stands between the page and the agents: it checks which requests a scope allows, answers some
 * itself and hands the rest to a bridge that is created on first use. Starting a thread makes a
 * folder with guideline and marker before the agent hears of it, and a later turn can rebuild that
 * folder from the markers and edits kept in memory. In the other direction, notifications,
 * questions and tool calls travel from the agents to the page, which replies by id. Tool calls
 * pass only while the window is open and a page has called pobbin/ready, which dropTools takes
 * back.
 */
import path from 'node:path'
import { type AgentToolName, type ToolReply, toolServerName } from '../../../common/assistant/app-tools.ts'
import {
  type AgentCallFailure,
  type AgentCallResult,
  type AssistantMethod,
  type AssistantScope,
  hostMethodScopes,
} from '../../../common/assistant/assistant-calls.ts'
import {
  type ApprovalRequest,
  type AssistantEvent,
  approvalDecisions,
  type EmitNotification,
} from '../../../common/assistant/assistant-events.ts'
import { isRegionPreset } from '../../../common/assistant/editions.ts'
import { sanitizeGuidelineEdits } from '../../../common/assistant/guideline-edits.ts'
import { messageOf } from '../../../common/error-message.ts'
import { isRecord, type JsonRecord, recordOf, textOrNull } from '../../../common/json-fields.ts'
import { type Timers, withinLimit } from '../../../common/races.ts'
import { ensureDir } from '../../files/atomic-write.ts'
import { isFolder } from '../../files/file-presence.ts'
import { removePatiently } from '../../files/patience.ts'
import type { AgentBridge } from '../bridge/agent-bridge.ts'
import { rebindConversationPreset } from '../guideline/conversation-marker.ts'
import { assembleGuideline, type GuidelineOptions, writeConversationFiles } from '../guideline/guideline.ts'
import type { DocumentFolders } from '../guideline/guideline-documents.ts'
import { assistantSystemPrompt } from '../guideline/system-prompt.ts'
import { allowAppTools } from '../tools/tool-permissions.ts'
import type { ToolServer, ToolServerOptions } from '../tools/tool-server.ts'
import { createConversationDir } from './conversation-folder.ts'
import { ConversationMarkers, withMarker } from './conversation-markers.ts'
import { maxTurnTextChars, sanitizeHostParams } from './host-params.ts'
import { PendingAsks, PendingTools, refusal } from './pending-work.ts'
import { normalisePresetDoc, type PresetsClient } from './presets-client.ts'

export interface AssistantHostOptions {
  /** The folder under which conversations get theirs; it may change while the application runs. */
  readonly workspaceRoot: () => string
  /** To the page; lost while there is none. */
  readonly send: (event: AssistantEvent) => void
  /**
   * Asked at each tool call; while it is false, the agent gets a refusal instead of waiting for a
   * page.
   */
  readonly screenOpen: () => boolean
  /** Ends what the runner does for a tool call; the page has it run under the call's id. */
  readonly stopRun: (callId: string) => void
  readonly log: (message: string, data?: unknown) => void
  readonly documents: DocumentFolders
  /**
   * Null when there is no store to use at the moment; a rejection is treated the same. The account
   * is compared with the one the page names before anything is saved.
   */
  readonly presetsServer: () => Promise<{ readonly account: string; readonly server: PresetsClient } | null>
  readonly ytDlp: () => Promise<readonly string[] | null>
  /**
   * Also the clock by which conversation folders are named.
   */
  readonly timers: Timers
  /**
   * Called once, when a request first needs the agents.
   */
  readonly createBridge: (relays: {
    readonly emit: EmitNotification
    readonly ask: (request: ApprovalRequest, signal: AbortSignal) => Promise<{ readonly decision: unknown }>
    readonly log: (...details: readonly unknown[]) => void
  }) => AgentBridge
  /**
   * Called once, before the first thread or turn that may use our tools.
   */
  readonly createToolServer: (call: ToolServerOptions['call']) => ToolServer
}

/** The agents get this long to end by themselves when the application does. */
const closeLimitMs = 4_000

/**
 * For refusals the host decides itself; code stays null because only errors thrown below carry a
 * number.
 */
const fail = (reason: string, message: string): AgentCallFailure => ({ ok: false, code: null, reason, message })
const turnOver = '이 턴이 끝나서 멈췄어요.'
const folderMissing = '이 대화의 작업 폴더를 찾지 못했어요.'

/**
 * The page's one way to the assistant. It decides what the page may ask for, gives each conversation its folder and its
 * guideline, and carries news, questions and tool calls between the agents and the page.
 */
export class AssistantHost {
  readonly #options: AssistantHostOptions
  readonly #markers: ConversationMarkers
  /** What the preset of each conversation begun in this run had changed in its guideline, by folder. */
  readonly #edits = new Map<string, unknown>()
  readonly #asks: PendingAsks
  readonly #tools: PendingTools
  /**
   * Not the same as screenOpen: a window can be open before its page is able to carry out tool
   * calls.
   */
  #screenReady = false
  /**
   * Stays null until a request needs it, so asking isWorking or closing doesn't bring one to life.
   */
  #bridge: AgentBridge | null = null
  #toolServer: ToolServer | null = null

  constructor(options: AssistantHostOptions) {
    this.#options = options
    this.#markers = new ConversationMarkers(options.timers)
    this.#asks = new PendingAsks(options.send)
    this.#tools = new PendingTools(options.send)
  }

  /** An agent has a turn to end. */
  get isWorking(): boolean {
    return this.#bridge?.isWorking() ?? false
  }

  /** Never fails: what may be expected to go wrong is an answer. */
  async call(scope: AssistantScope, name: string, params: unknown): Promise<AgentCallResult> {
    const allowed: readonly AssistantMethod[] = hostMethodScopes[scope]
    // Looking the name up in the scope's own list both refuses strangers and narrows the string to
    // a known method for the switch.
    const method = allowed.find((known) => known === name)
    if (!method) return fail('method_not_allowed', `Pobbin에서 쓸 수 없는 요청이에요(${name}).`)
    const cleaned = sanitizeHostParams(method, params)
    try {
      switch (method) {
        case 'pobbin/pending':
          return { ok: true, result: this.#asks.list() }
        case 'pobbin/ready':
          this.#screenReady = true
          return { ok: true, result: {} }
        case 'pobbin/guideline':
          return { ok: true, result: await this.#checkGuideline(cleaned) }
        case 'pobbin/thread/bind':
          return await this.#bindPreset(cleaned)
        case 'pobbin/presets/get':
        case 'pobbin/presets/put':
          return await this.#presetsCall(method, cleaned)
        case 'thread/start':
          return { ok: true, result: await this.#startThread(cleaned) }
        case 'turn/start':
          return await this.#startTurn(cleaned)
        case 'thread/resume':
          return { ok: true, result: await this.#resumeThread(cleaned) }
        default:
          return { ok: true, result: await this.#ask(method, cleaned) }
      }
    } catch (error) {
      const message = messageOf(error)
      // A numeric code on the error is passed on, as with -32021 when the agent isn't signed in;
      // its message then serves as the reason.
      const code = isRecord(error) && typeof error.code === 'number' ? error.code : null
      this.#options.log(`${method} 실패`, { code, reason: message.slice(0, 200) })
      return { ok: false, code, reason: message, message }
    }
  }

  answer(id: unknown, decision: unknown): boolean {
    // An unknown word returns false and leaves the question open, so the page can still answer it
    // properly.
    const known = approvalDecisions.find((word) => word === decision)
    return known !== undefined && typeof id === 'string' && this.#asks.settle(id, known)
  }

  toolReply(id: unknown, reply: unknown): boolean {
    // A reply without a text string is turned down and its call keeps waiting. Text that is too
    // long is cut, and isError counts only when it is exactly true.
    const { text, isError } = recordOf(reply)
    if (typeof id !== 'string' || typeof text !== 'string') return false
    return this.#tools.reply(id, { text: text.slice(0, maxTurnTextChars), ...(isError === true && { isError }) })
  }

  /** The page that carried out tool calls is gone; the next one says when it is ready. */
  dropTools(reason: string): void {
    // Taken back first, so that calls arriving from now on are refused until another page reports
    // in.
    this.#screenReady = false
    // Nobody could stop a video any more that its conversation calls cut off.
    for (const id of this.#tools.dropAll(reason)) this.#options.stopRun(id)
  }

  async close(): Promise<void> {
    // Questions and tool calls are ended before the agents are asked to close, so that no agent is
    // left waiting for an answer from the page.
    this.#asks.cancel()
    this.#tools.dropAll('앱이 꺼져서 멈췄어요.')
    this.#toolServer?.close()
    const closing = this.#bridge?.close() ?? Promise.resolve()
    // Waits for the agents at most closeLimitMs; a close that fails must not hold up the
    // application either.
    await withinLimit(closing, closeLimitMs, undefined, this.#options.timers).catch(() => undefined)
  }

  // —— Calls ———————————————————————————————————————————————————————————————————————————————————————————————————————

  /** Threads in the answer say what they were opened with. */
  async #ask(method: AssistantMethod, params: JsonRecord): Promise<unknown> {
    // Creates the bridge if there is none. Its errors pass through to call(), which turns them
    // into answers.
    const result = await this.#connectedBridge().handle(method, params)
    const { data, thread } = recordOf(result)
    if (method === 'thread/list' && Array.isArray(data)) {
      // The folders are looked up side by side, so several slow ones cost about one read limit and
      // not one each.
      return { ...recordOf(result), data: await Promise.all(data.map((entry) => this.#markers.decorated(entry))) }
    }
    const isOpened = ['thread/start', 'thread/read', 'thread/resume'].includes(method) && isRecord(thread)
    if (!isOpened) return result
    return { ...recordOf(result), thread: await this.#markers.decorated(thread) }
  }

  /**
   * preset, edits and prodPreset are taken out here, so the params handed to the agent no longer
   * hold them.
   */
  async #startThread({ preset, edits, prodPreset, ...params }: JsonRecord): Promise<unknown> {
    const cwd = await createConversationDir(this.#options.workspaceRoot(), new Date(this.#options.timers.now()))
    try {
      const marker = { preset: isRegionPreset(preset) ? preset : null, prodPreset: textOrNull(prodPreset) }
      // The folder's name is the seed. It stays the same for the life of the conversation, so a
      // restored folder gets the same guideline.
      await writeConversationFiles(cwd, marker, await this.#guidelineOptions(edits, path.basename(cwd)))
      // Has to be set before the agent starts: the thread/started notification looks the marker up
      // in memory and would otherwise show none.
      this.#markers.set(cwd, marker)
      this.#edits.set(cwd, edits)
      const mcpServers = await this.#mcpServers()
      // The fields after the spread win over what the page sent under the same names, above all
      // cwd.
      return await this.#ask('thread/start', {
        ...params,
        ...mcpServers,
        cwd,
        developerInstructions: assistantSystemPrompt,
      })
    } catch (error) {
      // Nothing began, so marker and folder go again. A failure to remove the folder is swallowed,
      // so that the page hears the first error.
      this.#markers.forget(cwd)
      await removePatiently(cwd).catch(() => undefined)
      throw error
    }
  }

  async #resumeThread(params: JsonRecord): Promise<unknown> {
    // Given anew on resuming, since the tool server's address comes from this run.
    const mcpServers = await this.#mcpServers()
    return this.#ask('thread/resume', { ...params, ...mcpServers, developerInstructions: assistantSystemPrompt })
  }

  async #startTurn(params: JsonRecord): Promise<AgentCallResult> {
    // Null when the bridge can't read the thread. The turn is then passed on all the same, and the
    // bridge gives the answer.
    const folder = (await this.#threadOf(params.threadId))?.cwd ?? null
    if (folder !== null && !(await this.#restoreFolder(folder))) return fail('thread_not_found', folderMissing)
    if (folder !== null) {
      // Without the permission file the turn still runs, so a failed write is only logged.
      await allowAppTools(folder).catch((error: unknown) => {
        this.#options.log('도구 허락 파일을 못 씀', messageOf(error).slice(0, 200))
      })
    }
    const mcpServers = await this.#mcpServers()
    // permissions comes last, so the page can't choose another value for it.
    const result = await this.#ask('turn/start', { ...params, ...mcpServers, permissions: ':workspace' })
    return { ok: true, result }
  }

  /**
   * A conversation's folder that was deleted is made anew, with the guideline by which its agent works. False when its
   * drive is away, or nobody remembers which guideline that was.
   */
  async #restoreFolder(folder: string): Promise<boolean> {
    // A folder that exists is left as it is, even if files in it are gone.
    if (await isFolder(folder)) return true
    // Only memory can help, since the marker file went with the folder. It knows conversations
    // begun or bound in this run and those whose marker was read for a list or a thread.
    const marker = this.#markers.known(folder)
    if (!marker) return false
    try {
      await ensureDir(folder)
      // Undefined for a conversation that began in an earlier run, as edits are kept in memory
      // only.
      const edits = this.#edits.get(folder)
      await writeConversationFiles(folder, marker, await this.#guidelineOptions(edits, path.basename(folder)))
      return true
    } catch {
      return false
    }
  }

  async #mcpServers(): Promise<JsonRecord> {
    // One server for all conversations; the thread id that comes with each call tells them apart.
    this.#toolServer ??= this.#options.createToolServer((threadId, name, args, signal) =>
      this.#relayToolCall(threadId, name, args, signal),
    )
    const url = await this.#toolServer.urlTemplate()
    // Without it the turn runs all the same, only without our tools.
    return url === null ? {} : { mcpServers: [{ name: toolServerName, type: 'http', url }] }
  }

  async #checkGuideline({ preset, edits }: JsonRecord): Promise<unknown> {
    // Only puts the text together for the page to check. There is no folder yet, hence no seed,
    // and no conversation files are written here.
    return assembleGuideline(isRegionPreset(preset) ? preset : null, await this.#guidelineOptions(edits, null))
  }

  async #guidelineOptions(edits: unknown, seed: string | null): Promise<GuidelineOptions> {
    const { documents, ytDlp } = this.#options
    return { folders: documents, ytDlp: await ytDlp(), edits: sanitizeGuidelineEdits(edits), seed }
  }

  async #bindPreset({ threadId, prodPreset }: JsonRecord): Promise<AgentCallResult> {
    // Without a string to bind, the thread isn't even looked up.
    const thread = typeof prodPreset === 'string' ? await this.#threadOf(threadId) : null
    if (!thread || typeof prodPreset !== 'string') return fail('thread_not_found', folderMissing)
    try {
      const known = this.#markers.known(thread.cwd)
      // The remembered marker is handed over so that the region preset survives a damaged file.
      // Memory changes only once the write has succeeded, so a failure leaves the old binding in
      // place.
      this.#markers.set(thread.cwd, await rebindConversationPreset(thread.cwd, prodPreset, known))
      return { ok: true, result: { prodPreset } }
    } catch (error) {
      this.#options.log('대화 표식을 못 씀', messageOf(error).slice(0, 200))
      return fail('marker_write_failed', '이 대화의 제작 프리셋을 바꾸지 못했어요.')
    }
  }

  async #presetsCall(
    method: 'pobbin/presets/get' | 'pobbin/presets/put',
    { account, doc, base }: JsonRecord,
  ): Promise<AgentCallResult> {
    const offline = fail('presets_offline', '계정 저장소에 닿지 못했어요 — 이 PC 에만 저장해요.')
    // A failed lookup counts as no store; the page then keeps its presets on this computer.
    const store = await this.#options.presetsServer().catch(() => null)
    if (!store) return offline
    // Null in the store means that nothing was saved yet; the page then gets null for both fields.
    const split = (stored: Awaited<ReturnType<PresetsClient['get']>>) => ({
      doc: stored && { presets: stored.presets, trash: stored.trash },
      updatedAt: stored?.updatedAt ?? null,
    })
    try {
      if (method === 'pobbin/presets/get') {
        return { ok: true, result: { account: store.account, ...split(await store.server.get()) } }
      }
      // Keeps presets edited under one account from being saved into another after a change of
      // sign-in.
      if (account !== store.account) return fail('presets_account_changed', '계정이 바뀌어 저장하지 않았어요.')
      if (!isRecord(doc)) return fail('presets_invalid', '제작 프리셋이 너무 크거나 모양이 아니에요.')
      // An empty base counts as none, just like a missing one.
      const put = await store.server.put(normalisePresetDoc(doc), textOrNull(base) || null)
      // When another computer saved first, the answer carries the stored presets and their time,
      // so the page can go on from those.
      const result = put.ok ? { saved: true, updatedAt: put.updatedAt } : { saved: false, ...split(put.current) }
      return { ok: true, result }
    } catch (error) {
      this.#options.log('제작 프리셋 계정 저장소', messageOf(error).slice(0, 200))
      return offline
    }
  }

  async #threadOf(threadId: unknown): Promise<{ readonly cwd: string; readonly isActive: boolean } | null> {
    try {
      // Goes to the bridge directly, because the marker that #ask would add isn't needed here.
      const { thread } = recordOf(await this.#connectedBridge().handle('thread/read', { threadId }))
      const { cwd, status } = recordOf(thread)
      // Files get written into this folder, so a relative path, which would depend on where the
      // application runs, counts as no folder.
      if (typeof cwd !== 'string' || !path.isAbsolute(cwd)) return null
      return { cwd, isActive: recordOf(status).type === 'active' }
    } catch {
      // The caller says that there is none.
      return null
    }
  }

  // —— Relays ——————————————————————————————————————————————————————————————————————————————————————————————————————

  #connectedBridge(): AgentBridge {
    this.#bridge ??= this.#options.createBridge({
      emit: this.#relayNotification,
      ask: (request, signal) => this.#asks.add(request, signal),
      // Details are joined into one line and cut at 400 characters.
      log: (...details) => this.#options.log(details.map(String).join(' ').slice(0, 400)),
    })
    return this.#bridge
  }

  /** The page hears that questions and tool calls of a turn are over before it hears that the turn is. */
  readonly #relayNotification: EmitNotification = (method, params) => {
    // Must stay ahead of the send below; afterwards the page would show questions of a turn it
    // believes to be over.
    if (method === 'turn/completed' && 'threadId' in params) {
      this.#asks.cancel(params.threadId)
      this.#tools.withdrawOf(params.threadId, turnOver)
    }
    // Uses only what memory knows. Reading the marker from disk would mean waiting, and later
    // notifications could then overtake this one.
    const shown =
      method === 'thread/started' && 'thread' in params
        ? { thread: withMarker(params.thread, this.#markers.known(params.thread.cwd)) }
        : params
    // The method and its parameters belong together; a union can't say so.
    this.#options.send({ type: 'notify', method, params: shown } as AssistantEvent)
  }

  /**
   * Refusals come back as ordinary replies with isError, so the agent can read why. The checks
   * that need no waiting come first; the thread's state is asked for last, within the pending
   * call.
   */
  #relayToolCall(threadId: string, name: AgentToolName, args: JsonRecord, signal: AbortSignal): Promise<ToolReply> {
    if (!this.#options.screenOpen()) {
      return refused('앱 화면이 닫혀 있어서 이 일을 못 해요 — 앱 창을 열어 둔 채로 다시 해 주세요.')
    }
    if (!this.#screenReady) {
      return refused('앱의 Pobbin 화면이 아직 안 열렸어요 — 앱에서 Pobbin 탭을 한 번 열어 둔 채로 다시 해 주세요.')
    }
    // A signal that has already fired sends no further abort event, so it has to be checked here.
    if (signal.aborted) return refused('멈췄어요.')
    return this.#tools.add(threadId, signal, async () => {
      const thread = await this.#threadOf(threadId)
      if (!thread) return refusal(folderMissing)
      // A call that comes late must not begin work that nobody could stop.
      if (!thread.isActive) return refusal(turnOver)
      // Unlike known(), this reads the folder when memory has no entry, as for a conversation of
      // an earlier run.
      const marker = await this.#markers.of(thread.cwd)
      return { cwd: thread.cwd, name, args, prodPreset: marker?.prodPreset ?? null }
    })
  }
}

/**
 * Async, so that a refusal has the same promise type as a relayed call.
 */
const refused = async (text: string) => refusal(text)
