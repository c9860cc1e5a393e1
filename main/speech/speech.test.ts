/*
 * Exercises the speech operations against a scripted runner, with no real speech service behind
 * them. Each test that needs operations builds its own set through one factory, which records
 * runner calls and entered costs for the assertions. The error table calls the translation
 * directly. Together they pin which key is sent, that duplicates are refused, that failures come
 * back masked, and how a missing engine or folder is answered.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { RunnerCallOptions, RunnerParams } from '../app-core/core.ts'
import { silentLog as log } from '../app-core/core-for-tests.ts'
import type { SystemId } from '../platform/platform.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { RunnerError } from '../runner/runner-errors.ts'
import { speechOperations } from './operations.ts'
import { toTtsStudioError } from './speech-error.ts'

const quiet = () => {}

/**
 * The answer callback stands for the runner: it may return a value, return a promise, or throw.
 * The system defaults to linux, where the local engine counts as present and no open window is
 * searched for.
 */
function createSpeech(answer: (method: string) => unknown, system: SystemId = 'linux', narrationOutDir = '/jobs') {
  const calls: { method: string; params: RunnerParams; options: RunnerCallOptions | undefined }[] = []
  const costs: unknown[] = []
  const platform = createRecordedPlatform({ system: { id: system, applicationRoot: '/nowhere', resourcesRoot: null } })
  const operations = speechOperations({
    platform,
    log,
    runner: {
      call: async (method, params, options) => {
        // Noted before the answer is made, so a call that fails is counted too.
        calls.push({ method, params, options })
        return answer(method)
      },
      onProgress: () => quiet,
    },
    orders: {
      // Keeps the ledger and the token beside the amount, so a test can tell which order a cost
      // was entered for.
      costsOf:
        (...whose) =>
        (spent) =>
          void costs.push([...whose, spent]),
    },
    account: { deviceTokenParam: async () => ({ device_token: 'credential' }) },
    voicePresets: {
      withStudioPresetModel: (params: JsonRecord) =>
        params.provider === 'fishaudio' ? { ...params, tts_model: 's1' } : params,
      mergeVoicePresets: async (voices) => voices,
    },
    // Only typecast has a stored key; the mask below replaces that same text, so a leak would show
    // up in an assertion.
    readSavedKey: (kind) => (kind === 'tts-typecast' ? 'stored-key' : null),
    maskSecrets: (text) => text.replaceAll('stored-key', '…'),
    narrationOutDir: () => narrationOutDir,
  })
  const size = { width: 1200, height: 800, background: '#fff' }
  const window = new RecordedWindow(1, { kind: 'application' }, size, null)
  return { operations, calls, costs, platform, call: { window } }
}

const request = { lines: ['안녕'], speed: 1, billing: 'byok' as const }
// The four rows cover a stored key, a key in the request that wins over it, a provider that takes
// none, and a provider with none stored. The last two must send no api_key at all.
test.each([
  [{ provider: 'typecast' }, 'stored-key'],
  [{ provider: 'typecast', api_key: 'own' }, 'own'],
  [{ provider: 'google' }, undefined],
  [{ provider: 'elevenlabs' }, undefined],
])('the studio records %o with the key %s', async (voice, key) => {
  const { operations, calls, call } = createSpeech(() => ({ dir: '/jobs', files: [{ path: '/jobs/1.wav' }] }))
  const answer = await operations.ttsStudioRenderLines(call, { ...request, ...voice })
  // The runner's answer has no cached_units; the 0 comes from the reader.
  expect(answer).toMatchObject({ ok: true, files: [{ path: '/jobs/1.wav' }], cached_units: 0 })
  expect(calls[0]?.params.api_key).toBe(key)
  // 90 minutes of 60,000 ms each make 5,400,000.
  expect(calls[0]).toMatchObject({
    params: { out_dir: '/jobs', device_token: 'credential' },
    options: { timeoutMs: 5_400_000 },
  })
})

