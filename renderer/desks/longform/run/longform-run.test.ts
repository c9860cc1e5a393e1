// @vitest-environment happy-dom

import { beforeEach, describe, expect, it } from 'vitest'
import { signInFirstText } from '../../../../common/account/account-scope.ts'
import { createHandDrivenTimers } from '../../../../common/hand-driven-timers.ts'
import { recordOf } from '../../../../common/json-fields.ts'
import type { WriterResult } from '../../../../common/longform/job-records.ts'
import { defaultLongformProfile } from '../../../../common/longform/longform-profile.ts'
import { readLongformResult } from '../../../../common/longform/longform-result.ts'
import { newPiece, type PieceFacts } from '../../../../common/longform/piece-facts.ts'
import { reproduceQuestion } from '../../../../common/projects/project-bundle.ts'
import { longformPd, reviewPd } from '../../../../common/staff/desk-roles.ts'
import { runAccountResets } from '../../../kit/account/account-resets.ts'
import { stoppedWork } from '../../../kit/texts/error-text.ts'
import { productionCostTotal } from '../../../longform/completion/cost-notes.ts'
import { clearDesk } from '../../../office/actions/clear-desk.ts'
import { openOfficeForTests, type UserForTests } from '../../../office/actions/office-for-tests.ts'
import type { LongformRestore } from '../../../office/state/longform-piece.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { openedProjectForTests } from '../../../production/reopening/opened-project-for-tests.ts'
import { landLongform } from '../reopening/land-longform.ts'
import { runTeodinProduce } from '../review/produce-review.ts'
import { fillLongformSource } from './fill-source.ts'
import { assembleLongform, cancelLongformWrite, writeLongform } from './write-longform.ts'

beforeEach(() => {
  runAccountResets()
})

type Answers = Parameters<typeof openOfficeForTests>[0]

const order = { url: 'https://youtu.be/busan-days1', sourceFile: '', direction: '' }
const written: WriterResult = { ok: true, summary: '', costUsd: 0.2, model: 'gemini' }
const video = readLongformResult({ draftName: '초안', titles: [' 부산 '], invoice: { ttsUsd: 0.1 } })
const quietPlan = { planErrors: [], newChars: 40, changedLines: 0, missingLines: 2, estUsd: 0 }
const cancelled = Object.assign(stoppedWork(), { code: -32099 })

function openDesk(answers: Answers = {}, user: UserForTests = {}) {
  const office = openOfficeForTests(
    {
      projectsClose: () => undefined,
      getLongformProfile: () => ({ ...defaultLongformProfile, channelName: '사랑방' }),
      projectsFindByVideo: () => [],
      longformNewProject: () => ({ dir: '/videos/1', openToken: 't1' }),
      longformWrite: () => written,
      longformProbe: () => ({ ok: true, missing: [], capcutRunning: false }),
      longformTtsPlan: () => quietPlan,
      longformExecute: () => video,
      ...answers,
    },
    user,
  )
  const { context, calls } = office
  return {
    ...office,
    desk: () => context.member(longformPd),
    asked: (name: string) => calls.filter(([called]) => called === name),
    write: (changes: Partial<typeof order> = {}) => writeLongform(context, longformPd, { ...order, ...changes }),
    assemble: () => assembleLongform(context, longformPd),
  }
}

