/*
 * Drives the projects area through its operations, as a page would, and checks both the answers
 * and what ends up on disk. A typical test makes a project, saves into it with the open token it
 * was given, then alters files or restarts the desk and opens the project again by its id. Tokens
 * live in memory, so after a restart a save needs the token of a new opening. Helpers read the
 * shared desk at the moment they are called and therefore follow it through a restart.
 */
import {
  copyFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { type JsonRecord, listOf, parseJson, recordOf } from '../../common/json-fields.ts'
import { canonicalPathKey } from '../files/local-paths.ts'
import { manifestPath } from './manifest/manifest-file.ts'
import type { AdoptionAnswer } from './opening/adopt-folder.ts'
import { openProjectsDesk, type ProjectsDesk } from './projects-for-tests.ts'

let desk: ProjectsDesk
beforeEach(() => {
  desk = openProjectsDesk()
})
// The arrow function looks desk up when the test ends, so after a restart it removes the desk that
// is current then.
afterEach(() => desk.remove())

/**
 * Reads the file itself, so a test sees what was written and not what an operation claims.
 */
const storedManifest = (dir: string) => recordOf(parseJson(readFileSync(manifestPath(dir), 'utf8')))
/**
 * The merge is shallow: passing state replaces all of it, which is why callers that change one
 * part spread the stored state first.
 */
const writeManifest = (dir: string, changes: JsonRecord) =>
  writeFileSync(manifestPath(dir), JSON.stringify({ ...storedManifest(dir), ...changes }))
const changes = () => desk.events.filter(({ name }) => name === 'onProjectsChanged').map(({ payload }) => payload)
const patch = (t: string, content: JsonRecord) => desk.operations.projectsPatchState(desk.call, { t, patch: content })
const open = (projectId = '') => desk.operations.projectsOpen(desk.call, { projectId })
/**
 * Lets needs_confirm through as well as ok, since both carry a manifest, and throws on a refusal
 * so that its reason shows up in the test report.
 */
const openFully = async (projectId = '') => {
  const opened = await open(projectId)
  if (opened.status === 'refused') throw new Error(opened.reason)
  return opened
}

/**
 * The defaults describe a project that was analysed but has made nothing yet; tests override just
 * the part they are about.
 */
const issuePatch = (stage = 'analyzed', material: JsonRecord = {}, lastExport: JsonRecord = {}) => ({
  kind: 'issue',
  stage,
  title: '이슈',
  state: { input: { mode: 'reference', tone: 'story', targetSec: 60, url: '' }, board: {}, material, lastExport },
})
/**
 * The given state is spread last, so extract: null takes the place of the default. The default
 * extract counts as analysed, and the id in srcUrl is the one the search by video looks for.
 */
const remakePatch = (state: JsonRecord = {}, stage = 'compose') => ({
  kind: 'remake',
  stage,
  title: '영화',
  state: {
    srcUrl: 'https://youtu.be/abcdefghijk',
    match: { status: 'pending' },
    exports: [],
    extract: { segments: [] },
    ...state,
  },
})

async function newIssue() {
  // The defaults are needed because an answer for somebody who is signed out holds nothing but the
  // folder.
  const { dir, projectId = '', openToken = '' } = await desk.operations.issueNewProject(desk.call, { jobId: 'issue_1' })
  // Without the card the first save is answered with not_ready. No manifest exists until a save
  // has gone through.
  writeFileSync(join(dir, 'card.json'), '{}')
  return { dir, projectId, openToken }
}
async function newRemake(jobId = 'zorrow_2026-01-02_03-04-05') {
  const made = await desk.operations.remakeNewProject(desk.call, { member: 'zorrow', jobId })
  // The answer is spread over the empty strings, so they remain just where it lacks a field.
  return { dir: '', projectId: '', openToken: '', ...made }
}

describe('an issue project', () => {
  it('begins with its first save after the card, is listed, and comes back as it was left', async () => {
    const { dir, projectId, openToken } = await newIssue()
    // Takes away the card that newIssue wrote, to try a save that comes too early.
    rmSync(join(dir, 'card.json'))
    expect(await patch(openToken, issuePatch())).toEqual({ ok: false, reason: 'not_ready' })
    expect(existsSync(manifestPath(dir))).toBe(false)

    writeFileSync(join(dir, 'card.json'), '{}')
    writeFileSync(join(dir, 'in.png'), '')
    writeFileSync(join(desk.home, 'out.png'), '')
    // One photo lies in the project folder, one elsewhere on this computer, and one on a network
    // share.
    const photos = [join(dir, 'in.png'), join(desk.home, 'out.png'), '//nas/share/x.png'].map((path) => ({ path }))
    expect(await patch(openToken, issuePatch('exporting', { photos }))).toMatchObject({ ok: true })
    // The same save is sent twice so that the single created event below proves the second one
    // announces nothing.
    expect(await patch(openToken, issuePatch('exporting', { photos }))).toMatchObject({ ok: true })
    expect(changes()).toEqual([{ reason: 'created', projectId }])
    const stored = recordOf(recordOf(storedManifest(dir).state).material).photos
    // The photo inside is kept relative to the folder, the one outside by its full path and its
    // size, 0 for an empty file. An array must match in length here, so this also shows that the
    // photo on the share was not stored.
    expect(stored).toMatchObject([{ path: { rel: 'in.png' } }, { path: { ext: join(desk.home, 'out.png'), size: 0 } }])

    desk = desk.restart()
    // Deleted between saving and opening, so the stored reference now leads nowhere.
    rmSync(join(desk.home, 'out.png'))
    const { cards } = await desk.operations.projectsList(desk.call, { tab: 'issue' })
    expect(cards).toMatchObject([{ projectId, check: 'ok', title: '이슈', status: 'running' }])
    const opened = await openFully(projectId)
    expect(opened).toMatchObject({ status: 'ok', mode: 'edit', dir })
    // The relative path comes back as the full path the page had sent, and the lost photo is
    // missing from the list.
    expect(opened.manifest).toMatchObject({ state: { material: { photos: [photos[0]] } } })
    expect(opened.compat.degraded).toEqual([
      { field: 'material.photos', userData: false, note: '없는 파일 뺌: out.png' },
    ])
    // This token is from before the restart, so the new desk does not know it, although the
    // project is the same.
    expect(await patch(openToken, issuePatch())).toEqual({ ok: false, reason: 'bad_token' })
    expect(await patch(opened.openToken, issuePatch('made'))).toMatchObject({ ok: true })
  })

  it('keeps the last of many saves that were sent at once', async () => {
    const { dir, openToken } = await newIssue()
    // None of these 200 files exists. They give the first save far more to look up than the second
    // has, so without an order between saves the first could finish last and win.
    const photos = Array.from({ length: 200 }, (_, at) => ({ path: join(dir, `${at}.png`) }))
    const saves = [issuePatch('made', { photos, photoQuery: 'first' }), issuePatch('made', { photoQuery: 'last' })]
    await Promise.all(saves.map((save) => patch(openToken, save)))
    expect(storedManifest(dir)).toMatchObject({ state: { material: { photoQuery: 'last' } } })
  })

  it('still takes what a page sends last when an update is demanded, and nothing later', async () => {
    const { openToken } = await newIssue()
    desk.demandUpdate()
    // Sent directly after the demand, while the token still works.
    expect(await patch(openToken, issuePatch('made'))).toMatchObject({ ok: true })
    // Moves the recorded platform's clock on by five seconds, after which the same token is
    // refused.
    await desk.platform.timers.advance(5_000)
    expect(await patch(openToken, issuePatch())).toEqual({ ok: false, reason: 'bad_token' })
  })

  it('says so when a save did not reach the disk', async () => {
    const { dir, openToken } = await newIssue()
    await patch(openToken, issuePatch())
    // The text alone has 2 * 1024 * 1024 = 2,097,152 characters, before anything else in the state
    // is counted.
    const large = issuePatch('made', { script: { lines: [], text: 'x'.repeat(2 * 1024 * 1024) } })
    expect(await patch(openToken, large)).toMatchObject({ ok: false, reason: 'too_large' })
    // A stage that the kind does not have is a fault of the patch, so it gets another reason than
    // a failed write.
    expect(await patch(openToken, { ...issuePatch(), stage: 'odd' })).toEqual({ ok: false, reason: 'bad_patch' })
    // While this lock is held, saving is refused and making a new project throws. Calling done
    // gives it back, so that the checks below meet a missing folder and not the lock.
    const done = desk.projects.locks.takeClearingLock([canonicalPathKey(dir)])
    expect(await patch(openToken, issuePatch())).toMatchObject({ reason: 'refused', detail: 'clearing' })
    await expect(newIssue()).rejects.toThrow('작업 폴더를 지우는 중이에요')
    done?.()
    // Removes the project folder while the work folder above it still stands, which is what makes
    // the answer deleted.
    rmSync(dir, { recursive: true })
    expect(await patch(openToken, issuePatch())).toMatchObject({ reason: 'refused', detail: 'deleted' })
    // A refused save must not bring the folder back.
    expect(existsSync(dir)).toBe(false)
    // A drive that is away takes the whole work folder with it.
    renameSync(dirname(dir), `${dirname(dir)}-away`)
    // The project folder is missing here as well, but so is its parent. The answer is therefore
    // not_ready, which leaves room for the drive to return, and not deleted.
    expect(await patch(openToken, issuePatch())).toMatchObject({ ok: false, reason: 'not_ready' })
    renameSync(`${dirname(dir)}-away`, dirname(dir))
  })

  it('belongs to the account that made it', async () => {
    const { projectId, openToken } = await newIssue()
    await patch(openToken, issuePatch())
    // The session is read at each call, so the change counts at once without a new sign-in event.
    desk.email = 'lee@example.com'
    expect(await patch(openToken, issuePatch())).toEqual({ ok: false, reason: 'bad_token' })
    // The other account is told the same as for a folder that does not exist, not that the project
    // belongs to somebody else.
    expect(await open(projectId)).toMatchObject({ status: 'refused', reason: 'gone' })
    desk.email = null
    expect(await open(projectId)).toMatchObject({ reason: 'signed_out' })
    // Somebody who is signed out still gets a folder to work in, but neither a project id nor a
    // token.
    expect(await desk.operations.issueNewProject(desk.call, { jobId: '' })).toEqual({ dir: expect.any(String) })
  })
})

describe('a remake project', () => {
  it('keeps its job id, also in a folder that was renamed for it', async () => {
    const jobId = 'zorrow_2026-01-02_03-04-05'
    // The array's elements are awaited from left to right, so the second call finds the folder of
    // the first already there and has to take another name.
    const [first, second] = [await newRemake(jobId), await newRemake(jobId)]
    // Both answers repeat the job id as it was asked for; the suffix goes to the folder alone.
    expect([first, second]).toMatchObject([{ jobId }, { jobId }])
    expect(basename(second.dir)).toBe(`${jobId}_2`)
    await patch(second.openToken, remakePatch())
    // Takes the ledger away, so that opening has to work out the run's id from the folder, whose
    // name ends in _2.
    writeManifest(second.dir, { ledger: null })
    desk = desk.restart()
    expect((await openFully(second.projectId)).manifest.ledger).toEqual({ writeJobId: null, runJobId: `${jobId}_2` })
    // The job id names another member than the one asking, so it is not used. The folder gets a
    // name of its own in the same form, such as zorrow_2026-01-02_03-04-05.
    expect(basename((await newRemake('quenna_2026-01-02_03-04-05')).dir)).toMatch(
      /^zorrow_\d{4}(-\d\d){2}_\d\d(-\d\d){2}$/,
    )
    await expect(desk.operations.remakeNewProject(desk.call, { member: 'issuepd' })).rejects.toThrow(
      '리메이크 담당자가',
    )
  })

  it('is listed once its original was analysed', async () => {
    const { projectId, openToken } = await newRemake()
    // The save succeeds without an analysis, but no change is announced for it.
    expect(await patch(openToken, remakePatch({ extract: null }))).toMatchObject({ ok: true })
    expect(changes()).toEqual([])
    await patch(openToken, remakePatch())
    // The first save with an analysis counts as the creation, although it is the second save of
    // this project.
    expect(changes()).toEqual([{ reason: 'created', projectId }])
    const found = await desk.operations.projectsFindByVideo(desk.call, { member: 'zorrow', videoId: 'abcdefghijk' })
    expect(found).toMatchObject([{ projectId, title: '영화' }])
  })

  it('keeps a copy of its subtitles, and takes over every correction', async () => {
    const { dir, projectId, openToken } = await newRemake()
    // Other systems have names that Windows refuses, and the project may move there.
    const subtitles = join(desk.home, process.platform === 'win32' ? '..자막_.srt' : '..자막?.srt')
    // Both spellings end up under this name: the leading dots become one underscore, and so does
    // the question mark.
    const copy = join(dir, 'assets', '_자막_.srt')
    // The second round changes the text under an unchanged path, so a copy that was made once and
    // then left alone would fail here.
    for (const text of ['1999년', '2000년']) {
      writeFileSync(subtitles, text)
      await patch(openToken, remakePatch({ remakeSrt: subtitles }))
      expect(readFileSync(copy, 'utf8')).toBe(text)
    }
    // With the source gone, a save that still names it must leave the earlier copy in place, and
    // opening then points to that copy.
    rmSync(subtitles)
    await patch(openToken, remakePatch({ remakeSrt: subtitles }))
    expect((await openFully(projectId)).manifest).toMatchObject({ state: { remakeSrt: copy } })
    // Now neither the source nor the copy is left, and the loss is reported when the project is
    // opened.
    rmSync(copy)
    expect((await openFully(projectId)).compat.degraded).toMatchObject([{ field: 'remakeSrt' }])
  })

  it('does not count as saved while its subtitles can not be kept', async () => {
    const { dir, openToken } = await newRemake()
    const subtitles = join(desk.home, 'a.srt')
    writeFileSync(subtitles, '1999년')
    // A plain file stands where the folder has to be, so the copy can not be made on any system,
    // whatever the user's rights.
    writeFileSync(join(dir, 'assets'), 'a file where the folder should be')
    const state = remakePatch({ remakeSrt: subtitles })
    expect(await patch(openToken, state)).toMatchObject({ ok: false, detail: 'not_written' })
    rmSync(join(dir, 'assets'))
    // The very same state goes through once the obstacle is gone, so a failed save can simply be
    // sent again.
    expect(await patch(openToken, state)).toMatchObject({ ok: true })
  })

  it('hands on a draft of another version, which only the user may give up', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    const compose = { v: 2, slots: [1] }
    // Put on disk directly, past the checks of a save. The rest of the stored state is spread in
    // because writeManifest replaces state as a whole.
    writeManifest(dir, { state: { ...recordOf(storedManifest(dir).state), compose } })
    desk = desk.restart()
    // The draft has to come back with its version and slots untouched, not emptied or converted.
    expect((await openFully(projectId)).manifest).toMatchObject({ state: { compose } })
  })

  it('begins anew under the name of a deleted folder', async () => {
    const jobId = 'zorrow_2026-01-02_03-04-05'
    const first = await newRemake(jobId)
    await patch(first.openToken, remakePatch())
    rmSync(first.dir, { recursive: true })
    const second = await newRemake(jobId)
    // The name is free again, so there is no _2 suffix as there would be beside a folder that
    // still stands.
    expect(second.dir).toBe(first.dir)
    // The path was deleted a moment ago, yet the new token must not be answered with deleted.
    expect(await patch(second.openToken, remakePatch())).toMatchObject({ ok: true })
  })

  it('knows the private originals it was matched with', async () => {
    const { dir, openToken } = await newRemake()
    const film = join(desk.home, 'film.mkv')
    // One byte for each character, which makes the size of 100,000 expected below.
    writeFileSync(film, 'x'.repeat(100_000))
    const segment = { video_id: 'v', source: 'private', file_path: film, video_title: 'from the library' }
    // The same film appears in two segments but must be described once in the list of originals.
    const original = { algo_version: 3, segments: [segment, segment] }
    const at = '2026-01-01'
    // Five more than the 20 that are expected to be kept.
    const exports = Array.from({ length: 25 }, (_, dest) => ({ target: 'capcut', at, dest: `/gone/${dest}` }))
    await patch(openToken, remakePatch({ match: { status: 'done', original }, exports }))
    const state = recordOf(storedManifest(dir).state)
    expect(state.originals).toMatchObject({ algo: 3, files: [{ file_name: 'film.mkv', size: 100_000 }] })
    expect(recordOf(listOf(recordOf(state.originals).files)[0]).headTailSha).toMatch(/^[0-9a-f]{32}$/)
    // An empty object matches any segment, so the second needs only to be there; the array's
    // length is checked along with it.
    expect(recordOf(state.match)).toMatchObject({ original: { segments: [{ video_id: 'v' }, {}] } })
    // Searches the whole state as text, so the title can not have survived under some other field
    // either.
    expect(JSON.stringify(state)).not.toContain('from the library')
    expect(listOf(state.exports)).toHaveLength(20)
  })
})

