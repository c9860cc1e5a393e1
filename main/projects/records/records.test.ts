/*
 * Checks what productions leave behind in a project's manifest, script files and recent list,
 * using real files. Before each test a desk is opened and a project of "marlo" is made in it, and
 * the helpers work on that project's folder. Most outcomes are read back from the manifest on
 * disk, so they show what was really stored. Where a test needs a crash or a later process, it
 * calls desk.restart() with work still unfinished. The last tests check path rules, fingerprints
 * and the shaping of texts and replies by calling the functions directly.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, listOf, parseJson, recordOf } from '../../../common/json-fields.ts'
import { canonicalPathKey } from '../../files/local-paths.ts'
import { manifestPath } from '../manifest/manifest-file.ts'
import { openProjectsDesk, type ProjectsDesk } from '../projects-for-tests.ts'
import { isReviewFolderPath, sourceFingerprint } from './movie-review-folder.ts'
import { shapeRerunPlan } from './movie-review-record.ts'
import { createRecordTexts } from './record-text.ts'
import { shapeRunResult } from './run-results.ts'
import { scriptFileNames } from './script-backup.ts'

/**
 * Shared by the helpers, which read them at call time. A restart gives back a new desk that must
 * be assigned here, or later calls and the cleanup would use the old one.
 */
let desk: ProjectsDesk
let dir: string
let projectId: string
beforeEach(async () => {
  desk = openProjectsDesk()
  const made = await desk.operations.longformNewProject(desk.call, { member: 'marlo' })
  dir = made.dir
  projectId = made.projectId ?? ''
})
afterEach(() => desk.remove())

/**
 * Parses the file anew at each call, so a value taken before a step doesn't follow later changes.
 */
const stored = () => recordOf(parseJson(readFileSync(manifestPath(dir), 'utf8')))
const storedRuns = () => listOf(recordOf(stored().state).runs)
/**
 * Gives each script file the same content. The blank first title makes sure that the project takes
 * its title from the first one with text.
 */
const writeScript = (text: string) => {
  for (const name of scriptFileNames) writeFileSync(join(dir, name), JSON.stringify({ titles: [' ', text] }))
}
/**
 * Joins the files into one string, so a single comparison covers the whole set. A missing file
 * throws.
 */
const script = () => scriptFileNames.map((name) => readFileSync(join(dir, name), 'utf8')).join()
const isListed = async () => (await desk.projects.recent.findRecentEntry(desk.projects.owner(), projectId)) !== null

