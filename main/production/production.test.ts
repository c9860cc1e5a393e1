/*
 * Runs the production operations against a fake runner and a recorded platform, and checks what is
 * sent, what is refused and what comes back. `createProduction` builds a fresh set of operations
 * for a test and hands out the list of runner calls, which the tests read by position. Several
 * tests hold an answer open with a promise, so that they can cancel or order again while the work
 * is still running. Only the marker test relies on a real file, in a temporary folder that is
 * removed at the end.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import { signedOutSession } from '../account/session-record.ts'
import type { RunnerCallOptions, RunnerParams } from '../app-core/core.ts'
import { callForTests as call, silentLog as log } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { StallError } from '../runner/runner-errors.ts'
import { productionOperations } from './operations.ts'
import type { ProductionParts, RemakeParts } from './production-parts.ts'

const folder = mkdtempSync(path.join(tmpdir(), 'production-'))
afterAll(() => rmSync(folder, { recursive: true }))

const quiet = () => {}
const session = { ...signedOutSession('d'), status: 'valid', email: 'me@example.com' } as const

const emptyLibrary: ProductionParts['library'] = {
  completedFiles: async () => [],
  enrichSearchResult: async (result) => ({ ...result, segments: [] }),
}

type Answer = (params: RunnerParams, options: RunnerCallOptions | undefined) => unknown

/**
 * Answers are looked up by runner method; a method without one gets undefined, which several tests
 * use as an empty reply. Overrides replace whole parts and are not merged into them.
 */
function createProduction(answers: Readonly<Record<string, Answer>>, overrides: Partial<RemakeParts> = {}) {
  const calls: (readonly [method: string, params: RunnerParams])[] = []
  const platform = createRecordedPlatform({ folder: path.join(folder, 'home'), system: { version: '1.2.3' } })
  const operations = productionOperations({
    platform,
    log,
    runner: {
      call: async (method, params, options) => {
        // Noted before the answer is made, so that calls which hang or throw are in the list too.
        calls.push([method, params])
        return answers[method]?.(params, options)
      },
      onProgress: () => quiet,
    },
    runs: new RunTokens(platform.timers.now),
    account: { deviceTokenParam: async () => ({ device_token: 'credential' }), session: () => session },
    markRemade: async () => {},
    voicePresets: {
      refreshVoicePresetsNow: async () => {},
      withPresetModel: (params: JsonRecord) => ({ ...params, tts_model: 's1' }),
    },
    // The answer names the kind asked for, so a test can tell which stored key was used.
    readSavedKey: (kind) => `stored ${kind}`,
    devEnv: () => undefined,
    requireCurrentAppVersion: quiet,
    library: emptyLibrary,
    exportFolders: { exportDirParams: () => ({ export_dir_capcut: '/export/capcut' }) },
    openProject: async () => ({ ok: true }),
    probeVideoForm: async () => null,
    beginExportRecord: () => async () => {},
    ...overrides,
  })
  return { operations, calls }
}

const remake = {
  url: 'https://video',
  lines: ['한 줄'],
  draft_name: '제목',
  work_dir: '/jobs/job7',
  agent_id: 'merrit',
}

test('an export is sent with what only this process knows, and its folder is marked', async () => {
  // The clip in the request lies in /near. The film from that folder is therefore expected first,
  // although the library lists it second.
  const library = { ...emptyLibrary, completedFiles: async () => ['/far/a.mp4', '/near/b.mp4'] }
  const { operations, calls } = createProduction(
    { 'mode_c.remake_export': () => ({ draft_path: folder }) },
    { library },
  )
  const request = {
    ...remake,
    tts_provider: 'google',
    tts_api_key: 'sent',
    extra_original_paths: ['/old'],
    original_clips: [
      {
        source: 'private' as const,
        file_path: '/near/x.mp4',
        start_sec: 0,
        end_sec: 1,
        shorts_start: 0,
        shorts_end: 1,
      },
    ],
  }
  const result = await operations.modeCRemakeExport(call, request)
  expect(result).toMatchObject({ draft_path: folder, warnings: [] })
  // The fields set by this process win over the request: the sent speech key is blanked and "/old"
  // gives way to the library's films. As the request has no run token, one is made up.
  expect(calls[0]?.[1]).toMatchObject({
    lines: ['한 줄'],
    device_token: 'credential',
    billing: 'byok',
    tts_api_key: '',
    tts_model: 's1',
    extra_original_paths: ['/near/b.mp4', '/far/a.mp4'],
    export_dir_capcut: '/export/capcut',
    export_marker_app_version: '1.2.3',
    run_token: expect.stringMatching(/^rmx-\d+-1$/),
  })
  const marker = path.join(folder, '.tlw-export.json')
  const written =
    '{"kind":"capcut","jobId":"job7","title":"제목","createdAt":"2026-01-05T01:00:00.000Z","appVersion":"1.2.3"}'
  // Polled, because the export may answer before its marker is written.
  await expect.poll(() => readFileSync(marker, 'utf8')).toBe(written)
})

