// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { recordOf } from '../../../common/json-fields.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { handOff } from '../../office/actions/hand-off.ts'
import { desks } from '../../office/desks.ts'
import { typeAt, typedAt } from '../../office/state/typed-link.ts'
import { openedProjectForTests } from '../../production/reopening/opened-project-for-tests.ts'
import {
  addCandidate,
  addFiles,
  leaveOutPhotos,
  readPhotoSource,
  writeSource,
} from '../../retelling/making/photo-work.ts'
import { prepareReference } from '../../retelling/making/prepare-reference.ts'
import { continueAfterCapcut, requestExport } from '../../retelling/making/request-export.ts'
import { findPhotosAgain, searchAgain, searchMore } from '../../retelling/making/research.ts'
import { backToScript, cancelPrepare, startOver } from '../../retelling/making/start-over.ts'
import { materialScreen } from '../../retelling/material/material-screen.ts'
import {
  candidateOf,
  foundClips,
  foundPhotos,
  made,
  openShortDesk,
  photoOf,
  prepared,
} from '../../retelling/shorts-for-tests.ts'
import { issueBoard } from './issue-board.ts'
import { issueCard } from './issue-card.ts'
import { issueKind } from './issue-kind.ts'
import { landIssue } from './project/land-issue.ts'

/**
 * Taken from openShortDesk itself, so that this helper follows when its parameters change: index 1
 * holds the answers of the service, index 2 those of the user.
 */
type Given = Parameters<typeof openShortDesk>

const openDesk = (answers?: Given[1], user?: Given[2]) =>
  // Its module is here already, so that nothing has to be waited for.
  openShortDesk(issueKind, answers, user, { issue: { ...desks.issue, land: landIssue } })

/** A desk with a researched short, ready to be made. */
async function openReadyDesk(...given: Parameters<typeof openDesk>) {
  // Leaves two clips in the pool, of which a is switched on, one picture /1.jpg, and the
  // candidates u1 and u2. The tests below count from there. The searches are answered one after
  // the other, because the one for pictures follows the one for clips.
  const desk = openDesk(...given)
  await desk.prepare('가')
  await desk.confirm('첫 줄', '둘째 줄')
  await desk.hand.answer('issueClips', foundClips(['a'], ['b']))
  await desk.hand.answer('issuePhotos', foundPhotos(['/1.jpg'], ['u1', 'u2']))
  return desk
}

// Two readings overlap here. The first is given up while its question is still open, so an answer
// that comes for it must not fill the desk of the second.
it('stops only its own reading, and what was read late reaches nobody', async () => {
  const { context, board, stage, hand, calls, prepare, settled, close } = openDesk()
  typeAt('issuepd', ' https://youtu.be/old ')
  // Not awaited, since the reading stays open until somebody answers issuePrepare. `settled` lets
  // it run as far as that.
  void prepareReference(context, issueKind, 'reference')
  await settled()
  expect([stage(), board().project?.id]).toEqual(['preparing', 'p1'])
  cancelPrepare(context, issueBoard)
  // A call is recorded as its name and then its argument, so index 1 is what the runner was told
  // to cancel.
  expect(calls.findLast(([name]) => name === 'runnerCancel')?.[1]).toEqual(expect.any(String))
  // Its answer goes to the oldest question, which was given up.
  await prepare('새것')
  expect(board().card).toBeNull()
  // This answer belongs to the second reading, and so its title and lane reach the board.
  await hand.answer('issuePrepare', prepared('새것'))
  expect([board().reference?.title, board().mode, stage()]).toEqual(['새것', 'reference', null])
  close()
})