describe('a script write', () => {
  // The changes come last and override the defaults. Each call begins a separate record, which is
  // what a rewrite needs.
  const begin = (changes: object = {}) =>
    desk.projects.records.beginLongformWrite({
      dir,
      member: 'marlo',
      url: 'https://youtu.be/abcdefghijk',
      sourceFile: null,
      mode: 'oneshot',
      ...changes,
    })
  const profile = { channelName: '채널', personaName: '마를로', voiceId: 'clone:a', editor: 'premiere' }

  it('is followed from its start to its end', async () => {
    const record = begin({ sourceFile: '/videos/a.mp4' })
    expect(await record.start()).toEqual({ ok: true })
    // There is no script yet at this point, so there is nothing to back up and backupRev is null.
    expect(stored()).toMatchObject({ stage: 'writing', status: 'running', state: { write: { backupRev: null } } })
    // A source that climbs out of the folder must not be stored: file is expected to be null
    // below, while the size of 5 is kept.
    await record.prepared({ source: '../../etc/passwd', sourceSize: 5, fingerprint: 'ab'.repeat(16) })
    // Preparing is not enough to be listed; the project shows up once its files are written.
    expect(await isListed()).toBe(false)
    writeScript('새 제목')
    // The two ids differ in a space against a hyphen, and the ledger must end up with "job-1".
    record.noteJobId('job 1')
    record.noteJobId('job-1')
    await record.filesWritten()
    expect(await isListed()).toBe(true)
    // A turn count that is no number becomes null, and the home folder in the summary becomes "~".
    await record.ok({ written: { costUsd: 0.5, turns: 'many', summary: `끝 ${desk.home}/x` }, profile })
    // Comes after the write has ended well and must change nothing: the status below is still
    // "ok".
    await record.ended('failed', 'late')
    expect(stored()).toMatchObject({
      title: '새 제목',
      stage: 'scripted',
      status: 'stopped',
      ledger: { writeJobId: 'job-1' },
      state: {
        source: { videoId: 'abcdefghijk', origin: 'user_file', file: null, sizeBytes: 5 },
        write: { status: 'ok', usd: 0.5, turns: null, summary: '끝 ~/x', names: { channelName: '채널' } },
        pinned: { voiceProvider: 'local', editor: 'premiere' },
      },
    })
  })

  it('puts the old script back when it fails', async () => {
    writeScript('첫 대본')
    await begin().ok({ written: {}, profile })
    const before = script()
    // Without a url the rewrite knows no video, so the id expected below has to survive from the
    // first write.
    const rewrite = begin({ url: '' })
    await rewrite.start()
    writeScript('반쯤 쓴 대본')
    // Puts back the files saved at the start. The failed attempt leaves its status, but the stage
    // stays "scripted", because a whole script is there again.
    await rewrite.ended('aborted', '멈춤')
    expect(script()).toBe(before)
    expect(stored()).toMatchObject({
      stage: 'scripted',
      status: 'stopped',
      state: { write: { status: 'aborted', revisions: 1 }, source: { videoId: 'abcdefghijk' } },
    })
  })

  it('does not begin over a script that could not be kept, nor over the project of another', async () => {
    writeScript('대본')
    // A plain file in the place of the backup folder makes the backup impossible, so the write has
    // to refuse before it touches the script.
    writeFileSync(join(dir, '.tlw', 'backup'), 'a file where the folder should be')
    expect(await begin().start()).toMatchObject({ ok: false, message: expect.stringContaining('백업하지 못했어요') })
    expect(await begin({ member: 'kembo' }).start()).toMatchObject({ message: expect.stringContaining('다른 PD 의') })

    desk = desk.restart()
    rmSync(manifestPath(dir))
    // A folder in the manifest's place can't be read as a file, which is different from a missing
    // manifest. The write must stop here too, after a restart that makes the desk meet it afresh.
    mkdirSync(manifestPath(dir))
    expect(await begin().start()).toMatchObject({ ok: false, message: expect.stringContaining('백업하지 못했어요') })
  })

  it('adds up what a script and its changes have cost', async () => {
    writeScript('첫 대본')
    await begin().ok({ written: { costUsd: 0.5 }, profile })
    // A failed change has cost money as well: 0.5 + 0.25 = 0.75.
    await begin({ url: '' }).ended('failed', '', 0.25)
    expect(stored()).toMatchObject({ state: { write: { usd: 0.75 } } })
    const change = begin({ url: '' })
    // Stands for all of it, should nobody live to see the end.
    await change.filesWritten(0.125)
    expect(stored()).toMatchObject({ state: { write: { usd: 0.875 } } })
    // The final cost takes the place of the 0.125 noted for the same change: 0.75 + 0.25 = 1, not
    // 1.125. These fractions are exact in binary, so they can be compared directly.
    await change.ok({ written: { costUsd: 0.25 }, profile })
    expect(stored()).toMatchObject({ state: { write: { usd: 1 } } })
  })

  it('puts the old script back after a crash amid the new one, before anybody reads or keeps the mixture', async () => {
    writeScript('첫 대본')
    await begin().ok({ written: {}, profile })
    const before = script()
    // Three ways to come upon the same mixture after a crash: opening the project, writing again
    // and assembling. Each round starts from the restored script of the round before.
    for (const next of ['open', 'rewrite', 'assembly'] as const) {
      await begin({ url: '' }).start()
      writeFileSync(join(dir, 'plan.json'), 'half of the new script')
      // The write was started but not ended, and one file is half written, as after a crash.
      desk = desk.restart()
      if (next === 'open') await desk.operations.projectsOpen(desk.call, { projectId })
      if (next === 'rewrite') await begin({ url: '' }).ended('failed', '')
      const run = {
        dir,
        member: 'marlo',
        runId: 'a',
        draftName: '',
        profile: null,
        ttsSpeed: 1,
        approvedNewChars: 0,
      } as const
      if (next === 'assembly') await desk.projects.records.beginLongformRun(run).start()
      expect(script()).toBe(before)
      // The other two go on to record events of their own, so the closed write and the list entry
      // are checked for opening alone.
      if (next !== 'open') continue
      expect(stored()).toMatchObject({ status: 'stopped', state: { write: { status: 'aborted' } } })
      const listed = await desk.projects.recent.findRecentEntry(desk.projects.owner(), projectId)
      expect(listed).toMatchObject({ stage: 'scripted', status: 'stopped' })
    }
  })

  it('makes a script whole whose last change a locked file had stopped', async () => {
    writeScript('첫 대본')
    await begin().ok({ written: {}, profile })
    writeFileSync(join(dir, 'plan.json.tmp'), '{"clips":[]}')
    // The mark names a finished temporary file that had not yet replaced its target. Opening the
    // project has to complete the exchange.
    const mark = { files: [{ name: 'plan.json', ready: 'plan.json.tmp' }], removed: [] }
    writeFileSync(join(dir, '.tlw', 'script-set.json'), JSON.stringify(mark))
    await desk.operations.projectsOpen(desk.call, { projectId })
    expect(readFileSync(join(dir, 'plan.json'), 'utf8')).toBe('{"clips":[]}')
  })

  it('makes the manifest that a new folder still lacks, under the promised id', async () => {
    rmSync(join(dir, '.tlw'), { recursive: true })
    const dirKey = canonicalPathKey(dir)
    // A plain patch must not bring the manifest back by itself. Starting a write does, and under
    // the id that the project was given when it was made.
    const change = desk.projects.manifests.patchProjectManifest(dirKey, (it) => it, { projectId })
    expect(await change).toMatchObject({ ok: false })
    await begin().start()
    expect(stored()).toMatchObject({ projectId, stage: 'writing' })
  })
})

