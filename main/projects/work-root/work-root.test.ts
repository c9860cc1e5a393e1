/*
 * Tests the work root from its stored record to the folders made below it, with real files in a
 * temporary folder that is new for each test. The recorded platform supplies the folders, the
 * answers of the dialog and a clock that moves only when told to. Tests write the record before
 * opening a store and read it back afterwards, so they check what would survive a restart as well
 * as the state in memory. The tables and short cases at the end give Windows and macOS paths to
 * plain functions, which take the system as an argument.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { parseJson } from '../../../common/json-fields.ts'
import { callForTests as call, silentLog as log } from '../../app-core/core-for-tests.ts'
import type { SystemId } from '../../platform/platform.ts'
import { createRecordedPlatform, type RecordedPlatform } from '../../platform/recorded-platform.ts'
import { cloudSyncProvider } from './cloud-folders.ts'
import { createUniqueWorkFolder } from './make-folder.ts'
import { registryValueName } from './registry-roots.ts'
import { WorkFolders } from './work-folders.ts'
import { validateWorkRootChoice, withAppFolderName, workRootOperations } from './work-root-choice.ts'
import { mergeKnownRoots, parseWorkRootRecord } from './work-root-record.ts'
import { defaultWorkRoot, WorkRootStore } from './work-root-store.ts'

/** Places of another time, written as this system does it. */
const oldRoot = resolve('/old/Tallowin')
/**
 * Its parent must not exist on the machine that runs the tests; `init` takes that for a missing
 * drive.
 */
const goneRoot = resolve('/media/gone/drive/Tallowin')

let folder: string
let record: string
let platform: RecordedPlatform
beforeEach(() => {
  // Resolved because the temporary folder can lie behind a link, as on macOS, and paths are
  // compared as text.
  folder = realpathSync(mkdtempSync(join(tmpdir(), 'work-root-')))
  platform = createRecordedPlatform({ folder })
  record = join(platform.system.folders.userData, 'work-root.json')
  mkdirSync(join(folder, 'Videos'))
})
afterEach(() => rmSync(folder, { recursive: true, force: true }))

/**
 * Without a registry writer the store skips that step, so `registered` stays as the record had it.
 */
const openStore = () => new WorkRootStore({ platform, log, writeRegistry: null })
/**
 * Text is written as it is, which allows a broken record; other values become JSON.
 */
const remember = (value: unknown) => {
  mkdirSync(platform.system.folders.userData, { recursive: true })
  writeFileSync(record, typeof value === 'string' ? value : JSON.stringify(value))
}
const remembered = (): unknown => parseJson(readFileSync(record, 'utf8'))
/**
 * A function, since `folder` changes with each test.
 */
const defaultRoot = () => join(folder, 'Documents', 'Tallowin')

/** Lets files work for real while the clock moves on. */
async function settle(work: Promise<unknown>): Promise<void> {
  let done = false
  work.finally(() => {
    done = true
  })
  // Each round lets pending file work finish, then moves the clock by 50 ms. The store's three
  // waits of 150, 500 and 1500 ms thus need at least 43 rounds.
  while (!done) {
    await new Promise(setImmediate)
    await platform.timers.advance(50)
  }
}

describe('the root in use', () => {
  it('is remembered with every earlier one, and what a newer version added', async () => {
    remember({ theme: 'later', v: 1, chosen: null, known: ['not/absolute', oldRoot], registered: [] })
    const store = openStore()
    await store.init()
    expect(await store.choose(join(folder, 'Videos', 'Tallowin'))).toBe(true)
    // The relative entry is dropped on reading, `init` adds the default root after the old one,
    // and `choose` puts the new root last as the newest.
    const known = [oldRoot, defaultRoot(), join(folder, 'Videos', 'Tallowin')]
    expect(remembered()).toEqual({ theme: 'later', v: 1, chosen: known[2], known, registered: [] })
    // A second store knows only what reached the disk.
    expect(openStore().root()).toBe(known[2])
    // Choosing the default root by its path is stored as null, the same as a reset.
    expect(await store.choose(defaultRoot())).toBe(true)
    expect(store.snapshot()).toMatchObject({ root: defaultRoot(), chosen: null })
  })

  it('is the default one while the chosen drive is away, without forgetting the choice', async () => {
    remember({ chosen: goneRoot, known: [] })
    const store = openStore()
    // Before `init` the recorded choice is taken as it stands; only the check at start-up finds
    // the drive gone.
    expect(store.root()).toBe(goneRoot)
    await store.init()
    expect(store.snapshot()).toMatchObject({ root: defaultRoot(), unavailable: goneRoot })
    // `init` has saved the record meanwhile to add the default root, and the choice had to come
    // through that.
    expect(remembered()).toMatchObject({ chosen: goneRoot })
  })

  it('survives a record that can not be read for a while', async () => {
    const chosen = join(folder, 'Videos', 'Tallowin')
    // A folder in the record's place makes reading fail with something other than `ENOENT`, so the
    // record counts as unread, not as absent.
    mkdirSync(record, { recursive: true })
    const store = openStore()
    await settle(store.init())
    expect(store.root()).toBe(defaultRoot())
    // `choose` reads once more, fails again and gives up rather than write over a record it
    // doesn't know.
    expect(await store.choose(null)).toBe(false)
    expect(readdirSync(record)).toEqual([])

    rmSync(record, { recursive: true })
    remember({ chosen, known: [oldRoot] })
    // Now the reading succeeds first, so the old root is kept. The default root is not in the list
    // because `init` could not remember it.
    expect(await store.choose(join(folder, 'Tallowin'))).toBe(true)
    expect(remembered()).toMatchObject({ known: [oldRoot, join(folder, 'Tallowin')] })
  })

  it('starts anew from a damaged record and keeps that beside it', () => {
    // Cut off in the middle, so it doesn't parse. The constructor alone makes the copy; no `init`
    // is needed.
    remember('{"chosen": "/vid')
    expect(openStore().root()).toBe(defaultRoot())
    expect(existsSync(`${record}.corrupt`)).toBe(true)
  })
})

