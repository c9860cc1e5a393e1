// @vitest-environment happy-dom

import { afterEach, describe, expect, it } from 'vitest'
import { type LongformResult, readLongformResult } from '../../../../common/longform/longform-result.ts'
import { reviewPd } from '../../../../common/staff/desk-roles.ts'
import { stoppedWork } from '../../../kit/texts/error-text.ts'
import { openOfficeForTests, type UserForTests } from '../../../office/actions/office-for-tests.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { rerunTeodin, runTeodinProduce } from './produce-review.ts'
import { reviewRenderStyleDefaults } from './render-style.ts'
import { dialChange, dialValue, reviewDials } from './review-dials.ts'
import { type ReviewSnapshot, reviewSnapshots } from './review-reopening.ts'
import { copyDraftSources } from './review-settings.ts'
import { reviewStageOf } from './review-stages.ts'

afterEach(() => reviewSnapshots.clear())

const finished = readLongformResult({ draftName: '리뷰', titles: ['별밤'], scriptUsd: 1, invoice: { ttsUsd: 0.5 } })
const snap: ReviewSnapshot = {
  referenceUrl: 'https://youtu.be/old',
  remakeMode: 'copy',
  reviewStyle: '',
  style: null,
  voiceId: 'clone:a',
  channelName: '',
  ttsSpeed: null,
}
const plan = { rewrite: true, reasons: [], newerArtifact: false, ttsLines: 3, mode: 'vary', guide: false }
const film = { sourcePath: '/films/new.mkv', referenceUrl: 'https://youtu.be/new' }

/** The desk with a reopened episode on it, and productions that end when the test says so. */
function openDesk(user: UserForTests = {}, mode: 'edit' | 'view' = 'edit', kept: ReviewSnapshot | null = snap) {
  const productions: PromiseWithResolvers<LongformResult>[] = []
  const office = openOfficeForTests(
    {
      projectsClose: () => undefined,
      teodinRerunPlan: () => plan,
      teodinProduce: () => {
        const production = Promise.withResolvers<LongformResult>()
        productions.push(production)
        return production.promise
      },
    },
    user,
  )
  const { context } = office
  context.tokens.hold(reviewPd, 't1')
  reviewSnapshots.set('p1', { snap: kept, mode })
  context.patch(reviewPd, { stage: 'result', lfProjectId: 'p1', lfRestoredAt: 1, lfResult: finished })
  return { ...office, productions, desk: () => context.member(reviewPd) }
}

const cancelled = Object.assign(stoppedWork(), { code: -32099 })

describe('a film review', () => {
  it('is a new one after an old one was begun again and stopped', async () => {
    const { context, productions, calls, desk } = openDesk()
    const again = rerunTeodin(context, reviewPd)
    await expect.poll(() => productions.length).toBe(1)
    productions[0]?.reject(cancelled)
    await again
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfError: null })
    const made = runTeodinProduce(context, reviewPd, film)
    expect(calls).toContainEqual(['projectsClose', { t: 't1' }])
    productions[1]?.resolve(finished)
    await made
    expect(desk()).toMatchObject({ stage: 'result', lfResult: finished, lfProjectId: null, lfRestoredAt: null })
    expect(context.tokens.held(reviewPd)).toBeNull()
    expect(ledgerBook.readLedger(reviewPd)).toMatchObject({ totalWorks: 1, works: [{ title: '별밤', usd: 1.5 }] })
    expect(copyDraftSources.get()).toEqual(['/films/new.mkv'])
  })

  it('says why it could not be made', async () => {
    const { context, productions, desk } = openDesk()
    const made = runTeodinProduce(context, reviewPd, film)
    productions[0]?.reject(new Error('원본 영상 파일을 찾을 수 없어요.'))
    await made
    expect(desk()).toMatchObject({ stage: 'result', lfPhase: 'error', lfError: '원본 영상 파일을 찾을 수 없어요.' })
  })
})

describe('making it again', () => {
  it.each([
    ['a newer application made it', 'view', snap, '앱을 업데이트해 주세요'],
    ['nobody knows how it was made', 'edit', null, '설정(만드는 방식)을 읽지 못했어요'],
  ] as const)('is refused when %s', async (_, mode, kept, reason) => {
    const { context, questions, productions } = openDesk({}, mode, kept)
    await rerunTeodin(context, reviewPd)
    expect(questions).toMatchObject([{ title: '다시 만들 수 없어요', body: expect.stringContaining(reason) }])
    expect(productions).toEqual([])
  })

  it('spends nothing before every question has its yes', async () => {
    const { context, questions, productions } = openDesk({ confirm: ({ title }) => title.startsWith('대본을 새로') })
    await rerunTeodin(context, reviewPd)
    expect(questions.map(({ title }) => title)).toEqual([
      '대본을 새로 써야 해요 — 비용이 들어요',
      '캡컷의 같은 이름 초안을 새 판으로 바꿔요',
    ])
    expect(productions).toEqual([])
  })

  it('sends the settings of back then', async () => {
    const { context, productions, calls } = openDesk()
    const again = rerunTeodin(context, reviewPd)
    await expect.poll(() => productions.length).toBe(1)
    productions[0]?.resolve(finished)
    await again
    const sent = calls.find(([name]) => name === 'teodinProduce')?.[1]
    expect(sent).toMatchObject({ sourcePath: '', openToken: 't1', referenceUrl: snap.referenceUrl, remakeMode: 'copy' })
    expect(copyDraftSources.get()).toEqual([])
  })
})

it('follows the runner’s news through the stages, and back', () => {
  const news = ['자막 뜨고 대사 정리 중…', '음성 3/40', '캡컷이 켜져 있어요', '대본을 다시 쓰는 중', '조립 · 검증']
  let stage = 1
  expect(news.map((detail) => (stage = reviewStageOf(detail, stage)))).toEqual([1, 3, 3, 2, 4])
})

it('shows every number of the style as its slider stands, and stores what is slid', () => {
  const style = reviewRenderStyleDefaults
  const dials = Object.values(reviewDials).flat()
  expect(dials.map((dial) => dialValue(dial, style))).toEqual([124.2, 18.61, 75, 120, 24, 96, 28.5, 38.7, 100, 6, 11])
  const [zoom, up] = reviewDials.picture
  expect([dialChange(zoom, 130), dialChange(up, 7)]).toEqual([{ naZoom: 1.3 }, { naOffsetY: -0.07 }])
})
