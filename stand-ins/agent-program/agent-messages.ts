/*
 * Shapes the agent's messages and writes them to standard output, one JSON object to a line. The
 * helpers for stream events, whole messages, tool results and turn results fill in the fixed
 * fields and hand over to the same writer. All of them carry one session id, made when the module
 * loads, while each message gets a fresh id of its own. Token counts and costs are constants and
 * follow nothing that was really said.
 */
import { randomUUID } from 'node:crypto'
import type {
  SDKAssistantMessage,
  SDKControlInitializeResponse,
  SDKControlRequest,
  SDKControlResponse,
  SDKMessage,
  SDKPartialAssistantMessage,
  SDKResultMessage,
  SDKUserMessage,
} from '@anthropic-ai/claude-agent-sdk'

/**
 * What the agent program writes to its standard output. The vendor's own library names the shapes, so whoever reads them is
 * held against the real format.
 */

/** Known only from the program itself. */
export interface CommandLifecycle {
  readonly type: 'command_lifecycle'
  readonly state: 'cancelled'
  readonly command_uuid: string
}

export type Output = SDKMessage | SDKControlRequest | SDKControlResponse | CommandLifecycle

/**
 * JSON escapes line breaks inside strings, so the newline at the end is the only one and a reader
 * can split the output by lines.
 */
export function write(message: Output): void {
  process.stdout.write(`${JSON.stringify(message)}\n`)
}

export const sessionId = randomUUID()
/**
 * A function and not a constant, because a shared object would give every message the same uuid.
 */
const envelope = () => ({ uuid: randomUUID(), session_id: sessionId, parent_tool_use_id: null })

type Message = SDKAssistantMessage['message']
type Usage = SDKResultMessage['usage']

const usage: Usage = {
  cache_creation: { ephemeral_1h_input_tokens: 0, ephemeral_5m_input_tokens: 0 },
  cache_creation_input_tokens: 0,
  cache_read_input_tokens: 8_000,
  fallback_credit: null,
  output_tokens_details: { thinking_tokens: 40 },
  inference_geo: '',
  input_tokens: 1_200,
  iterations: [],
  output_tokens: 340,
  server_tool_use: { web_fetch_requests: 0, web_search_requests: 0 },
  service_tier: 'standard',
  speed: 'standard',
}

/**
 * Serves both the start of a stream, with empty content, and the finished message. The caller
 * passes the same id to both so that a reader can join them.
 */
export function messageOf(id: string, content: Message['content']): Message {
  return {
    id,
    type: 'message',
    role: 'assistant',
    model: 'stand-in',
    content,
    container: null,
    context_management: null,
    diagnostics: null,
    stop_details: null,
    stop_reason: null,
    stop_sequence: null,
    usage,
  }
}

export function streamEvent(event: SDKPartialAssistantMessage['event']): void {
  write({ type: 'stream_event', event, ...envelope() })
}

export function wholeMessage(id: string, content: Message['content']): void {
  write({ type: 'assistant', message: messageOf(id, content), ...envelope() })
}

/**
 * The id must be that of the tool_use block being answered. The content is what the model would
 * read; the structured value travels beside it in tool_use_result.
 */
export function toolResult(id: string, content: ToolContent, isError: boolean, structured: unknown): void {
  write({
    type: 'user',
    message: { role: 'user', content: [{ type: 'tool_result', tool_use_id: id, content, is_error: isError }] },
    tool_use_result: structured,
    ...envelope(),
  })
}

/**
 * Message content may also be a plain string, so that case is dropped before the block type is
 * taken from the list and narrowed to tool results.
 */
type ResultBlock = Extract<
  Exclude<SDKUserMessage['message']['content'], string>[number],
  { readonly type: 'tool_result' }
>
export type ToolContent = NonNullable<ResultBlock['content']>

/**
 * Results spread these facts in place of the envelope, so they have a uuid and session id but no
 * parent_tool_use_id.
 */
const resultFacts = () => ({
  duration_ms: 100,
  duration_api_ms: 80,
  num_turns: 1,
  stop_reason: null,
  total_cost_usd: 0,
  usage,
  modelUsage: {},
  permission_denials: [],
  uuid: randomUUID(),
  session_id: sessionId,
})

export function success(answered: string, result: string): void {
  const facts = { ...resultFacts(), user_message_uuids: [answered] }
  write({ type: 'result', subtype: 'success', is_error: false, result, ...facts })
}

/**
 * Without a reason the terminal_reason field is absent altogether, since spreading undefined adds
 * nothing. A stopped turn passes its reason and may leave the errors empty.
 */
export function failure(answered: string, errors: string[], reason?: 'aborted_streaming'): void {
  const facts = { ...resultFacts(), user_message_uuids: [answered], ...(reason && { terminal_reason: reason }) }
  write({ type: 'result', subtype: 'error_during_execution', is_error: true, errors, ...facts })
}

export const initializeResponse: SDKControlInitializeResponse = {
  commands: [],
  agents: [],
  output_style: 'default',
  available_output_styles: ['default'],
  models: [
    {
      value: 'default',
      displayName: 'Default (recommended)',
      description: 'Opus 4.8 · 어려운 일에 알맞아요',
      supportedEffortLevels: ['low', 'medium', 'high', 'xhigh', 'max'],
      supportsAutoMode: true,
    },
    {
      value: 'sonnet',
      displayName: 'Sonnet',
      description: 'Sonnet 5 · 날마다 하는 일에 알맞아요',
      supportedEffortLevels: ['low', 'medium', 'high'],
      supportsAutoMode: true,
    },
    { value: 'haiku', displayName: 'Haiku', description: 'Haiku 4.5 · 짧은 답이 빨라요' },
  ],
  account: { email: 'creator@example.com', subscriptionType: 'max', apiProvider: 'firstParty' },
}