describe('an assembly run', () => {
  const run = (runId: string) =>
    desk.projects.records.beginLongformRun({
      dir,
      member: 'marlo',
      runId,
      draftName: '초안',
      profile: null,
      ttsSpeed: 1.1,
      approvedNewChars: 20,
    })

  it('keeps the last five, and what an earlier success made', async () => {
    const draftPath = join(dir, '_build', 'draft')
    mkdirSync(draftPath, { recursive: true })
    // The first warning tells of a failed installation and has to go once the draft is installed;
    // the other one stays.
    const warnings = ['캡컷 설치 실패(1) — 초안은 _build 에 있어요', '다른 알림']
    const result = { draftPath, draftName: 'draft', warnings, thumbnails: ['/x/thumbnail_2.png', 'cover.png'] }
    await run('a').ok(result)
    expect(stored()).toMatchObject({ stage: 'made', status: 'done', machineLocal: { draftPath } })
    expect((await desk.operations.projectsOpen(desk.call, { projectId })).status).toBe('ok')

    const draft = { buildDraftPath: draftPath, installedPath: '/capcut/draft(1)', draftName: 'draft(1)' }
    expect(await desk.projects.records.noteDraftInstalled(draft)).toBe(true)
    // The first call moved the project's draft path to the installed folder, so the build path no
    // longer matches and there is nothing left to note.
    expect(await desk.projects.records.noteDraftInstalled(draft)).toBe(false)
    expect(stored()).toMatchObject({ machineLocal: { draftPath: '/capcut/draft(1)' } })
    // Of the thumbnails, the numbered one is reduced to its file name and "cover.png" is left out.
    const shaped = { draftName: 'draft(1)', warnings: ['다른 알림'], thumbnails: ['thumbnail_2.png'] }
    expect(storedRuns()).toMatchObject([{ runId: 'a', status: 'ok', draftName: 'draft(1)', result: shaped }])

    await run('b').ended('failed', '오류')
    // A failure after a success changes the status but not the stage, since the earlier draft
    // still exists.
    expect(stored()).toMatchObject({ stage: 'made', status: 'failed' })
    // The second "f" replaces the first instead of taking another place. The newest five are then
    // f, e, d, c and b, and "a" has dropped out.
    for (const id of ['c', 'd', 'e', 'f', 'f']) await run(id).ended('aborted', '')
    expect(storedRuns().map((entry) => recordOf(entry).runId)).toEqual(['f', 'e', 'd', 'c', 'b'])
    // The one successful run is no longer among those kept, and the stage is "scripted" again.
    expect(stored()).toMatchObject({ stage: 'scripted', status: 'stopped' })
  })

  it('closes the script write that an earlier process never ended', async () => {
    const url = 'https://youtu.be/abcdefghijk'
    const write = desk.projects.records.beginLongformWrite({
      dir,
      member: 'marlo',
      url,
      sourceFile: null,
      mode: 'oneshot',
    })
    writeScript('다 쓴 대본')
    // The write is left without an end. Its cost so far, 0.3, is what a later process can still
    // know.
    await write.filesWritten(0.3)
    const writeState = () => recordOf(stored().state).write
    await run('a').start()
    // Its own process will end it.
    expect(writeState()).toMatchObject({ status: 'running' })
    desk = desk.restart()
    await run('b').ok({})
    // The real end is unknown, so the time when the files were written stands for it.
    expect(writeState()).toMatchObject({ status: 'aborted', usd: 0.3, endedAt: recordOf(writeState()).filesAt })
  })
})