it('goes back to the link with a sentence, or without one for a reading that the user stopped', async () => {
  const { context, board, stage, hand, settled, close } = openDesk()
  // Starts a reading and stops at the open question, so that each caller can choose how it ends.
  const read = async () => {
    void prepareReference(context, issueKind, 'arlith')
    await settled()
  }
  // No link is typed yet, so this reading ends by itself with a sentence.
  await read()
  expect(board().error).toBe('유튜브 링크를 넣어 주세요.')
  typeAt('issuepd', 'https://youtu.be/a')
  await read()
  // The words that Electron puts before an error from the main process are cut off. The word
  // "cancel" inside the sentence does not make it a stop by the user, so the rest is shown.
  await hand.fail('issuePrepare', "Error invoking remote method 'x': Error: 비공개 영상이라 cancel 됐어요.")
  expect([board().error, stage()]).toEqual(['비공개 영상이라 cancel 됐어요.', null])
  await read()
  // This message does count as a stop: the desk goes back and the sentence from the reading before
  // is gone as well.
  await hand.fail('issuePrepare', 'stopped (-32099)')
  expect([board().error, stage()]).toEqual([null, null])
  await read()
  // 400 seconds are over the limit of 180, so the answer is a notice and no script. The board
  // keeps the notice but neither a folder nor a project.
  const info = { duration_sec: 400, limit_sec: 180, lane: 'arlith', title: '긴 영상' }
  await hand.answer('issuePrepare', { long_reference: info })
  expect([board().longRef, board().workDir, board().project]).toEqual([info, null, null])
  close()
})

it('goes on to the pictures when no clip can be found, and says so', async () => {
  const { board, stage, asked, hand, prepare, confirm, close } = openDesk()
  await prepare('가')
  // Added before the search, to show that the user's files survive it. They come after the found
  // picture, and a film lies in the same list as the photos.
  addFiles(issueBoard, ['/own.png', '/film.mp4'])
  await confirm('첫 줄')
  // A failed search for clips is a warning and no error: the stage moves on to the pictures, and
  // the sentence is kept in warnClips.
  await hand.fail('issueClips', '검색 서버가 막혔어요.')
  expect([stage(), board().error]).toEqual(['photos', null])
  expect(board().warnClips).toEqual(['영상 찾기가 실패했어요 — 검색 서버가 막혔어요.'])
  expect(asked('issuePhotos')[0]).toMatchObject({ work_dir: '/jobs/1', job_id: '1', max: 14 })
  await hand.answer('issuePhotos', foundPhotos(['/1.jpg']))
  expect(board().photos?.map(({ path }) => path)).toEqual(['/1.jpg', '/own.png', '/film.mp4'])
  close()
})

// Both failures leave their sentence in the same field of the board, so the card has to tell them
// apart by something else. The picture from the first search is still there and must not make the
// second failure look like one of the export.
it('tells a failed search for pictures from a failed export, whatever lies there already', async () => {
  const { context, board, hand, settled, close } = await openReadyDesk()
  const title = () => {
    // Built anew at every call, because the board changes between the two checks. The screen is
    // chosen by materialScreen and worded by issueCard, so the two are tested together.
    const moment = { board: board(), progress: null, held: null, isPremiere: false, isCapcutRunning: false }
    return issueCard(materialScreen(moment), { ...moment, quitError: null }).title
  }
  void requestExport(context, issueKind)
  await settled()
  await hand.fail('issueExport', '디스크가 가득 찼어요.')
  expect(title()).toBe('내보내기가 실패했어요')
  // Follows a failed export on purpose: the title must tell of the latest failure and not of the
  // one before.
  findPhotosAgain(context, issueKind)
  await settled()
  await hand.fail('issuePhotos', '검색 서버가 막혔어요.')
  expect([title(), board().photos?.length]).toEqual(['사진 받기가 실패했어요', 1])
  close()
})

