/*
 * Drives a RunnerClient against processes that exist only in memory, with a clock that moves when
 * a test advances it. createClient wires the client to ScriptedChild, which records the requests
 * it is sent and hands back answers as output bytes, so that line reading and id matching are
 * covered too. A test usually starts calls without awaiting them, lets `current` run what is due,
 * answers by hand and then looks at what `follow` has noted. `current` gives the newest process,
 * so a test has to fetch it again after a restart.
 */
import { expect, test } from 'vitest'
import { createHandDrivenTimers } from '../../common/hand-driven-timers.ts'
import { parseJson, recordOf } from '../../common/json-fields.ts'
import type { Logger } from '../app-core/core.ts'
import { createHeavyJobs } from './heavy-jobs.ts'
import { RunTokens } from './run-tokens.ts'
import type { RunnerChildEvents } from './runner-child.ts'
import { RunnerClient, type RunnerClientOptions } from './runner-client.ts'

const minute = 60_000
const hour = 60 * minute

interface Request {
  readonly id: unknown
  readonly method: unknown
  readonly params: Readonly<Record<string, unknown>>
  readonly bundleCheck: boolean
}

/** One started runner process, answered by hand. Pings answer themselves. */
class ScriptedChild {
  readonly pid = 1
  readonly requests: Request[] = []
  readonly events: RunnerChildEvents
  stopped = false

  constructor(events: RunnerChildEvents) {
    this.events = events
  }

  /**
   * A ping is answered at once and not recorded, so a start completes by itself and `requests`
   * holds only what the tests care about.
   */
  async write(line: string): Promise<void> {
    const { id, method, params, bundle_check } = recordOf(parseJson(line))
    if (method === 'ping') return this.say({ id, result: {} })
    this.requests.push({ id, method, params: recordOf(params), bundleCheck: bundle_check === true })
  }