it('makes a movie review a project only where the runner works', async () => {
  // This folder doesn't lie in the runner's work folder, so the production succeeds without a
  // record, and the manifest still belongs to "marlo". The empty params show that the requested
  // workDir was not passed on.
  const result = { workDir: dir, titles: ['영화 리뷰'] }
  const { movieReviews } = desk.projects.records
  expect(
    await movieReviews.withMovieReviewRecord({ workDir: '/elsewhere' }, async (params) => ({ ...result, params })),
  ).toEqual({
    ...result,
    params: {},
  })
  expect(stored().member).toBe('marlo')
  // Carries the runner's code for a folder of a newer version; the raw text must give way to the
  // message for the user.
  const newer = Object.assign(new Error('raw'), { code: -32017 })
  await expect(movieReviews.withMovieReviewRecord({}, () => Promise.reject(newer))).rejects.toThrow('새 버전에서 만든')
  await expect(movieReviews.movieReviewRerunPlan({ openToken: 'old' }, async () => null)).rejects.toThrow('다시 열어')
})

it('notes an export in its remake, also when the desk has let go of it meanwhile, and never twice', async () => {
  const { operations, call, projects } = desk
  const { dir: folder, openToken: t = '' } = await operations.remakeNewProject(call, { member: 'zorrow' })
  const style = { ttsProvider: null, ttsVoice: null, ttsSpeed: null, naLines: 0, hasLayout: false, cutMedia: 0 }
  const dest = join(desk.home, 'made')
  const entry = { target: 'install', dest, at: '2026-01-05T01:00:00Z', warnings: [], style } as const
  const record = projects.records.beginRemakeExport(t)
  // Closed after the recorder was begun but before the export ends, so the recorder has to manage
  // without the open desk.
  operations.projectsClose(call, { t })
  await record(entry)
  // The same export reported one second later must not be added again. The recorder without a
  // token, below, adds nothing either.
  await record({ ...entry, at: '2026-01-05T01:00:01Z' })
  await projects.records.beginRemakeExport(undefined)(entry)
  const manifest = recordOf(parseJson(readFileSync(manifestPath(folder ?? ''), 'utf8')))
  expect(manifest).toMatchObject({
    stage: 'made',
    status: 'done',
    state: { exports: [{ dest: { ext: dest } }] },
  })
  expect(listOf(recordOf(manifest.state).exports)).toHaveLength(1)
})

it('keeps an export that ended while its remake was being opened, whose desk knows nothing of it', async () => {
  const { operations, call, projects } = desk
  const { dir: folder, openToken: t = '' } = await operations.remakeNewProject(call, { member: 'zorrow' })
  const style = { ttsProvider: null, ttsVoice: null, ttsSpeed: null, naLines: 0, hasLayout: false, cutMedia: 0 }
  const madeAt = (minute: number) => ({
    target: 'install',
    dest: join(desk.home, `made ${minute}`),
    warnings: [],
    style,
    at: `2026-01-05T01:0${minute}:00Z`,
  })
  // Saves the state as an open desk would, with the exports that it knows of, which need not be
  // all that the manifest holds.
  const save = (...exports: readonly object[]) => {
    const state = { srcUrl: 'https://youtu.be/a', match: { status: 'done' }, exports }
    return operations.projectsPatchState(call, { t, patch: { kind: 'remake', stage: 'compose', title: '', state } })
  }
  await save(madeAt(1))
  await projects.records.beginRemakeExport(t)({ ...madeAt(2), target: 'install' })
  // This desk has not heard of the second export, and saving its own list must not erase it.
  await save(madeAt(1))
  // The first export comes back without its destination and still counts as the same one, so three
  // remain, in order of time.
  await save({ ...madeAt(1), dest: null }, madeAt(3))
  const manifest = recordOf(parseJson(readFileSync(manifestPath(folder ?? ''), 'utf8')))
  const minutes = listOf(recordOf(manifest.state).exports).map((entry) => recordOf(entry).at)
  expect(minutes).toEqual([1, 2, 3].map((minute) => madeAt(minute).at))
})