describe('a video from a link', () => {
  it('is written, assembled without a question, and paid for once', async () => {
    const { write, desk, asked, questions } = openDesk()
    await write()
    expect(desk()).toMatchObject({ stage: 'result', lfPhase: 'done', lfResult: video, lfOpenToken: 't1' })
    expect(asked('longformExecute')[0]?.[1]).toMatchObject({ dir: '/videos/1', ttsSpeed: 1.05 })
    expect([asked('longformTtsPlan'), questions]).toEqual([[], []])
    const { totalWorks, works } = ledgerBook.readLedger(longformPd)
    expect([totalWorks, works]).toMatchObject([1, [{ title: '부산', usd: expect.closeTo(0.3) }]])
  })

  it.each([
    ['as the account was charged', { ttsActualUsd: 0.25, ttsWalletBefore: 5, ttsWalletAfter: 4.75 }, 0.25],
    ['as nothing, where the voice was free', { ttsFree: true }, 0],
  ])('stands in the ledger as in its own bill: %s', async (_, charged, cost) => {
    const invoice = { ttsSynthChars: 900, ttsUsd: 0.3, ...charged }
    const { write, desk } = openDesk({ longformExecute: () => readLongformResult({ invoice }) })
    await write()
    const { works } = ledgerBook.readLedger(longformPd)
    expect(works[0]?.usd).toBe(0.2 + cost)
    const { lfResult, lfWriteCost } = desk()
    expect(productionCostTotal(lfResult?.invoice ?? null, lfWriteCost).usd).toBe(works[0]?.usd)
  })

  it.each([
    [
      'there is no channel yet',
      { getLongformProfile: () => null },
      '채널 설정이 아직 없어요',
      ['longformNewProject', 'longformWrite'],
    ],
    [
      'no project can be made',
      { longformNewProject: () => Promise.reject(new Error('ENOSPC')) },
      '저장 공간이 부족해서 멈췄어요',
      ['longformWrite'],
    ],
    [
      'the script failed',
      { longformWrite: () => ({ ...written, ok: false, summary: '분량이 모자라요' }) },
      '대본을 완성하지 못했어요 — 분량이 모자라요',
      ['longformExecute'],
    ],
    [
      'a file is missing',
      { longformProbe: () => ({ ok: false, missing: ['편집 설계'] }) },
      '대본은 나왔는데 빠진 파일이 있어요: 편집 설계',
      ['longformExecute'],
    ],
    [
      'something cut the writer off',
      { longformWrite: () => Promise.reject(cancelled) },
      '대본 쓰기가 중간에 끊겼어요',
      ['longformExecute'],
    ],
  ] as const)('goes no further when %s', async (_, answers, message, never) => {
    const { write, desk, asked } = openDesk(answers)
    await write()
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfError: expect.stringContaining(message) })
    expect(never.flatMap(asked)).toEqual([])
  })

  it.each([
    ['cancel', []],
    ['new', [['longformWrite', expect.anything()]]],
  ] as const)('is written about again only when the user says so: %s', async (answer, writes) => {
    const found = [{ projectId: 'p1', updatedAt: '2026-01-05T03:00:00Z', title: '부산' }]
    const { write, asked, questions } = openDesk({ projectsFindByVideo: () => found }, { choose: () => answer })
    await write()
    expect(questions).toMatchObject([{ title: '이미 이 영상으로 쓴 대본이 있어요(01/05)', body: '부산' }])
    expect(asked('longformWrite')).toEqual(writes)
  })

  it('is made for nobody who is signed out, nor is a film review', async () => {
    const { context, setSession, write, desk, calls } = openDesk()
    setSession({ ...context.session(), status: 'none', email: '' })
    await write()
    await runTeodinProduce(context, reviewPd, { sourcePath: '/films/a.mkv', referenceUrl: order.url })
    expect([desk().lfError, context.member(reviewPd).lfError]).toEqual([signInFirstText, signInFirstText])
    expect(calls).toEqual([])
  })

  it('is not taken for a new one where nobody can tell', async () => {
    const unreadable = () => {
      throw new Error('no list')
    }
    const { write, asked, questions } = openDesk({ projectsFindByVideo: unreadable }, { choose: () => 'cancel' })
    await write()
    expect(questions).toMatchObject([{ title: expect.stringContaining('확인하지 못했어요') }])
    expect(asked('longformWrite')).toEqual([])
  })
})

describe('a stop', () => {
  it('while the script is written holds, also when it is finished in that moment', async () => {
    const writing = Promise.withResolvers<WriterResult>()
    const { context, write, desk, asked } = openDesk({ longformWrite: () => writing.promise })
    const run = write()
    await expect.poll(() => desk().lfPhase).toBe('writing')
    cancelLongformWrite(context, longformPd)
    expect([desk().lfPhase, asked('runnerCancel').length]).toEqual(['idle', 1])
    writing.resolve(written)
    await run
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfError: null, lfProbe: { ok: true } })
    expect(asked('longformExecute')).toEqual([])
  })

  it('of the script is no failure when the download fails that was still to end', async () => {
    const writing = Promise.withResolvers<unknown>()
    const { context, write, desk } = openDesk({ longformWrite: () => writing.promise })
    const run = write()
    await expect.poll(() => desk().lfPhase).toBe('writing')
    cancelLongformWrite(context, longformPd)
    writing.reject(new Error('[download] HTTP Error 403'))
    await run
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfError: null })
  })

  it('while the video is assembled frees the desk at once; a late video changes nothing', async () => {
    const assembling = Promise.withResolvers<typeof video>()
    const { context, write, desk, asked } = openDesk({ longformExecute: () => assembling.promise })
    const run = write()
    await expect.poll(() => desk().stage).toBe('making')
    clearDesk(context, longformPd)
    expect(asked('runnerCancel')).toHaveLength(1)
    assembling.resolve(video)
    await run
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfResult: null, lfDir: null })
  })

  it('from another desk leads back to the order', async () => {
    const assembling = Promise.withResolvers<typeof video>()
    const { context, write, desk } = openDesk({ longformExecute: () => assembling.promise })
    const run = write()
    await expect.poll(() => desk().stage).toBe('making')
    context.desks.longform.howToStop?.(context, longformPd)?.()
    assembling.reject(cancelled)
    await run
    expect(desk()).toMatchObject({ stage: 'input', lfPhase: 'idle', lfDir: '/videos/1' })
  })
})

