import type { JsonRecord } from '../../../common/json-fields.ts'
import type { AiGateway, AiTaskUsage } from '../../ai-gateway/ai-gateway.ts'
import type { LongformWriteRequest } from './write-request.ts'

export type OneshotTaskId = 'longform.oneshot' | 'longform.fix'

export interface ModelAnswer {
  readonly text: string
  /** In US dollars. */
  readonly cost: number
  /** Why the model stopped, when that was not the end of its answer. */
  readonly finish: string
  readonly tokensIn: number
  /** With what the model spent on thinking. */
  readonly tokensOut: number
  readonly model: string
}

export type RunTask = (task: OneshotTaskId, vars: JsonRecord) => Promise<ModelAnswer>

/** US dollars for a million tokens. Thinking costs as much as writing. */
const prices: Readonly<Record<string, readonly [input: number, output: number]>> = {
  'gemini-3.8-flash': [0.75, 3.75],
  'gemini-3.7-flash': [0.75, 3.75],
  'gemini-3.6-flash': [0.75, 3.75],
  'gemini-3.5-flash': [1.5, 9],
  'gemini-3.5-flash-lite': [0.3, 2.5],
  'gemini-2.5-flash': [0.3, 2.5],
}
const usualPrice = [1.5, 9] as const
const reportedEvery = 20

export function modelAnswer(
  answer: { readonly text: string; readonly usage: AiTaskUsage; readonly model: string; readonly finish: string },
  pricedAs = answer.model,
): ModelAnswer {
  const { input_tokens, output_tokens, thought_tokens } = answer.usage
  const [input, output] = (Object.hasOwn(prices, pricedAs) && prices[pricedAs]) || usualPrice
  const tokensOut = output_tokens + thought_tokens
  return {
    text: answer.text,
    cost: (input_tokens * input + tokensOut * output) / 1_000_000,
    finish: answer.finish,
    tokensIn: input_tokens,
    tokensOut,
    model: answer.model,
  }
}

/** One task of the AI gateway, with the user's own key. Reports how far the script has come. */
export async function streamOneshotTask(
  gateway: Pick<AiGateway, 'streamAiTask'>,
  task: OneshotTaskId,
  vars: JsonRecord,
  { geminiApiKey, abort, onEvent }: LongformWriteRequest,
  jobId: string,
): Promise<ModelAnswer> {
  let lines = 1
  let reported = 0
  const answer = await gateway.streamAiTask(task, {
    vars,
    agentId: 'marlo',
    jobId,
    userApiKey: geminiApiKey ?? '',
    signal: abort.signal,
    // Only the new end is counted: the whole answer grows to hundreds of thousands of letters.
    onText: (_text, added) => {
      lines += added.split('\n').length - 1
      if (lines - reported < reportedEvery) return
      reported = lines
      onEvent({ kind: 'text', text: `대본 ${lines}줄째 쓰는 중이에요…` })
    },
  })
  return modelAnswer(answer)
}