// Runs the same steps on an empty desk and on one that already has material, since the second
// could be misled by what it found earlier.
it.each([
  ['the first search', openDesk],
  ['another one', openReadyDesk],
])('looks for clips again, too, after the network was away in %s', async (_, open) => {
  // openDesk returns no promise, but `await` takes either. The answer 'search' is for the question
  // whether to keep the old material.
  const { context, board, hand, prepare, confirm, close } = await open({}, { choose: () => 'search' })
  // openReadyDesk has read its link already, so only the empty desk needs a card first.
  if (!board().card) await prepare('가')
  await confirm('첫 줄')
  // In this order, because the pictures are asked for only after the clips have failed.
  for (const search of ['issueClips', 'issuePhotos'] as const) await hand.fail(search, '인터넷이 끊겼어요.')
  // Begins with the clips again, although the search had ended at the pictures. The old warning
  // about clips goes with it.
  searchAgain(context, issueKind)
  await hand.answer('issueClips', foundClips(['a']))
  await hand.answer('issuePhotos', foundPhotos(['/1.jpg']))
  expect([board().clipOn, board().photos?.length, board().warnClips, board().error]).toEqual([['a'], 1, [], null])
  close()
})

// Three kinds of work are still open when the user starts over. Their answers come once the new
// short has its card, which is when they could do harm.
it('lets nothing that was asked for an older short reach a newer one', async () => {
  const { context, board, side, hand, prepare, close } = await openReadyDesk()
  // Collected without waiting, so that all three questions are open at the same time.
  const asked = [
    searchMore(context, issueBoard, 'clips', '인터뷰'),
    addCandidate(context, issueBoard, candidateOf('u1')),
    readPhotoSource(context, issueBoard, '/capture.png', '/1.jpg'),
  ]
  startOver(context, issueBoard)
  await prepare('나')
  // The new short has not searched for anything yet, so these three answers can only belong to the
  // old one.
  await hand.answer('issueClips', foundClips(['late']))
  await hand.answer('issuePhotoAdd', photoOf('/late.jpg'))
  await hand.answer('issuePhotoSource', { source: '늦은 신문' })
  // Late work ends quietly: each promise is fulfilled and none is rejected.
  expect(await Promise.all(asked)).toEqual([false, undefined, ''])
  expect([board().clipPool, board().photos, board().candPath]).toEqual([null, null, {}])
  // The side state, with its note and its marks for running work, has to be as clean as the board.
  expect([side().note, side().fetching, side().reading]).toEqual([null, {}, []])
  close()
})

it('finds more with the user’s words, and takes only what the user wants of it', async () => {
  const { context, board, side, hand, asked, close } = await openReadyDesk()
  // Spaces at the ends are dropped and those between words become one, as exact_queries shows
  // below.
  const search = searchMore(context, issueBoard, 'clips', '  공항   인터뷰 ')
  // a is in the pool already and c is named twice, so only one clip counts as new.
  await hand.answer('issueClips', foundClips(['c', 'a'], ['c']))
  expect(await search).toBe(true)
  expect(asked('issueClips').at(-1)).toMatchObject({ exact_queries: ['공항 인터뷰'] })
  // The new clip c lands between a and b, and stays switched off until the user presses it.
  expect([board().clipPool?.map(({ video_id }) => video_id), board().clipOn]).toEqual([['a', 'c', 'b'], ['a']])
  expect(side().note?.text).toBe('「공항 인터뷰」로 1편 더 찾았어요 — 흐린 칸을 눌러 넣어요.')
  // Both requests are open at once and are answered in the order of asking: the failure goes to
  // u1, the picture to u2.
  const refused = addCandidate(context, issueBoard, candidateOf('u1'))
  const taken = addCandidate(context, issueBoard, candidateOf('u2'))
  await hand.fail('issuePhotoAdd', '이 사이트가 사진 받기를 막았어요.')
  await hand.answer('issuePhotoAdd', photoOf('/2.jpg'))
  await Promise.all([refused, taken])
  // u2 has left the list of running work and now has a path, while u1 stays there as failed.
  expect([side().fetching, board().candPath]).toEqual([{ u1: 'failed' }, { u2: '/2.jpg' }])
  // The success of u2 came later, but it does not wipe away the sentence about u1.
  expect(side().note?.text).toBe('이 사이트가 사진 받기를 막았어요.')
  addFiles(issueBoard, ['/own.png'])
  // The two are treated differently: the user's own file leaves the list, while the picture taken
  // from a candidate stays and is only switched off.
  leaveOutPhotos(issueBoard, ['/own.png', '/2.jpg'])
  expect([board().photos?.map(({ path }) => path), board().photoOff]).toEqual([['/1.jpg', '/2.jpg'], ['/2.jpg']])
  close()
})