describe('opening', () => {
  it('shows the projects of newer applications without letting them be changed', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    // With minReader 1 and minWriter 2 the project may still be read here but no longer written,
    // which gives the view mode below.
    writeManifest(dir, { schema: 2, minReader: 1, minWriter: 2 })
    desk = desk.restart()
    const opened = await openFully(projectId)
    expect(opened).toMatchObject({ status: 'needs_confirm', mode: 'view', compat: { reasons: ['newer_writer'] } })
    // The token itself is good, so the answer is read_only and not bad_token.
    expect(await patch(opened.openToken, remakePatch())).toEqual({ ok: false, reason: 'read_only' })
  })

  it('goes back to an older copy, and says so', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    // Lays an older copy beside the manifest before the manifest is emptied, so the copy is the
    // one readable version.
    copyFileSync(manifestPath(dir), `${manifestPath(dir)}.old-1`)
    writeFileSync(manifestPath(dir), '')
    desk = desk.restart()
    expect(await open(projectId)).toMatchObject({ status: 'needs_confirm', compat: { reasons: ['recovered'] } })
    rmSync(`${manifestPath(dir)}.old-1`)
    // The manifest is still empty after the opening above: what was recovered had not been written
    // back, so without the copy nothing is left to read.
    expect(await open(projectId)).toMatchObject({ reason: 'corrupt' })
    mkdirSync(join(dir, 'other'))
    rmSync(dir, { recursive: true })
    expect(await open(projectId)).toMatchObject({ reason: 'gone' })
  })

  it('waits for the end of what runs there, and lets it be stopped', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    const { locks } = desk.projects
    const job = { member: 'zorrow', owner: null, runToken: 'run-1' } as const
    // The lock is what marks the project as busy; no real run is behind it.
    locks.acquireProjectLock(canonicalPathKey(dir), { ...job, op: 'export' })
    desk.runs.hold('run-1')
    const stop = () => desk.operations.projectsStop(desk.call, { projectId })
    // An export can not be stopped this way, so nothing is requested. The same call succeeds
    // below, once the lock says execute.
    expect(await stop()).toEqual({ requested: false })
    // Given back with the run token it was taken with, to make room for the next operation on the
    // same folder.
    locks.releaseProjectLock(canonicalPathKey(dir), 'run-1')
    locks.acquireProjectLock(canonicalPathKey(dir), { ...job, op: 'execute' })
    const running = { op: 'execute', title: '영화', projectId }
    expect(await open(projectId)).toMatchObject({ reason: 'busy_project', running })
    expect(await desk.operations.projectsAttach(desk.call, { projectId })).toMatchObject({ running })
    expect(await stop()).toEqual({ requested: true })
    // One entry in all, so the refused attempt during the export did not reach the runner.
    expect(desk.runnerCalls).toEqual([{ method: 'runner.cancel', params: { target_run_token: 'run-1' } }])
    // The runner may not have been told of it yet.
    expect(desk.runs.wasCancelled('run-1')).toBe(true)
  })

  it('forgets and shows projects by their id alone', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    expect(await desk.operations.projectsReveal(desk.call, { projectId })).toEqual({ ok: true })
    expect(desk.platform.callsTo('shell.showItemInFolder')).toEqual([[dir]])
    expect(await desk.operations.projectsForget(desk.call, { projectId })).toEqual({ ok: true })
    // The second attempt finds nothing to forget, which shows that the first took the project off
    // the list.
    expect(await desk.operations.projectsForget(desk.call, { projectId })).toEqual({ ok: false })
    // Forgetting concerns the list alone; the user's folder stays on disk.
    expect(existsSync(dir)).toBe(true)
  })
})

