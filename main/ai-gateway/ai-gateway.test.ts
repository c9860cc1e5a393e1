import { once } from 'node:events'
import { createServer, type Server, type ServerResponse } from 'node:http'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createHandDrivenTimers, type HandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { parseJson, recordOf } from '../../common/json-fields.ts'
import { startAccountService } from '../../stand-ins/account-service/account-service.ts'
import { createAccountService } from '../account/account-service.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { type AiGateway, createAiGateway } from './ai-gateway.ts'
import { LlmGatewayError, overloadMessage } from './gateway-errors.ts'
import { shrinkImageForModel } from './model-image.ts'

/** A gateway that answers with exactly the bytes a test gives it. */
let server: Server
let timers: HandDrivenTimers
let gateway: AiGateway
/**
 * Set by each test before its request; it may answer, answer in part or not at all.
 */
let answer: (response: ServerResponse, body: Readonly<Record<string, unknown>>) => unknown

beforeEach(async () => {
  server = createServer(async (request, response) => {
    // The body is read to its end before the answer starts.
    const chunks = await request.toArray()
    await answer(response, recordOf(parseJson(Buffer.concat(chunks).toString())))
  })
  // Port 0 lets the system choose a free port, which is known only once the server is listening.
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = server.address()
  const service = createAccountService(`http://127.0.0.1:${typeof address === 'object' ? address?.port : 0}/`)
  timers = createHandDrivenTimers()
  gateway = createAiGateway({ service, requireAccountCredential: async () => 'credential' }, timers)
})
afterEach(() => {
  // Some tests leave a request unanswered. Its connection must be cut, since close alone waits for
  // open requests.
  server.closeAllConnections()
  server.close()
})

/**
 * Leaves the response open, so that each test decides how the stream ends.
 */
const sendEvents = (response: ServerResponse, ...pieces: readonly (string | Uint8Array)[]) => {
  response.writeHead(200, { 'content-type': 'text/event-stream' })
  for (const piece of pieces) response.write(piece)
}
/**
 * Uses CR LF where the done event uses LF alone, so the first test covers both line ends.
 */
const delta = (t: string) => `event: delta\r\ndata: ${JSON.stringify({ t })}\r\n\r\n`
const done = 'event: done\ndata: {}\n\n'

