import { join } from 'node:path'
import type { HookCallback, SDKMessage, SDKResultMessage } from '@anthropic-ai/claude-agent-sdk'
import { messageOf } from '../../../common/error-message.ts'
import { type JsonRecord, listOf, recordOf, textOrNull, trimmedText } from '../../../common/json-fields.ts'
import { number, numberOrNull } from '../../../common/json-shape.ts'
import type { WriterResult } from '../../../common/longform/job-records.ts'
import { overloadMessage } from '../../ai-gateway/gateway-errors.ts'
import { atomicWrite } from '../../files/atomic-write.ts'
import type { SystemFacts } from '../../platform/platform.ts'
import { agentSystemPrompt } from '../prompts/agent-prompt.ts'
import { selfCheckCommand } from '../prompts/self-check.ts'
import { ffprobePathOf } from '../prompts/task-prompt.ts'
import type { AgentQuery } from './agent-library.ts'
import { type AgentSurroundings, agentEnvironment, toolRefusal } from './agent-safety.ts'
import { isWholeScript, readTextOf } from './script-files.ts'
import { findSurprises } from './surprises.ts'
import { abortedStatus, abortedSummary, type LongformWriteRequest } from './write-request.ts'

export interface AgentParts {
  readonly system: Pick<SystemFacts, 'id' | 'environment'>
  readonly now: () => number
  readonly loadAgentQuery: () => Promise<AgentQuery>
}

const agentModel = 'claude-sonnet-5'
const agentTools = ['Bash', 'Read', 'Write', 'Edit', 'Glob', 'Grep']
const mostTurns = 80
const efforts = ['low', 'medium', 'high', 'xhigh', 'max'] as const
const firstMessage =
  '재료가 준비된 작업 폴더에서 창작 산출물(나레이션_자막.txt·plan.json·packaging.json·thumbs.json)을 만들어 주세요. 먼저 자막과 장면 시트를 읽고 시작하세요.'

/** Lets the model vendor's agent write the script with file tools of its own, inside the work folder. */
export async function runWriterAgent(request: LongformWriteRequest, parts: AgentParts): Promise<WriterResult> {
  const { dir, prep, abort, onEvent, onFilesWritten } = request
  const { system, now } = parts
  const query = await parts.loadAgentQuery()
  const surprises = await findSurprises(await readTextOf(dir, prep.subsTimed || 'subs_timed.txt'))
  // A hint more; the script gets written without it.
  if (surprises) await atomicWrite(join(dir, '깜짝_후보.txt'), surprises).catch(() => {})
  onEvent({ kind: 'status', text: 'Marlo PD 가 작업을 시작했어요' })

  const effort = effortOf(system.environment.KESTRELBY_AGENT_EFFORT)
  const stream = query({
    prompt: firstMessage,
    options: {
      cwd: dir,
      model: agentModel,
      systemPrompt: agentSystemPrompt(request),
      tools: agentTools,
      allowedTools: agentTools,
      permissionMode: 'bypassPermissions',
      allowDangerouslySkipPermissions: true,
      hooks: {
        PreToolUse: [
          {
            // Without this a tool would run whose guard could not answer.
            onFailure: 'block',
            hooks: [
              guardOf({
                dir,
                system: system.id,
                ffmpegPath: request.ffmpegPath,
                ffprobePath: ffprobePathOf(request.ffmpegPath),
                selfCheck: selfCheckCommand,
              }),
            ],
          },
        ],
      },
      settingSources: [],
      strictMcpConfig: true,
      thinking: { type: 'adaptive' },
      effort,
      maxTurns: mostTurns,
      env: agentEnvironment(system.environment, request.apiKey),
      abortController: abort,
    },
  })
  const startedAt = now()
  let result: WriterResult = { ok: false, summary: '에이전트가 결과 없이 종료됐어요' }
  let toolCalls = 0
  /** Files of an earlier script say nothing about the new one. */
  let isWritten = await isWholeScript(dir)
  try {
    for await (const message of stream) {
      if (!isWritten && (await isWholeScript(dir))) {
        isWritten = true
        onFilesWritten?.()
      }
      if (message.type === 'assistant') toolCalls += reportWork(message, onEvent)
      if (message.type !== 'result') continue
      result = resultOf(message)
      await noteUsage(dir, message, { effort, toolCalls, durationMs: now() - startedAt, at: now() })
    }
  } catch (error) {
    if (abort.signal.aborted) {
      onEvent({ kind: 'status', text: abortedStatus })
      return { ok: false, summary: abortedSummary }
    }
    const message = messageOf(error)
    const isOverloaded = /unavailable|overloaded|high demand/i.test(message)
    const text = isOverloaded ? overloadMessage('클로드') : message
    onEvent({ kind: 'error', text })
    throw isOverloaded ? new Error(text, { cause: error }) : error
  }
  const cost = result.costUsd === undefined ? '' : ` · $${result.costUsd.toFixed(2)}`
  onEvent({
    kind: 'status',
    text: `집필 ${((now() - startedAt) / 60_000).toFixed(1)}분 · 도구 ${toolCalls}회${cost}`,
  })
  onEvent({ kind: 'done', ...result })
  return result
}

