import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import { defaultLongformProfile } from '../../common/longform/longform-profile.ts'
import { longformAnswer } from '../../stand-ins/account-service/ai-answers/longform.ts'
import type { RunnerCallOptions } from '../app-core/core.ts'
import { silentLog } from '../app-core/core-for-tests.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects/projects-for-tests.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { cancelledByUserError, StallError } from '../runner/runner-errors.ts'
import { createLongform } from './longform.ts'

interface RunnerCall {
  readonly method: string
  readonly params: JsonRecord
  readonly options: RunnerCallOptions
  answer(value: unknown): void
  fail(error: Error): void
}

let desk: ProjectsDesk
let calls: RunnerCall[]
let keys: Record<string, string>
let keyProblem: string | null
let capcutRuns: boolean
let answer: (vars: JsonRecord) => string
let busy: () => { readonly writing: boolean; readonly assemblingDirs: readonly string[] }
let longform: ReturnType<typeof createLongform>
let runs: RunTokens
let spent: unknown[]
let stopped: string[]

beforeEach(() => {
  spent = []
  stopped = []
  desk = openProjectsDesk()
  calls = []
  keys = { 'longform-gemini': 'g' }
  keyProblem = null
  capcutRuns = false
  answer = longformAnswer
  const { platform } = desk
  runs = new RunTokens(platform.timers.now)
  const call = (method: string, params: JsonRecord, options: RunnerCallOptions = {}) => {
    const { promise, resolve, reject } = Promise.withResolvers<unknown>()
    calls.push({ method, params, options, answer: resolve, fail: reject })
    return method === 'runner.cancel' ? Promise.resolve({ requested: true }) : promise
  }
  longform = createLongform(
    {
      platform,
      log: silentLog,
      page: { send: (name, payload) => void desk.events.push({ name, payload }) },
      runner: { call, onProgress: () => () => {} },
      account: {
        session: () => ({ ...sessionOf(desk.email) }),
        deviceCredential: async () => {
          throw new Error('offline')
        },
        requireCurrentAppVersion: () => {},
      } as never,
      devEnv: () => undefined,
    },
    {
      settings: {
        readSavedKey: (kind) => keys[kind] ?? null,
        readLongformProfile: () => ({ ...defaultLongformProfile, voiceId: 'fish' }),
      },
      keyCheck: { quickKeyCheck: async () => keyProblem },
      projects: desk.projects,
      heavyJobs: { heavyJobStarted() {}, heavyJobEnded() {} },
      accountSwitch: {
        serveProductions: (running) => {
          busy = running
        },
      },
      gateway: {
        runAiTask: async () => {
          throw new Error('not asked')
        },
        streamAiTask: async (_task, { vars }) => ({
          text: answer(vars),
          usage: { input_tokens: 0, output_tokens: 0, thought_tokens: 0, cached_tokens: 0 },
          extra: {},
          model: '',
          finish: '',
        }),
      },
      windows: { mainWindow: null },
      reportReproduceWarning: async () => null,
      openProject: async () => ({ ok: false, error: '없는 프로그램' }),
      isCapcutRunning: async () => capcutRuns,
      runs,
      orders: {
        costsOf: (member) => (costs) => void spent.push([member, costs]),
        isOrdered: (token) => token === order,
        stopped: (token) => void stopped.push(token),
        tell: (_token, name, payload) => void desk.events.push({ name, payload }),
      },
    },
  )
})
afterEach(() => desk.remove())

const sessionOf = (email: string | null) => ({ status: email ? 'valid' : 'none', email: email ?? '' })
const called = (method: string, index = 0): Promise<RunnerCall> =>
  vi.waitFor(
    () => {
      const found = calls.filter((call) => call.method === method)[index]
      if (!found) throw new Error(`${method} was not called`)
      return found
    },
    { timeout: 10_000, interval: 5 },
  )
const operations = () => longform.operations
/** Under which the page sends its orders, as the operation layer holds it. */
const order = 'run-abc-12345678'
const url = 'https://www.youtube.com/watch?v=dQw4w9WgXcQ'
const newFolder = async (member = 'marlo') => (await desk.operations.longformNewProject(desk.call, { member })).dir
const write = (dir: string, changes: object = {}) => operations().longformWrite(desk.call, { dir, url, ...changes })
const execute = (dir: string, changes: object = {}) =>
  operations().longformExecute(desk.call, { dir, draftName: '초안', profile: defaultLongformProfile, ...changes })

