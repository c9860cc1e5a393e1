/*
 * Exercises the census taker and the runner diagnosis on real files in a temporary folder, with a
 * clock that moves only when a test advances it. The setup builds a small workspace, and each test
 * changes the disk between runs and checks the returned diff or the captured log lines. The record
 * file persists between runs within a test, so the order of the runs decides what each is compared
 * with.
 */
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createHandDrivenTimers, type HandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { parseJson, recordOf } from '../../../common/json-fields.ts'
import { createJsonStore } from '../../files/json-store.ts'
import { diagnoseRunnerFailure } from './missing-work-folder.ts'
import { WorkspaceCensusTaker } from './workspace-census.ts'

let folder: string
let timers: HandDrivenTimers
let logged: (readonly [message: string, data: unknown])[]
let census: WorkspaceCensusTaker
/**
 * A function, because folder gets its value only in beforeEach.
 */
const root = () => join(folder, 'disk', 'Tallowin')
const inWorkspace = (...path: readonly string[]) => join(root(), 'workspace', ...path)
const note = (_source: string, message: string, data?: unknown) => void logged.push([message, data])
const messages = () => logged.map(([message]) => message.replace('[census] ', ''))
const fill = (project: string, files: readonly string[]) => {
  for (const file of files) {
    // Joining ".." to the file's path gives its parent, so "deep/c.SRT" gets its folder before it
    // is written.
    mkdirSync(join(inWorkspace(project), file, '..'), { recursive: true })
    writeFileSync(join(inWorkspace(project), file), '')
  }
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'census-'))
  timers = createHandDrivenTimers()
  logged = []
  census = new WorkspaceCensusTaker({
    file: join(folder, 'workspace-census.json'),
    system: 'linux',
    timers,
    json: createJsonStore(),
    log: { info: note },
    // The same root twice must be counted once, and "other" is never created, so it is missing
    // throughout.
    roots: () => [root(), join(folder, 'other'), root()],
  })
  // Four files: the two srt files differ in case and must be counted together, and the one in a
  // dot folder counts as well.
  fill('marlo/p1', ['a.mp4', 'b.srt', 'deep/c.SRT', '.tlw/project.json'])
  fill('marlo/p2', ['a.mp4'])
  fill('zorrow/p3', ['a.mp4'])
  // The leading underscore must keep this member out of every count.
  fill('_hidden/p4', ['a.mp4'])
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

it('says once what has gone, with what and since when', async () => {
  expect(await census.run('start')).toBeNull()
  expect(logged).toEqual([
    [
      '[census] 작업 폴더',
      { on: 'start', since: null, prevOn: null, members: ['marlo:2', 'zorrow:1'], unreachable: 0 },
    ],
  ])
  logged = []
  // Moves the clock so that the second census has a time of its own. No timers were started, so
  // this triggers no census.
  await timers.advance(60_000)
  fill('marlo/p5', ['a.mp4'])
  expect(await census.run('periodic')).toMatchObject({ added: 1 })
  // A periodic census that finds only additions stays silent.
  expect(logged).toEqual([])

  // Takes one of the two srt files from p1, hence 4→3 and srt:1 below.
  rmSync(inWorkspace('marlo/p1/deep'), { recursive: true })
  rmSync(inWorkspace('marlo/p2'), { recursive: true })
  rmSync(inWorkspace('zorrow'), { recursive: true })
  await census.run('periodic')
  // The clock has stood still since the second census, so the present time is also when the lost
  // items were last seen.
  const since = new Date(timers.now()).toISOString()
  // The first line is the general summary, which precedes the losses.
  expect(logged.slice(1)).toEqual([
    ['[census] 담당자 폴더째 사라짐', { items: [{ member: 'zorrow', projects: 1, since }] }],
    ['[census] 사라진 프로젝트', { items: [{ member: 'marlo', count: 1, names: ['p2'], since }] }],
    [
      '[census] 파일이 줄어든 프로젝트',
      { items: [{ member: 'marlo', name: 'p1', files: '4→3', lost: ['srt:1'], appTouched: false, since }] },
    ],
  ])
})

it('remembers what lay on a drive that is gone, and tells of it once', async () => {
  await census.run('start')
  // Moving the whole parent folder away makes the root's workspace not found, as an unplugged
  // drive would.
  renameSync(join(folder, 'disk'), join(folder, 'unplugged'))
  await census.run('periodic')
  // The record already says missing by now, so this run must not report the root again.
  await census.run('periodic')
  expect(messages().filter((message) => message === '작업 폴더 자리가 안 보여요')).toHaveLength(1)
  renameSync(join(folder, 'unplugged'), join(folder, 'disk'))
  // The findings kept while the root was away match what came back, so nothing is lost and nothing
  // is added.
  expect(await census.run('periodic')).toEqual({ rootsLost: [], membersGone: [], gone: [], shrunk: [], added: 0 })
})

it('starts anew from a record that it can not use, but keeps one that it can not read', async () => {
  const file = join(folder, 'workspace-census.json')
  // The file reads well as JSON, but parseCensus refuses its version, which is why the logged kind
  // is "ok".
  writeFileSync(file, '{"v":2,"at":1,"roots":[]}')
  expect(await census.run('start')).toBeNull()
  expect(logged[0]).toEqual(['[census] 지난 기록을 못 읽어 새로 센다', { kind: 'ok' }])
  expect(recordOf(parseJson(readFileSync(file, 'utf8'))).v).toBe(1)
  rmSync(file)
  // A folder in the file's place makes reading fail in a way other than "missing". Had a write
  // been tried and failed, a third message would appear below.
  mkdirSync(file)
  logged = []
  await census.run('start')
  expect(messages()).toEqual(['지난 기록을 못 읽어 새로 센다', '작업 폴더'])
})

it('counts a minute after the start, then every half hour, and never twice at once', async () => {
  census.start()
  census.start()
  // The second start must add no timers of its own.
  expect(timers.waiting).toEqual([60_000, 1_800_000])
  // Both calls must return the very same promise, so the second one's occasion has no effect.
  expect(census.run('start')).toBe(census.run('periodic'))
  // Lets the census finish before the temporary folder is removed.
  await census.run('start')
})

it('finds out what is left around a work folder that a failed call was given', async () => {
  const failed = (params: object) => diagnoseRunnerFailure('longform.execute', { ...params }, { warn: note })
  // None of the three may be logged: the first folder exists, the second path is relative, and
  // "title" is no key for a work folder.
  await failed({ dir: inWorkspace('marlo/p1'), workDir: 'marlo/p9', title: '/x/workspace/a' })
  expect(logged).toEqual([])
  await failed({ work_dir: inWorkspace('marlo', 'p9') })
  await failed({ work_dir: inWorkspace('gone', 'p9') })
  const message = '[workdir] 러너에 넘긴 작업 폴더가 없어요'
  // Both calls share these facts, since the workspace stays in place. They differ in the member
  // folder: marlo still holds p1 and p2, hence 2 siblings, while "gone" does not exist and has
  // null.
  const there = { method: 'longform.execute', project: 'p9', workspaceExists: true, rootExists: true }
  expect(logged).toEqual([
    [message, { ...there, member: 'marlo', memberExists: true, siblings: 2 }],
    [message, { ...there, member: 'gone', memberExists: false, siblings: null }],
  ])
})