function effortOf(setting: string | undefined): (typeof efforts)[number] {
  const asked = setting?.trim().toLowerCase()
  return efforts.find((effort) => effort === asked) ?? 'medium'
}

function guardOf(surroundings: AgentSurroundings): HookCallback {
  return async (input) => {
    if (input.hook_event_name !== 'PreToolUse') return {}
    const reason = await toolRefusal(input.tool_name, recordOf(input.tool_input), surroundings)
    if (reason === null) return {}
    return {
      hookSpecificOutput: {
        hookEventName: 'PreToolUse',
        permissionDecision: 'deny',
        permissionDecisionReason: reason,
      },
    }
  }
}

/** Passes on what the agent says and does. Returns how many tools it used. */
function reportWork(
  { message }: Extract<SDKMessage, { type: 'assistant' }>,
  onEvent: LongformWriteRequest['onEvent'],
): number {
  let tools = 0
  for (const block of listOf(message.content).map(recordOf)) {
    const text = trimmedText(block.text)
    if (block.type === 'text' && text) onEvent({ kind: 'text', text: text.slice(0, 500) })
    const tool = textOrNull(block.name)
    if (block.type !== 'tool_use' || !tool) continue
    tools += 1
    onEvent({ kind: 'tool', tool, detail: toolDetail(recordOf(block.input)) })
  }
  return tools
}

function toolDetail({ command, file_path, pattern }: JsonRecord): string {
  return ([command, file_path, pattern].map(textOrNull).find((text) => text !== null) ?? '').slice(0, 160)
}

function resultOf(message: SDKResultMessage): WriterResult {
  // An error of the model's service ends the turn like a success, with its text in place of the agent's last words.
  const ok = message.subtype === 'success' && !message.is_error
  const closing = trimmedText('result' in message ? message.result : '').slice(0, 2_000)
  const usage = usageOf(message)
  const costUsd = numberOrNull(message.total_cost_usd)
  const turns = numberOrNull(message.num_turns)
  return {
    ok,
    summary: closing || (ok ? '완료' : `실패(${message.subtype})`),
    ...(costUsd !== null && { costUsd }),
    ...(turns !== null && { turns }),
    tokensIn: usage.input + usage.cacheWrite + usage.cacheRead,
    tokensOut: usage.output,
    model: agentModel,
  }
}

function usageOf({ usage }: SDKResultMessage) {
  const counts = recordOf(usage)
  return {
    input: number(counts.input_tokens),
    cacheWrite: number(counts.cache_creation_input_tokens),
    cacheRead: number(counts.cache_read_input_tokens),
    output: number(counts.output_tokens),
  }
}

async function noteUsage(
  dir: string,
  message: SDKResultMessage,
  run: { readonly effort: string; readonly toolCalls: number; readonly durationMs: number; readonly at: number },
): Promise<void> {
  const file = {
    model: agentModel,
    effort: run.effort,
    turns: numberOrNull(message.num_turns),
    toolCalls: run.toolCalls,
    durationMs: numberOrNull(message.duration_ms) ?? run.durationMs,
    usage: usageOf(message),
    costUsdEstimate: numberOrNull(message.total_cost_usd),
    at: new Date(run.at).toISOString(),
  }
  await atomicWrite(join(dir, '집필_사용량.json'), JSON.stringify(file, null, 1)).catch(() => {})
}
