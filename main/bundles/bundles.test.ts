/*
 * Drives exports and imports through the operations that the page calls, with real archives on
 * disk and a runner in a process of its own. One runner serves the whole file, while each test
 * begins with a new desk and one finished project. Dialog answers are queued before the operation
 * that uses them, and faults reach the runner through a file. To look at a moment in the middle, a
 * test holds back one method of the runner or lets it stall, polls for a lock or a journal entry,
 * and then goes on.
 */
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, parseJson, recordOf } from '../../common/json-fields.ts'
import type { BundleChoice, BundleInspection } from '../../common/projects/project-bundle.ts'
import { readZipDirectory, readZipText, writeZip, type ZipSource } from '../../stand-ins/runner/documents/zip.ts'
import { Work } from '../../stand-ins/runner/work.ts'
import type { PageEvents, Runner } from '../app-core/core.ts'
import { canonicalPathKey } from '../files/local-paths.ts'
import { RecordedWindow } from '../platform/recorded-window.ts'
import { manifestPath } from '../projects/manifest/manifest-file.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects/projects-for-tests.ts'
import { openBundles, startTestRunner } from './bundles-for-tests.ts'

const shared = mkdtempSync(join(tmpdir(), 'bundles-'))
const faultsFile = join(shared, 'faults.json')
/**
 * The runner is told the path of this file at its start, so a test can change how a process that
 * is already running behaves. The empty object written before each test takes back the faults of
 * the last one.
 */
const misbehave = (faults: object) => writeFileSync(faultsFile, JSON.stringify(faults))
const runner = startTestRunner(shared, faultsFile)
afterAll(() => {
  runner.dispose()
  rmSync(shared, { recursive: true, force: true })
})

/**
 * Tests replace `desk` and `bundles` after a restart or a move. The helpers below therefore read
 * them at the time of the call, and a copy kept from earlier would point to the old computer.
 */
let desk: ProjectsDesk
let bundles: ReturnType<typeof openBundles>
let dir: string
let projectId: string
beforeEach(async () => {
  // Must come before the project is made, so that no fault left by the test before is still in
  // force.
  misbehave({})
  desk = openProjectsDesk()
  bundles = openBundles(desk, runner)
  // Tests put files straight into this folder and list what is in it, so it has to exist and start
  // out empty.
  mkdirSync(downloads(), { recursive: true })
  ;({ dir, projectId } = await makeLongform('한강의 밤'))
})
afterEach(() => desk.remove())

/** From here on the runner gets calls of this method only once they are let through. */
function holdBack(method: string, page?: PageEvents): () => void {
  // There is one gate for the method and it stays open once it is released, so later calls of the
  // same method pass at once. Calls of other methods are never delayed.
  const gate = Promise.withResolvers<void>()
  const held: Runner = {
    call: async (asked, ...rest) => {
      if (asked === method) await gate.promise
      return runner.call(asked, ...rest)
    },
    onProgress: (listener) => runner.onProgress(listener),
  }
  // Only operations taken from the new `bundles` meet the gate. An export or import has to be
  // started after `holdBack`, not before it.
  bundles = openBundles(desk, held, page)
  return gate.resolve
}

const downloads = (...path: readonly string[]) => join(desk.platform.system.folders.downloads, ...path)
const received = () => join(desk.projects.workFolders.workspaceDir(), 'marlo_received')
/**
 * Throws when the journal was never written, so a test reads it only after something has run that
 * writes it.
 */
const journal = () => recordOf(parseJson(readFileSync(join(desk.projects.recentFolder, '_io-journal.json'), 'utf8')))
const manifestOf = (folder: string) => recordOf(parseJson(readFileSync(manifestPath(folder), 'utf8')))
/**
 * A folder that does not exist counts as empty, because a refused import need not have created it.
 */
const foldersReceived = () => (existsSync(received()) ? readdirSync(received()) : [])

const script = { 'meta.json': '{"title":"한강"}', 'plan.json': '{"cuts":[1]}', '나레이션_자막.txt': '안녕하세요' }

/**
 * Goes the way of a real production: a new folder, the files of a script, a film and the record of
 * a write that ended well. Later tests lean on its values: the film of 200,000 bytes, the cost of
 * 0.5, the address inside the summary, which the masking has to hide, and the video id at the end
 * of the URL.
 */
