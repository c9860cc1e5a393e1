/*
 * Tests storage through its public operations, over real files below a temporary home and a
 * recorded platform. Each test lays out files of known sizes, asks for the usage, a clear or a
 * folder to be opened, and then checks the answer together with what is left on disk. The desk,
 * the log and the number of heavy jobs are shared variables, set anew before each test.
 */
import { existsSync, lstatSync, mkdirSync, readdirSync, renameSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createJsonStore } from '../files/json-store.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects/projects-for-tests.ts'
import { recentEntryFromManifest } from '../projects/recent/recent-entry.ts'
import { ReachableRoots } from './reachable-roots.ts'
import { createStorage } from './storage.ts'

let desk: ProjectsDesk
let home: string
let storage: ReturnType<typeof createStorage>['operations']
let logged: string[]
/** Heavy jobs of the runner that run now. */
let heavyJobs: number

const note = (_source: string, message: string) => void logged.push(message)
const log = { debug: note, info: note, warn: note, error: note }
const place = (...path: readonly string[]) => join(home, ...path)
const root = (...path: readonly string[]) => place('Documents', 'Tallowin', ...path)
/** A file of that many bytes. */
const file = (bytes: number, ...path: readonly string[]) => {
  mkdirSync(join(place(...path), '..'), { recursive: true })
  writeFileSync(place(...path), 'x'.repeat(bytes))
}
/**
 * The folder is given as editor/name. The marker lies beside the draft and adds its own bytes, so
 * tests compare export sizes by bounds and not by exact numbers.
 */
const exported = (folder: string, marker: object, bytes = 100) => {
  file(bytes, 'Documents', 'Tallowin', 'export', folder, 'draft')
  writeFileSync(root('export', folder, '.tlw-export.json'), JSON.stringify(marker))
}
const project = (name: string) => file(10, 'Documents', 'Tallowin', 'workspace', name, 'film.mp4')

beforeEach(() => {
  desk = openProjectsDesk()
  home = desk.home
  logged = []
  heavyJobs = 0
  const { platform, projects } = desk
  // Reads heavyJobs at each call, so a test can make the runner busy even after a clear has begun.
  // The real answer of the projects still counts, which lets a held project lock block a clear
  // too.
  const isStorageBusy = () => heavyJobs > 0 || projects.isStorageBusy()
  storage = createStorage(
    { platform, log },
    { json: createJsonStore(), projects: { ...projects, isStorageBusy } },
  ).operations
})
afterEach(() => desk.remove())