  /**
   * Goes in as bytes with a line end, the way a real pipe would deliver it.
   */
  say(message: object): void {
    this.events.onOutput(Buffer.from(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`))
  }

  /** Answers the oldest open request of the method. */
  answer(method: string, outcome: { result: unknown } | { error: object }): void {
    const index = this.requests.findIndex((request) => request.method === method)
    // The request leaves the list, so a second answer for the same method goes to the next one in
    // order.
    const [request] = this.requests.splice(index, 1)
    this.say({ id: request?.id, ...outcome })
  }

  /**
   * The client lets go of the process at onExit, but fails its open calls only at onEnd, so both
   * are needed, in this order.
   */
  exit(code: number): void {
    this.events.onExit(code, null)
    this.events.onEnd()
  }

  /**
   * Reports the exit before it returns, so the client has to have let go of the process before it
   * calls this.
   */
  stop(): void {
    this.stopped = true
    this.exit(0)
  }
}

function createClient(overrides: Partial<RunnerClientOptions> = {}) {
  const timers = createHandDrivenTimers()
  const lines: string[] = []
  const write = (source: string, message: string) => void lines.push(`${source} ${message}`)
  const log: Logger = { debug: () => {}, info: write, warn: write, error: write }
  const heavyJobs = createHeavyJobs(log, timers.now)
  const children: ScriptedChild[] = []
  const runs = new RunTokens(timers.now)
  const client = new RunnerClient({
    log,
    timers,
    heavyJobs,
    runs,
    resolveCommand: () => ({ program: 'runner', args: [], folder: '/' }),
    environment: () => ({}),
    startChild: (_command, _environment, events) => {
      const child = new ScriptedChild(events)
      children.push(child)
      return child
    },
    recyclesOldRunner: false,
    ...overrides,
  })
  /** The newest process, once everything that can happen now has happened. */
  const current = async (): Promise<ScriptedChild> => {
    await timers.advance(0)
    const child = children.at(-1)
    if (!child) throw new Error('no runner was started')
    return child
  }
  return { client, timers, runs, heavyJobs, children, lines, current }
}

/**
 * The phase decides what the client does: `precheck` allows the call to be sent anew, other damage
 * only leads to a later restart.
 */
const damaged = (phase: string) => ({ error: { code: -32051, message: 'damaged', data: { phase } } })

/** How the promise ended, as far as it has. */
function follow(call: Promise<unknown>) {
  // Neither key exists until the call has ended, so `'error' in seen` tells a failed call from an
  // open one. Handling the rejection here also keeps it from being reported as unhandled.
  const seen: { result?: unknown; error?: unknown } = {}
  call.then(
    (result) => {
      seen.result = result
    },
    (error) => {
      seen.error = error
    },
  )
  return seen
}

test('calls that find no runner share one start, and an exit fails only the calls of its own process', async () => {
  const { client, children, current } = createClient()
  const first = follow(client.call('a', {}))
  const second = follow(client.call('b', {}))
  const child = await current()
  expect(child.requests.map((request) => request.method)).toEqual(['a', 'b'])
  // Only `b` is answered, so the exit with code 3 finds `a` still open, and the message of its
  // error carries the 3.
  child.answer('b', { result: 2 })
  child.exit(3)
  const third = follow(client.call('c', {}))
  const successor = await current()
  successor.answer('c', { result: 3 })
  await current()
  expect(children).toHaveLength(2)
  expect(second.result).toBe(2)
  expect(String(first.error)).toContain('3')
  expect(third.result).toBe(3)
})

test('nothing starts a runner once the application closes', async () => {
  const { client, children, current } = createClient()
  follow(client.call('a', {}))
  await current()
  client.dispose()
  await expect(client.call('b', {})).rejects.toThrow()
  await expect(client.restart('test')).resolves.toBeUndefined()
  expect(children).toHaveLength(1)
})

test('a time limit fails the call; its late answer changes nothing', async () => {
  const { client, timers, heavyJobs, current } = createClient()
  // Neither call brings a limit of its own, so the one for its method applies: 30 s for the
  // second, something longer for the first.
  const outcomes = ['tts.preview', 'project.bundle_write'].map((method) => follow(client.call(method, {})))
  const child = await current()
  await timers.advance(30_000)
  expect(outcomes.map((seen) => 'error' in seen)).toEqual([false, true])
  expect(String(outcomes[1]?.error)).toMatch(/project\.bundle_write.*timed out.*30/)
  // Without a run token the call wasn't kept as late, so this answer finds nothing to end.
  child.answer('project.bundle_write', { result: {} })
  await timers.advance(30 * minute)
  expect(String(outcomes[0]?.error)).toContain('timed out')
  expect(heavyJobs.pendingHeavyJobs).toBe(0)
})

test('long work that takes too long is told to end, and counts until it has', async () => {
  const { client, timers, current } = createClient()
  const outcome = follow(client.call('mode_c.generate_scripts', { run_token: 'run-0123456789abcdef' }))
  const child = await current()
  await timers.advance(60 * minute)
  expect(String(outcome.error)).toContain('timed out')
  expect(client.busy).toBe(true)
  // `busy` counts the late call and also the cancel that the client sent by itself, so both need
  // an answer.
  child.answer('runner.cancel', { result: {} })
  child.answer('mode_c.generate_scripts', { result: {} })
  await timers.advance(0)
  expect(client.busy).toBe(false)
})

test('a step that outlasts its stop by a minute keeps nobody waiting', async () => {
  const { client, timers, current } = createClient()
  const [stopped, other] = ['run-0123456789abcdef', 'run-fedcba9876543210'].map((run_token) =>
    follow(client.call('tts.render_lines', { run_token })),
  )
  const child = await current()
  // The minute begins here, when the client is given the cancel, and not when the runner answers
  // it. After 59 s the step is still waited for; one second more makes the 60_000 ms full.
  const cancel = client.call('runner.cancel', { target_run_token: 'run-0123456789abcdef' })
  await timers.advance(0)
  child.answer('runner.cancel', { result: { requested: true } })
  await cancel
  await timers.advance(59_000)
  expect(stopped?.error).toBeUndefined()
  await timers.advance(1_000)
  expect(stopped?.error).toMatchObject({ code: -32099, message: 'cancelled by user' })
  expect(other?.error).toBeUndefined()
  for (const _ of [stopped, other]) child.answer('tts.render_lines', { result: {} })
  await timers.advance(0)
  expect(client.busy).toBe(false)
})

test('a watched call lives on its own progress, and is over only when the runner is done with it', async () => {
  const { client, timers, heavyJobs, current } = createClient()
  let settled = 0
  const onSettled = () => {
    settled += 1
  }
  const idle = { jobIds: ['export'], idleMs: hour, maxMs: 4 * hour, runToken: 'rmx-1' }
  const seen = follow(client.call('mode_c.remake_export', {}, { idle, onSettled }))
  const child = await current()
  const progress = (run_token: string) =>
    child.say({ method: 'progress', params: { job_id: 'export', stage: 'voice', percent: 1, run_token } })

  // Progress at 50, 100 and 150 minutes: each gap is below the hour, though the call as a whole
  // has long outlasted one.
  for (let count = 0; count < 3; count += 1) {
    await timers.advance(50 * minute)
    progress('rmx-1')
  }
  expect(seen.error).toBeUndefined()
  await timers.advance(50 * minute)
  // At 200 minutes, but for another run, so it doesn't count. The last progress of its own was at
  // 150, so the hour is over at 210; the clock goes on to 211, still below the four hours of
  // `maxMs`.
  progress('rmx-2')
  await timers.advance(11 * minute)

  expect(seen.error).toMatchObject({
    code: -32098,
    message: '작업이 60분 동안 진행되지 않아 멈췄어요 — 다시 맡겨 주세요.',
  })
  expect(child.requests.at(-1)).toMatchObject({ method: 'runner.cancel', params: { target_run_token: 'rmx-1' } })
  // The waiting is over, so no heavy job is counted any more, yet onSettled holds back until the
  // runner is done.
  expect([heavyJobs.pendingHeavyJobs, settled, client.busy]).toEqual([0, 0, true])
  child.answer('mode_c.remake_export', { result: {} })
  child.answer('runner.cancel', { result: {} })
  await current()
  expect([settled, client.busy]).toEqual([1, false])
})

test('a run can be stopped by its token until the runner is truly done with it', async () => {
  const updateCheck = Promise.withResolvers<void>()
  const { client, current, runs, timers } = createClient({ callGuard: () => updateCheck.promise })
  // The guard holds this call back, so its token has to be known before any line is written.
  const unsent = client.call('mode_c.generate_scripts', { run_token: 'run-12345678' })
  expect([runs.cancel('run-87654321'), runs.cancel('run-12345678')]).toEqual([false, true])
  updateCheck.resolve()
  await expect(unsent).rejects.toMatchObject({ code: -32099 })
  expect(runs.cancel('run-12345678')).toBe(false)

  // Without a `runToken` here, giving up sends no cancel. The token is the one of the first call
  // again: the cancel from back then must not cling to it.
  const idle = { jobIds: ['a'], idleMs: 1, maxMs: 1 }
  const givenUp = follow(client.call('search.index', { run_token: 'run-12345678' }, { idle }))
  const child = await current()
  await timers.advance(minute)
  expect(givenUp.error).toBeDefined()
  expect(runs.cancel('run-12345678')).toBe(true)
  child.answer('search.index', { result: {} })
  expect(runs.cancel('run-12345678')).toBe(false)
})

test('a call that was cancelled before its line was written never reaches the runner', async () => {
  const updateCheck = Promise.withResolvers<void>()
  const { client, current } = createClient({ callGuard: () => updateCheck.promise })
  let cancelled = false
  // The flag turns while the guard still waits. The client asks for it only once the runner is
  // ready, so it is seen in time.
  const seen = follow(client.call('mode_c.remake_export', {}, { wasCancelled: () => cancelled }))
  cancelled = true
  updateCheck.resolve()
  const child = await current()
  expect(seen.error).toMatchObject({ code: -32099, message: 'cancelled by user' })
  expect(child.requests).toEqual([])
})

test('a damaged runner is replaced and the call sent once more, but only once', async () => {
  const { client, children, heavyJobs, current } = createClient()
  const seen = follow(client.call('issue.export', { a: 1 }))
  const first = await current()
  expect(first.requests[0]?.bundleCheck).toBe(true)
  first.answer('issue.export', damaged('precheck'))
  const second = await current()
  expect(second).not.toBe(first)
  expect(first.stopped).toBe(true)
  expect(second.requests[0]?.params).toEqual({ a: 1 })
  // The first attempt was counted out before the second was counted in, so this is 1 and not 2.
  expect(heavyJobs.pendingHeavyJobs).toBe(1)
  second.answer('issue.export', damaged('precheck'))
  await current()
  expect(seen.error).toMatchObject({ code: -32051 })
  // The next idle moment brings a fresh runner.
  expect(children).toHaveLength(3)
})

test('a damaged runner that is still busy is replaced when its last call ends', async () => {
  const { client, children, timers, current } = createClient()
  const busy = follow(client.call('longform.execute', {}))
  const seen = follow(client.call('issue.export', {}))
  const child = await current()
  child.answer('issue.export', damaged('precheck'))
  // The client waits 20 s for a quiet moment. 21 s is past that, so the call fails with a message
  // for the user and not with the runner's own.
  await timers.advance(21_000)
  expect(String(seen.error)).toContain('컴퓨터의 임시 파일 정리로')
  expect(children).toHaveLength(1)
  child.answer('longform.execute', { result: 'done' })
  await current()
  expect(busy.result).toBe('done')
  expect(children).toHaveLength(2)
})

test('an old packaged runner is renewed before heavy work unless it has work of its own', async () => {
  const { client, children, timers, current } = createClient({ recyclesOldRunner: true })
  await client.start()
  // Exactly the age limit, which already counts as old.
  await timers.advance(48 * hour)
  // With background 1 the runner has work of its own and stays. The second round reports 0, and
  // only then does a second process appear.
  for (const background of [1, 0]) {
    follow(client.call('issue.export', {}))
    const old = await current()
    old.answer('runner.bundle_health', { result: { ok: true, background } })
    const serving = await current()
    serving.answer('issue.export', { result: {} })
    await current()
    expect(children).toHaveLength(background === 1 ? 1 : 2)
  }
})

test('maintenance replaces a runner whose files are gone, never a busy one', async () => {
  const { client, children, current } = createClient()
  // Maintenance starts nothing by itself: without a process it answers `off`.
  expect(await client.maintain('test')).toBe('off')
  await client.start()
  const call = client.call('a', {})
  await current()
  expect(await client.maintain('test')).toBe('busy')
  const child = await current()
  child.answer('a', { result: {} })
  await call
  const check = client.maintain('test')
  ;(await current()).answer('runner.bundle_health', { result: { ok: false, missing: ['a.so'] } })
  expect(await check).toBe('restarted')
  expect(children).toHaveLength(2)
})
