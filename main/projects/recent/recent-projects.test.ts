/*
 * Runs the recent projects code against real files in a fresh temporary home, with a recorded
 * platform supplying the clock and the system. Entries go in through the index, are read back from
 * memory or, after a simulated restart, from disk, and then feed the folder checks, the cards and
 * the purge of cleared folders. The account key, the places and the index are also tried directly
 * with bad or moved input. Because an index stays in memory once read, a test that alters its file
 * by hand must do so before the first read or start again.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, parseJson, recordOf } from '../../../common/json-fields.ts'
import type { ProjectsChangedEvent } from '../../../common/projects/recent-card.ts'
import { silentLog as log } from '../../app-core/core-for-tests.ts'
import { createJsonStore } from '../../files/json-store.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../../platform/recorded-platform.ts'
import { manifestPath } from '../manifest/manifest-file.ts'
import { WorkFolders } from '../work-root/work-folders.ts'
import { WorkRootStore } from '../work-root/work-root-store.ts'
import { accountKeyForEmail, accountOwnerKey } from './account-key.ts'
import { prepareClearedFolderPurge } from './cleared-folder-purge.ts'
import { RecentFolderCheck } from './folder-check.ts'
import { ProjectPlaces } from './project-places.ts'
import { listRecentCards } from './recent-cards.ts'
import { normalizeRecentEntry, type RecentEntry, recentEntryFromManifest } from './recent-entry.ts'
import { RecentIndexes } from './recent-index.ts'

/**
 * The key is part of the index file's name, so the fixtures that write that file by hand and the
 * index under test must use the same one.
 */
const owner = accountKeyForEmail('kim@example.com')

let home: string
let platform: RecordedPlatform
let workspace: string
let places: ProjectPlaces
let indexes: RecentIndexes
let check: RecentFolderCheck
let events: ProjectsChangedEvent[]
let toasts: string[]
/**
 * A function, because home gets a new value before each test.
 */
const indexFolder = () => join(home, 'recent-projects')
const indexFile = () => join(indexFolder(), `acct-${owner}.json`)

beforeEach(() => {
  // The temporary folder may be reached through a symbolic link, as on macOS. Resolving it first
  // keeps path comparisons from failing over two spellings of one folder.
  home = realpathSync(mkdtempSync(join(tmpdir(), 'recent-')))
  platform = createRecordedPlatform({ folder: home })
  const roots = new WorkRootStore({ platform, log, writeRegistry: null })
  const folders = new WorkFolders({ platform, log, roots })
  workspace = folders.defaultWorkspaceDir()
  mkdirSync(workspace, { recursive: true })
  places = new ProjectPlaces({ system: platform.system.id, folders, roots })
  check = new RecentFolderCheck({ system: platform.system.id, timers: platform.timers, places })
  startAgain()
})
afterEach(() => rmSync(home, { recursive: true, force: true }))

/** A new run of the application over the same files. */
function startAgain(): void {
  // The new RecentIndexes has an empty map, so its first read goes to the file; whatever was
  // changed only in memory is gone. Places and check are not renewed and carry their state across
  // the restart.
  events = []
  toasts = []
  indexes = new RecentIndexes({
    system: platform.system.id,
    folder: indexFolder(),
    json: createJsonStore(),
    places,
    log,
    now: platform.timers.now,
    // The variable is looked up at each call, so events land in the array that the current run
    // began with.
    onChanged: (event) => events.push(event),
    showToast: ({ text }) => toasts.push(text),
  })
}

/**
 * Days past the month's end roll over: day(32) is 1 February 2026, and day(0) is 31 December 2025.
 * The long index below relies on this for its 2,000 different dates.
 */
const day = (date: number) => new Date(Date.UTC(2026, 0, date)).toISOString()
/**
 * With nothing but an id in the manifest, the title falls back to the folder's name, the status to
 * "stopped", and both createdAt and updatedAt to day(1).
 */
