// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it } from 'vitest'
import { recordOf } from '../../../../common/json-fields.ts'
import { defaultLongformProfile } from '../../../../common/longform/longform-profile.ts'
import { readLongformResult } from '../../../../common/longform/longform-result.ts'
import { newPiece } from '../../../../common/longform/piece-facts.ts'
import { reproduceQuestion } from '../../../../common/projects/project-bundle.ts'
import { enterAccount, runAccountResets } from '../../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../../kit/app-events.ts'
import { unfinishedText } from '../../../kit/saving/unfinished-texts.ts'
import { answersByHand } from '../../../office/actions/answers-by-hand-for-tests.ts'
import { openOfficeForTests, type UserForTests } from '../../../office/actions/office-for-tests.ts'
import { memberMood } from '../../../office/sidebar/member-mood.ts'
import { showMember } from '../../../office/state/workspace-state.ts'
import { ledgerBook } from '../../../production/ledger/ledger-book.ts'
import { getChatPdSession, updateChatPdSession } from '../chat-pd-session.ts'
import { roomView } from '../room-view.ts'
import { sendChatLine } from '../talk/send-line.ts'
import { fillChatSource } from './fill-source.ts'
import { chatLineField, keepForNext, keepSourceFile, nextPiece } from './next-piece.ts'
import { stopPiece } from './stop-piece.ts'
import { resumeChatPiece, startWaitingLink } from './write-piece.ts'

const link = 'https://youtu.be/abcdefghijk'
const ready = { hasKey: true, canSpeak: true }
const written = { ok: true, summary: '완료', costUsd: 0.5 }
const whole = { ok: true, missing: [], suggestedDraftName: '' }
const video = readLongformResult({
  draftName: '서울_초안',
  durationSec: 125.4,
  titles: ['서울'],
  invoice: { ttsUsd: 0.1 },
})

beforeEach(() => {
  runAccountResets()
})

let offices: { readonly leave: () => void }[] = []
afterEach(() => {
  for (const { leave } of offices) leave()
  offices = []
})

/** The chat PD at work, with a writer and a runner that the test plays. */
function chat(
  user: UserForTests = {},
  profile: unknown = { ...defaultLongformProfile },
  more: Parameters<typeof openOfficeForTests>[0] = {},
) {
  const byHand = answersByHand(['longformWrite', 'longformProbe', 'longformExecute'])
  const office = openOfficeForTests(
    {
      ...byHand.answers,
      longformNewProject: () => ({ dir: '/videos/1', projectId: 'p1', openToken: 't1' }),
      chatpdSkill: () => ({ path: '/rules.md', content: '규칙', fresh: false }),
      getLongformProfile: () => profile,
      projectsClose: () => undefined,
      projectsFindByVideo: () => [],
      ...more,
    },
    user,
  )
  const { context, calls, timers } = office
  offices.push(office)
  return {
    ...office,
    ...byHand,
    /** The user's line, and everything that follows from it at once. */
    tell: async (line: string, needs = ready) => {
      void sendChatLine(context, line, needs)
      await timers.advance(0)
    },
    /** What the service process notes before it answers. */
    spend: (usd: number, of: 'script' | 'voices') => {
      const order = { id: `cost-${of}`, kind: 'cost', member: 'kembo', startedAt: 0, facts: { usd, of } } as const
      office.emit('onOrderLeft', { order, isCutOff: false })
    },
    asked: (name: string) => calls.filter(([call]) => call === name).map(([, request]) => recordOf(request)),
  }
}

const said = () => getChatPdSession().msgs.map(({ text }) => text)
const lastButtons = () =>
  getChatPdSession()
    .msgs.at(-1)
    ?.buttons?.map(({ label }) => label)