// Covers two rules for a slow reading: what the user types in the meantime wins over it, and the
// export does not wait for it.
it('leaves alone what was written while a source was read, and makes the short meanwhile', async () => {
  const { context, board, hand, asked, settled, close } = await openReadyDesk()
  const sources = () => board().photos?.map(({ source }) => source)
  addFiles(issueBoard, ['/own.png'])
  const reading = [
    readPhotoSource(context, issueBoard, '/capture.png', '/1.jpg'),
    readPhotoSource(context, issueBoard, '/capture.png', '/own.png'),
  ]
  // Typed while both readings are open. The answer for /1.jpg comes later and must not replace it,
  // whereas /own.png has nothing typed and takes what was read.
  writeSource(issueBoard, '/1.jpg', '내 신문')
  void requestExport(context, issueKind)
  await settled()
  // The question has gone out before either source was answered.
  expect(asked('issueExport')).toHaveLength(1)
  await hand.answer('issuePhotoSource', { source: '읽은 신문' })
  await hand.answer('issuePhotoSource', { source: '읽은 신문' })
  await Promise.all(reading)
  expect(sources()).toEqual(['내 신문', '읽은 신문'])
  close()
})

// A second search must not empty the desk before it has something better. Clips and pictures are
// replaced separately, each only when its own search succeeds.
it('replaces pictures only by new ones, and keeps those that the user took', async () => {
  const { context, board, hand, confirm, close } = await openReadyDesk({}, { choose: () => 'search' })
  const taken = addCandidate(context, issueBoard, candidateOf('u1'))
  await hand.answer('issuePhotoAdd', photoOf('/u1.jpg'))
  await taken
  await confirm('첫 줄', '둘째 줄!')
  // The new search is running, and the old material is still there: clips a and b, and the
  // pictures /1.jpg and /u1.jpg.
  expect([board().clipPool?.length, board().photos?.length]).toEqual([2, 2])
  await hand.fail('issueClips', '검색 서버가 막혔어요.')
  // The clips had failed, so the two old ones stay. Of the pictures, /1.jpg makes room for /9.jpg,
  // but /u1.jpg was taken by the user and stays behind it, along with its entry in candPath.
  await hand.answer('issuePhotos', foundPhotos(['/9.jpg'], ['u1', 'u9']))
  expect([board().clipPool?.length, board().photos?.map(({ path }) => path), board().candPath]).toEqual([
    2,
    ['/9.jpg', '/u1.jpg'],
    { u1: '/u1.jpg' },
  ])
  // The candidates are replaced as a whole. u1 is in the new list, too, and appears once.
  expect(board().photoCands.map(({ image_url }) => image_url)).toEqual(['u1', 'u9'])
  close()
})

// The check comes before anything is used up: no project is asked for, and the link stays typed so
// that it can be used after signing in.
it('begins nothing for somebody who is signed out', async () => {
  const { context, board, asked, setSession, close } = openDesk()
  typeAt('issuepd', 'https://youtu.be/a')
  setSession({ ...context.session(), status: 'none', email: '' })
  await prepareReference(context, issueKind, 'arlith')
  expect([board().error, typedAt('issuepd'), asked('issueNewProject')]).toEqual([
    '로그인하면 직원들이 일을 시작할 수 있어요.',
    'https://youtu.be/a',
    [],
  ])
  close()
})

