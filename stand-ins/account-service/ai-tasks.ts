/*
 * Answers an AI task by looking up a text function by its id and sending the result as one JSON
 * body or as server-sent events. Both forms carry the same usage figures. Faults can strike twice:
 * by task name before anything is sent, and through `cutAfter` in the middle of a stream.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { type JsonRecord, recordOf } from '../../common/json-fields.ts'
import { sufferFaults } from '../runner/faults.ts'
import { longformAnswer, longformFixAnswer } from './ai-answers/longform.ts'
import { plotAnswer, plotNarrationAnswer, scenesAnswer } from './ai-answers/plot.ts'
import { type Exchange, Refusal, sendJson } from './exchange.ts'
import type { Fault } from './faults.ts'

/** The AI gateway: simple texts made from the task's own variables, in one piece or as a stream. */
const answers: Readonly<Record<string, (vars: JsonRecord) => string>> = {
  'longform.oneshot': longformAnswer,
  'longform.fix': longformFixAnswer,
  'plotpd.plot': plotAnswer,
  'plotpd.scenes': scenesAnswer,
  'plotpd.narration': plotNarrationAnswer,
  'hotclip.ocr': () => '@tallowin.shorts\n@tallowin.travel\nhttps://www.youtube.com/shorts/dQw4w9WgXcQ',
}

const pieceLength = 200
const piecePauseMs = 5

export async function runAiTask({ body, response, signal }: Exchange, fault: Fault | null): Promise<void> {
  const task = String(body.task_id)
  // The pause ends early when the request is aborted, and `ref: false` keeps it from holding the
  // process open.
  await sufferFaults(task, { pause: (ms) => wait(ms, undefined, { signal, ref: false }) })
  // The id comes from the request, so an inherited name such as `constructor` must not be taken
  // for a task.
  const answer = Object.hasOwn(answers, task) ? answers[task] : undefined
  if (!answer) throw new Refusal(400, 'task_not_allowed')
  const text = answer(recordOf(body.vars))
  const ending = { usage: countTokens(body, text), model: 'stand-in', finish: 'STOP' }
  if (body.stream !== true) return sendJson(response, 200, { data: { text, extra: {}, ...ending } })

  response.writeHead(200, { 'content-type': 'text/event-stream; charset=utf-8', 'cache-control': 'no-store' })
  const send = (name: string, data: unknown) => response.write(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`)
  // Splits by code point, so that an emoji is never torn between two pieces.
  const characters = [...text]
  for (let start = 0, sent = 0; start < characters.length; start += pieceLength, sent += 1) {
    // Counts the pieces already sent: 0 ends the stream before any text, 2 after 400 characters.
    // The client then misses both `usage` and `done`. A text with no further piece ends normally.
    if (fault?.cutAfter === sent) return void response.end()
    send('delta', { t: characters.slice(start, start + pieceLength).join('') })
    await wait(piecePauseMs, undefined, { signal })
  }
  send('usage', ending)
  send('done', {})
  response.end()
}

function countTokens(body: JsonRecord, text: string) {
  // Rough figures from text lengths: 300 characters of variables count as 100 tokens, an answer of
  // 101 as 51.
  const input = JSON.stringify(body.vars ?? {}).length
  return {
    input_tokens: Math.ceil(input / 3),
    output_tokens: Math.ceil(text.length / 2),
    thought_tokens: 0,
    cached_tokens: 0,
  }
}