it('turns a link with earlier wishes into a draft, and a wish afterwards into a better one', async () => {
  const { tell, answer, asked, timers, spend } = chat()
  await tell('KTX 장면을 메인으로')
  await tell(`${link} 밝게`)
  expect(asked('longformWrite')).toEqual([
    {
      dir: '/videos/1',
      url: link,
      hero: 'kembo',
      skillsOnce: [],
      note: 'KTX 장면을 메인으로\n밝게',
      constitution: '규칙',
      run_token: expect.any(String),
    },
  ])
  await timers.advance(60_000)
  spend(0.5, 'script')
  await answer('longformWrite', written)
  await answer('longformProbe', whole)
  expect(asked('longformExecute')).toMatchObject([{ dir: '/videos/1', draftName: 'Sabeth_초안', hero: 'kembo' }])
  await timers.advance(30_000)
  spend(0.1, 'voices')
  await answer('longformExecute', video)
  expect(getChatPdSession()).toMatchObject({ phase: 'done', result: { draftName: '서울_초안' }, resumeDir: null })
  expect(getChatPdSession().msgs.at(-2)?.rows).toEqual([
    ['영상 길이', '2분 5초'],
    ['컷', '0컷'],
    ['자막', '0줄'],
    ['제작 시간', '1분 30초 (대본 1분 0초 · 조립 0분 30초)'],
    ['이번 편 비용', '약 810원 (대본 약 675원 · 목소리 약 135원)'],
  ])
  expect(ledgerBook.readLedger('kembo').works).toMatchObject([{ title: '서울', usd: 0.6 }])

  await tell('인트로를 짧게 고쳐 줘')
  expect(asked('longformWrite')[1]).toMatchObject({ dir: '/videos/1', url: '' })
  await answer('longformWrite', { ok: false, summary: '중단됨', costUsd: 0.1 })
  // The video that there was stays.
  expect(getChatPdSession()).toMatchObject({ phase: 'done', result: { draftName: '서울_초안' } })
  expect(said().at(-1)).toBe('고치다가 막혔어요 — 중단됨')
})

it('uses up what was said for a piece only when that piece has a script', async () => {
  const { tell, answer, asked } = chat()
  keepSourceFile('/videos/mine.mp4')
  keepForNext('skills', ['감동판'])
  await tell(`${link} 밝게`)
  await answer('longformWrite', { ok: false, summary: 'fetch failed' })
  expect(said().at(-1)).toContain('대본을 완성하지 못했어요 — 인터넷 연결이 끊겨서')
  await tell(link)
  const order = { note: '밝게', skillsOnce: ['감동판'], sourceFile: '/videos/mine.mp4' }
  expect(asked('longformWrite')).toMatchObject([order, order])
  await answer('longformWrite', written)
  expect(nextPiece()).toEqual({ wishes: [], skills: [], sourceFile: '' })
})

it('lets a link wait for key and voice, and begins with it only when both are there', async () => {
  const { tell, asked, context, timers } = chat()
  await tell(`${link} 밝게`, { hasKey: false, canSpeak: true })
  expect(roomView.get().styleLayer).toBe('prep')
  const close = async (needs: typeof ready) => {
    void startWaitingLink(context, needs)
    await timers.advance(0)
  }
  const before = said()
  await close({ hasKey: false, canSpeak: true })
  await close({ hasKey: true, canSpeak: false })
  expect([said(), getChatPdSession().pendingUrl]).toEqual([before, link])
  await close(ready)
  expect(asked('longformWrite')).toMatchObject([{ url: link, note: '밝게' }])
})

it('follows a stop that was pressed in the script’s last moment, and takes the script up again when asked', async () => {
  const { tell, answer, fail, asked, context, timers } = chat()
  await tell(link)
  stopPiece(context.runs)
  await answer('longformWrite', written)
  await answer('longformProbe', whole)
  expect([asked('longformExecute'), said().at(-1), lastButtons()]).toEqual([[], '중단했어요.', ['↻ 이어서 만들기']])
  const resume = async () => {
    void resumeChatPiece(context)
    await timers.advance(0)
    await answer('longformProbe', whole)
  }
  await resume()
  await fail('longformExecute', 'tts engine: no such voice')
  expect(lastButtons()).toEqual(['🎨 스타일 정하기', '↻ 이어서 만들기'])
  expect(getChatPdSession()).toMatchObject({ phase: 'idle', resumeDir: '/videos/1', failedAt: timers.now() })
  await resume()
  await answer('longformExecute', video)
  // Nobody wrote this time, so nothing is said of how long it took.
  expect(
    getChatPdSession()
      .msgs.at(-2)
      ?.rows?.map(([label]) => label),
  ).not.toContain('제작 시간')
  expect(asked('longformWrite')).toHaveLength(1)
})