describe('taking a folder in', () => {
  const adopt = (member: string, folder?: string) => {
    // Queues the answer the folder dialog will give. Without a folder nothing is queued, which
    // stands for a user who closes the dialog.
    if (folder) desk.platform.script.openAnswers.push([folder])
    return desk.operations.projectsAdoptFolder(desk.call, { member })
  }
  const confirm = (answer: AdoptionAnswer) =>
    desk.operations.projectsAdoptFolder(desk.call, {
      confirmToken: answer.status === 'confirm' ? answer.confirmToken : '',
    })

  it('follows a project that was moved, and gives a copied one an identity of its own', async () => {
    const { dir, projectId, openToken } = await newRemake()
    await patch(openToken, remakePatch())
    const [copy, moved] = [`${dir}-copy`, `${dir}-moved`]
    // The copy brings the project's id along in its manifest while the original still stands, so
    // two folders now claim one identity and the user is asked.
    cpSync(dir, copy, { recursive: true })
    const question = await adopt('zorrow', copy)
    expect(question).toMatchObject({ status: 'confirm', ask: 'adopt_copy' })
    const copied = await confirm(question)
    expect(copied).toMatchObject({ status: 'adopted', how: 'copied', member: 'zorrow' })
    expect(copied).not.toMatchObject({ projectId })
    expect(storedManifest(copy).origin).toMatchObject({ type: 'adopted', copyOf: projectId })
    // A question can be answered once; its token is used up by then.
    expect(await confirm(question)).toEqual({ status: 'cancelled' })

    renameSync(dir, moved)
    // After the move no folder is left at the old place, so the id is kept and no question is
    // needed.
    expect(await adopt('zorrow', moved)).toEqual({ status: 'adopted', projectId, member: 'zorrow', how: 'indexed' })
    expect(await open(projectId)).toMatchObject({ status: 'ok', dir: moved })
  })

  it('makes an old longform folder a project when the user agrees in time', async () => {
    const dir = join(desk.projects.places.memberFolder('marlo'), 'old')
    mkdirSync(dir, { recursive: true })
    writeFileSync(join(dir, '나레이션_자막.txt'), '')
    // The subtitles alone do not make a project; meta.json has to be there too.
    expect(await adopt('marlo', dir)).toMatchObject({ reason: 'not_project' })
    writeFileSync(join(dir, 'meta.json'), JSON.stringify({ title: ' 옛 영상 ' }))
    // The folder lies below marlo's folder, so it is outside the root when it is offered for
    // zorrow.
    expect(await adopt('zorrow', dir)).toMatchObject({ reason: 'outside_root' })
    const late = await adopt('marlo', dir)
    // Ten minutes are 600,000 milliseconds. By then the question has run out, and a late answer
    // changes nothing.
    await desk.platform.timers.advance(10 * 60_000)
    expect(await confirm(late)).toEqual({ status: 'cancelled' })
    // Asks afresh and answers without letting time pass.
    const answer = await confirm(await adopt('marlo', dir))
    expect(answer).toMatchObject({ status: 'adopted', how: 'created' })
    // The title comes from meta.json without the spaces around it.
    expect(storedManifest(dir)).toMatchObject({ title: '옛 영상', state: { write: { status: 'ok' } } })
  })

  it('opens what somebody else prepared without changing anything outside of it', async () => {
    const dir = join(desk.projects.places.memberFolder('marlo'), 'gift')
    const [own, outside] = [join(dir, '.tlw'), join(desk.home, 'outside')]
    for (const folder of [join(own, 'backup'), outside]) mkdirSync(folder, { recursive: true })
    // The files outside share names with files a longform project works with, so following a link
    // by mistake would find something to overwrite or delete.
    const foreign = ['plan.json', 'keep.txt', 'script-set.json']
    for (const name of foreign) writeFileSync(join(outside, name), '{"removed":["keep.txt"]}')
    for (const name of ['나레이션_자막.txt', 'meta.json', 'plan.json']) writeFileSync(join(dir, name), '{}')
    await confirm(await adopt('marlo', dir))
    // Looks like a write that was cut off under another boot, with a backup revision that fits the
    // rev_1 link below. Opening the project therefore has unfinished work to deal with.
    const write = { status: 'running', bootId: 'elsewhere', backupRev: 1 }
    writeManifest(dir, { state: { ...recordOf(storedManifest(dir).state), write } })
    // On Windows a junction needs no special rights, unlike a symbolic link; other systems ignore
    // the type.
    symlinkSync(outside, join(dir, 'link'), 'junction')
    symlinkSync(outside, join(own, 'backup', 'rev_1'), 'junction')
    // Both entries go through the link: link/plan.json and link/keep.txt lead to the files
    // outside, one to be put in place and one to be removed.
    const files = [{ name: 'link/plan.json', ready: 'meta.json' }]
    writeFileSync(join(own, 'script-set.json'), JSON.stringify({ files, removed: ['link/keep.txt'] }))

    desk = desk.restart()
    // The id is read from disk because the adoption's answer was not kept.
    const { projectId } = storedManifest(dir)
    expect(await open(String(projectId))).toMatchObject({ status: 'ok' })
    const texts = () => foreign.map((name) => readFileSync(join(outside, name), 'utf8'))
    // All three files outside must still hold their first text, and reading them would throw if
    // one had been removed.
    expect(texts()).toEqual(foreign.map(() => '{"removed":["keep.txt"]}'))

    renameSync(own, join(outside, 'data'))
    // Now the project's whole data folder is a link. Its contents are complete, yet both opening
    // and taking in are refused, since saves would land outside.
    symlinkSync(join(outside, 'data'), own, 'junction')
    expect(await open(String(projectId))).toMatchObject({ reason: 'corrupt' })
    expect(await adopt('marlo', dir)).toMatchObject({ reason: 'corrupt' })
  })

  it('refuses folders that lie elsewhere or are still being filled', async () => {
    const workspace = desk.projects.places.memberFolder('zorrow')
    // The first lies a level too deep, the second has a name that is not accepted for a project,
    // and the third gets the importing marker below.
    const folders = ['deep/er', '_build', 'importing'].map((name) => join(workspace, name))
    for (const folder of folders) mkdirSync(join(folder, '.tlw'), { recursive: true })
    writeFileSync(join(workspace, 'importing', '.tlw', 'importing'), 'token')
    const reasons = []
    // One after the other, so that each queued dialog answer goes to the call it was meant for.
    for (const folder of folders) reasons.push(await adopt('zorrow', folder))
    expect(reasons).toMatchObject([{ reason: 'outside_root' }, { reason: 'outside_root' }, { reason: 'importing' }])
    expect(await adopt('zorrow')).toEqual({ status: 'cancelled' })
    expect(await adopt('shoppd')).toMatchObject({ reason: 'disabled' })
    expect(await adopt('orrin')).toMatchObject({ reason: 'unknown_kind' })
  })
})