describe('a streamed task', () => {
  it('puts the text together, also when a chunk ends inside a character', async () => {
    const bytes = Buffer.from(delta('가') + delta('나다'))
    // Each of these characters takes three bytes in UTF-8, so the first chunk ends after one byte
    // of the last character.
    const cut = bytes.indexOf(Buffer.from('다')) + 1
    answer = async (response) => {
      sendEvents(response, ': hello\n\n', bytes.subarray(0, cut))
      // The pause lets the first part arrive by itself; written at once, the two could come as one
      // chunk.
      await new Promise((resolve) => setTimeout(resolve, 30))
      response.write(bytes.subarray(cut))
      response.end(`event: usage\ndata: {"usage":{"output_tokens":7},"finish":"MAX_TOKENS"}\n\n${done}`)
    }
    const heard: string[] = []
    const result = await gateway.streamAiTask('longform.oneshot', { vars: {}, onText: (text) => heard.push(text) })
    // The listener gets the whole text so far each time, not the new piece.
    expect(heard).toEqual(['가', '가나다'])
    expect(result).toMatchObject({ text: '가나다', finish: 'MAX_TOKENS', model: '', usage: { output_tokens: 7 } })
  })

  it.each([
    ['ends', (response: ServerResponse) => response.end()],
    ['breaks', (response: ServerResponse) => setTimeout(() => response.destroy(), 20)],
  ])('fails when the connection %s before the last event', async (_how, end) => {
    answer = (response) => {
      sendEvents(response, delta('가'))
      end(response)
    }
    await expect(gateway.streamAiTask('longform.oneshot', { vars: {} })).rejects.toMatchObject({
      reason: 'stream_truncated',
      message: '응답이 중간에 끊겼어요. 다시 시도해 주세요.',
    })
  })

  it('gives up a gateway that falls silent, but only after 45 s without a word', async () => {
    answer = (response) => sendEvents(response, delta('가'))
    const heard = Promise.withResolvers<void>()
    const task = gateway.streamAiTask('longform.oneshot', { vars: {}, onText: () => heard.resolve() })
    // The expectation is attached before the clock moves, so the rejection finds a handler when it
    // comes.
    const outcome = expect(task).rejects.toMatchObject({ reason: 'stream_truncated' })
    await heard.promise
    // Gives the client a turn to go back to waiting for the next piece after it has reported the
    // text.
    await new Promise(setImmediate)
    // One timer of 45 s is pending after the first piece, and none may be left once the task has
    // failed.
    expect(timers.waiting).toEqual([45_000])
    await timers.advance(45_000)
    await outcome
    expect(timers.waiting).toEqual([])
  })

  it('passes on what the gateway says went wrong', async () => {
    answer = (response) =>
      sendEvents(response, delta('가'), 'event: error\ndata: {"reason":"credit","message":"크레딧이 부족해요."}\n\n')
    await expect(gateway.streamAiTask('longform.oneshot', { vars: {} })).rejects.toMatchObject({
      reason: 'credit',
      message: '크레딧이 부족해요.',
    })
  })

  it('tells an empty answer from one that was cut off', async () => {
    answer = (response) => {
      sendEvents(response)
      response.end()
    }
    // No event at all is a bad response; stream_truncated is for a stream that had begun to give
    // text.
    await expect(gateway.streamAiTask('plotpd.plot', { vars: {} })).rejects.toMatchObject({
      reason: 'bad_response',
      message: '응답 본문이 비어 있어요.',
    })
  })

  it('takes an answer in one piece, and no page of another server for one', async () => {
    // No event stream this time: plain JSON, whose text reaches the listener in a single call.
    answer = (response) => response.end('{"data":{"text":"abc"}}')
    const heard: string[] = []
    const options = { vars: {}, onText: (text: string) => heard.push(text) }
    expect(await gateway.streamAiTask('plotpd.plot', options)).toMatchObject({ text: 'abc', extra: {} })
    expect(heard).toEqual(['abc'])
    // A network's login page also comes with status 200, so the status alone can't tell an answer.
    answer = (response) => response.end('<html>Please log in to this network</html>')
    await expect(gateway.streamAiTask('plotpd.plot', options)).rejects.toMatchObject({ reason: 'bad_response' })
  })
})

describe('a blocking task', () => {
  it('sends only what the caller gave', async () => {
    const bodies: unknown[] = []
    answer = (response, body) => {
      bodies.push(body)
      response.end('{"data":{"text":"가","extra":{"a":1},"finish":"STOP"}}')
    }
    const vars = { title: '제목' }
    // An empty agent id and a blank key count as not given, so the first body below has neither
    // field.
    const result = await gateway.runAiTask('plotpd.plot', { vars, agentId: '', userApiKey: '  ' })
    // The finish "STOP" comes out as an empty string, while "MAX_TOKENS" was kept in the streamed
    // test; missing usage counts as zero.
    expect(result).toMatchObject({ text: '가', extra: { a: 1 }, finish: '', usage: { input_tokens: 0 } })
    await gateway.runAiTask('plotpd.plot', { vars, version: 2, agentId: 'plotpd', jobId: 'j', userApiKey: ' key ' })
    const common = { device_token: 'credential', task_id: 'plotpd.plot', stream: false, vars, attribution: 'app' }
    // Without a version the client sends 1, and the key goes out without the spaces around it.
    expect(bodies).toEqual([
      { ...common, task_version: 1 },
      { ...common, task_version: 2, agent_id: 'plotpd', job_id: 'j', user_api_key: 'key' },
    ])
  })

  // An empty body gets a reason made from its status, a reason without a message gets a general
  // text, and a message from the service is passed on. Status 200 without data fails as well.
  it.each([
    [503, '', 'http_503', '[503] 우리 서버가 잠시 응답하지 못했어요 — 잠시 뒤 다시 시도해 주세요.'],
    [400, '{"reason":"task_not_allowed"}', 'task_not_allowed', '서버 처리 중 오류가 발생했습니다.'],
    [402, '{"reason":"credit","message":"크레딧이 부족해요."}', 'credit', '크레딧이 부족해요.'],
    [200, '{}', 'bad_response', '서버 응답 형식이 올바르지 않습니다.'],
  ])('fails on status %i with body %s', async (status, body, reason, message) => {
    answer = (response) => response.writeHead(status).end(body)
    await expect(gateway.runAiTask('plotpd.plot', { vars: {} })).rejects.toMatchObject({ reason, message })
  })

  it('ends when the caller or the time limit says so', async () => {
    const arrived = () =>
      new Promise<void>((resolve) => {
        // Reports the request and never replies, so the task is still waiting when it is ended. It
        // has to be set before the task starts.
        answer = () => resolve()
      })
    const caller = new AbortController()
    const asked = arrived()
    const aborted = gateway.runAiTask('plotpd.plot', { vars: {}, signal: caller.signal })
    await asked
    caller.abort()
    // Both ways of ending give an AbortError; only the time limit has a message of its own.
    await expect(aborted).rejects.toMatchObject({ name: 'AbortError' })

    const askedAgain = arrived()
    const late = gateway.runAiTask('plotpd.plot', { vars: {} })
    const outcome = expect(late).rejects.toMatchObject({ name: 'AbortError', message: 'AI task timed out' })
    await askedAgain
    // Moves the clock 320 s on, after the request has arrived, so the limit strikes a task under
    // way.
    await timers.advance(320_000)
    await outcome
  })

  it('sends nothing without an account', async () => {
    let asked = false
    answer = () => {
      asked = true
    }
    const service = createAccountService('http://127.0.0.1:1')
    const nobody = createAiGateway({ service, requireAccountCredential: () => Promise.reject(new Error()) }, timers)
    // The catch turns the failure into a value, so that its class and its message can both be
    // checked.
    const failure = await nobody.runAiTask('plotpd.plot', { vars: {} }).catch((error: unknown) => error)
    expect(failure).toBeInstanceOf(LlmGatewayError)
    expect(failure).toMatchObject({ message: '로그인이 필요해요. 앱에 로그인한 뒤 다시 시도해 주세요.' })
    expect(asked).toBe(false)
  })
})