it('pays for nothing that was stopped before it began', async () => {
  const { asked, context, timers } = chat()
  void sendChatLine(context, link, ready)
  while (getChatPdSession().phase !== 'writing') await null
  stopPiece(context.runs)
  await timers.advance(0)
  expect([asked('longformWrite'), said().at(-1), getChatPdSession().phase]).toEqual([[], '중단했어요.', 'idle'])
})

it('pays for no video that was stopped while its folder was looked through', async () => {
  const { asked, answer, context, timers } = chat()
  updateChatPdSession({ resumeDir: '/videos/1' })
  void resumeChatPiece(context)
  await timers.advance(0)
  stopPiece(context.runs)
  await answer('longformProbe', whole)
  expect([asked('longformExecute'), said().at(-1), lastButtons()]).toEqual([[], '중단했어요.', ['↻ 이어서 만들기']])
})

it('keeps a paid script at hand whatever fails after it', async () => {
  const { tell, answer, fail } = chat()
  await tell(link)
  await answer('longformWrite', written)
  await fail('longformProbe', 'runner is gone')
  expect([getChatPdSession().resumeDir, lastButtons()]).toEqual(['/videos/1', ['↻ 이어서 만들기']])
  const unset = chat({}, null)
  await unset.tell(link)
  await unset.answer('longformWrite', written)
  await unset.answer('longformProbe', whole)
  expect([getChatPdSession().resumeDir, lastButtons()]).toEqual(['/videos/1', ['🎨 스타일 정하기', '↻ 이어서 만들기']])
})

it.each([
  [true, '중단했어요.', 0],
  [false, '대본 쓰기가 중간에 끊겼어요 — 다시 맡기면 받아 둔 재료부터 이어 가요.', 1],
])('tells a stop (%s) from a write that broke off', async (isStopped, text, failures) => {
  const { tell, fail, context } = chat()
  await tell(link)
  if (isStopped) stopPiece(context.runs)
  await fail('longformWrite', 'The operation was aborted')
  expect([said().at(-1), Math.sign(getChatPdSession().failedAt)]).toEqual([text, failures])
})

it('asks before a received error report costs the user’s own money', async () => {
  const { tell, answer, fail, asked, questions } = chat({ choose: () => 'yes' })
  await tell(link)
  await answer('longformWrite', written)
  await answer('longformProbe', whole)
  await fail('longformExecute', reproduceQuestion)
  expect(questions).toHaveLength(1)
  expect(asked('longformExecute').map(({ reproduce }) => reproduce)).toEqual([undefined, true])
})

it('says nothing to the next account of what the last one ordered', async () => {
  const { tell, answer } = chat()
  enterAccount('last')
  await tell(link)
  enterAccount('next')
  await answer('longformWrite', written)
  expect(getChatPdSession()).toMatchObject({ msgs: [], phase: 'idle', dir: null })
})

it('changes nothing in a project that came from somebody else', async () => {
  const { tell, asked } = chat()
  updateChatPdSession({ result: video, phase: 'done', dir: '/videos/2', imported: true })
  await tell('인트로를 짧게 고쳐 줘')
  expect(asked('longformWrite')).toEqual([])
  expect(said().at(-1)).toContain('넘겨받은 프로젝트는 안전을 위해')
})

it('says so when a wish could not be written down', async () => {
  const { tell } = chat()
  await tell('앞으로는 자막을 크게 해 줘')
  expect(said().slice(1)).toEqual([
    '기억했어요 — 앞으로 모든 편에 적용해요.\n「자막을 크게 해 줘」',
    '방금 말씀은 취향 노트에 적지 못했어요 — 잠시 뒤 다시 말해 주세요.',
  ])
})

it('asks before it writes about the same video again, and leaves everything as it is when told not to', async () => {
  const answers: (string | null)[] = ['cancel', 'new']
  const found = [{ projectId: 'p0', updatedAt: '2026-12-01T00:00:00Z', title: '서울' }]
  const { tell, asked } = chat({ choose: () => answers.shift() ?? null }, undefined, {
    projectsFindByVideo: () => found,
  })
  updateChatPdSession({ result: video, phase: 'done', dir: '/videos/2' })
  await tell(link)
  expect([getChatPdSession().phase, asked('longformWrite')]).toEqual(['done', []])
  await tell(link)
  expect([getChatPdSession().phase, asked('longformWrite').length]).toEqual(['writing', 1])
})