describe('writing a script', () => {
  it('fetches the source, writes and records, one script at a time', async () => {
    const dir = await newFolder()
    const subtitles = Array.from({ length: 60 }, (_, at) => `00:${String(at).padStart(2, '0')} wow ${at}`).join('\n')
    const first = write(dir)
    // Two desks that ask in the same moment: only one gets through.
    await expect(write(dir, { hero: 'kembo', constitution: 'x' })).rejects.toThrow('이미 다른 대본을')
    const prepare = await called('longform.prepare')
    expect(prepare.params).toEqual({ dir, url, subsRequired: true })
    expect(busy()).toEqual({ writing: true, assemblingDirs: [] })
    writeFileSync(join(dir, 'subs_timed.txt'), subtitles)
    prepare.answer({ subsTimed: 'subs_timed.txt', warnings: ['화질이 낮아요'] })
    ;(await called('longform.length_preview')).fail(new Error('no preview'))
    expect((await first).ok).toBe(true)
    expect(readFileSync(join(dir, 'plan.json'), 'utf8')).toContain('clips')
    expect(desk.events.map(({ payload }) => payload)).toContainEqual({ kind: 'status', text: '참고: 화질이 낮아요' })
    // Also when the page that would enter it in the ledger is gone: as soon as there is a script, and at its end.
    expect(spent).toEqual(Array(2).fill(['marlo', { script: expect.any(Number) }]))
    expect(busy().writing).toBe(false)
  })

  it('keeps the slot until a stopped download is over', async () => {
    const dir = await newFolder()
    runs.hold(order)
    const running = write(dir, { run_token: order })
    const prepare = await called('longform.prepare')
    // From the list of projects.
    longform.abortScriptWrite()
    expect(stopped).toEqual([order])
    await expect(write(dir)).rejects.toThrow('앞서 받던 영상을 마저')
    prepare.answer({})
    expect(await running).toMatchObject({ ok: false, summary: '중단됨' })
    const next = write(dir)
    ;(await called('longform.prepare', 1)).fail(new Error('끝'))
    await expect(next).rejects.toThrow('끝')
  })

  it('fetches nothing after a stop that came before the download', async () => {
    const dir = await newFolder()
    runs.hold(order)
    const running = write(dir, { run_token: order })
    runs.cancel(order)
    expect(await running).toEqual({ ok: false, summary: '중단됨' })
    expect(calls).toEqual([])
    expect(busy().writing).toBe(false)
  })

  it('pays for no script about a video that never came', async () => {
    const running = write(await newFolder())
    ;(await called('longform.prepare')).answer({})
    await expect(running).rejects.toThrow('대본 값은 나가지 않았어요')
    // Whoever tells of it must know that no AI has refused.
    const refused = write(await newFolder())
    ;(await called('longform.prepare', 1)).fail(new Error('HTTP Error 429: Too Many Requests'))
    await expect(refused).rejects.toThrow('[download] HTTP Error 429')
  })

  it('pays for no script that the folder would not take', async () => {
    const dir = await newFolder()
    const running = write(dir)
    const prepare = await called('longform.prepare')
    rmSync(dir, { recursive: true })
    prepare.answer({ subsTimed: 'subs_timed.txt' })
    await expect(running).rejects.toThrow('대본을 저장할 수 없어요')
  })

  it('ends at once when the key is refused, and lets the download go on', async () => {
    keyProblem = '유효하지 않은 키예요.'
    const dir = await newFolder()
    await expect(write(dir)).rejects.toThrow('Gemini 키를 구글이 받지 않았어요 — 유효하지 않은 키예요.')
    await expect(write(dir)).rejects.toThrow('앞서 받던 영상을 마저')
    keyProblem = null
    ;(await called('longform.prepare')).answer({})
    await new Promise((resolve) => setTimeout(resolve, 20))
    const next = write(dir)
    ;(await called('longform.prepare', 1)).fail(new Error('끝'))
    await expect(next).rejects.toThrow('끝')
  })

  it('refuses what would cost money for nothing, and is free again', async () => {
    const dir = await newFolder('kembo')
    await expect(write(dir, { hero: 'kembo' })).rejects.toThrow('Sabeth PD 준비가 아직')
    keys = {}
    await expect(write(dir)).rejects.toThrow('본인 제미나이 키로 써요')
    expect(busy().writing).toBe(false)
    expect(calls).toEqual([])
  })
})

