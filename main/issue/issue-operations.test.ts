/*
 * Checks what the issue operations send to the runner and what they make of its answers, failures
 * included. `issueDesk` builds them around a runner that notes each call and replies as the test
 * says. A test then calls an operation through `ask`, reads the outgoing parameters from `sent`,
 * and holds or cancels run tokens through `runs`, which the operations share.
 */
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { RunnerParams } from '../app-core/core.ts'
import { callForTests as call, silentLog } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { issueOperations } from './issue-operations.ts'

const quiet = () => {}

/**
 * An Error as `answer` is thrown, a function is called for each request, and anything else is
 * returned as it is. `switches` names the settings that read as "1".
 */
function issueDesk(answer: unknown = { card: { person: '홍길동' } }, switches: readonly string[] = []) {
  const sent: (readonly [method: string, params: RunnerParams])[] = []
  const platform = createRecordedPlatform()
  const runs = new RunTokens(platform.timers.now)
  const operations = issueOperations({
    platform,
    log: silentLog,
    runner: {
      call: async (method, params) => {
        // Noted before the answer is given, so calls that fail or never end are counted too.
        sent.push([method, params])
        if (answer instanceof Error) throw answer
        return typeof answer === 'function' ? answer() : answer
      },
      onProgress: () => quiet,
    },
    runs,
    account: { deviceTokenParam: async () => ({ device_token: 'credential' }) },
    voicePresets: {
      refreshVoicePresetsNow: () => Promise.reject(new Error('offline')),
      withPresetModel: (params: JsonRecord) => ({ ...params, tts_model: 's1' }),
    },
    // The text repeats the kind that was asked for, which lets a test see which saved key ended up
    // in which parameter.
    readSavedKey: (kind) => `stored ${kind}`,
    devEnv: (name) => (switches.includes(name) ? '1' : undefined),
    requireCurrentAppVersion: quiet,
    library: { completedFiles: async () => [], enrichSearchResult: async (result) => ({ ...result, segments: [] }) },
    exportFolders: { exportDirParams: () => ({}) },
    openProject: async () => ({ ok: false, error: 'no program' }),
    probeVideoForm: async () => null,
  })
  /** A request lacks whatever the test is not about. */
  const ask = (name: keyof typeof operations, request: object) =>
    Reflect.apply(operations[name], undefined, [call, { work_dir: '/jobs/1', ...request }])
  return { ask, sent, runs }
}

const key = 'sent'
const shopping = { family: 'shopping' } as const
const link = { url: 'https://youtu.be/a' }
// The columns are the operation, its request, the agent expected to be named and the Gemini key
// expected to go out. Every request brings a key, but only the scenes pass it on. A `member` in
// the request takes the place of the family's usual agent.
test.each([
  ['issuePrepare', link, 'issuepd', undefined],
  ['issuePrepare', { ...shopping, ...link }, 'shoppd', undefined],
  ['issuePhotoSource', { ...shopping, member: 'shoppd2' }, 'shoppd2', undefined],
  ['shoppingScenes', {}, 'shoppd', key],
  ['shoppingScenes', { member: 'shoppd2' }, 'shoppd2', key],
] as const)('%s %o goes out in the name of %s', async (operation, request, agent, gemini_api_key) => {
  const { ask, sent } = issueDesk()
  await ask(operation, { ...request, gemini_api_key: key })
  expect(sent[0]?.[1]).toMatchObject({ ...request, agent_id: agent, device_token: 'credential' })
  expect(sent[0]?.[1].gemini_api_key).toBe(gemini_api_key)
})

test('an export brings the voice’s key and model, and a project that does not open is no failure', async () => {
  const { ask, sent } = issueDesk({ target: 'premiere', project_path: '/a.prproj' }, ['KESTRELBY_ISSUE_LOCAL'])
  const made = await ask('issueExport', { tts_provider: 'typecast', script: {} })
  // The project was made even though no program opened it, so the path comes back with the error
  // beside it instead of a rejection.
  expect(made).toMatchObject({ project_path: '/a.prproj', native_status: 'error', native_error: 'no program' })
  expect(sent[0]?.[1]).toMatchObject({
    agent_id: 'issuepd',
    billing: 'byok',
    tts_model: 's1',
    tts_api_key: 'stored tts-typecast',
    gemini_api_key: 'stored longform-gemini',
    comments_api_key: 'stored longform-gemini',
  })
})