const pinned = {
  voiceId: 'clone:old',
  voiceProvider: null,
  ttsSpeed: 1.2,
  ttsEngine: null,
  editor: 'capcut',
  targetMinutes: null,
} as const
const restore: LongformRestore = {
  projectId: 'p1',
  title: '부산',
  mode: 'edit',
  notice: null,
  banner: '중단',
  sourceMissing: false,
  reassembleNote: null,
  reassembleInstead: true,
  pinned,
  imported: false,
}

function openReopened(answers: Answers = {}, user: UserForTests = {}, changes: Partial<LongformRestore> = {}) {
  const opened = openDesk(answers, user)
  const lfRestore = { ...restore, ...changes }
  opened.context.patch(longformPd, { stage: 'result', lfDir: '/videos/1', lfProjectId: 'p1', lfRestore })
  return opened
}

describe('a reopened project', () => {
  const voices = (...ids: string[]) => ({
    ttsVoices: () => ({ providers: [{ name: 'local', voices: ids.map((id) => ({ id })) }], default_provider: null }),
  })

  it('is not credited with what another video took', async () => {
    const { context, write, assemble, desk } = openDesk()
    await write()
    const opened = openedProjectForTests({ write: { usd: 0.5, writeMs: 60_000 } })
    await landLongform({ context, opened, isCurrent: () => true })
    await assemble()
    expect(desk().lfWriteSec).toBe(60)
    expect(ledgerBook.readLedger(longformPd).works[0]).toMatchObject({ usd: expect.closeTo(0.6) })
  })

  it('keeps its own cost when a script that was stopped before ends', async () => {
    const writing = Promise.withResolvers<WriterResult>()
    const { context, write, assemble, desk } = openDesk({ longformWrite: () => writing.promise })
    const run = write()
    await expect.poll(() => desk().lfPhase).toBe('writing')
    cancelLongformWrite(context, longformPd)
    const cutOff = { status: 'running', startedAt: '2026-01-05', filesAt: '2026-01-05', usd: 0.5 }
    await landLongform({ context, opened: openedProjectForTests({ write: cutOff }), isCurrent: () => true })
    writing.resolve({ ...written, ok: false })
    await run
    await assemble()
    expect(ledgerBook.readLedger(longformPd).works[0]?.usd).toBeCloseTo(0.6)
  })

  it('makes up no times for a script whose writing was cut off', async () => {
    const { context, assemble, desk } = openDesk()
    const write = { status: 'running', startedAt: '2026-01-05', filesAt: '2026-01-05' }
    await landLongform({ context, opened: openedProjectForTests({ write }), isCurrent: () => true })
    await assemble()
    expect(desk()).toMatchObject({ lfPhase: 'done', lfMadeSec: null, lfWriteSec: null })
  })

  it('goes on in the voice of back then', async () => {
    const { assemble, asked, desk, questions } = openReopened(voices('clone:old'), { choose: () => 'pinned' })
    await assemble()
    expect(questions).toMatchObject([{ title: '그때와 목소리 설정이 달라요' }])
    expect(asked('longformExecute')[0]?.[1]).toMatchObject({
      profile: { voiceId: 'clone:old', channelName: '사랑방' },
      ttsSpeed: 1.2,
      approvedNewChars: 40,
      resume: true,
    })
    expect(desk().lfRestore).toMatchObject({ banner: null, reassembleInstead: false })
  })

  it('offers no voice that is gone, and spends nothing without a choice', async () => {
    const { assemble, asked, questions, desk } = openReopened(voices('clone:other'))
    await assemble()
    expect(questions).toMatchObject([
      {
        choices: [
          { key: 'pinned', disabled: true, reason: '그때 목소리가 이 PC 목록에 없어요' },
          { key: 'current', primary: true },
          { key: 'cancel' },
        ],
      },
    ])
    expect([asked('longformExecute'), desk().stage]).toEqual([[], 'result'])
  })

  it('of an error report is assembled only after the user agreed to pay', async () => {
    const answers: Answers = {
      longformExecute: ({ reproduce }) => (reproduce ? video : Promise.reject(new Error(reproduceQuestion))),
    }
    const declined = openReopened(answers, {}, { pinned: null })
    await declined.assemble()
    expect(declined.desk()).toMatchObject({ stage: 'result', lfResult: null, lfError: null })
    const agreed = openReopened(answers, { choose: () => 'yes' }, { pinned: null })
    await agreed.assemble()
    expect(agreed.desk().lfResult).toEqual(video)
  })

  it.each([
    ['that may only be looked at', { mode: 'view' }],
    ['without its film', { sourceMissing: true }],
  ] as const)('%s is left alone', async (_, changes) => {
    const { assemble, calls } = openReopened({}, {}, changes)
    await assemble()
    expect(calls).toEqual([])
  })

  it('stays as it was when its settings can’t be read', async () => {
    const { assemble, desk } = openReopened({
      getLongformProfile: () => Promise.reject(new Error('열쇠고리가 잠겼어요.')),
    })
    await assemble()
    expect(desk()).toMatchObject({ lfPhase: 'error', lfError: '열쇠고리가 잠겼어요.', lfDir: '/videos/1' })
  })

  it('says which file to remove when the user takes back a film of another length', async () => {
    const answers: Answers = {
      longformPlaceSource: () => ({ matches: false, durationSec: 61, expectedDurationSec: 600 }),
    }
    const { context, desk, questions } = openReopened(answers, { confirm: () => false }, { sourceMissing: true })
    await fillLongformSource(context, longformPd, 'place')
    expect(questions).toMatchObject([{ title: '다른 영상 같아요(길이 1분 1초 vs 10분 0초) — 그래도 쓸까요?' }])
    expect(desk().lfRestore).toMatchObject({
      sourceMissing: true,
      sourceBusy: false,
      sourceNote: expect.stringContaining('vlog_source_h264.mp4 를 지운 뒤'),
    })
  })
})