describe('moving to another root', () => {
  // The store is shared by the folders and the operations, so a root set through the screen shows
  // in the paths at once.
  const openStorageScreen = (isBusy = () => false) => {
    const roots = openStore()
    const folders = new WorkFolders({ platform, log, roots })
    return { roots, folders, ...workRootOperations({ platform, log, roots, folders, isBusy }) }
  }

  it('takes only the folder that was picked and could be written', async () => {
    const { storagePickWorkRoot, storageSetWorkRoot, roots } = openStorageScreen()
    const root = join(folder, 'Videos', 'Tallowin')
    expect(await storageSetWorkRoot(call, { root })).toMatchObject({ ok: false })
    platform.script.openAnswers.push([join(folder, 'Videos')])
    expect(await storagePickWorkRoot(call)).toEqual({
      status: 'picked',
      root,
      synced: null,
      network: false,
      same: false,
    })
    // The write test made this folder and removed it again, since it wasn't there before.
    expect(existsSync(root)).toBe(false)
    // A wrong path is refused without using up the pick, which is why the next call succeeds.
    expect(await storageSetWorkRoot(call, { root: join(folder, 'elsewhere') })).toMatchObject({ ok: false })
    expect(await storageSetWorkRoot(call, { root })).toMatchObject({ ok: true, info: { root, chosen: true } })
    expect(await storageSetWorkRoot(call, { reset: true })).toMatchObject({ ok: true, info: { root: defaultRoot() } })
    expect(roots.root()).toBe(defaultRoot())
  })

  it('refuses folders of the application, places around known roots, and everything while something runs', async () => {
    let busy = false
    const { storagePickWorkRoot, storageSetWorkRoot } = openStorageScreen(() => busy)
    // In the order of the texts below: a folder of the application, a place inside the default
    // root, and a path that stays relative after the app folder name is added.
    const answers = [join(folder, 'data', 'x'), join(folder, 'Documents', 'Tallowin', 'inside'), 'relative']
    platform.script.openAnswers.push(...answers.map((answer) => [answer]))
    for (const text of ['앱이 쓰는 폴더', '이미 쓰던 Tallowin', '폴더 경로를 알 수 없어요']) {
      expect(await storagePickWorkRoot(call)).toMatchObject({
        status: 'refused',
        message: expect.stringContaining(text),
      })
    }
    // Even a reset, which needs no pick, is refused while something runs.
    busy = true
    expect(await storageSetWorkRoot(call, { reset: true })).toMatchObject({ ok: false })
  })

  it('makes job folders elsewhere when the work root refuses them, until another root is chosen', async () => {
    const { folders, storageSetWorkRoot } = openStorageScreen()
    mkdirSync(join(folder, 'Documents'))
    // A file in the place of the root makes `mkdir` fail, which sends the job to the fallback.
    writeFileSync(defaultRoot(), 'a file where the root should be')
    const legacy = join(folder, 'Kestrelby')
    // The space, the two Korean letters, both slashes and both dots each become an underscore:
    // seven in a row.
    expect(await folders.getDefaultWorkDir('job 한글/../1')).toBe(join(legacy, 'job_______1'))
    // With the fallback active, the export folders below the refused root are left out.
    expect(folders.exportDirParams('/jobs/a')).toEqual({ fallback_dir: join(legacy, 'a') })
    rmSync(defaultRoot())
    // Removing the obstacle is not enough: the fallback lasts until a root is set.
    await storageSetWorkRoot(call, { reset: true })
    expect(await folders.getDefaultWorkDir('')).toBe(join(defaultRoot(), 'workspace', 'job'))

    const earlier = join(folder, 'Videos', 'Tallowin')
    remember({ chosen: null, known: [earlier] })
    const again = openStorageScreen()
    // The default root is in use, yet the export goes beside the earlier root that holds the work
    // folder.
    expect(again.folders.exportDirFor('capcut', join(earlier, 'workspace', 'a'))).toBe(
      join(earlier, 'export', 'capcut'),
    )
    expect(again.folders.exportDirFor('premiere')).toBe(join(defaultRoot(), 'export', 'premiere'))
  })
})