describe('a plot session', () => {
  // The projectId key is left out when no id is given, instead of being sent as undefined.
  const save = (snapshot: JsonRecord, projectId?: string) =>
    desk.operations.plotpdDemote(desk.call, { snapshot, ...(projectId !== undefined && { projectId }) })
  // Two episodes but a narration for the first alone, so the session counts as unfinished.
  const snapshot = {
    v: 1,
    plotFor: { title: '드라마', year: '2019', episode: 3 },
    episodes: [{ no: 1 }, { no: 2 }],
    narrations: { 1: {} },
  }

  it('becomes a project, is saved back into it, and moves on when that is gone', async () => {
    const saved = await save(snapshot)
    const projectId = saved.ok ? saved.projectId : ''
    const { dir } = await openFully(projectId)
    // Title, year and episode are joined into one name: 드라마, 2019 and 3 give "드라마 (2019) 3화".
    expect(storedManifest(dir)).toMatchObject({ title: '드라마 (2019) 3화', stage: 'planned', status: 'stopped' })
    // Adds the narration that was missing, which turns the status from stopped to done under the
    // same id.
    expect(await save({ ...snapshot, narrations: { 1: {}, 2: {} } }, projectId)).toEqual({ ok: true, projectId })
    expect(storedManifest(dir)).toMatchObject({ status: 'done' })
    rmSync(dir, { recursive: true })
    // The id still names the deleted project. The session is not lost with it but becomes a new
    // project under another id.
    const again = await save(snapshot, projectId)
    expect(again).toMatchObject({ ok: true })
    expect(again).not.toMatchObject({ projectId })
  })

  it('becomes one project, however often it is sent', async () => {
    const send = (key: string) => desk.operations.plotpdDemote(desk.call, { snapshot, key })
    // All three are sent without waiting, so the two with the same key overlap and must still end
    // in one project.
    const [first, again, other] = await Promise.all(['one-work', 'one-work', 'another-work'].map(send))
    // A repeat after the first has finished gets the same answer as one sent alongside it.
    expect([again, await send('one-work')]).toEqual([first, first])
    expect(other).not.toEqual(first)
  })

  it('is filed for nobody but the account that made it', async () => {
    // The session was made under another account than the one signed in, so it is refused with the
    // signed_out sentence.
    const filed = desk.operations.plotpdDemote(desk.call, { snapshot, account: 'user-who-has-left' })
    expect(await filed).toEqual({ ok: false, message: '로그인한 뒤 열 수 있어요.' })
  })

  it('stays with the screen while the work folder is gone', async () => {
    const root = join(desk.projects.workFolders.workspaceDir(), '..')
    rmSync(root, { recursive: true, force: true })
    // A plain file in its place keeps the work folder from simply being made again.
    writeFileSync(root, '')
    expect(await save(snapshot)).toEqual({
      ok: false,
      message: '작업 폴더를 찾을 수 없어요 — 설정에서 작업 폴더를 확인해 주세요.',
    })
  })

  // The __proto__ key has to come from JSON text, because in an object literal it would concern
  // the prototype and make no key. The last text is 16,384 characters short of 2 MiB and is still
  // expected to be too large.
  it.each([
    ['a newer version', { v: 2 }, '저장할 수 없는 모양'],
    ['a version that is no number', { v: '1' }, '저장할 수 없는 모양'],
    ['what could not be read back', { plot: parseJson('{"__proto__":1}') }, '저장할 수 없는 모양'],
    ['too much', { plot: 'x'.repeat(2_080_768) }, '너무 커서'],
  ])('stays with the screen when it holds %s', async (_name, change, message) => {
    // The change is spread last, so it overrides the version or adds a plot to a snapshot that is
    // otherwise accepted.
    expect(await save({ ...snapshot, ...change })).toMatchObject({
      ok: false,
      message: expect.stringContaining(message),
    })
  })
})
