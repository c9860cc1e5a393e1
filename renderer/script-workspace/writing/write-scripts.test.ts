import { describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { recordOf } from '../../../common/json-fields.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import type { SearchResult } from '../../../common/search/search-result.ts'
import { draftCache, resetRemakeSrt } from '../../production/draft/production-stores.ts'
import { openScriptForTests } from '../script-for-tests.ts'
import type { WorkspaceHost } from '../workspace-host.ts'
import { answerNarrationQuestion, requestGeneration, resumeWriting, settleParkedRequest } from './write-scripts.ts'

const variant = { index: 1, segments: [{ timecode: '0', text: '줄', kind: 'na' }], screen_texts: [], top_text: '' }
const scripts: ScriptVariants = { variants: [variant], titles: [], raw: '' }
const found: SearchResult = {
  segments: [
    {
      source: 'private',
      video_id: 'a',
      confidence: 1,
      matched_chunks: 1,
      shorts_range: [0, 5],
      original_range: [40, 45],
      file_path: '/a.mp4',
      file_name: 'a.mp4',
      source_duration_seconds: 60,
    },
  ],
  match_coverage: 1,
  unmatched_ranges: [],
  verdict: 'confident',
  found_by: null,
  duration_ms: 0,
}

function openWorkspace(
  member: string,
  host: Partial<WorkspaceHost> = {},
  kind = 'na',
  given: Parameters<typeof openScriptForTests>[0]['answers'] = {},
) {
  const answers: PromiseWithResolvers<ScriptVariants>[] = []
  const extract: ReferenceExtract = {
    style_id: '',
    title: '',
    top_text: '',
    screen_texts: [],
    raw: '원문',
    analysis: '',
    segments: [{ timecode: '0', text: '줄', kind }],
  }
  const timers = createHandDrivenTimers()
  const script = openScriptForTests({
    member,
    extract,
    host,
    timers,
    answers: {
      modeCGenerateScripts: () => {
        const answer = Promise.withResolvers<ScriptVariants>()
        answers.push(answer)
        return answer.promise
      },
      ...given,
    },
  })
  const matchMoves = (match: Pick<WorkspaceHost, 'original' | 'origMatching'>) => {
    script.desk.update((now) => ({ ...now, ...match }))
    settleParkedRequest(script.session, match)
  }
  return { ...script, extract, timers, answers, matchMoves }
}

describe('writing scripts from the workspace', () => {
  it('shows them as they come, and then the one that the user was reading', async () => {
    const { session, extract, timers, answers, emit, calls } = openWorkspace('zorrow')
    session.draft.edit((draft) => ({ ...draft, refDirty: true }))
    requestGeneration(session, true)
    expect(session.draft.get().refDirty).toBe(false)
    const news = (run_token: string, index: number) =>
      emit('onProgress', {
        job_id: 'mode_c_scripts',
        stage: '',
        percent: 1,
        run_token,
        script_partial: { variants: [{ index }] },
      })
    news(String(recordOf(calls[0]?.[1]).run_token), 1)
    // Another desk has scripts written at the same time.
    news('run-of-another-desk', 2)
    expect(session.writing.get().partial.map(({ index }) => index)).toEqual([1])
    session.writing.update((writing) => ({ ...writing, partialTab: 1 }))
    await timers.advance(40_000)
    answers[0]?.resolve(scripts)
    await timers.advance(0)
    expect(session.writing.get()).toMatchObject({ run: null, partial: [], tookSec: 40 })
    expect([session.view.get().variant, draftCache.get(extract)?.scripts]).toEqual([1, scripts])
  })

  it.each([
    ["Error invoking remote method: Error: '키가 없어요.'", "'키가 없어요.'"],
    ['The runner exited before it answered.', expect.stringMatching(/^문제가 생겨서 멈췄어요/)],
    ['Error: -32099 stopped', null],
    ['Request was cancelled', expect.stringMatching(/^문제가 생겨서 멈췄어요/)],
  ])('keeps the scripts it has when the writer ends with %s', async (message, shown) => {
    const { session, timers, answers } = openWorkspace('zorrow')
    session.draft.type((draft) => ({ ...draft, scripts }))
    requestGeneration(session, true)
    answers[0]?.reject(new Error(message))
    await timers.advance(0)
    expect([session.writing.get().error, session.draft.get().scripts]).toEqual([shown, scripts])
  })

  it('keeps them too when the new ones have no line', async () => {
    const { session, timers, answers } = openWorkspace('zorrow')
    session.draft.type((draft) => ({ ...draft, scripts }))
    requestGeneration(session, true)
    answers[0]?.resolve({ ...scripts, variants: [] })
    await timers.advance(0)
    expect(session.writing.get().error).toContain('한 줄도')
    expect(session.draft.get().scripts).toBe(scripts)
  })

  it('asks before it writes without narration, where that matters', () => {
    const { session, calls } = openWorkspace('zorrow', {}, '')
    requestGeneration(session, true)
    expect([session.writing.get().asksForNarration, calls.length]).toEqual([true, 0])
    answerNarrationQuestion(session, false)
    expect(calls).toHaveLength(0)
    requestGeneration(session, true)
    answerNarrationQuestion(session, true)
    expect([session.writing.get().asksForNarration, calls.length]).toEqual([false, 1])
    for (const member of ['quenna', 'merrit']) {
      const other = openWorkspace(member, {}, '')
      requestGeneration(other.session, true)
      expect(other.calls).toHaveLength(1)
    }
  })

  it('waits for the subtitles to be matched, and forgets the wish when nothing was found', () => {
    resetRemakeSrt('vadivuv', '/film.srt')
    const searching = { original: null, origMatching: true }
    for (const [original, requests] of [
      [found, 1],
      [null, 0],
    ] as const) {
      const { session, calls, matchMoves } = openWorkspace('vadivuv', searching)
      requestGeneration(session, true)
      matchMoves(searching)
      expect([session.writing.get().parked, calls.length]).toEqual([{ force: true }, 0])
      matchMoves({ original, origMatching: false })
      expect([session.writing.get().parked, calls.length]).toEqual([null, requests])
    }
    resetRemakeSrt('vadivuv', null)
  })

  it('begins by itself for subtitle shorts alone, and joins what is being written', async () => {
    for (const [member, props, requests] of [
      ['merrit', {}, 1],
      ['merrit', { rmRestoredFrom: 'p1' }, 0],
      ['zorrow', {}, 0],
    ] as const) {
      const { session, calls, answers, timers } = openWorkspace(member, props)
      resumeWriting(session)
      expect(calls).toHaveLength(requests)
      resumeWriting(session)
      expect([calls.length, session.writing.get().run !== null]).toEqual([requests, requests === 1])
      await timers.advance(5_000)
      answers[0]?.resolve(scripts)
      await timers.advance(0)
      // Whoever joins doesn't know how long it took.
      expect(session.writing.get()).toMatchObject({ run: null, tookSec: null })
    }
  })
})