it('waits until CapCut is closed, and exports with the bands of the style', async () => {
  // Read by the function below at each question, so the test can close CapCut halfway.
  let capcutRuns = true
  const { context, board, side, asked, hand, stage, settled, close } = await openReadyDesk({
    isCapcutRunning: () => capcutRuns,
  })
  await requestExport(context, issueKind)
  // The export is held back and not running, hence a stage of null next to a filled `held`.
  expect([stage(), side().held]).toEqual([null, { gone: [] }])
  // Going back to the script gives up the held export, so continuing after CapCut has closed must
  // not start it.
  backToScript(issueBoard)
  capcutRuns = false
  await continueAfterCapcut(context, issueKind)
  expect(asked('issueExport')).toEqual([])
  // Confirms the script directly on the board, without a new search, so that the material is still
  // there for the export.
  issueBoard.board.update((now) => ({ ...now, confirmed: true }))
  void requestExport(context, issueKind)
  await settled()
  await hand.answer('issueExport', made)
  expect([board().result, board().exportOutcome]).toEqual([made, 'done'])
  const [request] = asked('issueExport')
  expect(request).toMatchObject({ target: 'capcut', layout: 'reference', reference_url: 'https://youtu.be/가' })
  // The first two numbers come from the style, so the test fixes only their type; the last two
  // have to be zero.
  expect(recordOf(request?.style).final_cut_letterbox).toEqual([expect.any(Number), expect.any(Number), 0, 0])
  close()
})

// An export asks for the voices before it goes out, and the account changes during that wait.
// Whoever continues after the wait has to notice the change.
it('makes no short for the next account that the one before had ordered as it left', async () => {
  const noVoices = { providers: [], default_provider: null }
  let voices: object | Promise<object> = noVoices
  const { context, asked, settled, close } = await openReadyDesk({ ttsVoices: () => voices })
  const late = Promise.withResolvers<object>()
  // Swapped only now, since the desk above was opened with an answer that comes at once.
  voices = late.promise
  void requestExport(context, issueKind)
  await settled()
  runAccountResets()
  // The old order wakes up after the reset. No issueExport may follow from it.
  late.resolve(noVoices)
  await settled()
  expect(asked('issueExport')).toEqual([])
  close()
})

// Saving has two speeds. The read script is saved without the clock being moved, while later
// changes are gathered for one second, counted from the first of them.
it('keeps the short in its project: what was paid for at once, changes a second after the first of several', async () => {
  const { timers, asked, board, close } = await openReadyDesk()
  expect(asked('projectsPatchState')[0]).toMatchObject({ patch: { stage: 'analyzed' } })
  await timers.advance(1_000)
  // The second before this lets the saves from opening the desk go out, so that the slice below
  // holds only those of this test.
  const before = asked('projectsPatchState').length
  addFiles(issueBoard, ['/a.png'])
  await timers.advance(600)
  addFiles(issueBoard, ['/b.png'])
  // 600 and 400 make 1,000 ms since /a.png, but only 400 since /b.png. If each change began the
  // wait anew, nothing would be saved yet.
  await timers.advance(400)
  const saves = asked('projectsPatchState').slice(before)
  // Matching an array also checks its length: the two files make exactly one save.
  expect(saves).toMatchObject([{ t: 't1', patch: { kind: 'issue', stage: 'ready', title: '제목' } }])
  const { material } = recordOf(recordOf(saves[0]?.patch).state)
  expect(recordOf(material).photos).toEqual(board().photos)
  close()
})