function entry(projectId: string, changes: Partial<RecentEntry> = {}): RecentEntry {
  const place = {
    loc: { root: 'workspace', rel: `marlo/${projectId}` },
    folder: join(workspace, 'marlo', projectId),
  } as const
  // The changes go in last and unchecked, so a test can build entries that normalizing would
  // refuse. Whoever changes the member must change the kind as well, or the upsert answers
  // "bad_entry".
  return { ...recentEntryFromManifest({ projectId }, 'marlo', place, day(1)), ...changes }
}
const add = (projectId: string, changes: Partial<RecentEntry> = {}) =>
  indexes.upsertRecentEntry(owner, entry(projectId, changes))
/**
 * Gives ids in stored order, front first, and undefined when the index can't be read.
 */
const listed = async () => (await indexes.readRecentIndex(owner))?.entries.map(({ projectId }) => projectId)
const storedIndex = () => recordOf(parseJson(readFileSync(indexFile(), 'utf8')))
/**
 * Writes on a single line, unlike the indented form that rescuedEntries looks for. Entries written
 * this way can't be rescued one by one if the text is damaged.
 */
const writeIndex = (document: JsonRecord) => {
  mkdirSync(indexFolder(), { recursive: true })
  writeFileSync(indexFile(), JSON.stringify(document))
}
/**
 * An empty manifest is enough, since the folder check asks for its presence and is content with
 * "{}".
 */
const makeProject = (projectId: string) => {
  const folder = join(workspace, 'marlo', projectId)
  mkdirSync(join(folder, '.tlw'), { recursive: true })
  writeFileSync(manifestPath(folder), '{}')
  return folder
}

it('names an account by its address, however that is written', () => {
  expect(accountKeyForEmail('  Kim@Example.COM ')).toBe(owner)
  // indexFilePattern accepts exactly this form; a key of another shape would give a file that
  // accountKeyOfFile doesn't recognize.
  expect(owner).toMatch(/^[0-9a-f]{24}$/)
  // An account whose status is "invalid" keeps its list, while "update_required" or a blank
  // address yields no key, which the index treats as signed out.
  expect(accountOwnerKey({ status: 'invalid', email: 'kim@example.com' })).toBe(owner)
  expect(accountOwnerKey({ status: 'update_required', email: 'kim@example.com' })).toBeNull()
  expect(accountOwnerKey({ status: 'valid', email: '  ' })).toBeNull()
})