test('a cancelled export fails as cancelled even when the runner had finished, and leaves other members alone', async () => {
  // One promise answers both exports, so that they end at the same moment and only the cancel
  // tells them apart.
  const finished = Promise.withResolvers<object>()
  const { operations, calls } = createProduction({ 'mode_c.remake_install': () => finished.promise })
  const own = operations.modeCRemakeInstall(call, { ...remake, run_token: 'run-own-1' })
  // The same short for another agent is a separate remake, so it is neither refused here nor
  // stopped by the cancel.
  const other = operations.modeCRemakeInstall(call, { ...remake, agent_id: 'vadivuv' })
  // Both have to be with the runner before the cancel, which is then the third call.
  await expect.poll(() => calls).toHaveLength(2)
  expect(await operations.modeCRemakeCancel(call, { agentId: 'merrit' })).toEqual({ requested: true })
  expect(calls[2]).toEqual(['runner.cancel', { target_run_token: calls[0]?.[1].run_token }])
  finished.resolve({ draft_path: '/nowhere', installed: true })
  await expect(own).rejects.toMatchObject({ code: -32099, message: 'cancelled by user' })
  await expect(other).resolves.toMatchObject({ installed: true })
  // The cancelled export has ended by now, so there is nothing left to stop.
  expect(await operations.modeCRemakeCancel(call, { agentId: 'merrit' })).toEqual({ requested: false })
})

test('an export is made once at a time, and its project keeps what came of it', async () => {
  const finished = Promise.withResolvers<object>()
  const noted: unknown[] = []
  const remade: unknown[] = []
  const { operations, calls } = createProduction(
    { 'mode_c.remake_install': () => finished.promise },
    {
      beginExportRecord: (t) => async (entry) => void noted.push([t, entry]),
      markRemade: async (_call, ...video) => void remade.push(video),
    },
  )
  // The third argument stands for the desk's project, and has to come back in the export record.
  const order = (run_token: string) => operations.modeCRemakeInstall(call, { ...remake, run_token }, 'project')
  const first = order('run-before')
  // A new run token does not make it a new export: the remake is the same. The single call counted
  // at the end shows that this order never reached the runner.
  await expect(order('run-again')).rejects.toThrow('이미 만드는 중이에요')
  finished.resolve({ draft_path: '/made', installed: true, installed_path: '/capcut/made' })
  await first
  // The record keeps the installed path, not the draft path.
  expect(noted).toMatchObject([['project', { target: 'install', dest: '/capcut/made' }]])
  expect(remade).toEqual([[remake.url, session.email]])
  expect(calls).toHaveLength(1)
})

test('an export that made nothing has failed, whatever its answer says', async () => {
  // The runner answers without an error but names no output, and that alone must fail the export.
  const { operations } = createProduction({ 'mode_c.remake_export': () => ({}) })
  await expect(operations.modeCRemakeExport(call, remake)).rejects.toThrow('만들어진 파일이 없어요')
})

test('a cancel that comes while an export is being prepared is seen right before it is sent', async () => {
  // Refreshing the voice presets is held open, which keeps the export in preparation while the
  // cancel comes in.
  const presets = Promise.withResolvers<void>()
  let sent: boolean | undefined
  const { operations } = createProduction(
    {
      'mode_c.remake_export': (_params, options) => {
        // Turns false when the cancel shows at the moment of sending. It would stay undefined if
        // the runner were never called, so the last expectation also proves that the call got this
        // far.
        sent = options?.wasCancelled?.() === false
        return {}
      },
    },
    { voicePresets: { refreshVoicePresetsNow: () => presets.promise, withPresetModel: (params) => params } },
  )
  // The expectation is attached before the cancel, so that the rejection never goes unhandled.
  const outcome = expect(operations.modeCRemakeExport(call, remake)).rejects.toMatchObject({ code: -32099 })
  await operations.modeCRemakeCancel(call, { agentId: 'merrit' })
  presets.resolve()
  await outcome
  expect(sent).toBe(false)
})

test('a stalled export says that its recordings are kept', async () => {
  const { operations } = createProduction({
    'mode_c.remake_export': (_params, options) => {
      // Thrown only if the operation passes idle limits along; without them the expected message
      // cannot appear.
      if (options?.idle) throw new StallError({ kind: 'max', idleMs: 0, elapsedMs: 0 }, options.idle)
    },
  })
  await expect(operations.modeCRemakeExport(call, remake)).rejects.toThrow('내보내기가 4시간을 넘겨 멈췄어요')
})