describe('an order that an earlier page has given', () => {
  const facts = { ...newPiece, wish: { url: order.url, note: '', sourceFile: '', skillsOnce: [] } }
  const place = { dir: '/videos/1', projectId: null, openToken: 't1' }
  const request = { dir: '/videos/1', draftName: '초안', profile: defaultLongformProfile }
  const openWith = (changes: Partial<PieceFacts>, isCutOff = false, answers: Answers = {}, user: UserForTests = {}) => {
    const given = {
      id: 'run-earlier-1',
      kind: 'vlogPiece',
      member: longformPd,
      startedAt: createHandDrivenTimers().now() - 90_000,
    } as const
    const left = { order: { ...given, facts: { ...facts, ...changes } }, isCutOff }
    return openDesk({ ordersLeft: () => [left], orderOpen: () => undefined, ...answers }, user)
  }

  it('is carried out from its beginning, under the same tokens', async () => {
    const { desk, asked } = openWith({})
    await expect.poll(() => desk().lfPhase).toBe('done')
    const calls = ['longformNewProject', 'longformWrite', 'longformExecute'].flatMap(asked)
    expect(calls.map(([, request]) => recordOf(request).run_token)).toEqual([
      'run-earlier-1-longform-project-1',
      'run-earlier-1-longform-prepare-1',
      'run-earlier-1-longform-execute-1',
    ])
  })

  it('has its script, with what is known of it, once its video is being made', async () => {
    const script = { cost: { usd: 0.2, model: 'gemini' }, writeSec: 60 }
    const { desk, asked } = openWith({ place, script, request })
    await expect.poll(() => desk().lfPhase).toBe('done')
    expect(desk()).toMatchObject({ lfDir: '/videos/1', lfWriteCost: script.cost, lfWriteSec: 60, lfMadeSec: 90 })
    expect(['longformNewProject', 'longformWrite', 'longformProbe'].flatMap(asked)).toEqual([])
    expect(ledgerBook.readLedger(longformPd).works[0]?.usd).toBeCloseTo(0.3)
  })

  it('is asked for no consent that the user has given already', async () => {
    const answers: Answers = {
      longformExecute: ({ reproduce }) => (reproduce ? video : Promise.reject(new Error(reproduceQuestion))),
    }
    const { desk, questions } = openWith({ place, request, isAgreed: true }, false, answers)
    await expect.poll(() => desk().lfPhase).toBe('done')
    expect(questions).toEqual([])
  })

  it('is told of once where the application has ended since, and takes no opened project off the desk', async () => {
    const { desk, asked } = openWith({}, true)
    await expect.poll(() => desk().lfError).toContain('앱이 꺼지면서 만들던 영상이 멈췄어요')
    expect(asked('longformWrite')).toEqual([])
    const opened = openWith({}, true)
    opened.context.patch(longformPd, { lfProjectId: 'opened' })
    await expect.poll(() => opened.asked('orderEnd')).toHaveLength(1)
    expect(opened.desk()).toMatchObject({ lfProjectId: 'opened', lfError: null })
  })
})