describe('the index', () => {
  it('keeps six projects of a member, the latest used ones', async () => {
    await add('undated', { updatedAt: 'some day' })
    await add('other', { member: 'kembo', kind: 'chatpd' })
    // Before p7 comes, the member has undated and p2 to p6. That makes 6 + 1 - 6 = 1 too many, and
    // p2 goes as the oldest with a known time. The entry of the other member doesn't count, and
    // undated stays because its time can't be read.
    for (const date of [2, 3, 4, 5, 6, 7]) await add(`p${date}`, { updatedAt: day(date) })
    expect(await listed()).toEqual(['p7', 'p6', 'p5', 'p4', 'p3', 'other', 'undated'])
    // Opening p3 changes memory alone, but makes it newer than p4, so p4 is the one to give way
    // next. The write for p8 then carries the change to the file.
    await indexes.touchRecentEntry(owner, 'p3')
    // Dated before the others and still kept: the entry being added is no candidate for removal.
    await add('p8', { updatedAt: day(1) })
    startAgain()
    expect(await listed()).toEqual(['p8', 'p7', 'p6', 'p5', 'p3', 'other', 'undated'])
  })

  it('keeps the later time of opening when a project is written anew', async () => {
    await add('p1', { lastOpenedAt: day(9) })
    // Every other field comes from the new entry, but laterTime compares both openings, so day(3)
    // can't push day(9) back.
    await add('p1', { lastOpenedAt: day(3), title: '새 제목' })
    expect(await indexes.findRecentEntry(owner, 'p1')).toMatchObject({ lastOpenedAt: day(9), title: '새 제목' })
  })

  it('loses nothing when its first users come at once', async () => {
    // All three calls find no index in memory and share one read. With a read each, they would
    // hold separate lists, and the last write would drop the others' entries. Five projects in
    // total stay below the limit of six.
    await Promise.all(['a', 'b', 'c'].map((projectId) => add(projectId)))
    startAgain()
    await Promise.all(['d', 'e'].map((projectId) => add(projectId)))
    startAgain()
    expect((await listed())?.sort()).toEqual(['a', 'b', 'c', 'd', 'e'])
  })

  it('never writes over the index of a newer application, nor over one it can not read', async () => {
    // A higher v makes the index look empty and locks it; in the next case only minWriter is
    // higher, so the entries can be listed but not written.
    writeIndex({ v: 2, entries: [entry('p1')] })
    expect(await add('p2')).toMatchObject({ ok: false, code: 'locked' })
    expect(await indexes.findRecentEntry(owner, 'p1')).toBeNull()

    startAgain()
    writeIndex({ v: 1, minWriter: 2, entries: [entry('p1')] })
    expect(await add('p2')).toMatchObject({ code: 'locked' })
    expect(await listed()).toEqual(['p1'])

    startAgain()
    rmSync(indexFile())
    // A folder in the file's place makes reading fail although the path exists, which must not be
    // taken for a missing, empty index.
    mkdirSync(indexFile())
    expect(await add('p2')).toMatchObject({ code: 'unreadable' })
    // Nobody may conclude that the video has no script yet.
    await expect(indexes.findRecentByVideo(owner, 'marlo', 'abcdefghijk')).rejects.toThrow('읽지 못했어요')
    rmSync(indexFile(), { recursive: true })
    // No restart is needed here: a failed read isn't kept in memory, so the next call tries the
    // file again.
    expect(await add('p2')).toEqual({ ok: true })
  })

  it('sets a damaged file aside and goes on from its older copy', async () => {
    // This parses as JSON, but v is a string, so the index is marked for quarantine without a
    // rescue. The next write moves the file aside.
    writeIndex({ v: '1', entries: [] })
    expect(await add('p1')).toEqual({ ok: true })
    expect(readdirSync(indexFolder()).filter((name) => name.includes('.corrupt-'))).toHaveLength(1)
    // The copy takes its header from the stored index, so this has to run before the next line
    // damages that file.
    writeFileSync(`${indexFile()}.old-1`, JSON.stringify({ ...storedIndex(), entries: [entry('from-copy')] }))
    writeFileSync(indexFile(), '{"v":1,')
    startAgain()
    await add('p2')
    expect(await listed()).toEqual(['p2', 'from-copy'])
  })

  it('keeps what can be read of a list that was cut off, and says so once', async () => {
    // New entries go to the front, so the file holds p2, p1, lost, and the cut at the end hits
    // lost.
    for (const project of ['lost', 'p1', 'p2']) await add(project)
    // With an older copy at hand, the lost entry would come back from there, and the test would
    // not show what the damaged text alone yields.
    for (const name of readdirSync(indexFolder())) if (name.includes('.old-')) rmSync(join(indexFolder(), name))
    writeFileSync(indexFile(), readFileSync(indexFile(), 'utf8').slice(0, -200))
    startAgain()
    expect(await listed()).toEqual(['p2', 'p1'])
    expect(toasts).toEqual([expect.stringContaining(`acct-${owner}.json`)])
    // The rescue has already written a sound file, so this run reads it normally and shows no
    // toast.
    startAgain()
    expect([await listed(), toasts]).toEqual([['p2', 'p1'], []])
  })

  it('answers nobody before a damaged list is in order again', async () => {
    await indexes.upsertRecentEntry(owner, entry('one'))
    writeFileSync(indexFile(), readFileSync(indexFile(), 'utf8').slice(0, -4))
    startAgain()
    let isRead = false
    const first = indexes.readRecentIndex(owner).finally(() => {
      isRead = true
    })
    const found: Promise<RecentEntry | null>[] = []
    while (!isRead) {
      // Asks once per turn of the event loop, so that some questions fall into the middle of the
      // rescue. Waiting on setImmediate lets the file operations proceed; a loop over settled
      // promises would starve them.
      found.push(indexes.findRecentEntry(owner, 'one'))
      await setImmediate()
    }
    await first
    expect(await Promise.all(found)).not.toContain(null)
  })

  it('drops entries that would lead elsewhere', () => {
    const loc = (rel: string) => normalizeRecentEntry({ ...entry('p'), loc: { root: 'workspace', rel } })
    // In turn: a step upwards, an empty name, five levels where four are allowed, a backslash, a
    // colon, the folder itself, and nothing at all.
    expect(['../p', 'a//b', 'a/b/c/d/e', 'a\\b', 'c:', '.', ''].map(loc)).toEqual(Array(7).fill(null))
    expect(loc('marlo/한글 이름')).not.toBeNull()
    expect(normalizeRecentEntry({ ...entry('p'), kind: 'issue' })).toBeNull()
    expect(normalizeRecentEntry({ ...entry('p'), origin: { type: 'found' } })).toBeNull()
    // Fields that merely describe the project fall back instead of costing the entry: 41
    // characters exceed the stage's limit of 40.
    expect(normalizeRecentEntry({ ...entry('p'), stage: 'x'.repeat(41), status: 'odd' })).toMatchObject({
      stage: '',
      status: 'stopped',
    })
  })

  it('forgets a project, tells of it, and finds others by video and bundle', async () => {
    await add('p1', { videoId: 'abcdefghijk' })
    await add('p2', { videoId: 'abcdefghijk', updatedAt: day(2), origin: { type: 'imported', at: '', bundleId: 'b1' } })
    const found = await indexes.findRecentByVideo(owner, 'marlo', 'abcdefghijk')
    expect(found.map(({ projectId }) => projectId)).toEqual(['p2', 'p1'])
    expect(await indexes.findImportedByBundle(owner, 'b1')).toMatchObject({ projectId: 'p2' })
    expect(await indexes.isImportedProjectFolder(owner, join(workspace, 'marlo', 'p2'))).toBe(true)
    expect(await indexes.isImportedProjectFolder(owner, join(workspace, 'marlo', 'p1'))).toBe(false)
    // Forgetting what isn't listed succeeds without a write or an event.
    expect(await indexes.forgetRecentEntry(owner, 'unknown')).toEqual({ ok: true })
    expect(events).toEqual([])
    await indexes.forgetRecentEntry(owner, 'p1')
    expect(events).toEqual([{ reason: 'forget', projectId: 'p1' }])
    expect(await indexes.findRecentEntry(owner, 'p1')).toBeNull()
    expect(await indexes.forgetRecentEntry(null, 'p2')).toMatchObject({ code: 'signed_out' })
  })
})