describe('assembling', () => {
  it('ends the member’s earlier run in the same folder first', async () => {
    const dir = await newFolder()
    const first = execute(dir)
    const firstRun = await called('longform.execute')
    const second = execute(dir)
    const third = execute(dir)
    const both = Promise.allSettled([second, third])
    const cancel = await called('runner.cancel')
    expect(cancel.params).toEqual({ target_run_token: firstRun.params.run_token })
    expect(calls.filter(({ method }) => method === 'longform.execute')).toHaveLength(1)
    firstRun.fail(cancelledByUserError())
    firstRun.options.onSettled?.()
    await expect(first).rejects.toThrow()
    // Whoever waited longest runs now; the other one ends that run in its turn.
    const secondRun = await called('longform.execute', 1)
    await called('runner.cancel', 2)
    expect(calls.filter(({ method }) => method === 'longform.execute')).toHaveLength(2)
    secondRun.fail(cancelledByUserError())
    secondRun.options.onSettled?.()
    const thirdRun = await called('longform.execute', 2)
    thirdRun.answer({ draftName: '초안', editor: 'capcut', draftPath: '/capcut/초안' })
    thirdRun.options.onSettled?.()
    const ends = await both
    expect(ends.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected'])
    expect(busy().assemblingDirs).toEqual([])
  })

  it('never begins what was stopped while it waited for that end', async () => {
    const dir = await newFolder()
    const first = execute(dir)
    const firstRun = await called('longform.execute')
    runs.hold(order)
    const second = execute(dir, { run_token: order })
    const both = Promise.allSettled([first, second])
    await called('runner.cancel')
    runs.cancel(order)
    firstRun.fail(cancelledByUserError())
    firstRun.options.onSettled?.()
    expect(await both).toMatchObject([{ status: 'rejected' }, { status: 'rejected', reason: { code: -32099 } }])
    expect(calls.filter(({ method }) => method === 'longform.execute')).toHaveLength(1)
  })

  it('hands the work over, says what did not open, and keeps a late run’s folder taken', async () => {
    const dir = await newFolder()
    writeFileSync(join(dir, 'thumbs.json'), JSON.stringify({ options: [{ top: 'A' }, { top: '', bottom: '' }] }))
    keys['tts-fishaudio'] = 'secret'
    const voice = { ...defaultLongformProfile, voiceId: 'fish' }
    const running = execute(dir, { profile: voice, hero: 'marlo', run_token: order })
    const { params, answer: finish, options } = await called('longform.execute')
    expect(params).toMatchObject({ ttsApiKey: 'secret', ttsProvider: 'fishaudio', billing: 'byok', draftName: '초안' })
    expect(params).not.toHaveProperty('hero')
    await expect(execute(dir, { hero: 'kembo' })).rejects.toThrow('다른 PD 가 만드는 중')
    finish({ editor: 'premiere', projectPath: join(dir, 'a.prproj'), draftName: '초안', invoice: { ttsUsd: 0.5 } })
    expect(await running).toMatchObject({
      thumbTexts: [{ top: 'A', bottom: '' }],
      warnings: [expect.stringContaining('프리미어를 자동으로 열지 못했어요(없는 프로그램)')],
    })
    expect(spent).toEqual([['marlo', { voices: 0.5 }]])
    options.onSettled?.()

    const stalled = execute(dir)
    const run = await called('longform.execute', 1)
    const spec = { jobIds: [], idleMs: 1, maxMs: 1 }
    run.fail(new StallError({ kind: 'idle', idleMs: 1, elapsedMs: 1 }, spec))
    await expect(stalled).rejects.toThrow('제작이 20분 동안 한 걸음도')
    expect(busy().assemblingDirs).toHaveLength(1)
    expect(await operations().longformExecuteCancel(desk.call, { dir })).toEqual({ requested: true })
    run.options.onSettled?.()
    expect(busy().assemblingDirs).toEqual([])
    expect(await operations().longformExecuteCancel(desk.call, { dir })).toEqual({ requested: false })
  })
})

it('leaves to the next start what the application’s end cuts off', async () => {
  const dir = await newFolder()
  const running = execute(dir)
  const run = await called('longform.execute')
  const stored = () => JSON.parse(readFileSync(join(dir, '.tlw', 'project.json'), 'utf8'))
  await vi.waitFor(() => expect(stored().stage).toBe('assembling'))
  desk.platform.application.quit()
  run.fail(new Error('The runner exited'))
  run.options.onSettled?.()
  await expect(running).rejects.toThrow('exited')
  await desk.projects.savesSettled()
  expect(stored()).toMatchObject({ stage: 'assembling', state: { runs: [{ status: 'running' }] } })
})

describe('film reviews', () => {
  const film = {
    sourcePath: '/films/a.mp4',
    profile: {},
    ttsSpeed: 1,
    referenceUrl: '',
    reviewStyle: '',
    remakeMode: 'copy',
  } as const

  it('of one film are paid for once, whatever a page that was loaded anew orders', async () => {
    const first = operations().teodinProduce(desk.call, film)
    const run = await called('longform.teodin_produce')
    await expect(operations().teodinProduce(desk.call, film)).rejects.toThrow('이미 만드는 중이에요')
    const other = operations().teodinProduce(desk.call, { ...film, sourcePath: '/films/b.mp4' })
    run.answer({ draftName: '리뷰', draftPath: '/capcut/리뷰', scriptUsd: 1, invoice: { ttsUsd: 0.5 } })
    expect(await first).toMatchObject({ draftName: '리뷰' })
    // Also when the page that would enter it in the ledger is gone.
    expect(spent).toEqual([['teodin', { script: 1, voices: 0.5 }]])
    // An answer that names nothing to open is no review.
    ;(await called('longform.teodin_produce', 1)).answer({ draftName: '리뷰' })
    await expect(other).rejects.toThrow('완성본이 놓인 자리를 받지 못했어요')
  })

  it('begin anew at once after a stop, though the runner takes a while to end', async () => {
    const [stopped, next] = [order, 'run-def-12345678']
    const first = operations().teodinProduce(desk.call, { ...film, run_token: stopped })
    const run = await called('longform.teodin_produce')
    runs.cancel(stopped)
    const second = operations().teodinProduce(desk.call, { ...film, run_token: next })
    const again = await called('longform.teodin_produce', 1)
    again.answer({ draftPath: '/capcut/리뷰' })
    expect(await second).toMatchObject({ draftPath: '/capcut/리뷰' })
    run.fail(cancelledByUserError())
    await expect(first).rejects.toMatchObject({ code: -32099 })
  })

  it('wait for CapCut, and can be stopped while they wait', async () => {
    capcutRuns = true
    const review = operations().teodinProduce(desk.call, { ...film, run_token: order })
    for (let turn = 0; turn < 50; turn += 1) await new Promise(setImmediate)
    expect(desk.events[0]?.payload).toMatchObject({ detail: '캡컷이 켜져 있어요 — 캡컷을 닫으면 바로 시작합니다' })
    // Nobody changes accounts over a review that goes on.
    expect(busy().writing).toBe(true)
    runs.cancel(order)
    expect(busy().writing).toBe(false)
    capcutRuns = false
    const ended = expect(review).rejects.toMatchObject({ code: -32099 })
    await desk.platform.timers.advance(2_000)
    await ended
    expect(calls).toEqual([])
  })
})

describe('the rules of a script', () => {
  it('become the user’s own file', async () => {
    const first = await operations().chatpdSkill(desk.call)
    expect(first.fresh).toBe(true)
    expect(existsSync(first.path)).toBe(true)
    expect(first.content).toContain('v5.0')
    writeFileSync(first.path, '내 규칙')
    expect(await operations().chatpdSkill(desk.call)).toMatchObject({ content: '내 규칙', fresh: false })
    writeFileSync(first.path, ' \n')
    expect((await operations().chatpdSkill(desk.call)).content).toBe(first.content)
  })
})