describe('a new work folder', () => {
  it('is never given twice', async () => {
    // The calls run at the same time and may finish in any order, hence the sorting.
    const made = await Promise.all([1, 2, 3].map(() => createUniqueWorkFolder(folder, 'marlo/x', platform.timers)))
    expect(made.sort()).toEqual(['x', 'x_2', 'x_3'].map((name) => join(folder, 'marlo', name)))
    // With `x`, `x_2` and `x_3` from above, fifty names are now taken and the search gives up.
    for (let count = 4; count <= 50; count += 1) mkdirSync(join(folder, 'marlo', `x_${count}`))
    const target = join(folder, 'marlo', 'x')
    await expect(createUniqueWorkFolder(folder, 'marlo/x', platform.timers)).rejects.toMatchObject({
      code: 'EEXIST',
      message: `새 작업 폴더를 만들 수 없어요 — 같은 이름이 너무 많아요: ${target}`,
    })
  })

  // Five tries in all: after four refusals the fifth succeeds, and a fifth refusal is passed on.
  it.each([
    [4, 'made'],
    [5, 'EPERM'],
  ])('after %i refusals: %s', async (refusals, outcome) => {
    let tries = 0
    const makeFolder = async () => {
      tries += 1
      if (tries <= refusals) throw Object.assign(new Error('held'), { code: 'EPERM' })
    }
    // The failure becomes a plain value before `settle` sees it, so no rejection goes unhandled
    // while the clock moves.
    const made = createUniqueWorkFolder(folder, 'x', platform.timers, makeFolder).then(
      () => 'made',
      (error) => error.code,
    )
    await settle(made)
    expect(await made).toBe(outcome)
  })
})

it.each<[string, SystemId, string | null]>([
  ['C:\\Users\\u\\OneDrive\\Documents', 'win32', 'OneDrive'],
  ['C:\\Users\\u\\OneDrive - Studio\\Documents', 'win32', 'OneDrive'],
  ['C:\\Users\\u\\OneDriveBackup', 'win32', null],
  ['D:\\Company\\Shared\\a', 'win32', 'OneDrive'],
  ['D:\\Company\\Sharedfiles', 'win32', null],
  ['/Users/u/Library/CloudStorage/GoogleDrive-u@example.com/a', 'darwin', 'Google Drive'],
  ['/Users/u/Library/Mobile Documents/com~apple~CloudDocs', 'darwin', 'iCloud'],
  ['C:\\Users\\u\\Dropbox (Personal)\\a', 'win32', 'Dropbox'],
  ['G:\\내 드라이브\\영상', 'win32', 'Google Drive'],
  ['Dropbox/a', 'linux', null],
])('%s on %s is kept in step by %s', (path, id, provider) => {
  // The variable differs in case from the `D:\\Company` rows: letter case doesn't count, but
  // `Sharedfiles` is another folder and doesn't match.
  expect(cloudSyncProvider(path, { id, environment: { OneDriveCommercial: 'D:\\company\\shared' } })).toBe(provider)
})

it('keeps videos out of a Documents folder that Windows carries to the cloud', () => {
  const folders = { ...platform.system.folders, documents: 'C:\\Users\\u\\OneDrive\\Documents', home: 'C:\\Users\\u' }
  const windows = { id: 'win32', folders, environment: {} } as const
  expect(defaultWorkRoot(windows)).toEqual({ root: 'C:\\Users\\u\\Tallowin', syncedDocuments: 'OneDrive' })
})

it('names and judges places as Windows does', () => {
  expect(withAppFolderName('D:\\Video', 'win32')).toBe('D:\\Video\\Tallowin')
  expect(withAppFolderName('D:\\Video\\TALLOWIN', 'win32')).toBe('D:\\Video\\TALLOWIN')
  // A known root in other letter case is the same place, so it may be chosen again.
  expect(validateWorkRootChoice('d:\\work\\tallowin', ['D:\\Work\\Tallowin'], [], 'win32')).toBeNull()
  expect(registryValueName('D:\\Video\\Tallowin')).toBe('rf2b5ca54f911')
})

it('keeps the sixteen newest roots', () => {
  const roots = Array.from({ length: 40 }, (_, index) => `/r${index}`)
  // Reading keeps the last 32 of 40, from `/r8` on; the known roots are then cut to 16, from
  // `/r24` on.
  expect(parseWorkRootRecord({ known: roots, registered: roots }, 'linux')).toMatchObject({
    known: roots.slice(24),
    registered: roots.slice(8),
  })
  // `/r24` moves to the end and `/new` follows, which makes 17, so the oldest one left, `/r25`,
  // drops out.
  const merged = mergeKnownRoots(roots.slice(24), ['/r24', '/new'], { move: true, system: 'linux' })
  expect(merged).toEqual([...roots.slice(26), '/r24', '/new'])
})