describe('places', () => {
  it('are written relative to the default workspace, and resolve from there', () => {
    const folder = makeProject('p1')
    const loc = places.locateProjectFolder(folder)
    expect(loc).toEqual({ root: 'workspace', rel: 'marlo/p1' })
    expect(loc && places.resolveRecentLocation(loc)).toBe(folder)
    const elsewhere = resolve('/media/disk/x')
    expect(places.locateProjectFolder(elsewhere)).toEqual({ root: 'abs', path: elsewhere })
    // The workspace itself would leave an empty relative path, which isWorkspaceRelative refuses.
    expect(places.locateProjectFolder(workspace)).toMatchObject({ root: 'abs' })
    expect(places.memberFolderCandidates('kembo')).toEqual([
      join(workspace, 'marlo'),
      join(workspace, 'marlo_received'),
    ])
    expect(places.memberFolder('zorrow')).toBe(workspace)
  })

  it('are found again after the whole work folder has moved, and cleared there', async () => {
    const folder = makeProject('p1')
    await add('p1')
    const unplugged = join(home, '외장')
    // This path doesn't exist at any point in the test. The entry has to survive the purge at the
    // end, because absence alone doesn't mean that a project was cleared.
    await add('p2', { loc: { root: 'abs', path: join(unplugged, 'workspace', 'marlo', 'p2') } })
    const newRoot = join(home, '새 드라이브', 'Tallowin')
    mkdirSync(newRoot, { recursive: true })
    renameSync(workspace, join(newRoot, 'workspace'))
    const { system } = platform
    const folders = { workspaceDir: () => join(newRoot, 'workspace'), defaultWorkspaceDir: () => workspace }
    const movedPlaces = new ProjectPlaces({
      system: system.id,
      folders: { ...folders, knowsDefaultWorkspace: () => true },
      roots: { knownRoots: () => [newRoot, unplugged] },
    })
    const movedCheck = new RecentFolderCheck({ system: system.id, timers: platform.timers, places: movedPlaces })
    expect([await check.checkRecentFolder(entry('p1')), await movedCheck.checkRecentFolder(entry('p1'))]).toEqual([
      'root_missing',
      'ok',
    ])
    const found = movedPlaces.resolveRecentLocation(entry('p1').loc)
    expect([found, folder]).toEqual([join(newRoot, 'workspace', 'marlo', 'p1'), join(workspace, 'marlo', 'p1')])

    // Back again, while the application still knows the way to the other place.
    renameSync(join(newRoot, 'workspace'), workspace)
    // The synchronous resolve on the next line follows a check that has just looked at the disk,
    // as it does after the first move.
    expect(await movedCheck.checkRecentFolder(entry('p1'))).toBe('ok')
    expect(movedPlaces.resolveRecentLocation(entry('p1').loc)).toBe(folder)
    renameSync(workspace, join(newRoot, 'workspace'))
    expect(await movedPlaces.findFolder(entry('p1').loc)).toBe(found)

    const target = join(newRoot, 'workspace')
    renameSync(target, workspace)
    expect(await movedCheck.checkRecentFolder(entry('p1'))).toBe('ok')
    renameSync(workspace, target)
    await movedCheck.checkRecentFolder(entry('p1'))

    const parts = { system: system.id, folder: indexFolder(), indexes, places: movedPlaces, check: movedCheck, log }
    // Prepared while the folder still exists, and carried out after it has been deleted.
    const purge = await prepareClearedFolderPurge([target], { ...parts, onChanged: (event) => events.push(event) })
    rmSync(target, { recursive: true })
    await purge([])
    expect(await listed()).toEqual(['p2'])
  })

  it('are on a drive that was unplugged when the whole chosen work folder is away', async () => {
    const drive = join(home, '외장', 'Tallowin')
    const folder = join(drive, 'workspace', 'p9')
    const onDrive = new ProjectPlaces({
      system: platform.system.id,
      folders: {
        workspaceDir: () => join(drive, 'workspace'),
        defaultWorkspaceDir: () => workspace,
        knowsDefaultWorkspace: () => true,
      },
      roots: { knownRoots: () => [drive] },
    })
    const look = () =>
      new RecentFolderCheck({ system: platform.system.id, timers: platform.timers, places: onDrive }).checkRecentFolder(
        {
          kind: 'plotpd',
          minReader: 1,
          loc: { root: 'abs', path: folder },
        },
      )
    // As the whole workspace is absent, nothing can be said about the project; once the workspace
    // exists without p9, the project itself is missing.
    expect(await look()).toBe('root_missing')
    mkdirSync(join(drive, 'workspace'), { recursive: true })
    expect(await look()).toBe('missing')
  })

  it('are checked down to the manifest', async () => {
    const folder = makeProject('p1')
    const look = () => check.checkRecentFolder(entry('p1'))
    expect(await look()).toBe('ok')
    rmSync(manifestPath(folder))
    expect(await look()).toBe('no_manifest')
    writeFileSync(`${manifestPath(folder)}.old-5`, '{}')
    expect(await look()).toBe('ok')
    // The project lies below the listed folder and counts as unreadable, although its files are
    // intact.
    check.failedClearFolders = [canonicalPathKey(workspace)]
    expect(await look()).toBe('unreadable')
    check.failedClearFolders = []
    rmSync(folder, { recursive: true })
    expect(await look()).toBe('missing')
    rmSync(workspace, { recursive: true })
    expect(await look()).toBe('root_missing')
    // The workspace is gone by now, yet the answer is "newer": the version an entry demands takes
    // precedence over the state of its folder.
    expect(await check.checkRecentFolder(entry('p1', { minReader: 2 }))).toBe('newer')
  })
})