// The desk's work outlives its screen. On return the export is asked for again, and the test makes
// sure that this joins the same run and does not begin another.
it('keeps the short on its desk and in its project while other screens take the place of the office', async () => {
  const { context, open, leave, timers, asked, board, hand, settled, close } = await openReadyDesk()
  void requestExport(context, issueKind)
  await settled()
  leave()
  // Opened a second time on the same context, which is why there are two functions to close at the
  // end.
  const leaveAgain = open()
  await expect.poll(() => asked('issueExport')).toHaveLength(2)
  // The runner answers both, and the first is nobody's question any more.
  for (const _question of asked('issueExport')) await hand.answer('issueExport', made)
  await timers.advance(1_000)
  const [first, second] = asked('issueExport')
  // The same token in both questions marks them as one run.
  expect(first?.run_token).toBe(second?.run_token)
  expect(asked('projectsPatchState').at(-1)).toMatchObject({ t: 't1', patch: { stage: 'made' } })
  // The project's token t1 is still held and was never given back, so later saves can still use
  // it.
  expect([board().result, context.tokens.held('issuepd'), asked('projectsClose')]).toEqual([made, 't1', []])
  close()
  leaveAgain()
})

// An answer and a waiting save could both bring old work back after the reset. The test leaves
// room for either of them.
it('shows and saves nothing of the old work after another account has signed in', async () => {
  const { context, timers, asked, board, hand, stage, close } = await openReadyDesk()
  await timers.advance(1_000)
  void requestExport(context, issueKind)
  await timers.advance(1_000)
  // Counted after a full second, so the save caused by the start of the export is included
  // already.
  const saves = asked('projectsPatchState').length
  runAccountResets()
  await hand.answer('issueExport', made)
  // Five seconds are well beyond the one-second wait, so a save left over would show up here.
  await timers.advance(5_000)
  expect([board().card, board().result, stage()]).toEqual([null, null, null])
  expect(asked('projectsPatchState')).toHaveLength(saves)
  close()
})

it('takes a link that another desk hands over, and lets go of the short before it', async () => {
  const { context, timers, board, asked, close } = await openReadyDesk()
  // This is the link of the short that lies here, so nothing is cleared.
  handOff(context, 'issuepd', '', 'https://youtu.be/가')
  expect(board().card).not.toBeNull()
  // Another link makes room for itself: the short goes, its last state is saved with t1, and that
  // project is closed once.
  handOff(context, 'issuepd', '', 'https://youtu.be/handed')
  await timers.advance(0)
  expect([typedAt('issuepd'), board().card]).toEqual(['https://youtu.be/handed', null])
  expect([asked('projectsPatchState').at(-1)?.t, asked('projectsClose')]).toEqual(['t1', [{ t: 't1' }]])
  close()
})

/** A short that was researched and made on an earlier day, as the service process opens it. */
const storedIssue = (stage: string, lastExport: object = {}, more: object = {}) => {
  const extract = { style_id: 'issue', title: '어제 것', segments: [{ timecode: '00:01', text: '사실', kind: 'na' }] }
  const script = { title: '어제 것', hook_top: '', hook_bottom: '', tone: 'story', lines: [{ text: '첫 줄' }] }
  // The tone 'news' in the input differs from 'story' in the script, which shows that the board
  // takes its tone from the input.
  const state = {
    input: { url: 'https://youtu.be/yesterday', addText: '', mode: 'arlith', tone: 'news', targetSec: 40 },
    board: { reference: { url: '', title: '어제 것', cues: [] }, card: { person: '홍길동' }, extract, compose: null },
    material: {
      confirmed: true,
      script,
      photos: ['/1.jpg', '/2.jpg', '/3.jpg', '/4.jpg', '/5.jpg'].map(photoOf),
      photoOff: [],
      photoCands: [],
      candPath: {},
      clipPool: null,
      clipOn: [],
      clipSplit: 0,
      warnPrepare: [],
    },
    lastExport: { result: null, style: null, error: null, ...lastExport },
  }
  const manifest = { title: '어제 것', createdAt: '2026-01-04T09:00:00Z', stage }
  const project = {
    kind: 'issue',
    member: 'issuepd',
    dir: '/jobs/old',
    projectId: 'p-old',
    openToken: 't-old',
  } as const
  const opened = openedProjectForTests(state, { ...project, ...more })
  // The manifest of the test helper is kept and only the title, the date and the stage are
  // replaced.
  return { ...opened, manifest: { ...opened.manifest, ...manifest } }
}