describe('the usage', () => {
  it('is measured by what the data is for', async () => {
    desk.platform.script.webCacheSize = 5
    // Sizes differ by group so that a misplaced file shows up in the sums. Caches give 5 + 1 + 2 =
    // 8 with the page cache, models 3, and the 4 bytes in the unknown folder count nowhere.
    file(1, '.kestrelby', 'source_cache', 'a', 'b.mp4')
    file(2, 'data', 'Tallowin', 'deletion-feed', 'feed.json')
    file(3, '.kestrelby', 'qwen-tts', 'model')
    file(4, '.kestrelby', 'unknown', 'x')
    project('marlo/p1')
    project('job_2')
    mkdirSync(place('data', 'Tallowin', 'marlo'))
    // Of the two folders in the old root only job_old is counted, so a user's own folder there
    // stays out. Work comes to 10 + 10 + 7 = 27 bytes in 3 folders.
    file(7, 'Kestrelby', 'job_old', 'x')
    file(7, 'Kestrelby', 'my films', 'x')
    // Were this link followed, the old root would be counted a second time as part of the
    // workspace.
    symlinkSync(place('Kestrelby'), root('workspace', 'marlo', 'link'))
    exported('capcut/new', { kind: 'capcut', createdAt: '2026-03-01' })
    exported('capcut/old', { kind: 'capcut', createdAt: '2026-01-01' }, 900)
    // The marker and not the folder decides the editor. So capcut has three exports, and the one
    // from January is stale after the two newer ones, while the undated premiere export is kept as
    // the only one of its kind.
    exported('premiere/mid', { kind: 'capcut', createdAt: '2026-02-01' })
    exported('premiere/p', { kind: 'premiere' })
    file(1000, 'Documents', 'Tallowin', 'export', 'capcut', 'not ours', 'x')

    const usage = await storage.storageGetUsage(desk.call)
    expect(usage).toMatchObject({
      busy: false,
      cacheBytes: 8,
      modelBytes: 3,
      workDirBytes: 27,
      workDirCount: 3,
      exportCount: 4,
      exportStaleCount: 1,
      exportKeepPerKind: 2,
    })
    // The stale export has a 900-byte draft plus its marker. The other three have 100 bytes each
    // plus small markers, which stays below 900.
    expect(usage.exportStaleBytes).toBeGreaterThan(900)
    expect(usage.exportBytes - usage.exportStaleBytes).toBeLessThan(900)
    expect(usage.workRoots.map(({ label, bytes, count }) => [label, bytes, count])).toEqual([
      ['작업 폴더', 20, 2],
      ['예전 작업 폴더(Kestrelby)', 7, 1],
      ['예전 자리(marlo)', 0, 0],
    ])
  })

  it('does not take an unplugged drive for an empty one', async () => {
    expect(await storage.storageGetUsage(desk.call)).not.toHaveProperty('silentRoots')
    // With Documents itself gone, the current root has no place to be made in, so it is reported
    // as silent. A missing Tallowin folder alone would not be, since the first work creates it.
    renameSync(place('Documents'), place('unplugged'))
    expect(await storage.storageGetUsage(desk.call)).toMatchObject({ workDirCount: 0, silentRoots: [root()] })
    await expect(storage.storageOpenFolder(desk.call, 'workdirs')).rejects.toThrow('응답하지 않아요')
  })

  it('is one measurement for all who ask at once', async () => {
    const asked = await Promise.all([1, 2, 3].map(() => storage.storageGetUsage(desk.call)))
    expect(asked[2]).toEqual(asked[0])
    // One log line for three callers shows that they shared a measurement. The later call measures
    // again, so a finished result is not kept.
    expect(logged.filter((message) => message === '[storage] usage')).toHaveLength(1)
    await storage.storageGetUsage(desk.call)
    expect(logged.filter((message) => message === '[storage] usage')).toHaveLength(2)
  })

  it('names a drive that does not answer, and waits for it only until it does', async () => {
    const { promise, resolve } = Promise.withResolvers<string>()
    // The order of the keys matters, because the first root is the current one. The second and
    // third have the same real path, so only the first of them is listed.
    const answers: Record<string, Promise<string>> = {
      '/net/Tallowin': promise,
      '/a/Tallowin': Promise.resolve('/a/Tallowin'),
      '/link/Tallowin': Promise.resolve('/a/Tallowin'),
    }
    const roots = new ReachableRoots({
      system: 'linux',
      timers: desk.platform.timers,
      log,
      allWorkRoots: () => [...Object.keys(answers), '/gone'],
      // The ENOENT code makes /gone a missing root and not a silent one. As it is not the current
      // root, it appears in neither list.
      realPathOf: (path) => answers[path] ?? Promise.reject(Object.assign(new Error('gone'), { code: 'ENOENT' })),
    })
    const first = roots.reachableWorkRoots()
    // Matches the time limit of a probe. The promise for the network root is still open, so the
    // limit decides.
    await desk.platform.timers.advance(3_000)
    expect(await first).toEqual({
      current: '/net/Tallowin',
      currentReachable: false,
      others: ['/a/Tallowin'],
      silent: ['/net/Tallowin'],
    })
    // The clock is not moved here. The root is remembered as slow and answers silent at once,
    // where a new probe would wait for its timer.
    expect(await roots.reachableWorkRoots()).toEqual(await first)
    resolve('/net/Tallowin')
    // The root is forgotten as slow in promise callbacks that run after resolve, so they need a
    // turn before the next question.
    await setImmediate()
    expect(await roots.reachableWorkRoots()).toMatchObject({ currentReachable: true, silent: [] })
  })
})

