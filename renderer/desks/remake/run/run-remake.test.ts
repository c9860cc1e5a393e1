// @vitest-environment happy-dom

import { describe, expect, it } from 'vitest'
import { recordOf } from '../../../../common/json-fields.ts'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { unsavedWork } from '../../../kit/saving/unsaved-work.tsx'
import { answersByHand } from '../../../office/actions/answers-by-hand-for-tests.ts'
import { openOfficeForTests } from '../../../office/actions/office-for-tests.ts'
import { typedAt } from '../../../office/state/typed-link.ts'
import { matchOf, pieceOf } from '../../../production/matching/search-results-for-tests.ts'
import { service, voice } from '../../../voice/voices-for-tests.ts'
import { chooseOriginal, chosenOriginal } from './choose-original.ts'
import { rematchOriginal, resumeRemakeMatch } from './find-again.ts'
import { runRemake, startAlone } from './run-remake.ts'
import { startRemakeOver } from './start-over.ts'

const link = 'https://youtu.be/abcdefghijk'
const film = { video_id: 'film', file_path: '/films/film.mp4', file_name: 'film.mp4' }
const match = matchOf([pieceOf([0, 20])])
const nothing = matchOf([], { verdict: 'none', match_coverage: 0 })

function extractOf(title: string): ReferenceExtract {
  const segments = [
    { timecode: '0:12', text: '밖이 왜 이렇게 조용해', kind: 'na' },
    { timecode: '0:15', text: '그날 밤이었다', kind: 'na' },
  ]
  return { style_id: 'movie_drama', title, top_text: '', segments, screen_texts: [], raw: title, analysis: '' }
}

/** A desk with a link typed in, and a service process that answers when the test says so. */
function openDesk(member: string, answers: Parameters<typeof openOfficeForTests>[0] = {}) {
  const hand = answersByHand([
    'modeCProbeSource',
    'remakeNewProject',
    'modeCExtractSubtitles',
    'searchByUrl',
    'modeCSttLocate',
    'modeCMatchOriginal',
  ])
  const office = openOfficeForTests({
    projectsClose: () => undefined,
    projectsPatchState: () => ({ ok: true, rev: 1 }),
    searchVisualByUrl: () => nothing,
    modeCRemakePrewarm: () => ({ prewarmed: true }),
    ...hand.answers,
    ...answers,
  })
  const { actions, context, calls } = office
  actions.select(member)
  actions.setTyped(link)
  return {
    ...office,
    hand,
    work: () => context.member(member),
    asked: (operation: string) => calls.filter(([name]) => name === operation).map(([, request]) => request),
  }
}

const short = { is_too_long: false, duration_sec: 40, max_duration_sec: 600 }
const created = (projectId: string, openToken: string) => ({ dir: `/jobs/${projectId}`, projectId, openToken })