async function makeLongform(title: string) {
  const made = await desk.operations.longformNewProject(desk.call, { member: 'marlo' })
  for (const [name, text] of Object.entries(script)) writeFileSync(join(made.dir, name), text)
  writeFileSync(join(made.dir, 'vlog_source_h264.mp4'), 'f'.repeat(200_000))
  const record = desk.projects.records.beginLongformWrite({
    dir: made.dir,
    member: 'marlo',
    url: 'https://youtu.be/abcdefghijk',
    sourceFile: null,
    mode: 'oneshot',
  })
  // The stages follow each other as in a real run: started, files written, then ok with the costs
  // and the profile.
  await record.start()
  await record.filesWritten()
  const profile = { channelName: '채널', personaName: '마를로', voiceId: 'clone:a', editor: 'premiere' }
  await record.ok({ written: { costUsd: 0.5, summary: 'kim@example.com 의 대본' }, profile })
  const id = made.projectId ?? ''
  const change = (manifest: JsonRecord) => ({ ...manifest, title })
  await desk.projects.manifests.patchProjectManifest(made.dir, change, { projectId: id })
  return { dir: made.dir, projectId: id }
}

/**
 * The answer is queued in the same step that starts the export, so calls made side by side each
 * bring their own. The choice is spread last and can replace the project or the purpose.
 */
const exportTo = (path: string, choice: Partial<BundleChoice> & { readonly ioToken?: string } = {}) => {
  desk.platform.script.saveAnswers.push(path)
  return bundles.operations.projectsExport(desk.call, { projectId, purpose: 'keep', ...choice })
}
const inspect = (path: string, member = 'marlo') => {
  desk.platform.script.openAnswers.push([path])
  return bundles.operations.projectsImportInspect(desk.call, { member })
}
/**
 * Throws with the whole inspection when it was refused, so that a failing test shows the reason.
 * By default it agrees to whatever the summary wants confirmed; tests pass false to see what
 * happens without that.
 */
const commit = (inspection: BundleInspection, acceptDegrade = true) => {
  if (inspection.status !== 'ready') throw new Error(JSON.stringify(inspection))
  return bundles.operations.projectsImportCommit(desk.call, { token: inspection.token, acceptDegrade })
}

/** Another computer: nothing of this one but the archives. */
function moveToAnotherComputer() {
  // `downloads()` depends on `desk`, so the old folder is noted before the desk is replaced. The
  // copy then goes to the new one, and the old computer is removed last, when nothing is needed
  // from it any more.
  const here = desk
  const archives = downloads()
  desk = openProjectsDesk()
  bundles = openBundles(desk, runner)
  cpSync(archives, downloads(), { recursive: true, preserveTimestamps: true })
  here.remove()
}

