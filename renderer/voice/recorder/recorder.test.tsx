// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { NarrationRequest } from '../../../common/speech/narration.ts'
import { runAccountResets } from '../../kit/account/account-resets.ts'
import { appEvents, onAppEvent } from '../../kit/app-events.ts'
import { findByText, type MountedForTest, mountForTest, press, typeInto } from '../../kit/mount-for-test.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { keepText } from '../../kit/saving/unfinished-texts.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { runsOfPage } from '../../kit/service/runner-runs.ts'
import { NarrationRecorder } from '../../production/narration-recorder.tsx'
import { defaultStyleProfile } from '../../style-editor/style-profile.ts'
import { service, voice } from '../voices-for-tests.ts'
import { ExtraRecordingPanel } from './extra-recording-panel.tsx'
import { cutOffText, recordingOrder } from './recording-order.ts'
import { recordingVoice } from './recording-voice.ts'

let mounted: MountedForTest
afterEach(async () => {
  await mounted?.unmount()
  runAccountResets()
})

const take = { dir: '/n', files: [{ path: '/n/1.wav' }, { path: '/n/2.wav' }] }
const companyVoices = [
  service('google', 'company', [voice('Kore'), voice('Puck')]),
  service('fishaudio', 'company', [voice('f1')]),
  service('local', 'free', [voice('clone:A')]),
]

async function open(recorder: React.ReactNode, answers: Parameters<typeof createDesktopDouble>[0]) {
  const double = createDesktopDouble({
    ttsVoices: () => ({ providers: companyVoices, default_provider: 'google' }),
    ttsDefaultOutDir: () => '/n',
    getTtsApiKey: () => 'handle',
    ...answers,
  })
  mounted = await mountForTest(recorder, double.desktop)
  const sent = (name: string) => double.calls.find(([called]) => called === name)?.[1] as NarrationRequest | undefined
  return { ...double, sent, text: () => mounted.container.textContent }
}
const field = () => mounted.container.querySelector('textarea') ?? expect.fail()
const record = () => press(findByText('button', '음성 만들기'))

