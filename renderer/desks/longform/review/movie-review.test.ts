// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { preferences } from '../../../kit/saving/preferences.ts'
import { openedProjectForTests } from '../../../production/reopening/opened-project-for-tests.ts'
import {
  loadReviewRenderStyle,
  reviewRenderParams,
  reviewRenderStyleDefaults,
  saveReviewRenderStyle,
} from './render-style.ts'
import { remakeAgainPlan, reviewProjectLanding, reviewRestoredState, reviewSnapshot } from './review-reopening.ts'
import { newReviewRequest, reviewProduceRequest } from './review-requests.ts'
import {
  copyDraftAlreadyMade,
  copyDraftSources,
  recordCopyDraftSource,
  reviewStyle,
  reviewVoiceId,
} from './review-settings.ts'

it('reads settings that were damaged as if they had never been stored', () => {
  preferences.write('teodinVoiceId', '  ')
  preferences.write('teodinReviewStyle', 'horror')
  expect([reviewVoiceId.get(), reviewStyle.get()]).toEqual(['clone:MEL-OR', ''])
  saveReviewRenderStyle({ ...reviewRenderStyleDefaults, naZoom: 2, channelName: ' 영화방 ' })
  expect(loadReviewRenderStyle()).toMatchObject({ naZoom: 2, channelName: '영화방' })
  preferences.write('teodinStyle', '{"naZoom":"big","logoSize":9}')
  expect(loadReviewRenderStyle()).toMatchObject({ naZoom: 1.242, logoSize: 9, channelName: '영화방' })
  preferences.write('teodinStyle', 'no json')
  expect(loadReviewRenderStyle()).toEqual({ ...reviewRenderStyleDefaults, channelName: '영화방' })
})

it('knows a film that was copied before, however its path is written', () => {
  for (let film = 0; film < 51; film += 1) recordCopyDraftSource(`D:\\Films\\${film}.mkv`)
  recordCopyDraftSource('d:/films/7.MKV')
  const madeBefore = copyDraftSources.get()
  expect([madeBefore.length, madeBefore[0], madeBefore.at(-1)]).toEqual([50, 'd:/films/1.mkv', 'd:/films/7.mkv'])
  const next = {
    remakeMode: 'copy',
    referenceUrl: 'https://youtu.be/a',
    sourcePath: 'D:/Films/7.mkv',
    madeBefore,
  } as const
  expect(copyDraftAlreadyMade(next)).toBe(true)
  expect(copyDraftAlreadyMade({ ...next, referenceUrl: ' ' })).toBe(false)
})

it('makes an episode again with the settings of back then', () => {
  const style = reviewRenderParams(reviewRenderStyleDefaults)
  const state = {
    referenceUrl: 'https://youtu.be/a',
    remakeMode: 'copy',
    reviewStyle: '',
    style,
    voiceId: 'v',
    ttsSpeed: -1,
  }
  const snap = reviewSnapshot(state) ?? expect.fail()
  expect(reviewProduceRequest(snap, 't1')).toMatchObject({
    openToken: 't1',
    sourcePath: '',
    ttsProvider: 'fishaudio',
    ttsSpeed: 1.1,
    style,
    remakeMode: 'copy',
  })
  expect(newReviewRequest('/film.mkv', '')).toMatchObject({ ttsProvider: 'local', style: { logoSize: 0.06 } })
  expect(reviewSnapshot({ ...state, remakeMode: 'other' })).toBeNull()

  const plan = { rewrite: true, reasons: [], newerArtifact: false, ttsLines: 3, mode: 'vary', guide: false }
  expect(remakeAgainPlan({ ...plan, estClaudeUsd: 1 }, snap)).toMatchObject({
    confirm: { description: '클로드 비용(약 ₩1,350) + 목소리 전 3줄을 새로 만들어요.\n계속할까요?' },
    replaceDraft: true,
  })
  expect(remakeAgainPlan({ ...plan, rewrite: false }, snap)).toMatchObject({ kind: 'go', confirm: null })
  expect(remakeAgainPlan({ ...plan, newerArtifact: true }, snap).kind).toBe('newer')
})

it('opens an episode only when one was finished', () => {
  const runs = [{ status: 'ok', result: 'lost' }, { status: 'failed' }]
  expect(reviewProjectLanding(openedProjectForTests({ runs })).kind).toBe('refuse')
  const finished = [...runs, { status: 'ok', result: { draftName: '리뷰' } }]
  expect(reviewProjectLanding(openedProjectForTests({ runs: finished }))).toMatchObject({
    result: { draftName: '리뷰', titles: [] },
    snap: null,
  })
})

it.each([
  [1.2, { paidAt: '2026-01-05' }],
  [0, null],
])(
  'says of a reopened episode whose script cost %d dollars that it is paid for, never that it was free',
  (scriptUsd, lfWriteCost) => {
    const runs = [{ status: 'ok', endedAt: '2026-01-05', result: { scriptUsd } }]
    const landing = reviewProjectLanding(openedProjectForTests({ runs }))
    expect(landing.kind === 'land' && reviewRestoredState(landing, 'p1', 0)).toMatchObject({ lfWriteCost })
  },
)