describe('the cards of a tab', () => {
  const list = (tab: string, over: Pick<RecentFolderCheck, 'checkRecentFolderRaced'> = check) =>
    listRecentCards(tab, { indexes, check: over, owner: () => owner, log, now: platform.timers.now })

  it('are the two newest, with what became of their folders', async () => {
    makeProject('p3')
    for (const date of [1, 2, 3]) await add(`p${date}`, { updatedAt: day(date) })
    expect(await list('longform')).toMatchObject([
      { projectId: 'p3', check: 'ok', missingSince: null },
      { projectId: 'p2', check: 'missing', missingSince: new Date(platform.timers.now()).toISOString() },
    ])
    makeProject('p2')
    expect((await list('longform'))[1]).toMatchObject({ check: 'ok', missingSince: null })
    expect(await list('no such tab')).toEqual([])
  })

  it('are not none when the list can’t be read', async () => {
    mkdirSync(indexFile(), { recursive: true })
    await expect(list('longform')).rejects.toThrow('지금 읽지 못했어요')
    rmSync(indexFile(), { recursive: true })
    // The index is unlocked for nobody and looks empty, so without an error the tab would claim
    // that there are no projects.
    writeIndex({ v: 2, entries: [] })
    await expect(list('longform')).rejects.toThrow('새 버전에서')
  })

  it('do not wait for a drive that sleeps', async () => {
    await add('p1')
    let wake = () => {}
    const sleeping = new Promise<void>((resolve) => {
      wake = resolve
    })
    const slow = new RecentFolderCheck({ system: platform.system.id, timers: platform.timers, places })
    slow.checkRecentFolder = async () => {
      await sleeping
      return 'ok'
    }
    const first = list('longform', slow)
    // The list was requested without awaiting it, because its time limit passes only when this
    // clock is advanced.
    await platform.timers.advance(2_000)
    expect(await first).toMatchObject([{ check: 'checking' }])
    wake()
    expect(await list('longform', slow)).toMatchObject([{ check: 'ok' }])
  })

  it('come at once from a long index', async () => {
    const index = await indexes.readRecentIndex(owner)
    if (!index) throw new Error('no index')
    makeProject('p1')
    // Set directly in memory, past the limit of six and without a write. The dates ascend, so the
    // two newest entries are at the very end.
    index.entries = Array.from({ length: 2_000 }, (_, at) => entry('p1', { updatedAt: day(at) }))
    // A first round keeps one-time costs out of the measurement.
    await list('longform')
    const started = process.threadCpuUsage()
    expect(await list('longform')).toHaveLength(2)
    // In microseconds, so 50 ms. Processor time of this thread leaves out waiting for the disk.
    expect(process.threadCpuUsage(started).user).toBeLessThan(50_000)
  })
})