it('asks before a paid voice speaks lines again that another one has spoken', async () => {
  const { context, timers, answer, asked, questions } = chat(
    { choose: () => 'cancel' },
    { ...defaultLongformProfile, voiceId: 'rachel', voiceProvider: 'elevenlabs' },
    { longformTtsPlan: () => ({ planErrors: [], newChars: 900, changedLines: 40, missingLines: 0, estUsd: 1 }) },
  )
  updateChatPdSession({ resumeDir: '/videos/1' })
  void resumeChatPiece(context)
  await timers.advance(0)
  await answer('longformProbe', whole)
  expect(questions).toMatchObject([{ title: '이미 만든 목소리 40줄을 다시 만들어야 해요(약 ₩1,350).' }])
  expect([asked('longformExecute'), getChatPdSession().resumeDir, lastButtons()]).toEqual([
    [],
    '/videos/1',
    ['↻ 이어서 만들기'],
  ])
})

it('loses neither the finished piece nor a wish while the other desk writes a script', async () => {
  const { tell, context, asked } = chat()
  updateChatPdSession({ dir: '/videos/1', phase: 'done', result: video })
  context.patch('marlo', { lfPhase: 'writing' })
  await tell(`${link} 밝게`)
  expect(getChatPdSession()).toMatchObject({ phase: 'done', result: video })
  expect([asked('longformNewProject'), said().at(-1)]).toEqual([[], expect.stringContaining('이미 다른 대본을')])
  context.patch('marlo', { lfPhase: 'running' })
  await tell(link)
  expect(asked('longformWrite')).toMatchObject([{ note: '밝게' }])
})

it('takes up a project whose video is gone once the video is back', async () => {
  const { context, timers } = chat({}, undefined, { longformPlaceSource: () => ({ matches: true }) })
  updateChatPdSession({ resumeDir: '/videos/1' })
  void fillChatSource(context, 'place')
  await timers.advance(0)
  expect(lastButtons()).toEqual(['↻ 이어서 만들기'])
  // A finished one can be changed again.
  updateChatPdSession({ dir: '/videos/1', resumeDir: null, phase: 'done', result: video })
  void fillChatSource(context, 'place')
  await timers.advance(0)
  expect(said().at(-1)).toBe('원본을 채웠어요 — 이제 고칠 곳을 말씀해 주세요.')
})

it('calls the user to what has gone wrong when they are at another desk', async () => {
  const { tell, answer, context } = chat()
  const toasts: unknown[] = []
  const end = onAppEvent(appEvents.localToast, (toast) => toasts.push(recordOf(toast).text))
  await tell(link)
  expect(memberMood(context.member('kembo'))).toBe('busy')
  await answer('longformWrite', { ok: false, summary: '자막이 없어요' })
  expect(memberMood(context.member('kembo'))).toBe('stuck')
  context.change(showMember('kembo'))
  await tell(link)
  await answer('longformWrite', { ok: false, summary: '자막이 없어요' })
  end()
  expect(toasts).toEqual(['Sabeth PD가 도중에 막혔어요 — 대화창 안내를 봐 주세요.'])
})

it('goes on with what an earlier page was told, and gives the link back where the application has ended since', async () => {
  const wish = { url: link, note: '밝게', sourceFile: '', skillsOnce: [] }
  const left = (isCutOff: boolean) => {
    const order = { id: 'run-earlier-1', kind: 'chatPiece', member: 'kembo', startedAt: 0 } as const
    return { ordersLeft: () => [{ order: { ...order, facts: { ...newPiece, wish } }, isCutOff }] }
  }
  const { asked } = chat({}, undefined, left(false))
  await expect.poll(() => asked('longformWrite')).toMatchObject([{ url: link, note: '밝게' }])
  expect([said(), getChatPdSession().phase]).toEqual([[expect.stringContaining('그대로 만들고 있어요')], 'writing'])
  runAccountResets()
  chat({}, undefined, left(true))
  await expect.poll(said).toEqual([expect.stringContaining('같은 링크로 다시 맡겨 주세요')])
  expect(unfinishedText({ desk: 'kembo', field: chatLineField })).toBe(link)
})