// Each row has the saved stage, the last export and what the board should then say: what had
// stalled, the outcome and whether a result is shown. The first two rows hold a result from
// earlier, and it stays hidden because newer work was broken off.
it.each([
  ['researching', { result: made }, [{ kind: 'research', detail: null }, 'none', false]],
  ['exporting', { result: made }, [{ kind: 'export', detail: null }, 'failed', false]],
  [
    'export_failed',
    { error: '디스크가 가득 찼어요.' },
    [{ kind: 'export', detail: '디스크가 가득 찼어요.' }, 'failed', false],
  ],
  ['made', { result: made }, [null, 'done', true]],
  ['made', {}, [null, 'none', false]],
])('takes up a short again that was saved as "%s"', async (stage, lastExport, expected) => {
  const { actions, board, settled, asked, timers, close } = openDesk({
    projectsOpen: () => storedIssue(stage, lastExport),
  })
  actions.openRecentProject('p-old')
  await settled()
  expect([board().stall, board().exportOutcome, board().result !== null]).toEqual(expected)
  expect(board()).toMatchObject({ workDir: '/jobs/old', tone: 'news', targetSec: 40 })
  // Opening alone changes nothing, so even after five seconds nothing may be written back.
  await timers.advance(5_000)
  expect(asked('projectsPatchState')).toEqual([])
  close()
})

it('asks before it looks for everything again, and before it pays for new voices', async () => {
  // Used up in order: keep the old material, turn down the first question about the export, agree
  // to the second.
  const answers = ['keep', null, 'go']
  const { actions, context, board, settled, asked, hand, confirm, questions, close } = openDesk(
    {
      // This project was reopened and has five found pictures, which is what makes the desk ask
      // before a new search.
      projectsOpen: () => storedIssue('ready'),
      issueExportPlan: () => ({
        plan: { newLines: 2, scenePickNeeded: true },
        missing: ['/1.jpg', '/2.jpg', '/3.jpg', '/4.jpg'],
      }),
    },
    { choose: () => answers.shift() ?? null },
  )
  actions.openRecentProject('p-old')
  await settled()
  await confirm('새 첫 줄')
  // Keeping means that no clips are looked for, the changed line is taken over and all five
  // pictures stay.
  expect([asked('issueClips'), board().script?.lines[0]?.text, board().photos?.length]).toEqual([[], '새 첫 줄', 5])
  // Can be awaited, because the refusal ends it. The second request goes on to the runner and
  // would wait for its answer.
  await requestExport(context, issueKind)
  expect(asked('issueExport')).toEqual([])
  void requestExport(context, issueKind)
  await settled()
  await hand.answer('issueExport', made)
  expect(questions.map(({ title }) => title)).toEqual([
    '자료조사를 다시 할까요?',
    '제작하면 새로 만드는 게 있어요',
    '제작하면 새로 만드는 게 있어요',
  ])
  // Made from the plan above: newLines 2 gives the two lines of voice, scenePickNeeded the picking
  // of scenes.
  expect(questions.at(-1)).toMatchObject({ body: '목소리 2줄 · 장면 고르기' })
  // Four of the five files are missing, so the short is made with the one that is left.
  expect(asked('issueExport')[0]?.photos).toMatchObject([{ path: '/5.jpg' }])
  // The warning counts all four but names only the first three.
  expect(board().warnPhotos[0]).toBe('없는 파일 4개를 빼고 만들어요 — 1.jpg, 2.jpg, 3.jpg 외')
  close()
})