describe('a bundle', () => {
  it('opens on another computer with everything in place', async () => {
    const preview = await bundles.operations.projectsExportPreview(desk.call, { projectId, purpose: 'keep' })
    expect(preview).toMatchObject({
      status: 'ok',
      includeSource: true,
      missingRequired: [],
      notes: [],
      sourceAdvice: null,
      source: { sizeBytes: 200_000, origin: 'youtube' },
    })
    // The path has no ending, and the archive still gets .zip. That the folder then holds this one
    // file shows that the partial file is gone as well.
    const done = await exportTo(downloads('한강'))
    expect(done).toMatchObject({ status: 'done', fileName: '한강.zip', bytes: statSync(downloads('한강.zip')).size })
    expect(readdirSync(downloads())).toEqual(['한강.zip'])
    expect(journal().entries).toEqual([])
    const [asked] = desk.platform.callsTo('dialogs.save')
    // The recorded clock stands at 10:00 local time on 5 January 2026, which gives the stamp in
    // the suggested name.
    expect(asked?.[0]).toMatchObject({ defaultPath: downloads('TLW_롱폼해외반응_한강의 밤_20260105-1000.zip') })

    moveToAnotherComputer()
    // The bundle belongs to marlo but is opened from the tab of plotpd. That earns a note and no
    // question, so the commit below passes without consent.
    const inspection = await inspect(downloads('한강.zip'), 'plotpd')
    expect(inspection).toMatchObject({
      status: 'ready',
      summary: {
        title: '한강의 밤',
        member: 'marlo',
        mode: 'edit',
        includesSource: true,
        wrongTab: '롱폼해외반응',
        needsConfirm: false,
        notes: ['롱폼해외반응 탭 프로젝트예요 — 그 탭에서 열게요.'],
      },
    })
    const imported = await commit(inspection, false)
    expect(imported).toMatchObject({ status: 'imported', member: 'marlo', kind: 'longform', title: '한강의 밤' })
    const id = imported.status === 'imported' ? imported.projectId : ''
    // An import is a new project with an id of its own, even though the title and files are the
    // same.
    expect(id).not.toBe(projectId)

    const opened = await desk.operations.projectsOpen(desk.call, { projectId: id })
    if (opened.status === 'refused') throw new Error(opened.message)
    expect(opened.dir).toBe(join(received(), '20260105_100000'))
    // The write keeps its result but loses its cost, since the receiver did not pay for it. The
    // address in the summary is masked on the way.
    expect(opened.manifest).toMatchObject({
      title: '한강의 밤',
      status: 'stopped',
      stage: 'scripted',
      origin: { type: 'imported', purpose: 'keep' },
      state: { write: { status: 'ok', usd: null, summary: '<email> 의 대본' }, source: { videoId: 'abcdefghijk' } },
    })
    for (const [name, text] of Object.entries(script)) expect(readFileSync(join(opened.dir, name), 'utf8')).toBe(text)
    // Nothing but these two files may stay behind, so the marks of an unfinished import have to be
    // gone by the end.
    expect(readdirSync(join(opened.dir, '.tlw')).sort()).toEqual(['incoming.json', 'project.json'])
    expect(journal().entries).toEqual([])
    expect(desk.events.at(-1)).toEqual({ name: 'onProjectsChanged', payload: { reason: 'import', projectId: id } })
    expect(await bundles.reportReproduceWarning(opened.dir, false)).toBeNull()

    // The same archive a second time is a duplicate and needs consent. The refusal does not use up
    // the token, so the next commit works with it; the success does, and the third try finds it
    // expired.
    const again = await inspect(downloads('한강.zip'))
    expect(again).toMatchObject({ summary: { duplicateOf: { projectId: id }, needsConfirm: true } })
    expect(await commit(again, false)).toMatchObject({ reason: 'needs_confirm' })
    expect(await commit(again)).toMatchObject({ status: 'imported' })
    expect(await commit(again)).toMatchObject({ reason: 'expired' })
    // Both imports fall on the same moment of the recorded clock, so the second folder gets a
    // number instead of mixing with the first.
    expect(foldersReceived()).toEqual(['20260105_100000', '20260105_100000_2'])
  })

  it('carries the log of an error report, and warns before it costs its receiver money', async () => {
    expect(await exportTo(downloads('a.zip'), { purpose: 'report' })).toMatchObject({ status: 'done' })
    // Reads the archive itself and not the summary of an import, to see what really left the
    // computer.
    const { entries } = await readZipDirectory(downloads('a.zip'))
    expect(entries.map(({ name }) => name)).toContain('report/env.json')
    const [log] = entries.filter(({ name }) => name === 'report/app-log.txt')
    expect(log && (await readZipText(downloads('a.zip'), log))).toBe('line of <email>\n')
    const inspection = await inspect(downloads('a.zip'))
    // An error report leaves the film out unless asked otherwise, while the bundle that is kept
    // took it along.
    expect(inspection).toMatchObject({ summary: { purpose: 'report', includesSource: false, needsConfirm: false } })
    await commit(inspection)
    const folder = join(received(), '20260105_100000')
    // The cost of the sender is kept under the origin, and the warning follows from there: it is
    // given for this folder when the second argument is false and left out when it is true.
    expect(recordOf(manifestOf(folder).origin)).toMatchObject({ inheritedWrite: { usd: 0.5 } })
    expect(await bundles.reportReproduceWarning(folder, false)).toContain('재현할까요?')
    expect(await bundles.reportReproduceWarning(folder, true)).toBeNull()
  })

  it('never takes the place of another file, nor of one that is still being written', async () => {
    const other = await makeLongform('둘째')
    // Both the final name and the name of the partial file are already taken by files that the
    // exports must not touch.
    writeFileSync(downloads('a.zip'), 'mine')
    writeFileSync(downloads('a.zip.tlw-part'), 'kept from an earlier export')
    const exports = await Promise.all([exportTo(downloads('a.zip')), exportTo(downloads('a.zip'), other)])
    // Either export may reach the free number first, so the names are compared in sorted order.
    expect(exports.map((done) => done.status === 'done' && done.fileName).sort()).toEqual(['a (2).zip', 'a (3).zip'])
    expect(readFileSync(downloads('a.zip'), 'utf8')).toBe('mine')
    expect(readFileSync(downloads('a.zip.tlw-part'), 'utf8')).toBe('kept from an earlier export')
    // Different names alone do not prove that the contents kept apart. Opening both archives and
    // finding each title once shows that neither was written into the other.
    const titles = []
    for (const name of ['a (2).zip', 'a (3).zip']) {
      const inspection = await inspect(downloads(name))
      titles.push(inspection.status === 'ready' && inspection.summary.title)
    }
    expect(titles.sort()).toEqual(['둘째', '한강의 밤'])
  })
})