test('no short is made twice at once, but whoever has stopped it can order another one', async () => {
  // The runner never answers, so an order stays under way until its token is cancelled.
  const { ask, sent, runs } = issueDesk(() => new Promise(quiet))
  const order = (work_dir: string, run_token: string) => {
    runs.hold(run_token)
    return ask('issueExport', { work_dir, run_token })
  }
  // Not awaited, because with a silent runner these orders would hold up the test for good.
  void order('/jobs/1', 'run-first')
  void order('/jobs/2', 'run-beside')
  // A slash at the end doesn't make it another folder: /jobs/1/ is still taken by the first run.
  await expect(order('/jobs/1/', 'run-second')).rejects.toThrow('이미 만드는 중이에요')
  // The two folders don't hinder each other, and the refused order never reached the runner.
  await expect.poll(() => sent.length).toBe(2)
  // Cancelling frees the folder at once, although the runner has still not answered the first
  // call.
  runs.cancel('run-first')
  void order('/jobs/1', 'run-third')
  await expect.poll(() => sent.length).toBe(3)
})

test('the picture of a scene is found by its path, as the disk has it', async () => {
  // NFD splits each Korean syllable into its letters. The composed form looks the same but is a
  // different text, so the path has to come back exactly as it was given.
  const poster = '/작업/장면.jpg'.normalize('NFD')
  const scene = { pick: { kind: 'image', poster }, lines: [0] }
  const { ask } = issueDesk({ units: [scene], found: [{ kind: 'image', poster }] })
  const { units, found } = await ask('shoppingScenes', { ...shopping, work_dir: '/jobs/1' })
  expect([units[0]?.pick?.poster, found[0]?.poster]).toEqual([poster, poster])
})

test('an export goes without what is gone from the disk, and says so', async () => {
  const { ask, sent } = issueDesk({ target: 'capcut', draft_path: '/draft' })
  // This test's own source serves as a file that surely exists.
  const [here, gone] = [{ path: import.meta.filename }, { path: '/not/there.jpg' }]
  const request = {
    photos: [here, gone],
    scene_plan: [gone],
    sfx: [{ path: 'builtin:bell' }],
    clips: [{ url: '--exec' }],
  }
  // The missing picture is in two lists but is reported once. A built-in sound is no file on the
  // disk and stays, while the clip whose url is an option, not an address, is dropped without
  // being reported.
  expect(await ask('issueExport', request)).toMatchObject({ left_out: ['/not/there.jpg'] })
  expect(sent[0]?.[1]).toMatchObject({ photos: [here], scene_plan: [], sfx: [{ path: 'builtin:bell' }], clips: [] })
})

test('an answer without what was asked for is a failure', async () => {
  const { ask } = issueDesk({})
  await expect(ask('issuePrepare', link)).rejects.toThrow('소재를 읽지 못했어요')
  await expect(ask('issueExport', {})).rejects.toThrow('어디에 있는지 알 수 없어요')
})

test('files that are gone are told even when nothing can be planned', async () => {
  const { ask } = issueDesk(new Error('busy'))
  const photos = [{ path: '/not/there.jpg' }]
  // The runner's failure only costs the plan; the check of the disk still gives its result.
  expect(await ask('issueExportPlan', { photos })).toEqual({ plan: null, missing: ['/not/there.jpg'] })
})

test('a short whose folder was cleared away can still be made', async () => {
  const workspace = mkdtempSync(path.join(tmpdir(), 'shorts-'))
  const { ask } = issueDesk({ units: [] })
  const work_dir = path.join(workspace, 'shopping_1')
  await ask('shoppingScenes', { ...shopping, work_dir, lines: ['첫 줄'] })
  // The folder is made again when the one above it exists.
  expect(existsSync(work_dir)).toBe(true)
  // As where the drive is absent.
  const absent = path.join(workspace, 'absent', 'shopping_2')
  // Here the folder above is absent too. The request still goes through, but nothing may be
  // created in its place, which the look at the parent folder confirms.
  await ask('shoppingScenes', { ...shopping, work_dir: absent, lines: ['첫 줄'] })
  expect(existsSync(path.dirname(absent))).toBe(false)
  rmSync(workspace, { recursive: true })
})