describe('a run', () => {
  it('reads the reference and finds its original at the same time', async () => {
    const { context, hand, work, asked, timers, leave } = openDesk('zorrow')
    const chosen = { work: { title: '밤', fileCount: 0, files: [] }, srtPath: null }
    chooseOriginal('zorrow', chosen)
    void runRemake(context, 'zorrow')
    expect(work()).toMatchObject({ stage: 'analyzing', srcUrl: link, jobId: expect.stringMatching(/^zorrow_2026-/) })
    await hand.answer('modeCProbeSource', short)
    expect(context.runs.isRunning('zorrow', 'library_search')).toBe(true)
    await timers.advance(20_000)
    await hand.answer('remakeNewProject', created('p1', 't1'))
    const extract = extractOf('첫 장면')
    await hand.answer('modeCExtractSubtitles', extract)
    expect(work()).toMatchObject({ stage: 'compose', origMatching: true, rmProjectId: 'p1' })
    expect(work().extract).toBe(extract)
    await timers.advance(10_000)
    await hand.answer('searchByUrl', match)
    // The match shows at once, but the desk goes on until its lines are located.
    expect(work()).toMatchObject({ original: match, origMatching: true, origClips: null })
    await timers.advance(5_000)
    await hand.answer('modeCSttLocate', { segments: [{ ...pieceOf([30, 32]), file_path: undefined }] })
    expect(work()).toMatchObject({
      origMatching: false,
      origClips: [{ shorts_start: 0 }, { shorts_start: 30, file_path: film.file_path }],
      prewarm: 'ready',
      prodTimes: { extractSec: 20, matchSec: 30, locateSec: 5 },
    })
    expect(context.runs.isRunning('zorrow', 'mode_c_extract')).toBe(false)
    await timers.advance(1_000)
    expect(asked('projectsPatchState').at(-1)).toMatchObject({
      t: 't1',
      patch: { state: { match: { status: 'done' }, remakeWork: chosen.work } },
    })
    // The project has them now; whoever begins anew has them again.
    expect([typedAt('zorrow'), chosenOriginal('zorrow').work]).toEqual(['', null])
    startRemakeOver(context, 'zorrow')
    expect([typedAt('zorrow'), chosenOriginal('zorrow')]).toEqual([link, chosen])
    leave()
  })

  it('keeps the work of the project before it, and lets go of it even when the new link is too long', async () => {
    const { context, hand, work, calls } = openDesk('zorrow')
    context.tokens.hold('zorrow', 'old')
    context.patch('zorrow', { extract: extractOf('이전'), rmProjectId: 'p0', rmOpenToken: 'old', origMatching: true })
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', { is_too_long: true, duration_sec: 95.4, max_duration_sec: 60 })
    expect(work()).toMatchObject({
      stage: 'input',
      prodError: '영상이 너무 길어요(95초). 1분 이하만 리메이크할 수 있어요.',
      rmProjectId: null,
      origMatching: false,
    })
    expect(calls).toContainEqual(['projectsClose', { t: 'old' }])
    expect(context.runs.isRunning('zorrow', 'mode_c_extract')).toBe(false)
  })

  it('begins for nobody who is signed out, and says why nothing can come of a reference in which nobody speaks', async () => {
    const { context, hand, work, calls, asked, setSession } = openDesk('zorrow')
    const session = context.session()
    setSession({ ...session, status: 'none', email: '' })
    await runRemake(context, 'zorrow')
    expect([work().stage, work().prodError, calls]).toEqual(['input', expect.stringContaining('로그인하면'), []])
    setSession(session)
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('modeCExtractSubtitles', { ...extractOf('풍경'), segments: [] })
    expect(work()).toMatchObject({ stage: 'input', extract: null, prodError: expect.stringContaining('한 줄도') })
    expect(context.runs.isRunning('zorrow', 'library_search')).toBe(false)
    // The runner may end the search by sound with an answer, which leads to no search by picture.
    await hand.answer('searchByUrl', nothing)
    expect(asked('searchVisualByUrl')).toEqual([])
  })

  it('makes the one before it void, with everything that still comes back', async () => {
    const { context, hand, work, calls } = openDesk('zorrow')
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('remakeNewProject', created('first', 't1'))
    await hand.answer('modeCExtractSubtitles', extractOf('첫 번째'))
    expect(work()).toMatchObject({ stage: 'analyzing', extract: null, rmProjectId: null })
    expect(calls).toContainEqual(['projectsClose', { t: 't1' }])
    await hand.answer('remakeNewProject', created('second', 't2'))
    await hand.answer('modeCExtractSubtitles', extractOf('두 번째'))
    expect(work()).toMatchObject({ stage: 'compose', extract: { title: '두 번째' }, rmProjectId: 'second' })
  })

  it('leaves the next page its search alone once the user has the script', async () => {
    const { context, hand, asked } = openDesk('zorrow')
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('remakeNewProject', created('p1', 't1'))
    await hand.answer('modeCExtractSubtitles', extractOf('첫 장면'))
    // At once: nothing opens a project that the application's end has kept empty.
    expect(asked('projectsPatchState')).toMatchObject([{ patch: { title: '첫 장면' } }])
    const notes = asked('orderOpen').map(recordOf)
    expect(notes.map(({ id, kind, projectId }) => [id === notes[0]?.id, kind, projectId])).toEqual([
      [true, 'remake', undefined],
      [true, 'match', 'p1'],
    ])
    await hand.answer('searchByUrl', nothing)
    expect(asked('orderEnd')).toEqual([notes[0]?.id])
  })

  it('that needs nobody is over where the user has a say again, and is refused without a voice', async () => {
    const spoken = service('typecast', 'byok', [voice('v1')])
    let key: string | null = null
    const { context, hand, work, asked, timers } = openDesk('zorrow', {
      ttsVoices: () => ({ providers: [spoken], default_provider: 'typecast' }),
      getTtsApiKey: () => key,
      modeCGenerateScripts: () => Promise.reject(new Error('서버가 막혔어요')),
    })
    startAlone(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    expect(work()).toMatchObject({ stage: 'input', prodError: expect.stringContaining('typecast TTS 키가 없어요') })
    expect(asked('remakeNewProject')).toEqual([])
    key = 'handle'
    startAlone(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('modeCExtractSubtitles', extractOf('첫 장면'))
    // Its search goes on, and what the user has done about the scripts isn't begun anew by the next page.
    expect(context.runs.mainOrder('zorrow')).toBeUndefined()
    expect(context.runs.hasOrder('zorrow', 'match')).toBe(true)
    await hand.answer('searchByUrl', match)
    await hand.answer('modeCSttLocate', { segments: [] })
    await timers.advance(10)
    expect([asked('modeCGenerateScripts').length, context.runs.hasOrder('zorrow', 'match')]).toEqual([1, false])
  })

  it.each([
    ['has taken it over, and may have changed its script', 'vadivuv'],
    ['has to say what to do without an original', 'zorrow'],
  ])('is begun anew by no later page once the user %s', async (_, member) => {
    const spoken = service('typecast', 'byok', [voice('v1')])
    const { context, hand, asked, timers } = openDesk(member, {
      ttsVoices: () => ({ providers: [spoken], default_provider: 'typecast' }),
      getTtsApiKey: () => 'handle',
      modeCGenerateScripts: () => new Promise(() => {}),
    })
    startAlone(context, member)
    await hand.answer('modeCProbeSource', short)
    await hand.answer('remakeNewProject', created('p1', 't1'))
    await hand.answer('modeCExtractSubtitles', extractOf('첫 장면'))
    expect(asked('orderOpen').at(-1)).toMatchObject({ kind: 'remake' })
    const [run] = asked('orderOpen').map(recordOf)
    if (member === 'vadivuv') context.patch(member, { autoPilot: false })
    else await hand.answer('searchByUrl', nothing)
    await timers.advance(0)
    const left = asked('orderOpen').findLast((order) => recordOf(order).id === run?.id)
    const rest = member === 'vadivuv' ? { kind: 'match', facts: { isWriting: true } } : { kind: 'scripts' }
    expect(left).toMatchObject({ ...rest, projectId: 'p1' })
  })

  it('gets its project later when there is no room for one now', async () => {
    const { context, hand, work, asked, timers, leave } = openDesk('merrit')
    void runRemake(context, 'merrit')
    await hand.answer('modeCProbeSource', short)
    await hand.fail('remakeNewProject', 'ENOSPC')
    await hand.answer('modeCExtractSubtitles', extractOf('쇼츠'))
    for (const { retry } of unsavedWork.get().values()) retry()
    await hand.answer('remakeNewProject', created('p1', 't1'))
    await timers.advance(1_000)
    expect(work().rmProjectId).toBe('p1')
    expect(asked('projectsPatchState')[0]).toMatchObject({ t: 't1', patch: { title: '쇼츠' } })
    leave()
  })

  it.each([
    ['cancelled by user', { stage: 'input', pct: 0, prodError: null }],
    ['자막을 읽지 못했어요', { stage: 'input', pct: 0, prodError: '자막을 읽지 못했어요' }],
  ])('that ends with "%s" goes back to the link', async (message, shown) => {
    const { context, hand, work } = openDesk('merrit')
    void runRemake(context, 'merrit')
    await hand.fail('modeCProbeSource', 'offline')
    await hand.fail('modeCExtractSubtitles', message)
    expect(work()).toMatchObject(shown)
  })

  it('goes on without an original when the runner dies while looking for it', async () => {
    const visual = () => Promise.reject(new Error('The runner exited'))
    const { context, hand, work } = openDesk('vadivuv', { searchVisualByUrl: visual })
    chooseOriginal('vadivuv', { work: { title: '예능', fileCount: 2, files: [film, { ...film, video_id: 'b' }] } })
    void runRemake(context, 'vadivuv')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('modeCExtractSubtitles', extractOf('예능'))
    await hand.fail('searchByUrl', 'The runner exited')
    expect(work()).toMatchObject({
      stage: 'compose',
      origMatching: false,
      original: null,
      origClips: null,
      origError: 'The runner exited',
      origPickMiss: null,
    })
  })

  it('lets the subtitle file of the original tell narration from speech', async () => {
    const { context, hand, work, asked } = openDesk('zorrow', {
      modeCSrtReclassify: () => ({
        reclassified: [
          { sec: 12, text: '밖이 왜 이렇게 조용해' },
          { sec: 12, text: '그날 밤이었다' },
        ],
      }),
    })
    chooseOriginal('zorrow', { srtPath: '/films/film.srt' })
    void runRemake(context, 'zorrow')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('modeCExtractSubtitles', extractOf('자막'))
    expect(work().extract?.segments.map(({ kind }) => kind)).toEqual(['subtitle', 'na'])
    expect(asked('modeCSrtReclassify')).toMatchObject([{ lines: [{ sec: 12, kind: 'na' }, { sec: 15 }] }])
  })

  it.each([
    [false, 2],
    [true, 1],
  ])('has scripts written at once for subtitle shorts, one on autopilot (%s)', async (autoPilot, variants) => {
    const { context, hand, asked } = openDesk('merrit')
    context.patch('merrit', { autoPilot })
    void runRemake(context, 'merrit')
    await hand.answer('modeCProbeSource', short)
    await hand.answer('modeCExtractSubtitles', extractOf('쇼츠'))
    expect(asked('modeCGenerateScripts')).toMatchObject([{ variant_count: variants }])
  })
})

describe('looking for the original again', () => {
  function openScript(member: string) {
    const desk = openDesk(member)
    desk.context.patch(member, { stage: 'compose', extract: extractOf('원본'), srcUrl: link })
    return desk
  }

  it('says which picked film it wasn’t, and asks one question at a time', async () => {
    const { context, hand, work, asked } = openScript('zorrow')
    void rematchOriginal(context, 'zorrow', film)
    void rematchOriginal(context, 'zorrow', 'auto')
    expect(work()).toMatchObject({ origRematch: true, origError: null })
    await hand.answer('modeCMatchOriginal', nothing)
    expect(work()).toMatchObject({ origRematch: false, original: null, origPick: film, origPickMiss: film })
    expect(asked('searchByUrl')).toEqual([])

    void rematchOriginal(context, 'zorrow', 'auto')
    await hand.answer('searchByUrl', match)
    await hand.fail('modeCSttLocate', 'cancelled by user')
    expect(work()).toMatchObject({ origRematch: false, original: match, origPick: film, origPickMiss: null })
  })

  it('takes up a match that was broken off, once', async () => {
    const { context, hand, work, asked } = openScript('vadivuv')
    void resumeRemakeMatch(context, 'vadivuv')
    expect(work().origMatching).toBe(false)
    context.patch('vadivuv', { rmMatchStalled: true, remakeWork: { title: '예능', fileCount: 1, files: [film] } })
    void resumeRemakeMatch(context, 'vadivuv')
    void resumeRemakeMatch(context, 'vadivuv')
    expect(work()).toMatchObject({ origMatching: true, rmMatchStalled: false })
    await hand.answer('modeCMatchOriginal', nothing)
    expect(work()).toMatchObject({ origMatching: false, origPickMiss: film })
    expect(asked('modeCMatchOriginal')).toMatchObject([
      { url: link, video_id: film.video_id, file_path: film.file_path },
    ])
  })
})