describe('a clear', () => {
  it('empties caches and models, and leaves their folders', async () => {
    // The 5 bytes of the page cache are cleared along with the 10 of the film, which gives 15.
    desk.platform.script.webCacheSize = 5
    file(10, '.kestrelby', 'source_cache', 'a', 'b.mp4')
    expect(await storage.storageClear(desk.call, 'cache')).toMatchObject({
      ok: true,
      clearedBytes: 15,
      usage: { cacheBytes: 0 },
    })
    expect(readdirSync(place('.kestrelby', 'source_cache'))).toEqual([])
  })

  it('leaves a folder that the user has linked to another drive, and says where it leads', async () => {
    file(10, 'large drive', 'cache', 'film.mp4')
    file(10, '.kestrelby', 'fp-cache', 'x')
    // The junction type matters only on Windows, where it links a folder without special rights.
    // Other systems ignore it.
    symlinkSync(place('large drive', 'cache'), place('.kestrelby', 'source_cache'), 'junction')
    const linked = place('.kestrelby', 'source_cache')
    // The 10 cleared bytes are those of fp-cache. The linked folder makes the result not ok, and
    // is named both by its own path and by the one it leads to.
    expect(await storage.storageClear(desk.call, 'cache')).toMatchObject({
      ok: false,
      clearedBytes: 10,
      failedPaths: [linked],
      linkedPaths: [place('large drive', 'cache')],
    })
    expect(readdirSync(linked)).toEqual(['film.mp4'])
    expect(lstatSync(linked).isSymbolicLink()).toBe(true)
  })

  it('removes only our own exports, and keeps the newest when asked to', async () => {
    // These markers name no kind, so they count as capcut. Days 3 and 2 are the newest two, which
    // leaves day 1 as stale.
    for (const day of [1, 2, 3]) exported(`capcut/${day}`, { createdAt: `2026-01-0${day}` })
    file(1, 'Documents', 'Tallowin', 'export', 'capcut', 'not ours', 'x')
    await storage.storageClear(desk.call, 'exports', 'stale')
    expect(readdirSync(root('export', 'capcut'))).toEqual(['2', '3', 'not ours'])
    await storage.storageClear(desk.call, 'exports')
    expect(readdirSync(root('export', 'capcut'))).toEqual(['not ours'])
  })

  it('takes cleared projects off the lists, and keeps those that could not be removed', async () => {
    const owner = desk.projects.owner()
    for (const id of ['project-1', 'project-2']) {
      project(id)
      // Each project gets a manifest in its folder and, below, an entry in the recent list. The
      // clear has to take away both, or the list would still name folders that are gone.
      await desk.projects.manifests.createProjectManifest(root('workspace', id), 'zorrow', { projectId: id })
    }
    for (const id of ['project-1', 'project-2']) {
      const loc = { root: 'workspace', rel: id } as const
      const entry = recentEntryFromManifest(
        { projectId: id },
        'zorrow',
        { loc, folder: root('workspace', id) },
        '2026-01-01',
      )
      await desk.projects.recent.upsertRecentEntry(owner, entry)
    }
    expect(await storage.storageClear(desk.call, 'workdirs')).toMatchObject({
      ok: true,
      failedPaths: [],
      usage: { workDirCount: 0 },
    })
    expect(readdirSync(root('workspace'))).toEqual([])
    expect((await desk.projects.recent.readRecentIndex(owner ?? ''))?.entries).toEqual([])
    // The lock that a clear holds on all work folders must be given back, or no project could
    // start afterwards.
    expect(desk.projects.locks.isClearingWorkFolders()).toBe(false)
  })

  it('touches nothing while work is under way', async () => {
    project('p1')
    heavyJobs = 1
    expect(await storage.storageClear(desk.call, 'workdirs')).toMatchObject({
      ok: false,
      reason: 'busy',
      usage: { busy: true },
    })
    // Set back to 0 so that the second refusal can come only from the project lock.
    heavyJobs = 0
    // Shopping projects are in no list, but they have folders like all others.
    const lock = desk.projects.locks.acquireProjectLock(root('workspace', 'p1'), {
      op: 'export',
      member: 'shoppd',
      owner: null,
      runToken: 'r1',
    })
    expect(await storage.storageClear(desk.call, 'workdirs')).toMatchObject({ ok: false, reason: 'busy' })
    expect(existsSync(root('workspace', 'p1', 'film.mp4'))).toBe(true)
    // The check narrows the type, as only a granted lock has a release.
    if (lock.ok) lock.release()
  })

  it('lets no job begin from its first moment on, and spares what a runner job may use', async () => {
    project('p1')
    project('p2')
    // Not awaited on purpose: the test has to act while the clear is still under way.
    const clearing = storage.storageClear(desk.call, 'workdirs')
    await Promise.resolve()
    const lock = { op: 'execute', member: 'marlo', owner: null, runToken: 'r1' } as const
    expect(desk.projects.locks.acquireProjectLock(root('workspace', 'p1'), lock)).toEqual({
      ok: false,
      reason: 'clearing',
    })
    // The runner becomes busy after the clear has begun. The clear must notice that before it
    // removes anything, hence 0 bytes and both folders still in place.
    heavyJobs = 1
    expect(await clearing).toMatchObject({ ok: false, clearedBytes: 0 })
    expect(readdirSync(root('workspace'))).toEqual(['p1', 'p2'])
    // Folders spared this way are not recorded as failed, and the same lock that was refused
    // during the clear is granted now.
    expect(desk.projects.folderCheck.failedClearFolders).toEqual([])
    expect(desk.projects.locks.acquireProjectLock(root('workspace', 'p1'), lock)).toMatchObject({ ok: true })
  })
})

it('opens the folder of a kind of data, once there is one', async () => {
  await expect(storage.storageOpenFolder(desk.call, 'exports')).rejects.toThrow('아직 이 폴더가 없어요')
  mkdirSync(root('export'), { recursive: true })
  await storage.storageOpenFolder(desk.call, 'exports')
  // A single call shows that the first attempt was refused before it reached the shell.
  expect(desk.platform.callsTo('shell.openPath')).toEqual([[root('export')]])
  // The shell reports a failure as text and does not throw, so the operation has to turn that text
  // into an error.
  desk.platform.script.openPathAnswer = '열 수 없음'
  await expect(storage.storageOpenFolder(desk.call, 'exports')).rejects.toThrow('열 수 없음')
})
