import type { IncomingMessage } from 'node:http'
import { isRecord, type JsonRecord, parseJson, recordOf, textOrNull } from '../../common/json-fields.ts'
import type { Timers } from '../../common/races.ts'
import type { Account } from '../app-core/core.ts'
import { gatewayError, LlmGatewayError } from './gateway-errors.ts'
import { postToGateway, readText } from './gateway-request.ts'
import { parseSseEvents } from './server-events.ts'

/** The tasks that the gateway knows. Prompts and models stay there; the application only names them. */
export type AiTaskId =
  'longform.oneshot' | 'longform.fix' | 'plotpd.plot' | 'plotpd.scenes' | 'plotpd.narration' | 'hotclip.ocr'

export interface AiTaskOptions {
  readonly vars: JsonRecord
  readonly version?: number
  /** The staff member the work is for. */
  readonly agentId?: string
  readonly jobId?: string
  /** The user's own key for the model. */
  readonly userApiKey?: string
  readonly signal?: AbortSignal
  /** Streamed tasks: told the whole text so far, and what is new of it, each time it grows. */
  readonly onText?: (text: string, added: string) => void
}

export interface AiTaskResult {
  readonly text: string
  readonly usage: AiTaskUsage
  readonly extra: JsonRecord
  readonly model: string
  /** Why the model stopped, when that was not the end of its answer. */
  readonly finish: string
}

export interface AiTaskUsage {
  readonly input_tokens: number
  readonly output_tokens: number
  readonly thought_tokens: number
  readonly cached_tokens: number
}

/** Both fail with `LlmGatewayError`, with an abort error, or with the network's own. */
export interface AiGateway {
  runAiTask(taskId: AiTaskId, options: AiTaskOptions): Promise<AiTaskResult>
  streamAiTask(taskId: AiTaskId, options: AiTaskOptions): Promise<AiTaskResult>
}

const gatewayTaskVersion = 1
const gatewayTimeoutMs = 320_000
const streamIdleMs = 45_000

export function createAiGateway(
  account: Pick<Account, 'requireAccountCredential' | 'service'>,
  timers: Timers,
): AiGateway {
  const gatewayUrl = `${account.service.appServerBaseUrl}/api/runner/llm`

  async function requestBody(taskId: AiTaskId, stream: boolean, options: AiTaskOptions): Promise<JsonRecord> {
    const { vars, version = gatewayTaskVersion, agentId, jobId, userApiKey } = options
    const credential = await account.requireAccountCredential().catch(() => {
      throw new LlmGatewayError('signed_out', '로그인이 필요해요. 앱에 로그인한 뒤 다시 시도해 주세요.')
    })
    return {
      device_token: credential,
      task_id: taskId,
      task_version: version,
      stream,
      vars,
      ...(agentId && { agent_id: agentId }),
      ...(jobId && { job_id: jobId }),
      attribution: 'app',
      ...(userApiKey?.trim() && { user_api_key: userApiKey.trim() }),
    }
  }

  return {
    async runAiTask(taskId, options) {
      const body = await requestBody(taskId, false, options)
      const limit = new AbortController()
      // Only the user's own stop goes without a word, and this is none.
      const timer = timers.after(gatewayTimeoutMs, () =>
        limit.abort(new DOMException('AI task timed out', 'AbortError')),
      )
      const signal = options.signal ? AbortSignal.any([options.signal, limit.signal]) : limit.signal
      try {
        const data = await readWhole(await postToGateway(gatewayUrl, body, signal))
        return { ...taskResult(data), extra: recordOf(data.extra) }
      } catch (error) {
        throw signal.aborted ? signal.reason : error
      } finally {
        timer.cancel()
      }
    },

    async streamAiTask(taskId, options) {
      const body = await requestBody(taskId, true, options)
      const signal = options.signal ?? new AbortController().signal
      try {
        const response = await postToGateway(gatewayUrl, body, signal)
        if (response.headers['content-type']?.includes('text/event-stream')) {
          return await readStream(response, timers, options.onText)
        }
        const result = taskResult(await readWhole(response))
        if (result.text) options.onText?.(result.text, result.text)
        return result
      } catch (error) {
        throw signal.aborted ? signal.reason : error
      }
    },
  }
}

/** The `data` of an answer that came in one piece. */
async function readWhole(response: IncomingMessage): Promise<JsonRecord> {
  const status = response.statusCode ?? 0
  const body = recordOf(parseJson(await readText(response)))
  if (status < 200 || status > 299) throw gatewayError(status, body)
  if (!isRecord(body.data)) throw new LlmGatewayError('bad_response', '서버 응답 형식이 올바르지 않습니다.')
  return body.data
}

async function readStream(
  response: IncomingMessage,
  timers: Timers,
  onText: AiTaskOptions['onText'],
): Promise<AiTaskResult> {
  const decoder = new TextDecoder()
  let buffer = ''
  let text = ''
  let ending: JsonRecord = {}
  let done = false
  let isEmpty = true

  const handle = ({ name, data }: { readonly name: string; readonly data: string }) => {
    if (name === 'done') done = true
    const value = parseJson(data)
    if (!isRecord(value)) return
    if (name === 'delta' && typeof value.t === 'string' && value.t) {
      text += value.t
      onText?.(text, value.t)
    }
    if (name === 'usage') ending = { ...ending, ...value }
    if (name === 'error') throw gatewayError(200, value)
  }

  let silent = false
  const watch = () =>
    timers.after(streamIdleMs, () => {
      silent = true
      response.destroy()
    })
  let silence = watch()
  try {
    for await (const chunk of response) {
      silence.cancel()
      isEmpty = false
      buffer += decoder.decode(chunk, { stream: true })
      const { events, rest } = parseSseEvents(buffer)
      buffer = rest
      for (const event of events) handle(event)
      silence = watch()
    }
  } catch (error) {
    // A connection that breaks or falls silent ends the answer; whether it was whole, the last event tells.
    if (!silent && !isBrokenConnection(error)) throw error
  } finally {
    silence.cancel()
  }
  if (isEmpty && response.complete) throw new LlmGatewayError('bad_response', '응답 본문이 비어 있어요.')
  if (!done) throw new LlmGatewayError('stream_truncated', '응답이 중간에 끊겼어요. 다시 시도해 주세요.')
  return { ...taskResult(ending), text }
}

const isBrokenConnection = (error: unknown) =>
  error instanceof Error && 'code' in error && ['ECONNRESET', 'ERR_STREAM_PREMATURE_CLOSE'].includes(String(error.code))

function taskResult(data: JsonRecord): AiTaskResult {
  return {
    text: data.text === undefined || data.text === null ? '' : String(data.text),
    usage: normaliseUsage(data.usage),
    extra: {},
    model: textOrNull(data.model) ?? '',
    finish: normaliseFinish(data.finish),
  }
}

/** Empty when the model came to its natural end. */
function normaliseFinish(value: unknown): string {
  const finish = textOrNull(value) ?? ''
  return finish === 'STOP' ? '' : finish
}

function normaliseUsage(value: unknown): AiTaskUsage {
  const usage = recordOf(value)
  const count = (counter: unknown) => (typeof counter === 'number' && Number.isFinite(counter) ? counter : 0)
  return {
    input_tokens: count(usage.input_tokens),
    output_tokens: count(usage.output_tokens),
    thought_tokens: count(usage.thought_tokens),
    cached_tokens: count(usage.cached_tokens),
  }
}