// The work folder must lie directly below a drive's root, or on macOS below /Volumes and one name.
// The network share would pass the root test, since \\nas\share\ is a root by Windows rules, so it
// is the check for a plain absolute path that turns it away. The system is passed in, so each row
// gives the same answer on every host.
it.each([
  ['D:\\Teodin_작업\\film', 'win32', true],
  ['D:\\Films\\Teodin_작업\\film', 'win32', false],
  ['\\\\nas\\share\\Teodin_작업\\film', 'win32', false],
  ['/Volumes/Disk/Teodin_작업/film', 'darwin', true],
  ['/Volumes/Disk/a/Teodin_작업/film', 'darwin', false],
  ['/Teodin_작업/film', 'linux', true],
  ['/Teodin_작업/..', 'linux', false],
] as const)('a review folder? %s on %s: %s', (path, system, expected) => {
  expect(isReviewFolderPath(path, system)).toBe(expected)
})

it('tells films apart by their ends without reading them whole', async () => {
  const film = join(desk.home, 'film.mkv')
  // With 10 MiB, the hashed pieces are the first 4 MiB and the last 4, from 6 to 10. The byte
  // changed at 5 MiB lies between them and goes unnoticed, while the very last one counts. The
  // size stays the same, so it can't cause the difference.
  const bytes = Buffer.alloc(10 * 1024 * 1024)
  const print = async () => {
    writeFileSync(film, bytes)
    return (await sourceFingerprint(film))?.fingerprint
  }
  const first = await print()
  bytes[5 * 1024 * 1024] = 1
  expect(await print()).toBe(first)
  bytes[bytes.length - 1] = 1
  expect(await print()).not.toBe(first)
  expect(await sourceFingerprint(join(desk.home, 'gone'))).toBeNull()
  expect(existsSync(film)).toBe(true)
})

it('promises no rewrite of what a newer version made', () => {
  // Each field tests one rule: the rewrite is overruled, {} has no code, 1 is no record, 1.5 is
  // not whole and -1 is no cost. The estimate's key is missing from the answer and not null.
  const reply = { newerArtifact: true, rewrite: true, reasons: [{ code: 'a' }, {}, 1], ttsLines: 1.5, estClaudeUsd: -1 }
  expect(shapeRerunPlan(reply)).toEqual({
    rewrite: false,
    newerArtifact: true,
    reasons: [{ code: 'a', message: '' }],
    ttsLines: null,
    mode: '',
    guide: false,
  })
})

it('keeps names and keys out of what projects remember', () => {
  const folders = { ...desk.platform.system.folders, home: 'C:\\Users\\kim' }
  const { recordText } = createRecordTexts({ folders, userName: 'kim' })
  const key = `AIza${'x'.repeat(35)}`
  // Holds the home folder twice, once with doubled backslashes as inside JSON and once in lower
  // case with slashes. The third path lies outside it, so there just the user's name is replaced.
  const text = `C:\\\\Users\\\\kim\\\\a c:/users/kim/b D:\\kim\\c kim@example.co.kr ${key} Bearer abc.def`
  expect(recordText(text, 500)).toBe('~\\\\a ~/b D:\\<user>\\c <email> <key> Bearer <token>')
  // The limit cuts the text after scrubbing, so it applies to the length that is stored.
  expect(recordText('가'.repeat(20), 5)).toBe('가'.repeat(5))
  expect(recordText('  ', 5)).toBeNull()
})

it('reduces the files of a run to their names', () => {
  // The unknown key must vanish, as toEqual allows no extra fields. The Windows paths have to be
  // cut to names on other systems as well.
  const result: JsonRecord = { packagingPath: 'C:\\x\\packaging.json', thumbnails: ['C:\\x\\thumbnail.png'], secret: 1 }
  expect(shapeRunResult(result)).toEqual({ packagingRel: 'packaging.json', thumbnails: ['thumbnail.png'] })
})