test('a Premiere project that does not open is still an export', async () => {
  // The runner has written the project and only opening it fails, so the result keeps its path and
  // carries the error beside it.
  const { operations } = createProduction(
    { 'mode_c.remake_export_premiere': () => ({ project_path: '/export/a.prproj' }) },
    { openProject: async () => ({ ok: false, error: '프로그램 없음' }) },
  )
  await expect(operations.modeCRemakePremiereExport(call, remake)).resolves.toMatchObject({
    project_path: '/export/a.prproj',
    native_status: 'error',
    native_error: '프로그램 없음',
  })
})

test("the user's Gemini key goes to the script writer only by a developer's switch", async () => {
  // Both the key and the model in the request are "own", so either would be noticed if it were
  // passed on.
  const request = { style_id: 'variety', raw_extract: '대본', gemini_api_key: 'own', gemini_model: 'own' }
  for (const on of [false, true]) {
    // The switch tested here belongs to the style "variety"; any other name reads as unset.
    const { operations, calls } = createProduction(
      {},
      { devEnv: (name) => (on && name === 'KESTRELBY_VARIETY_LOCAL' ? '1' : undefined) },
    )
    expect(await operations.modeCGenerateScripts(call, request)).toMatchObject({ variants: [], titles: [] })
    // Switched on, the stored key is sent, not the one from the request; switched off, none is.
    expect(calls[0]?.[1].gemini_api_key).toBe(on ? 'stored longform-gemini' : undefined)
    expect(calls[0]?.[1].device_token).toBe('credential')
  }
})

test('a search for an original runs on behalf of the archive, under a job of its own', async () => {
  const { operations, calls } = createProduction({})
  await operations.modeCFindOriginal(call, { url: 'u', script: 's' })
  await operations.modeCFindOriginal(call, { url: 'u', script: 's', job_id: 'abc' })
  // Without a job id, one is made from the agent and the local time: the recorded clock stands at
  // 01:00 UTC, which the name shows as 10-00-00. A given id is kept.
  expect(calls.map(([, params]) => [params.agent_id, params.job_id])).toEqual([
    ['nolwen', 'nolwen_2026-01-05_10-00-00'],
    ['nolwen', 'abc'],
  ])
})

// Each row holds its name, the stored key, the value of the switch and the key fields expected in
// the call.
test.each([
  ['a stored key searches, and writes only by a developer’s switch', 'own', undefined, { user_api_key: 'own' }],
  ['with the switch', 'own', '1', { user_api_key: 'own', gemini_api_key: 'own' }],
  ['without a key', null, '1', {}],
])('materials for a script: %s', async (_, key, on, keys) => {
  const { operations, calls } = createProduction({}, { readSavedKey: () => key, devEnv: () => on })
  const request = { work_dir: '/jobs', title: '제목', lines: ['한 줄'] }
  expect(await operations.merritMaterials(call, request)).toEqual({
    items: [],
    queries: [],
    line_queries: [],
    warnings: [],
  })
  // Compares the whole call, so a key sent where none belongs fails the test.
  expect(calls).toEqual([['merrit.materials', { ...request, agent_id: 'merrit', device_token: 'credential', ...keys }]])
})

test('the shorts wizard has the same made once at a time, until the user has stopped it', async () => {
  // Collects one entry for each analysis that reaches the runner. None is ever resolved, so all of
  // them stay under way and the length shows how many were let through.
  const ends: ((answer: unknown) => void)[] = []
  const stopped = new Set<string>()
  const runs = new RunTokens(() => 0)
  // Replaced so that a run can count as stopped without a cancel order being sent.
  runs.wasCancelled = (token) => stopped.has(token)
  const answers = { 'mode_b.analyze': () => new Promise((resolve) => ends.push(resolve)) }
  const { operations } = createProduction(answers, { runs })
  // The work folder takes the run token's value and so differs each time. That "second" is still
  // refused shows that neither of them makes an order new.
  const analyse = (source_url: string, run_token: string, more = {}) =>
    operations.modeBAnalyze(call, {
      source_url,
      work_dir: run_token,
      target_count: 2,
      template_id: '',
      preset_id: '',
      run_token,
      ...more,
    })
  const refused = '이미 하고 있는 작업이에요 — 끝나면 ‘내 결과물’에 넣어 드려요.'
  void analyse('one', 'first')
  await expect(analyse('one', 'second')).rejects.toThrow(refused)
  // Another film, and a desk of the office, are other work.
  void analyse('two', 'third')
  void analyse('one', 'fourth', { agent_id: 'merrit' })
  // These are "first", "third" and "fourth"; "second" was refused before it got to the runner.
  await expect.poll(() => ends).toHaveLength(3)
  // Stopped, it is still ending when the same is ordered anew.
  stopped.add('first')
  void analyse('one', 'fifth')
  await expect.poll(() => ends).toHaveLength(4)
  // The place now belongs to "fifth", although "first" has still not ended.
  await expect(analyse('one', 'sixth')).rejects.toThrow(refused)
})
