import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { JsonRecord } from '../../common/json-fields.ts'
import type { RunnerParams } from '../app-core/core.ts'
import { callForTests as call, silentLog } from '../app-core/core-for-tests.ts'
import { createRecordedPlatform } from '../platform/recorded-platform.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { RunTokens } from '../runner/run-tokens.ts'
import { issueOperations } from './issue-operations.ts'

const quiet = () => {}
const settled = () => new Promise((resolve) => setImmediate(resolve))

function issueDesk(answer: unknown = { card: { person: '홍길동' } }, switches: readonly string[] = []) {
  const sent: (readonly [method: string, params: RunnerParams])[] = []
  const platform = createRecordedPlatform()
  const runs = new RunTokens(platform.timers.now)
  const operations = issueOperations({
    platform,
    log: silentLog,
    runner: {
      call: async (method, params) => {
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
    readSavedKey: (kind) => `stored ${kind}`,
    devEnv: (name) => (switches.includes(name) ? '1' : undefined),
    requireCurrentAppVersion: quiet,
    library: { completedFiles: async () => [], enrichSearchResult: async (result) => ({ ...result, segments: [] }) },
    exportFolders: { exportDirParams: () => ({}) },
    openProject: async () => ({ ok: false, error: 'no program' }),
    probeVideoForm: async () => null,
  })
  return { operations, sent, runs }
}

const key = 'sent'
const shopping = { family: 'shopping' } as const
const link = { url: 'https://youtu.be/a' }
test.each([
  ['issuePrepare', link, 'issuepd', undefined],
  ['issuePrepare', { ...shopping, ...link }, 'shoppd', undefined],
  ['issuePhotoSource', { ...shopping, member: 'shoppd2' }, 'shoppd2', undefined],
  ['shoppingScenes', {}, 'shoppd', key],
  ['shoppingScenes', { member: 'shoppd2' }, 'shoppd2', key],
] as const)('%s %o goes out in the name of %s', async (operation, request, agent, gemini_api_key) => {
  const { operations, sent } = issueDesk()
  await operations[operation](call, { ...request, gemini_api_key: key })
  expect(sent[0]?.[1]).toMatchObject({ ...request, agent_id: agent, device_token: 'credential' })
  expect(sent[0]?.[1].gemini_api_key).toBe(gemini_api_key)
})

test('an export brings the voice’s key and model, and a project that does not open is no failure', async () => {
  const { operations, sent } = issueDesk({ target: 'premiere', project_path: '/a.prproj' }, ['KESTRELBY_ISSUE_LOCAL'])
  const made = await operations.issueExport(call, { tts_provider: 'typecast', script: {} })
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

test('no short is made twice at once, whatever a page knows of it', async () => {
  const { operations, sent } = issueDesk({ target: 'capcut', draft_path: '/draft' })
  const order = (work_dir: string) => operations.issueExport(call, { work_dir })
  await Promise.all([order('/jobs/1'), order('/jobs/1/'), order('/jobs/2')])
  expect(sent).toHaveLength(2)
  await order('/jobs/1')
  expect(sent).toHaveLength(3)
})

test('an order outlasts its page: the next one joins it, or gets what came of it, and pays nothing', async () => {
  const answers: ((made: unknown) => void)[] = []
  const { operations, sent } = issueDesk(() => new Promise((resolve) => answers.push(resolve)))
  const window = new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
  const order = (title: string) =>
    operations.issueExport({ window }, { work_dir: '/jobs/1', run_token: String(Math.random()), script: { title } })
  const made = (draft_path: string) => {
    answers.shift()?.({ target: 'capcut', draft_path })
  }
  void order('가')
  await expect.poll(() => sent.length).toBe(1)
  window.navigate({ kind: 'navigate', url: '/' })
  await expect(order('나')).rejects.toThrow('이미 만드는 중이에요')
  const joined = order('가')
  await settled()
  made('/1')
  expect(await joined).toMatchObject({ draft_path: '/1' })

  const lost = order('가')
  await expect.poll(() => sent.length).toBe(2)
  window.navigate({ kind: 'navigate', url: '/' })
  // Whether to pay for its voices was asked before.
  const plan = (title: string) => operations.issueExportPlan(call, { work_dir: '/jobs/1', script: { title } })
  expect(await plan('가')).toEqual({ plan: null, missing: [] })
  expect(sent).toHaveLength(2)
  made(import.meta.dirname)
  await lost
  expect(await order('가')).toMatchObject({ draft_path: import.meta.dirname })
  expect(sent).toHaveLength(2)

  const deleted = order('가')
  await expect.poll(() => sent.length).toBe(3)
  window.navigate({ kind: 'navigate', url: '/' })
  void plan('나')
  await expect.poll(() => sent.at(-1)?.[0]).toBe('issue.export_plan')
  made('/deleted/since')
  await deleted
  void order('가')
  await expect.poll(() => sent.at(-1)?.[0]).toBe('issue.export')
})

test('whoever stops an export that an earlier page has ordered can order another one at once', async () => {
  const { operations, sent, runs } = issueDesk(() => new Promise(quiet))
  const window = new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
  const order = (run_token: string, title: string) => {
    runs.hold(run_token)
    void operations.issueExport({ window }, { work_dir: '/jobs/1', run_token, script: { title } })
  }
  order('first', '가')
  await expect.poll(() => sent.length).toBe(1)
  window.navigate({ kind: 'navigate', url: '/' })
  order('joined', '가')
  await settled()
  runs.cancel('joined')
  order('other', '나')
  await expect.poll(() => sent.length).toBe(2)
})

test('a reference that was read for a page that is gone serves the next one, in a folder of its own', async () => {
  const { operations, sent } = issueDesk()
  const window = new RecordedWindow(1, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
  const workspace = mkdtempSync(path.join(tmpdir(), 'readings-'))
  const prepare = (name: string) => {
    const work_dir = path.join(workspace, name)
    mkdirSync(path.join(work_dir, '.tlw'), { recursive: true })
    writeFileSync(path.join(work_dir, '.tlw', 'of'), name)
    writeFileSync(path.join(work_dir, `read by ${name}`), '')
    return operations.issuePrepare({ window }, { ...link, work_dir, job_id: name })
  }
  const lost = prepare('one')
  window.navigate({ kind: 'navigate', url: '/' })
  await lost
  expect(await prepare('two')).toMatchObject({ card: { person: '홍길동' } })
  expect(sent).toHaveLength(1)
  expect(existsSync(path.join(workspace, 'two', 'read by one'))).toBe(true)
  expect(readFileSync(path.join(workspace, 'two', '.tlw', 'of'), 'utf8')).toBe('two')
  await prepare('three')
  expect(sent).toHaveLength(2)
  rmSync(workspace, { recursive: true })
})

test('the picture of a scene is found by its path, as the disk has it', async () => {
  const poster = '/작업/장면.jpg'.normalize('NFD')
  const scene = { pick: { kind: 'image', poster }, lines: [0] }
  const { operations } = issueDesk({ units: [scene], found: [{ kind: 'image', poster }] })
  const { units, found } = await operations.shoppingScenes(call, { ...shopping, work_dir: '/jobs/1' })
  expect([units[0]?.pick?.poster, found[0]?.poster]).toEqual([poster, poster])
})

test('an export goes without what is gone from the disk, and says so', async () => {
  const { operations, sent } = issueDesk({ target: 'capcut', draft_path: '/draft' })
  const [here, gone] = [{ path: import.meta.filename }, { path: '/not/there.jpg' }]
  const request = {
    photos: [here, gone],
    scene_plan: [gone],
    sfx: [{ path: 'builtin:bell' }],
    clips: [{ url: '--exec' }],
  }
  expect(await operations.issueExport(call, request)).toMatchObject({ left_out: ['/not/there.jpg'] })
  expect(sent[0]?.[1]).toMatchObject({ photos: [here], scene_plan: [], sfx: [{ path: 'builtin:bell' }], clips: [] })
})

test('an answer without what was asked for is a failure', async () => {
  const { operations } = issueDesk({})
  await expect(operations.issuePrepare(call, link)).rejects.toThrow('소재를 읽지 못했어요')
  await expect(operations.issueExport(call, {})).rejects.toThrow('어디에 있는지 알 수 없어요')
})

test('files that are gone are told even when nothing can be planned', async () => {
  const { operations } = issueDesk(new Error('busy'))
  const photos = [{ path: '/not/there.jpg' }]
  expect(await operations.issueExportPlan(call, { photos })).toEqual({ plan: null, missing: ['/not/there.jpg'] })
})

test('a short whose folder was cleared away can still be made', async () => {
  const workspace = mkdtempSync(path.join(tmpdir(), 'shorts-'))
  const { operations } = issueDesk({ units: [] })
  const work_dir = path.join(workspace, 'shopping_1')
  await operations.shoppingScenes(call, { ...shopping, work_dir, lines: ['첫 줄'] })
  expect(existsSync(work_dir)).toBe(true)
  // As where the drive is absent.
  const absent = path.join(workspace, 'absent', 'shopping_2')
  await operations.shoppingScenes(call, { ...shopping, work_dir: absent, lines: ['첫 줄'] })
  expect(existsSync(path.dirname(absent))).toBe(false)
  rmSync(workspace, { recursive: true })
})
