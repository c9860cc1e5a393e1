/*
 * Runs one conversation: user messages wait in a queue, and a single loop gives each to the tasks
 * and closes it with a success or a failure. Tasks call back into the session to think, speak and
 * use tools, which it streams in small timed pieces. Control requests arrive beside this loop and
 * can empty the queue or abort the current message. Each message has its own abort controller, and
 * that signal reaches the pauses and the running tools. Questions about permission are matched to
 * their answers by request id.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { type JsonRecord, recordOf, textOrNull } from '../../common/json-fields.ts'
import {
  failure,
  initializeResponse,
  messageOf,
  sessionId,
  streamEvent,
  success,
  type ToolContent,
  toolResult,
  wholeMessage,
  write,
} from './agent-messages.ts'
import { workOn } from './agent-tasks.ts'
import { remember } from './conversations.ts'

export interface UserMessage {
  readonly id: string
  readonly text: string
}

export interface ToolOutcome {
  readonly content: ToolContent
  readonly structured?: unknown
  readonly isError?: boolean
}

/** Thrown where the user has stopped the agent. */
class Stopped extends Error {}

const pieceChars = 6
const pieceMs = 15
const mostPieces = 20

/** One conversation: takes the user's messages one after the other and answers each with a result. */
export class AgentSession {
  readonly args: readonly string[]
  readonly #queue: UserMessage[] = []
  /**
   * Maps the id of an open permission request to the function that resolves the promise the tool
   * use is waiting on.
   */
  readonly #permissions = new Map<string, (answer: JsonRecord) => void>()
  #working = false
  #stop = new AbortController()
  /** Ignores that it is told to stop, and the end of its input. */
  isStubborn = false

  constructor(args: readonly string[]) {
    this.args = args
  }

  /**
   * Does not wait for the work, so input is still read while an answer is running and an interrupt
   * can get through. A message that comes meanwhile is picked up by the running loop.
   */
  take(message: UserMessage): void {
    this.#queue.push(message)
    if (!this.#working) void this.#work()
  }

  async #work(): Promise<void> {
    // Set before the first await, so a second message arriving right after the first cannot start
    // a second loop.
    this.#working = true
    remember(sessionId)
    write({
      type: 'system',
      subtype: 'init',
      apiKeySource: 'none',
      claude_code_version: '2.1.285',
      cwd: process.cwd(),
      tools: [],
      mcp_servers: [],
      model: 'stand-in',
      permissionMode: 'auto',
      slash_commands: [],
      output_style: 'default',
      skills: [],
      plugins: [],
      uuid: randomUUID(),
      session_id: sessionId,
    })
    // Nothing is awaited between finding the queue empty and clearing the flag, so no message can
    // slip in and be left waiting.
    for (let message = this.#queue.shift(); message; message = this.#queue.shift()) await this.#answer(message)
    this.#working = false
  }

  async #answer(message: UserMessage): Promise<void> {
    // An aborted signal stays aborted, so each message needs a new controller or one stop would
    // end all later answers too.
    this.#stop = new AbortController()
    try {
      success(message.id, await workOn(message.text, this))
    } catch (error) {
      // The signal decides, not the kind of error: an aborted pause, an aborted request and a
      // refusal with interrupt throw different errors, yet all are reported as stopped.
      if (this.#stop.signal.aborted) failure(message.id, [], 'aborted_streaming')
      else failure(message.id, [error instanceof Error ? error.message : String(error)])
    }
  }

  async pause(delayMs: number): Promise<void> {
    await wait(delayMs, undefined, { signal: this.#stop.signal })
  }

  /**
   * Thinking is only streamed; unlike speech, it is not followed by a whole message.
   */
  async think(thought: string): Promise<void> {
    await this.#stream(randomUUID(), { type: 'thinking', thinking: '', signature: '' }, thought, (thinking) => ({
      type: 'thinking_delta',
      thinking,
      estimated_tokens: null,
    }))
  }

  async say(text: string, slowness = 1): Promise<void> {
    const id = randomUUID()
    const block = { type: 'text', text: '', citations: null } as const
    await this.#stream(id, block, text, (piece) => ({ type: 'text_delta', text: piece }), slowness)
    wholeMessage(id, [{ type: 'text', text, citations: null }])
  }