test('a recording is made once at a time, and enters what it has cost', async () => {
  // Held open by hand, so the first recording is still running when the second order arrives.
  const made = Promise.withResolvers<unknown>()
  const { operations, costs, call } = createSpeech(() => made.promise)
  const order = { ...request, provider: 'typecast', ledger: 'marlo' }
  const first = operations.ttsStudioRenderLines(call, { ...order, run_token: 'run-first-one' })
  // Only the run_token differs, which must not be enough to pass as another recording. Awaiting
  // this before the first is resolved shows that the refusal doesn't wait for it.
  const again = await operations.ttsStudioRenderLines(call, { ...order, run_token: 'run-other-one' })
  expect(again).toMatchObject({ ok: false, error: { message: expect.stringContaining('이미 녹음하는 중이에요') } })
  made.resolve({ dir: '/jobs', files: [{ path: '/jobs/1.wav' }], usage: { local_usd: 0.5 } })
  expect(await first).toMatchObject({ ok: true, dir: '/jobs' })
  // One entry, under the first token: the refused order costs nothing.
  expect(costs).toEqual([['marlo', 'run-first-one', { voices: 0.5 }]])
})

test('a failure of the studio is an answer, and quotes no key', async () => {
  // The key stands both in the message and inside a list, so masking the message alone would not
  // pass.
  const { operations, call } = createSpeech(() => {
    throw new RunnerError('refused', -32000, {
      kind: 'invalid_key',
      message: 'bad key stored-key',
      detail: ['stored-key'],
    })
  })
  // toEqual disregards undefined fields, so status, line and unit_index, which are absent from the
  // error's data, need no mention here.
  await expect(operations.ttsCheckAccount(call, { provider: 'typecast' })).resolves.toEqual({
    ok: false,
    error: {
      kind: 'invalid_key',
      provider: 'typecast',
      message: 'bad key …',
      detail: ['…'],
      retryable: false,
      batch_fatal: false,
    },
  })
  // The quick recorder has no wrapper, so the same failure rejects.
  await expect(operations.ttsRenderLines(call, { ...request, provider: 'typecast' })).rejects.toThrow()
})

// The first three rows carry no data and are told by code or wording. The last has a kind of its
// own: its batch_fatal of 1 becomes true, and the missing retryable becomes false.
test.each([
  [new RunnerError('cancelled', -32099), { kind: 'cancelled', message: '녹음을 중단했어요.', batch_fatal: false }],
  [new RunnerError('다시 로그인', -32001), { kind: 'login_required', message: '다시 로그인', batch_fatal: true }],
  [new RunnerError('tts.remote_voices timed out after 30 s'), { kind: 'timeout', retryable: true }],
  [
    new RunnerError('402', -32000, { kind: 'no_credit', message: '잔액 부족', batch_fatal: 1, help_url: 'https://a' }),
    { kind: 'no_credit', message: '잔액 부족', batch_fatal: true, retryable: false, help_url: 'https://a' },
  ],
])('%s is told as %o', (error, told) => {
  // Masking is left out here by handing the text back unchanged.
  expect(toTtsStudioError(error, 'typecast', (text) => text)).toMatchObject({ provider: 'typecast', ...told })
})

test('a Mac without the local voice engine neither offers it nor asks the runner for it', async () => {
  // The runner offers the local engine in its answer, so its absence below is the work of the
  // operations.
  const { operations, calls, call } = createSpeech(
    () => ({ providers: [{ name: 'local' }, { name: 'google' }] }),
    'darwin',
  )
  expect((await operations.ttsVoices(call)).providers.map(({ name }) => name)).toEqual(['google'])
  expect(await operations.ttsLocalPrefetch(call)).toMatchObject({ state: 'absent', platform_unsupported: true })
  // The one call is the voice list; the prefetch was answered without the runner.
  expect(calls).toHaveLength(1)
})

test('the recordings open once there are any', async () => {
  // A real folder, because opening one first checks that it exists on disk.
  const folder = mkdtempSync(path.join(tmpdir(), 'narration-'))
  const { operations, platform } = createSpeech(() => null, 'linux', folder)
  await operations.ttsOpenOutDir()
  expect(platform.callsTo('shell.openPath')).toEqual([[folder]])
  // Opening reports a refusal as a non-empty string, which has to surface as the error's message.
  platform.script.openPathAnswer = '열 수 없음'
  await expect(operations.ttsOpenOutDir()).rejects.toThrow('열 수 없음')
  rmSync(folder, { recursive: true })
  // With the folder gone, the user is told that nothing has been recorded yet, and the scripted
  // refusal is not reached.
  await expect(operations.ttsOpenOutDir()).rejects.toThrow('아직 녹음한 파일이 없어요')
})