it('gets a whole script from the stand-in, and notices when it is cut off', async () => {
  const standIn = await startAccountService()
  const credential = standIn.signIn('haneul@tallowin.example')
  const service = createAccountService(standIn.url)
  const client = createAiGateway({ service, requireAccountCredential: async () => credential }, timers)
  const vars = { narration_min: 25, subs_timed: '0:10 wow\n1:20 so good' }
  expect((await client.streamAiTask('longform.oneshot', { vars })).text).toContain('===FILE:plan.json===')
  // Set only after the same request has succeeded, so the cut alone explains the second result.
  standIn.faults.set('/api/runner/llm', { cutAfter: 3 })
  await expect(client.streamAiTask('longform.oneshot', { vars })).rejects.toMatchObject({ reason: 'stream_truncated' })
  await standIn.close()
})

it('shrinks pictures until a task can carry them', async () => {
  const platform = createRecordedPlatform()
  platform.script.imageSize = { width: 4_000, height: 3_000 }
  // Two million bytes make about 2.67 million characters of base64.
  const image = { mime: 'image/png', data: Buffer.alloc(2_000_000, 1).toString('base64') }
  expect(await shrinkImageForModel(image, platform.images)).toMatchObject({ mime: 'image/jpeg' })
  // Two tries in this order: the second halves the longest side and lowers the quality.
  expect(platform.callsTo('images.convert').map(([, options]) => options)).toEqual([
    { longestSide: 1_600, format: 'jpeg', quality: 85 },
    { longestSide: 800, format: 'jpeg', quality: 80 },
  ])
  // Without a size from the platform the picture comes back unchanged, and toBe asks for the very
  // same object.
  platform.script.imageSize = null
  expect(await shrinkImageForModel(image, platform.images)).toBe(image)
})

it('names the vendor that is overloaded', () => {
  // The company is added to the vendor's name, and the advice, given without a full stop, gets one
  // before the note on costs.
  expect(overloadMessage('제미나이', '잠시 뒤 다시 제작을 눌러주세요', '(비용은 나가지 않았어요)')).toBe(
    '제미나이(구글) 서버에 과부하가 걸렸어요 — 우리 앱 문제가 아니에요. 잠시 뒤 다시 제작을 눌러주세요. (비용은 나가지 않았어요)',
  )
})