  /** Uses a tool, after asking where it has to. Returns what the tool said, or null when it was refused. */
  async use(
    name: string,
    input: JsonRecord,
    run: (stop: AbortSignal) => ToolOutcome | Promise<ToolOutcome>,
    { ask = false } = {},
  ): Promise<ToolOutcome | null> {
    const [message, id] = [randomUUID(), `toolu_${randomUUID()}`]
    const call = { type: 'tool_use', id, name, input: {} } as const
    // The input goes out as pieces of JSON text that can be parsed only once joined, so the block
    // starts with an empty input and the whole message carries the real one.
    await this.#stream(message, call, JSON.stringify(input), (partial_json) => ({
      type: 'input_json_delta',
      partial_json,
    }))
    wholeMessage(message, [{ ...call, input }])
    const answer = ask ? await this.#permission(id, name, input) : { behavior: 'allow' }
    // Anything but an explicit "allow" is a refusal. The refusal is written as the tool's result
    // first; then the turn either goes on with null or, after an interrupt, ends by throwing.
    if (answer.behavior !== 'allow') {
      toolResult(id, textOrNull(answer.message) ?? 'denied', true, null)
      if (answer.interrupt === true) this.#stop.abort()
      if (this.#stop.signal.aborted) throw new Stopped()
      return null
    }
    const outcome = await run(this.#stop.signal)
    toolResult(id, outcome.content, outcome.isError === true, outcome.structured ?? null)
    return outcome
  }

  control(id: string, request: JsonRecord): void {
    const respond = (response: JsonRecord) =>
      write({ type: 'control_response', response: { subtype: 'success', request_id: id, response } })
    if (request.subtype === 'initialize') respond({ ...initializeResponse })
    else if (request.subtype === 'get_usage') respond(usageAnswer())
    else if (request.subtype === 'interrupt') {
      // The answer lists the waiting messages before the splice below empties the queue; the other
      // way round the list would be empty.
      respond({ still_queued: [], cancelled: this.#queue.map((message) => message.id) })
      for (const { id: command_uuid } of this.#queue.splice(0)) {
        write({ type: 'command_lifecycle', state: 'cancelled', command_uuid })
      }
      // A stubborn session still loses its waiting messages but finishes the current one.
      if (!this.isStubborn) this.#stop.abort()
    } else {
      write({ type: 'control_response', response: { subtype: 'error', request_id: id, error: 'unsupported' } })
    }
  }

  /** The application's answer to a request of ours. */
  answer({ request_id, response }: JsonRecord): void {
    // An answer with an id that was never asked for is ignored.
    this.#permissions.get(textOrNull(request_id) ?? '')?.(recordOf(response))
  }

  #permission(tool_use_id: string, tool_name: string, input: JsonRecord): Promise<JsonRecord> {
    const request_id = randomUUID()
    // The resolver is stored before the request is written, so an answer always finds it however
    // fast it comes.
    const answer = new Promise<JsonRecord>((resolve) => this.#permissions.set(request_id, resolve))
    write({ type: 'control_request', request_id, request: { subtype: 'can_use_tool', tool_name, input, tool_use_id } })
    return answer
  }

  async #stream(
    id: string,
    block: Extract<StreamEvent, { readonly type: 'content_block_start' }>['content_block'],
    text: string,
    delta: (piece: string) => Extract<StreamEvent, { readonly type: 'content_block_delta' }>['delta'],
    slowness = 1,
  ): Promise<void> {
    streamEvent({ type: 'message_start', message: messageOf(id, []) })
    streamEvent({ type: 'content_block_start', index: 0, content_block: block })
    // Long texts come in larger pieces, not for longer.
    const size = Math.max(pieceChars, Math.ceil(text.length / mostPieces))
    // A text of 60 characters goes out as 10 pieces of 6, one of 600 as 20 pieces of 30. There are
    // never more than 20, so at slowness 1 the pauses add up to about 300 ms.
    for (let from = 0; from < text.length; from += size) {
      await this.pause(pieceMs * slowness)
      streamEvent({ type: 'content_block_delta', index: 0, delta: delta(text.slice(from, from + size)) })
    }
    streamEvent({ type: 'content_block_stop', index: 0 })
  }
}

type StreamEvent = Parameters<typeof streamEvent>[0]

function usageAnswer(): JsonRecord {
  const resets_at = new Date(Date.now() + 2 * 3_600_000).toISOString()
  return {
    subscription_type: 'max',
    rate_limits_available: true,
    rate_limits: { five_hour: { utilization: 24, resets_at }, seven_day: { utilization: 41, resets_at } },
  }
}