describe('an export', () => {
  it('is refused where it would do harm or can not be done', async () => {
    // The project folder, the workspace and even a folder in it that does not exist yet are all
    // refused. A place above the workspace is fine, as the next export shows.
    const workspace = desk.projects.workFolders.workspaceDir()
    for (const path of [join(dir, 'a.zip'), join(workspace, 'a.zip'), join(workspace, 'x', 'a.zip')]) {
      expect(await exportTo(path)).toMatchObject({ reason: 'bad_target' })
    }
    expect(await exportTo(join(workspace, '..', '..', 'a.zip'))).toMatchObject({ status: 'done' })
    expect(await exportTo(downloads('a'), { projectId: 'unknown-1' })).toMatchObject({ reason: 'gone' })
    // Makes a project of another kind, which is known to the desk but can not be exported.
    const issue = await desk.operations.plotpdDemote(desk.call, { snapshot: { v: 1, title: '영화' } })
    expect(await exportTo(downloads('a'), { projectId: issue.ok ? issue.projectId : '' })).toMatchObject({
      reason: 'unsupported',
    })
    writeFileSync(manifestPath(dir), '{')
    // The restart makes the desk meet the broken manifest afresh. `bundles` has to be opened again
    // too, because the old operations still hold the projects of the desk before.
    desk = desk.restart()
    bundles = openBundles(desk, runner)
    expect(await exportTo(downloads('a'))).toMatchObject({ reason: 'corrupt' })
    desk.email = null
    expect(await exportTo(downloads('a'))).toMatchObject({ reason: 'signed_out', message: '로그인한 뒤 쓸 수 있어요.' })
  })

  it('and a production keep out of each other’s project', async () => {
    const { locks } = desk.projects
    const run = { member: 'marlo', owner: null, runToken: 'run' } as const
    const dirKey = canonicalPathKey(dir)
    // Stands for a running production. The export is refused while the lock is held, but the
    // preview still answers, as it only looks.
    const lock = locks.acquireProjectLock(dirKey, { op: 'execute', ...run })
    expect(await exportTo(downloads('a'))).toMatchObject({ reason: 'busy_project' })
    expect(await bundles.operations.projectsExportPreview(desk.call, { projectId, purpose: 'keep' })).toMatchObject({
      status: 'ok',
    })
    if (lock.ok) lock.release()
    const letThrough = holdBack('project.bundle_write')
    const exporting = exportTo(downloads('b'), { ioToken: 'io-export-1' })
    // Waits until the export holds the lock, since before that moment the checks below would prove
    // nothing. While it does, a production, the clearing of the work folder and a second export
    // under the same token are all turned away.
    await expect.poll(() => locks.currentProjectLock(dirKey)?.op).toBe('export')
    expect(locks.acquireProjectLock(dirKey, { op: 'execute', ...run })).toEqual({ ok: false, reason: 'busy_project' })
    expect(locks.takeClearingLock([])).toBeNull()
    expect(await exportTo(downloads('c'), { ioToken: 'io-export-1' })).toMatchObject({ reason: 'busy_project' })
    letThrough()
    expect(await exporting).toMatchObject({ status: 'done' })
    // The lock must be given back after success, or the project would stay busy until the next
    // start.
    expect(locks.countProjectLocks()).toBe(0)
  })

  it('tells what came of it also a page that was loaded anew meanwhile', async () => {
    const told: unknown[] = []
    const letThrough = holdBack('project.bundle_write', { send: (_event, payload) => void told.push(payload) })
    const window = new RecordedWindow(2, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
    desk.platform.script.saveAnswers.push(downloads('a'))
    const exporting = bundles.operations.projectsExport({ window }, { projectId, purpose: 'keep' })
    // The page may leave only after the export is under way and holds its lock; only then is there
    // an outcome that the lost page would miss.
    await expect.poll(() => desk.projects.locks.countProjectLocks()).toBe(1)
    window.navigate({ kind: 'navigate', url: 'http://tallowin.localhost/' })
    letThrough()
    await exporting
    // The answer of the call has no page to go to, so the outcome is sent as an event. The export
    // after it comes from a page that stayed, gets its answer directly and adds no second message.
    expect(told).toEqual([expect.objectContaining({ text: '프로젝트를 「a.zip」로 내보냈어요.' })])
    await exportTo(downloads('b'))
    expect(told).toHaveLength(1)
  })

  it('leaves nothing behind when it is stopped, however early', async () => {
    // Holds the export at its scan, before anything is written, so the first cancel comes as early
    // as possible.
    const letThrough = holdBack('project.bundle_scan')
    const { projectsCancelIo } = bundles.operations
    const ioToken = 'io-export-1'
    const early = exportTo(downloads('a'), { ioToken })
    await expect.poll(() => desk.projects.locks.countProjectLocks()).toBe(1)
    expect(await projectsCancelIo(desk.call, { token: ioToken })).toEqual({ requested: true })
    letThrough()
    expect(await early).toEqual({ status: 'cancelled' })
    // With the write stalled only a cancel can end the export. The journal entry shows that it got
    // that far, and the cancel is repeated until it is accepted, which leaves time for the call to
    // reach the runner.
    misbehave({ 'project.bundle_write': { stall: true } })
    const late = exportTo(downloads('a'), { ioToken })
    await expect.poll(() => journal().entries).toHaveLength(1)
    await expect.poll(() => projectsCancelIo(desk.call, { token: ioToken })).toEqual({ requested: true })
    expect(await late).toEqual({ status: 'cancelled' })
    expect([readdirSync(downloads()), journal().entries, desk.projects.locks.countProjectLocks()]).toEqual([[], [], 0])
    // A token whose job has ended is no longer known, so there is nothing to stop and the answer
    // is false.
    expect(await projectsCancelIo(desk.call, { token: ioToken })).toEqual({ requested: false })
  })
})

describe('an import', () => {
  /** The project's bundle with some entries put in place of its own or beside them. */
  const spoil = async (name: string, changes: Readonly<Record<string, ZipSource>>) => {
    const good = downloads('good.zip')
    // The good archive is made once and serves as the pattern for each spoiled one in the same
    // test.
    if (!existsSync(good)) await exportTo(good)
    const { entries } = await readZipDirectory(good)
    const sources: Record<string, ZipSource> = {}
    for (const entry of entries) sources[entry.name] = { text: await readZipText(good, entry) }
    // The changes are spread last: a name the bundle already has is replaced, a new one is added.
    await writeZip(downloads(name), { ...sources, ...changes }, new Work('', null, () => {}), () => {})
    return downloads(name)
  }
  /** Writes a number into the archive's list of files, in the row of that name. */
  const patchDirectory = (path: string, name: string, at: number, value: number) => {
    const bytes = readFileSync(path)
    // A row of a zip's central directory has 46 fixed bytes before the name, so stepping back by
    // 46 finds its start, and `at` counts from there. The last occurrence of the name is taken
    // because the directory stands at the end of the archive, after the files.
    bytes.writeUInt32LE(value, bytes.lastIndexOf(Buffer.from(name)) - 46 + at)
    writeFileSync(path, bytes)
  }

  it('refuses bundles that are damaged or reach out of their folder, and leaves nothing behind', async () => {
    const link = await spoil('link.zip', { 'project/link': { text: '/etc' } })
    // Offset 38 holds the external attributes, with the Unix mode in the upper 16 bits; 0o120777
    // marks a symbolic link. The mode is multiplied and not shifted, since `<< 16` would give a
    // negative number here, which `writeUInt32LE` rejects.
    patchDirectory(link, 'project/link', 38, 0o120777 * 0x10000)
    const lying = await spoil('lying.zip', {})
    // Offset 24 is the unpacked size. The list now claims one byte for a text that has twelve.
    patchDirectory(lying, 'project/plan.json', 24, 1)
    const cut = await spoil('cut.zip', {})
    // The closing record of a zip is 22 bytes long when it has no comment, so cutting off 30 also
    // reaches into the list before it.
    truncateSync(cut, statSync(cut).size - 30)
    const text = downloads('text.zip')
    writeFileSync(text, 'no archive')
    const bad = [
      await spoil('up.zip', { 'project/../../../up.txt': { text: '' } }),
      await spoil('drive.zip', { 'project/C:/up.txt': { text: '' } }),
      await spoil('root.zip', { '/tmp/up.txt': { text: '' } }),
      ...[link, lying, cut, text],
    ]
    for (const path of bad) {
      const refusal = await inspect(path)
      expect(refusal, path).toMatchObject({ status: 'refused', reason: 'bad_bundle' })
      // The general sentence is followed by a detail in brackets, so the cases can still be told
      // apart.
      expect('message' in refusal && refusal.message).toMatch(
        /^프로젝트 묶음\(zip\)이 아니거나 깨진 파일이에요\. \(.+\)$/,
      )
    }
    expect(foldersReceived()).toEqual([])

    // Only unpacking shows that a file's content is not what the list says.
    const swapped = await spoil('swapped.zip', {})
    const bytes = readFileSync(swapped)
    // One byte changes and the length of the archive does not. The inspection therefore still
    // passes, and the commit is where it fails.
    bytes.write('X', bytes.indexOf('fffff') + 3)
    writeFileSync(swapped, bytes)
    expect(await commit(await inspect(swapped))).toMatchObject({ status: 'failed' })
    // A manifest that contradicts what the user was shown.
    const foreign = await spoil('foreign.zip', { 'incoming.json': { text: '{"tlw":"project","kind":"issue"}' } })
    expect(await commit(await inspect(foreign))).toMatchObject({ reason: 'bad_bundle' })
    // Failures after unpacking has begun have to clean up as well: no folder, no journal entry and
    // no lock may be left.
    expect([foldersReceived(), journal().entries, desk.projects.locks.countProjectLocks()]).toEqual([[], [], 0])
  })

  it('asks for room on its own disk when that is full, not for another export', async () => {
    await exportTo(downloads('a.zip'))
    // The text is not one for the user, so it is searched for ENOSPC and replaced. For an import
    // the replacement speaks of the disk with the work folder, where an export would advise
    // leaving the film out.
    misbehave({ 'project.bundle_extract': { fail: { code: -32001, message: 'ENOSPC: no space left on device' } } })
    expect(await commit(await inspect(downloads('a.zip')))).toMatchObject({
      status: 'failed',
      message: expect.stringMatching(/^작업 폴더가 있는 디스크의 공간이 부족해요/),
    })
  })

  it('blames no file when the runner dies while it packs', async () => {
    // The process ends in the middle of the call. The tests after this one use the same client,
    // which has to bring up a new process for them.
    misbehave({ 'project.bundle_write': { exit: 9 } })
    expect(await exportTo(downloads('a.zip'))).toMatchObject({
      status: 'failed',
      message: expect.stringMatching(/^앱 엔진이 도중에 꺼졌거나/),
    })
  })

  it('says in the user’s language that the runner is not there yet', async () => {
    await exportTo(downloads('a.zip'))
    // A client that was disposed of stands for a runner that is not ready. The archive is made
    // before that, with the runner that works.
    const gone = startTestRunner(shared)
    gone.dispose()
    bundles = openBundles(desk, gone)
    const message = '러너가 아직 준비되지 않았어요 — 잠시 뒤 다시 눌러 주세요.'
    expect(await inspect(downloads('a.zip'))).toEqual({ status: 'refused', reason: 'unreadable', message })
  })

  it('asks anew when too much time has passed, or when the file is another by now', async () => {
    await exportTo(downloads('a.zip'))
    const old = await inspect(downloads('a.zip'))
    // Moves the recorded clock, so the five minutes pass without waiting.
    await desk.platform.timers.advance(5 * 60_000)
    expect(await commit(old)).toMatchObject({ reason: 'expired' })
    const touched = await inspect(downloads('a.zip'))
    // The content stays the same and only the time of the file changes, yet that is enough to ask
    // for a new choice.
    utimesSync(downloads('a.zip'), 1, 1)
    expect(await commit(touched)).toMatchObject({ reason: 'changed' })
    const dropped = await inspect(downloads('a.zip'))
    const token = dropped.status === 'ready' ? dropped.token : ''
    // Cancelling also works on an inspection that was never committed: it is dropped, and its
    // token counts as expired from then on.
    expect(await bundles.operations.projectsCancelIo(desk.call, { token })).toEqual({ requested: true })
    expect(await commit(dropped)).toMatchObject({ reason: 'expired' })
    expect(foldersReceived()).toEqual([])
  })

  it('keeps to its own folder beside others, and nothing is cleared under it', async () => {
    await exportTo(downloads('a.zip'))
    const letThrough = holdBack('project.bundle_extract')
    const accounts = ['kim@example.com', 'lee@example.com']
    const inspections = []
    for (const email of accounts) {
      desk.email = email
      inspections.push(await inspect(downloads('a.zip')))
    }
    const imports = inspections.map((inspection, at) => {
      // The account is set right before its commit, and the commits are not awaited here, so both
      // imports run at once under different accounts.
      desk.email = accounts[at] ?? null
      return commit(inspection)
    })
    // Two locks at the same time show that neither import waits for the other, and together they
    // keep the work folder from being cleared.
    await expect.poll(() => desk.projects.locks.countProjectLocks()).toBe(2)
    expect(desk.projects.locks.takeClearingLock([])).toBeNull()
    letThrough()
    expect(await Promise.all(imports)).toMatchObject([{ status: 'imported' }, { status: 'imported' }])
    expect(foldersReceived()).toHaveLength(2)
  })

  it('tells what came of it also a page that was loaded anew meanwhile', async () => {
    await exportTo(downloads('a.zip'))
    const told: unknown[] = []
    const letThrough = holdBack('project.bundle_extract', { send: (_event, payload) => void told.push(payload) })
    const window = new RecordedWindow(2, { kind: 'application' }, { width: 1, height: 1, background: '#fff' }, null)
    const inspection = await inspect(downloads('a.zip'))
    const token = inspection.status === 'ready' ? inspection.token : ''
    const importing = bundles.operations.projectsImportCommit({ window }, { token })
    await expect.poll(() => desk.projects.locks.countProjectLocks()).toBe(1)
    window.navigate({ kind: 'navigate', url: 'http://tallowin.localhost/' })
    // The fault is set while the call is still held back, so it strikes once the gate opens. Its
    // message is already in the user's language and is passed on as it is, behind the name of the
    // action.
    misbehave({ 'project.bundle_extract': { fail: { code: -1, message: '디스크가 꽉 찼어요' } } })
    letThrough()
    await importing
    expect(told).toEqual([{ kind: 'error', text: 'zip 가져오기 — 디스크가 꽉 찼어요', hold: true }])
  })

  it('leaves nothing behind when it is stopped', async () => {
    await exportTo(downloads('a.zip'))
    misbehave({ 'project.bundle_extract': { stall: true } })
    const inspection = await inspect(downloads('a.zip'))
    const importing = commit(inspection)
    // The entry shows that the import has begun its work on disk. Cancelling earlier would leave
    // the clean-up of a half-made folder untested.
    await expect.poll(() => journal().entries).toHaveLength(1)
    const token = inspection.status === 'ready' ? inspection.token : ''
    await expect.poll(() => bundles.operations.projectsCancelIo(desk.call, { token })).toEqual({ requested: true })
    expect(await importing).toEqual({ status: 'cancelled' })
    expect([foldersReceived(), journal().entries]).toEqual([[], []])
  })
})

it('an import that a crash cut off at its last step is on the list after the next start', async () => {
  await exportTo(downloads('a.zip'))
  const made = await commit(await inspect(downloads('a.zip')))
  if (made.status !== 'imported') expect.fail()
  const { recent, owner, recentFolder } = desk.projects
  const account = owner() ?? ''
  // The crash is staged backwards: a complete import loses its place on the recent list, and a
  // journal entry is written by hand that says it was committed. The clean-up has to find the
  // project in its folder and list it again.
  await recent.forgetRecentEntry(account, made.projectId)
  const folder = join(received(), foldersReceived()[0] ?? '')
  const entry = { op: 'import', token: 'i1', dir: folder, importId: 'i1', state: 'committed', at: '2026-01-05' }
  const entries = [{ ...entry, owner: account }]
  writeFileSync(join(recentFolder, '_io-journal.json'), JSON.stringify({ v: 1, entries }))
  await bundles.cleanIoJournal()
  expect(await recent.findRecentEntry(account, made.projectId)).toMatchObject({ title: made.title, member: 'marlo' })
  expect(journal().entries).toEqual([])
})

it('the next start clears away what a crash left, and nothing else', async () => {
  const at = '2026-01-05T01:00:00.000Z'
  // Makes the folder of an unfinished import. The marker holds the id of the import that owns the
  // folder, and the clean-up compares it with the journal before it removes anything.
  const half = (name: string, marker: string, parent = received()) => {
    const folder = join(parent, name)
    mkdirSync(join(folder, '.tlw'), { recursive: true })
    writeFileSync(join(folder, '.tlw', 'importing'), `${marker}\n`)
    writeFileSync(join(folder, '.tlw', 'no-source-reuse'), '')
    writeFileSync(join(folder, 'film.mp4'), 'x')
    return folder
  }
  const imported = (token: string, folder: string, state = 'extracting') => {
    return { op: 'import', token, dir: folder, importId: token, state, at }
  }
  const exported = (token: string, text: string | Buffer) => {
    writeFileSync(downloads(`${token}.tlw-part`), text)
    return { op: 'export', token, part: downloads(`${token}.tlw-part`), at }
  }
  const [mine, others, finished, outside] = [
    half('a', 'i1'),
    half('b', 'other'),
    half('c', 'i3'),
    half('d', 'i4', downloads()),
  ]
  // The partial file e1 begins like a zip and goes; e2 does not and stays. Of the folders, i1 goes
  // because its marker fits, i2 stays because the marker names another import, and i4 stays
  // because it lies outside the folder for received projects. The committed i3 keeps its film and
  // loses only its marks. The broken entry is just dropped.
  const entries = [
    exported('e1', Buffer.from([0x50, 0x4b, 3, 4, 5])),
    exported('e2', 'somebody’s text'),
    ...[imported('i1', mine), imported('i2', others), imported('i3', finished, 'committed'), imported('i4', outside)],
    { op: 'import', token: 'broken' },
  ]
  writeFileSync(join(desk.projects.recentFolder, '_io-journal.json'), JSON.stringify({ v: 1, entries }))
  await bundles.cleanIoJournal()
  expect(journal().entries).toEqual([])
  expect(readdirSync(downloads()).sort()).toEqual(['d', 'e2.tlw-part'])
  expect([mine, others, outside].map((folder) => existsSync(folder))).toEqual([false, true, true])
  expect([readdirSync(join(finished, '.tlw')), existsSync(join(finished, 'film.mp4'))]).toEqual([[], true])

  // The drive of the work folders is absent at one start.
  const later = half('e', 'i5')
  writeFileSync(
    join(desk.projects.recentFolder, '_io-journal.json'),
    JSON.stringify({ v: 1, entries: [imported('i5', later, 'committed')] }),
  )
  const workspace = desk.projects.workFolders.workspaceDir()
  // While the workspace is away the first clean-up can not reach the folder and must keep its
  // entry. Only then can the second, with the workspace back, take off the marks and empty the
  // journal.
  renameSync(workspace, `${workspace}.away`)
  await bundles.cleanIoJournal()
  renameSync(`${workspace}.away`, workspace)
  await bundles.cleanIoJournal()
  expect([readdirSync(join(later, '.tlw')), journal().entries]).toEqual([[], []])
})
