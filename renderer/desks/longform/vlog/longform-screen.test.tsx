// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { defaultLongformProfile } from '../../../../common/longform/longform-profile.ts'
import { readLongformResult } from '../../../../common/longform/longform-result.ts'
import { longformPd } from '../../../../common/staff/desk-roles.ts'
import { runAccountResets } from '../../../kit/account/account-resets.ts'
import { ConfirmProvider } from '../../../kit/dialogs/confirm.tsx'
import { findByText, press, typeInto } from '../../../kit/mount-for-test.tsx'
import { openDeskForTests } from '../../../office/shell/desk-for-tests.tsx'
import type { MemberProductionState } from '../../../office/state/member-state.ts'
import { service, voice } from '../../../voice/voices-for-tests.ts'
import { channelSetupMissingBeforeAssembly } from '../run/missing-setup.ts'
import { LongformScreen } from './longform-screen.tsx'

type Answers = Parameters<typeof openDeskForTests>[2]
let desk: Awaited<ReturnType<typeof openDeskForTests>>
beforeEach(() => {
  runAccountResets()
})
afterEach(() => desk.close())

const Screen: typeof LongformScreen = (shown) => (
  <ConfirmProvider>
    <LongformScreen {...shown} />
  </ConfirmProvider>
)

async function open(answers: Answers = {}, work: Partial<MemberProductionState> = {}) {
  desk = await openDeskForTests(longformPd, Screen, {
    getLongformProfile: () => ({ ...defaultLongformProfile, channelName: '사랑방' }),
    getLongformGeminiKey: () => 'handle',
    isLongformGeminiKeyLegacy: () => false,
    getTtsApiKey: () => null,
    ttsVoices: () => ({
      providers: [service('local', 'free', [voice(defaultLongformProfile.voiceId)])],
      default_provider: 'local',
    }),
    ...answers,
  })
  await act(async () => desk.context.patch(longformPd, work))
}

const orderButton = () => findByText('button', '바로 제작!! GO GO →')
const type = (link: string) => typeInto(findByText('input', '브이로그 링크'), link)

describe('a video can be ordered', () => {
  it('also while nobody can say which voices there are', async () => {
    await open({ ttsVoices: () => Promise.reject(new Error('디스크가 가득 찼어요')) })
    await type('https://youtu.be/busan-days1')
    expect(orderButton()).toHaveProperty('disabled', false)
  })

  it.each([
    ['with the link of one video', 'https://youtu.be/busan-days1', null],
    [
      'not with a channel, though an earlier script lies ready',
      'https://youtube.com/@travellers',
      '영상 하나의 링크가',
    ],
    ['not from anywhere else', 'https://example.com/v', '유튜브 영상 링크만 받아요'],
  ])('%s', async (_, link, problem) => {
    await open({}, { lfDir: '/videos/1', lfProbe: { ok: true, missing: [], capcutRunning: false } })
    expect(orderButton()).toHaveProperty('disabled', false)
    await type(link)
    expect(orderButton()).toHaveProperty('disabled', problem !== null)
    if (problem) expect(desk.text()).toContain(problem)
  })

  it.each([
    ['a key', { getLongformGeminiKey: () => null }, '⚠ API 키부터 등록해 주세요 · 제미나이 키 필요'],
    ['a new key', { isLongformGeminiKeyLegacy: () => true }, '제미나이 키 교체 필요'],
    ['a channel', { getLongformProfile: () => null }, '⚠ 채널 설정을 저장해 주세요'],
  ] as const)('not without %s', async (_, answers, summary) => {
    await open(answers)
    await type('https://youtu.be/busan-days1')
    expect(desk.text()).toContain(summary)
    expect(orderButton()).toMatchObject({ disabled: true, title: expect.stringContaining('API 키 등록과 채널 설정을') })
  })
})

describe('a reopened project', () => {
  const lfRestore = {
    projectId: 'p1',
    title: '부산',
    notice: { title: '아직 조립 전이에요', body: null, action: 'assemble', actionLabel: '만들기' },
    banner: null,
    reassembleNote: null,
    reassembleInstead: false,
    pinned: null,
    imported: false,
  } as const
  const reopened = { stage: 'result', lfDir: '/videos/1', lfProjectId: 'p1' } as const

  it('of a newer application is only looked at', async () => {
    await open({}, { ...reopened, lfRestore: { ...lfRestore, mode: 'view', sourceMissing: true } })
    expect(findByText('button', '만들기')).toHaveProperty('disabled', true)
    expect(findByText('button', '📁 폴더 보기')).toHaveProperty('disabled', false)
    expect(desk.text()).not.toContain('내 파일 지정')
  })

  it.each([
    ['clone:free', '지금 대본으로 만들기(무료)'],
    ['fish', '지금 대본으로 만들기'],
  ])('calls only a free voice free: %s', async (voiceId, label) => {
    const notice = {
      ...lfRestore.notice,
      action: 'write_interrupted',
      actionLabel: '지금 대본으로 만들기(무료)',
    } as const
    await open(
      { getLongformProfile: () => ({ ...defaultLongformProfile, voiceId }) },
      { ...reopened, lfRestore: { ...lfRestore, notice, mode: 'edit', sourceMissing: false } },
    )
    expect(findByText('button', label)).toHaveProperty('disabled', false)
  })

  it('from another computer can be given what it fails for', async () => {
    const failed = { ...reopened, lfPhase: 'error', lfError: channelSetupMissingBeforeAssembly } as const
    await open({ getLongformProfile: () => null }, failed)
    expect(desk.text()).toContain('⚠ 채널 설정을 저장해 주세요')
    expect(findByText('button', '바꾸기')).toHaveProperty('disabled', false)
  })

  it('is made once its film is back', async () => {
    await open(
      { longformFetchSource: () => ({ matches: true }) },
      { ...reopened, lfRestore: { ...lfRestore, mode: 'edit', sourceMissing: true } },
    )
    expect(findByText('button', '만들기')).toHaveProperty('disabled', true)
    await act(async () => findByText('button', '원본 다시 받기').click())
    expect(findByText('button', '만들기')).toHaveProperty('disabled', false)
  })
})

it('has a few more lines for a finished video entered in its own ledger', async () => {
  const asked: unknown[] = []
  await open(
    { ttsStudioRenderLines: (request) => void asked.push(request), ttsDefaultOutDir: () => '/n' },
    { stage: 'result', lfPhase: 'done', lfDir: '/videos/1', lfResult: readLongformResult({ draftName: '초안' }) },
  )
  await press(findByText('button', '🎤추가 녹음'))
  await typeInto(desk.mounted.container.querySelector('textarea') ?? expect.fail(), '한 줄 더')
  await press(findByText('button', '음성 만들기'))
  expect(asked).toMatchObject([{ lines: ['한 줄 더'], ledger: longformPd }])
})