describe('a few more lines', () => {
  it('are spoken one by one in the voice of the short, and what is typed meanwhile stays', async () => {
    const recording = Promise.withResolvers<typeof take>()
    const { sent, text } = await open(<NarrationRecorder member="zorrow" jobId="j1" />, {
      ttsRenderLines: () => recording.promise,
    })
    await typeInto(field(), ' 첫 줄 \n\n둘째 줄')
    await record()
    expect(sent('ttsRenderLines')).toEqual({
      lines: ['첫 줄', '둘째 줄'],
      provider: 'google',
      voice: 'Kore',
      speed: 1.1,
      billing: 'company',
      agent_id: 'zorrow',
      job_id: 'j1',
      run_token: expect.any(String),
    })
    expect(text()).toContain('만드는 중… 2줄을 읽고 있어요')
    await typeInto(field(), '셋째 줄')
    await act(async () => recording.resolve(take))
    await expect.poll(text).toContain('✓ 2개 저장했어요')
    expect(field().value).toBe('셋째 줄')
  })

  it('stay where they are when they could not be spoken', async () => {
    const { text } = await open(<NarrationRecorder member="zorrow" />, {
      ttsRenderLines: () => Promise.reject(new Error('키가 맞지 않아요.')),
    })
    await typeInto(field(), '첫 줄')
    await record()
    expect(text()).toContain('녹음 실패: 키가 맞지 않아요.')
    expect(field().value).toBe('첫 줄')
  })

  it('are recorded on while their author looks at something else, and only for their own video', async () => {
    const recording = Promise.withResolvers<typeof take>()
    const answers = { ttsRenderLines: () => recording.promise }
    await open(<NarrationRecorder member="zorrow" jobId="j1" />, answers)
    await typeInto(field(), '첫 줄')
    await record()
    await mounted.unmount()
    const other = await open(<NarrationRecorder member="zorrow" jobId="j2" />, answers)
    expect([field().value, other.text()]).toEqual(['', expect.not.stringContaining('만드는 중')])
    await mounted.unmount()
    const again = await open(<NarrationRecorder member="zorrow" jobId="j1" />, answers)
    expect([field().value, again.text()]).toEqual(['첫 줄', expect.stringContaining('만드는 중… 1줄을')])
    await act(async () => recording.resolve(take))
    expect([field().value, again.text()]).toEqual(['', expect.stringContaining('✓ 2개 저장했어요')])
  })

  it('are delivered though the page was loaded anew, and told in the corner where no recorder is on screen', async () => {
    const toasts = vi.fn()
    onTestFinished(onAppEvent(appEvents.localToast, toasts))
    keepText({ desk: 'recorder', field: 'zorrow j1' }, '첫 줄')
    const recording = Promise.withResolvers<typeof take>()
    const { desktop } = createDesktopDouble({ ttsRenderLines: () => recording.promise })
    const room = { bridge: desktop, runs: runsOfPage(desktop, pageTimers) }
    const request = { lines: ['첫 줄'], provider: 'google', speed: 1, billing: 'company' } as const
    const facts = { video: 'zorrow j1', text: '첫 줄', for: 'short', request } as const
    const order = { id: 'run-of-before', member: 'recorder', startedAt: 0, facts }
    const carriedOut = recordingOrder.carryOut(room, order)
    const { text } = await open(<NarrationRecorder member="zorrow" jobId="j1" />, {})
    expect(text()).toContain('만드는 중… 1줄을')
    expect(findByText('button', '만드는 중').matches(':disabled')).toBe(true)
    await act(async () => recording.resolve(take))
    await act(() => carriedOut)
    expect([text(), field().value]).toEqual([expect.stringContaining('✓ 2개 저장했어요'), ''])
    expect(toasts).not.toHaveBeenCalled()
    await mounted.unmount()
    await recordingOrder.carryOut(room, order)
    recordingOrder.cutOff(room, order)
    expect(toasts.mock.calls.map(([{ text }]) => text)).toEqual([
      expect.stringContaining('파일 2개'),
      `추가 녹음: ${cutOffText}`,
    ])
  })

  it('take the voice that a long video’s style has by now', async () => {
    let profile: object = { voiceId: '' }
    const { sent, text } = await open(<ExtraRecordingPanel jobId="extra" dir="/a" agentId="kembo" />, {
      getLongformProfile: () => profile,
      ttsStudioRenderLines: () => ({ ok: true, ...take }),
    })
    expect(text()).toContain('목소리 미설정')
    await typeInto(field(), '첫 줄')
    await record()
    expect(text()).toContain('녹음 실패: 스타일에서 목소리를 먼저 골라주세요.')
    profile = { voiceId: 'f1' }
    await record()
    expect(sent('ttsStudioRenderLines')).toMatchObject({ provider: 'fishaudio', voice: 'f1', agent_id: 'kembo' })
  })

  it('are spoken by the voice that was chosen, also after a look at another tab', async () => {
    const panel = <ExtraRecordingPanel jobId="extra" dir="/a" />
    const answers = {
      getLongformProfile: () => ({ voiceId: 'f1' }),
      ttsStudioRenderLines: () => ({ ok: true, ...take }),
      ttsLocalStatus: () => null,
    }
    await open(panel, answers)
    await press(findByText('button', '바꾸기'))
    await press(findByText('[data-voice="local|clone:A"] button', 'clone:A'))
    await press(findByText('button', '이 목소리로'))
    await mounted.unmount()
    const { sent } = await open(panel, answers)
    await typeInto(field(), '첫 줄')
    await record()
    expect(sent('ttsStudioRenderLines')).toMatchObject({ provider: 'local', voice: 'clone:A' })
  })
})

describe('who pays', () => {
  const [google, , local] = companyVoices
  const elevenLabs = service('elevenlabs', 'byok', [voice('own')])
  const catalog = {
    providers: [google, local].flatMap((entry) => entry ?? []),
    defaultProvider: 'google',
    resolveProviders: [...companyVoices, elevenLabs],
    allProviders: [google, local, elevenLabs].flatMap((entry) => entry ?? []),
  }
  it.each([
    ['the video’s own voice', 'google', 'Puck', '', { voice: 'Puck', billing: 'company', needsKey: false }],
    ['the same one, chosen', 'google', 'Puck', 'google|Puck', { billing: 'company' }],
    ['another one of the company', 'google', 'Puck', 'google|Kore', { voice: 'Kore', billing: 'byok' }],
    ['a voice at Fish Audio', 'fishaudio', 'f1', '', { provider: 'fishaudio', billing: 'byok', needsKey: true }],
    ['a voice of the user’s own', 'elevenlabs', 'own', '', { billing: 'byok', needsKey: true }],
  ])('%s', (_, ttsProvider, ttsVoice, picked, expected) => {
    expect(recordingVoice(catalog, { ttsProvider, ttsVoice }, picked)).toMatchObject(expected)
  })

  it('speaks somehow without any catalogue', () => {
    const nothing = { providers: [], defaultProvider: null, resolveProviders: [], allProviders: [] }
    expect(recordingVoice(nothing, defaultStyleProfile, '')).toMatchObject({ provider: 'google', voice: '' })
  })
})