// Tries the same project three times: during an export, with a refusal, and with consent. Only the
// last may change the desk.
it('opens a stored short only when the one on the desk is safe', async () => {
  let agrees = false
  const { actions, context, board, settled, asked, hand, questions, stage, close } = await openReadyDesk(
    {
      // A project with this status needs the user's consent before it is taken up.
      projectsOpen: () =>
        storedIssue('ready', {}, { status: 'needs_confirm', compat: { reasons: ['dev_build'], degraded: [] } }),
    },
    { confirm: () => agrees },
  )
  const open = async () => {
    actions.openRecentProject('p-old')
    await settled()
  }
  void requestExport(context, issueKind)
  await settled()
  await open()
  expect([stage(), questions.at(-1)]).toMatchObject(['exporting', { title: 'Arlith PD가 만드는 중이에요' }])
  await hand.answer('issueExport', made)
  await open()
  // The service had opened the project both times, so its token t-old has to be given back after
  // each attempt that led nowhere.
  expect([board().project?.id, asked('projectsClose')]).toEqual(['p1', [{ t: 't-old' }, { t: 't-old' }]])
  agrees = true
  await open()
  expect([board().project?.id, board().script?.title]).toEqual(['p-old', '어제 것'])
  // The short that leaves the desk is saved as made into its own project first.
  expect(asked('projectsPatchState').at(-1)).toMatchObject({ t: 't1', patch: { stage: 'made', title: '제목' } })
  close()
})

it('saves what a full disk had refused into its project once that is opened again', async () => {
  const { actions, board, settled, asked, timers, questions, close } = await openReadyDesk({
    projectsOpen: () => storedIssue('ready'),
  })
  // As the desk stands after a restart.
  issueBoard.board.update((now) => ({ ...now, project: null, workDir: '/jobs/old' }))
  actions.openRecentProject('p-old')
  await settled()
  await timers.advance(1_000)
  expect(questions).toEqual([])
  // The title from the desk wins over '어제 것' from the disk, because the desk has the newer state.
  // It is then saved with the fresh token t-old.
  expect([board().project?.id, board().script?.title]).toEqual(['p-old', '제목'])
  expect(asked('projectsPatchState').at(-1)).toMatchObject({
    t: 't-old',
    patch: { title: '제목', state: { material: { photos: [{ path: '/1.jpg' }] } } },
  })
  close()
})

it('still has the link that was to wait after a stored short was opened', async () => {
  // The first question, about the link handed over, is refused; the second, about opening the
  // stored short, is accepted. The empty list at the end proves that both were asked.
  const answers = [false, true]
  // issueNewProject gives only a folder here, so this short has no project to be kept in and
  // leaving it needs consent.
  const desk = await openReadyDesk(
    { projectsOpen: () => storedIssue('ready'), issueNewProject: () => ({ dir: '/jobs/1' }) },
    { confirm: () => answers.shift() === true },
  )
  const { actions, context, board, settled, close } = desk
  handOff(context, 'issuepd', '', 'https://youtu.be/next')
  await settled()
  actions.openRecentProject('p-old')
  await settled()
  expect([board().project?.id, answers]).toEqual(['p-old', []])
  // The refused link was put aside. It returns to the input when the desk is cleared, even though
  // another short had been opened in between.
  startOver(context, issueBoard)
  expect(typedAt('issuepd')).toBe('https://youtu.be/next')
  close()
})

// The short has no project, which would call for a question about giving it up. A running export
// forbids the change anyway, so the notice about it has to be the only one.
it('asks nobody to give up a short that has to be finished first anyway', async () => {
  const { actions, context, stage, settled, questions, close } = await openReadyDesk({
    projectsOpen: () => storedIssue('ready'),
    issueNewProject: () => ({ dir: '/jobs/1' }),
  })
  void requestExport(context, issueKind)
  await settled()
  actions.openRecentProject('p-old')
  await settled()
  expect([stage(), questions]).toMatchObject(['exporting', [{ title: 'Arlith PD가 만드는 중이에요' }]])
  close()
})