it('takes cleared projects off every list, and only those whose folders are gone', async () => {
  const [cleared, stuck] = [makeProject('cleared'), makeProject('stuck')]
  await add('cleared')
  await add('stuck')
  // Its folder doesn't exist either, but it isn't among the cleared ones and must stay listed.
  await add('elsewhere', { loc: { root: 'abs', path: '/media/disk/x' } })
  const other = accountKeyForEmail('lee@example.com')
  // A second account lists the same folder, though nobody has it open; the purge has to reach that
  // index too.
  await indexes.upsertRecentEntry(other, entry('cleared'))
  const onChanged = (event: ProjectsChangedEvent) => events.push(event)
  const parts = { system: platform.system.id, folder: indexFolder(), indexes, places, check, log, onChanged } as const
  const purge = await prepareClearedFolderPurge([cleared, stuck], parts)
  rmSync(cleared, { recursive: true })
  await purge([stuck])
  startAgain()
  expect((await listed())?.sort()).toEqual(['elsewhere', 'stuck'])
  expect((await indexes.readRecentIndex(other))?.entries).toEqual([])
  // The folder is whole, but its clearing failed, and the check shared with the purge reports that
  // even after the restart.
  expect(await check.checkRecentFolder(entry('stuck'))).toBe('unreadable')
})
