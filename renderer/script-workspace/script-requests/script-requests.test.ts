import { beforeEach, describe, expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import type { ReferenceExtract, ScriptVariants } from '../../../common/production/remake-script.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { RunnerRuns } from '../../kit/service/runner-runs.ts'
import { initialRefLines } from '../../production/draft/production-draft.ts'
import {
  draftCache,
  isDraftGenerating,
  rememberSrtWindows,
  resetRemakeSrt,
  setScriptOverride,
} from '../../production/draft/production-stores.ts'
import { referenceScriptContext } from './reference-context.ts'
import { knownScriptVariants, requestScriptVariants } from './request-script-variants.ts'

const newExtract = (more: Partial<ReferenceExtract> = {}): ReferenceExtract => ({
  style_id: 'movie_drama',
  title: '',
  top_text: '',
  segments: [
    { timecode: '00:00:05', text: '첫 줄', kind: 'na' },
    { timecode: '01:01:40', text: '둘째 줄', kind: '' },
  ],
  screen_texts: [],
  raw: '원문',
  analysis: '',
  ...more,
})

const variant = { index: 1, segments: [{ timecode: '0', text: '줄', kind: 'na' }], screen_texts: [], top_text: '' }
const scriptsOf = (title: string): ScriptVariants => ({ variants: [variant], titles: [title], raw: '' })

describe('referenceScriptContext', () => {
  it('lists the lines as they were edited and marked, without the blank ones', () => {
    const extract = newExtract()
    const typed = { text: '끼운 줄', sec: null, origSec: null, origin: 'user', delta: 0 } as const
    const lines = [...initialRefLines(extract), typed, { ...typed, text: '  ' }]
    expect(referenceScriptContext(extract, ['na', 'subtitle', 'na'], lines)).toBe(
      '[하단문구(대본)]\n[00:05] [NA] 첫 줄\n[01:01:40] [영상] 둘째 줄\n[] [NA] 끼운 줄',
    )
  })

  it('puts what else is known of the reference around them', () => {
    const screen = [{ timecode: '00:03', kind: '강조', text: '여기' }]
    const extract = newExtract({
      analysis: ' 빠르다 ',
      title: '제목',
      top_text: '위',
      screen_texts: screen,
      segments: [],
    })
    expect(referenceScriptContext(extract, [], [])).toBe(
      '[참고 쇼츠 분석]\n빠르다\n\n[제목]\n제목\n\n[상단문구]\n위\n\n[하단문구(대본)]\n\n[화면 내 주요 텍스트]\n- [00:03] 강조: 여기',
    )
  })
})

describe('requestScriptVariants', () => {
  let answers: PromiseWithResolvers<ScriptVariants>[]
  let runs: RunnerRuns
  let double: ReturnType<typeof createDesktopDouble>
  const order = { member: 'zorrow', styleId: 'movie_drama', text: '대본', count: 5, jobId: 'zorrow_1' }

  beforeEach(() => {
    answers = []
    double = createDesktopDouble({
      modeCGenerateScripts: () => {
        const answer = Promise.withResolvers<ScriptVariants>()
        answers.push(answer)
        return answer.promise
      },
    })
    runs = new RunnerRuns(double.desktop, createHandDrivenTimers())
  })
  const writer = () => ({ bridge: double.desktop, runs })

  it('shares the scripts of a reference, and keeps what the user edits meanwhile', async () => {
    const extract = newExtract()
    expect(knownScriptVariants(extract)).toBeNull()
    const first = requestScriptVariants(writer(), { ...order, extract })
    const second = knownScriptVariants(extract)
    expect(isDraftGenerating(extract)).toBe(true)
    expect(runs.isRunning('zorrow', 'mode_c_scripts')).toBe(true)

    const edited = { scripts: null, slots: [], refKinds: null, screenTexts: [], refLines: null, refDirty: true }
    draftCache.set(extract, { ...edited, topText: '쓰던 글' })
    answers[0]?.resolve(scriptsOf('하나'))
    expect(await first).toEqual(await second)
    expect(draftCache.get(extract)).toMatchObject({ topText: '쓰던 글', refDirty: true, scripts: scriptsOf('하나') })
    expect([isDraftGenerating(extract), runs.isRunning('zorrow')]).toEqual([false, false])

    expect(await knownScriptVariants(extract)).toEqual(scriptsOf('하나'))
  })

  it('lets a newer request take over, whatever becomes of the older one', async () => {
    const extract = newExtract()
    const older = requestScriptVariants(writer(), { ...order, extract })
    const newer = requestScriptVariants(writer(), { ...order, extract })
    answers[0]?.reject(new Error('-32099'))
    await expect(older).rejects.toThrow('-32099')
    expect([isDraftGenerating(extract), runs.isRunning('zorrow')]).toEqual([true, true])
    expect(draftCache.has(extract)).toBe(false)
    answers[1]?.resolve(scriptsOf('둘'))
    await newer
    expect(draftCache.get(extract)).toMatchObject({ scripts: scriptsOf('둘'), slots: [{ sec: 5 }, { sec: 3_700 }] })
    expect(isDraftGenerating(extract)).toBe(false)
  })

  it('asks in the manner of the desk, with the chosen subtitles', () => {
    setScriptOverride('issuepd', { style_id: 'issue', extra: { issue_card: 7, variant_count: 3 } })
    resetRemakeSrt('zorrow', '/films/a.srt')
    rememberSrtWindows('zorrow', {
      segments: [{ original_range: [10, 20] }],
      match_coverage: 1,
      unmatched_ranges: [],
      verdict: 'confident',
      found_by: null,
      duration_ms: 0,
    })
    void requestScriptVariants(writer(), { ...order, extract: newExtract() })
    void requestScriptVariants(writer(), { ...order, extract: newExtract(), member: 'issuepd', jobId: null })
    const asked = { raw_extract: '대본', variant_count: 5 }
    expect(double.calls.map(([, request]) => request)).toMatchObject([
      {
        ...asked,
        agent_id: 'zorrow',
        job_id: 'zorrow_1',
        style_id: 'movie_drama',
        srt_path: '/films/a.srt',
        srt_windows: [[10, 20]],
      },
      { ...asked, agent_id: 'issuepd', style_id: 'issue', issue_card: 7, variant_count: 3 },
    ])
  })
})
