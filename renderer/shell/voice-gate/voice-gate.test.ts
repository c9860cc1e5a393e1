import { expect, it } from 'vitest'
import { createHandDrivenTimers } from '../../../common/hand-driven-timers.ts'
import { type LocalVoiceModelStatus, readLocalVoiceModelStatus } from '../../../common/speech/voice-catalogue.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { localVoiceEtaText } from '../../voice/local-model/local-model-texts.ts'
import { gateDecision, gatePollDelay } from './gate-rules.ts'
import { type GateViewFacts, localVoiceGateView } from './gate-view.ts'
import { LocalVoiceGate } from './local-voice-gate.ts'

const gib = 1024 ** 3
const model = (status: Partial<LocalVoiceModelStatus>) =>
  readLocalVoiceModelStatus({ engine: true, total_bytes: 2 * gib, ...status })

it.each<[string, Partial<GateViewFacts> & { readonly passed?: boolean }, string, object]>([
  ['nothing is known yet', {}, 'checking', { kind: 'checking' }],
  ['nobody ever answers', { statusFailures: 3 }, 'block', { title: '앱을 준비하지 못했어요', secondary: 'enter' }],
  [
    'the first start',
    { status: model({}) },
    'block',
    { kind: 'progress', speed: '받을 준비 중…', percent: 0, eta: null },
  ],
  [
    'a resumed download',
    {
      status: model({ state: 'downloading', downloaded_bytes: gib, percent: 50, speed_bps: 1_572_864, eta_sec: 61 }),
      resumedFromBytes: gib / 2,
    },
    'block',
    {
      amount: '1.0GB / 2.0GB',
      speed: '1.5MB/s',
      eta: '약 2분 남음',
      note: '지난번에 받던 곳(512MB)부터 이어서 받고 있어요.',
    },
  ],
  [
    'a broken connection',
    { status: model({ state: 'downloading', downloaded_bytes: gib }), statusFailures: 1 },
    'block',
    { speed: '다시 연결하는 중…', eta: null },
  ],
  [
    'the last look at the files',
    { status: model({ state: 'downloading', phase: 'verify', downloaded_bytes: 2 * gib, percent: 99, eta_sec: 5 }) },
    'block',
    { percent: 100, speed: '확인 중…', eta: null, verifying: true },
  ],
  [
    'a full disk',
    {
      status: model({
        state: 'error',
        error_kind: 'disk_full',
        disk_needed_bytes: 5_050_000_000,
        disk_free_bytes: 5_000_000_000,
      }),
    },
    'block',
    {
      message: expect.stringContaining('여유 공간이 4,817MB 있어야 하는데 4,768MB만 남아 있어요. 사용자'),
      secondary: null,
    },
  ],
  ['no network', { status: model({ state: 'error', error_kind: 'network' }) }, 'block', { secondary: null }],
  [
    'a damaged model',
    { status: model({ state: 'error', error_kind: 'corrupt', downloaded_bytes: gib, error: 'hash' }) },
    'block',
    { secondary: 'reset', kept: '받아 둔 1.0GB는 그대로 있어요.', detail: 'hash' },
  ],
  ['another attempt', { status: model({ state: 'error' }), starting: true }, 'block', { kind: 'progress' }],
  ['fruitless starts', { status: model({}), autoStartExhausted: true }, 'block', { title: '받기가 멈췄어요' }],
  ['a runner that stopped', { status: model({}), statusFailures: 3 }, 'block', { secondary: null }],
  ['a model that is there', { status: model({ state: 'ready' }) }, 'pass', {}],
  ['a build without the engine', { status: model({ engine: false }) }, 'pass', {}],
  ['a processor that can’t', { status: model({ cpu_supported: false }) }, 'pass', {}],
  ['whoever was in before', { status: model({}), passed: true }, 'pass', {}],
])('%s', (_case, { passed = false, ...given }, decision, view) => {
  const facts = {
    status: null,
    statusFailures: 0,
    starting: false,
    autoStartExhausted: false,
    resumedFromBytes: 0,
    ...given,
  }
  expect(gateDecision({ ...facts, passed })).toBe(decision)
  expect(localVoiceGateView(facts)).toMatchObject(view)
})

it('asks less and less often whom it gets no answer from', () => {
  expect([0, 2, 3, 4, 6, 7, 20].map(gatePollDelay)).toEqual([1_000, 1_000, 2_000, 4_000, 16_000, 30_000, 30_000])
})

it.each([
  [0, '약 10초 남음'],
  [3_600, '약 1시간 남음'],
  [3_660, '약 1시간 1분 남음'],
  [Number.NaN, null],
])('says of %i seconds %s', (seconds, text) => {
  expect(localVoiceEtaText(seconds)).toBe(text)
})

/** A gate before a runner whose every answer the test decides. */
function openGate() {
  const timers = createHandDrivenTimers()
  const kept = new Map<string, string>()
  const runner: { status: LocalVoiceModelStatus | null; prefetch: () => Promise<LocalVoiceModelStatus> } = {
    status: null,
    prefetch: () => Promise.reject(new Error('no')),
  }
  const double = createDesktopDouble({
    ttsLocalStatus: () => runner.status ?? Promise.reject(new Error('no')),
    ttsLocalPrefetch: () => runner.prefetch(),
  })
  const memory = {
    read: (key: string) => kept.get(key) ?? null,
    write: (key: string, text: string) => Boolean(kept.set(key, text)),
  }
  const gate = new LocalVoiceGate({ desktop: double.desktop, timers, memory })
  const starts = () => double.calls.filter(([name]) => name === 'ttsLocalPrefetch')
  return { ...double, gate, runner, timers, memory, starts, state: () => gate.state.get() }
}

it('starts a missing model by itself, three times at most, and only once the account is settled', async () => {
  const { gate, runner, timers, starts, state } = openGate()
  runner.status = model({})
  const end = gate.follow()
  await timers.advance(3_000)
  expect(starts()).toHaveLength(0)
  gate.allowDownload(true)
  await timers.advance(4_000)
  expect(starts()).toHaveLength(1)
  await timers.advance(60_000)
  expect(starts()).toHaveLength(3)
  expect(state().autoStartExhausted).toBe(true)
  gate.retry()
  await timers.advance(0)
  expect(starts()).toHaveLength(4)
  expect(state().autoStartExhausted).toBe(false)
  end()
  expect(timers.waiting).toEqual([])
})

it('waits for another program’s download without giving up', async () => {
  const { gate, runner, timers, starts } = openGate()
  runner.status = model({ state: 'error', error_kind: 'busy' })
  gate.allowDownload(true)
  gate.follow()
  await timers.advance(5 * 60_000)
  expect(starts()).toHaveLength(11)
})

it('shows the next start, not what ended the last one', async () => {
  const { gate, runner, timers, starts, state } = openGate()
  const busy = model({ state: 'error', error_kind: 'busy' })
  runner.status = busy
  let answer = Promise.withResolvers<LocalVoiceModelStatus>()
  runner.prefetch = () => {
    answer = Promise.withResolvers()
    return answer.promise
  }
  gate.allowDownload(true)
  gate.follow()
  await timers.advance(40_000)
  answer.resolve(busy)
  await timers.advance(0)
  expect(starts()).toHaveLength(2)
  expect(localVoiceGateView(state())).toMatchObject({ kind: 'progress', speed: '받을 준비 중…' })
})

it('follows the news of the download, and remembers that it is open', async () => {
  const { gate, runner, timers, emit, state, memory, calls, desktop } = openGate()
  runner.status = model({})
  const download = Promise.withResolvers<LocalVoiceModelStatus>()
  runner.prefetch = () => download.promise
  gate.allowDownload(true)
  gate.follow()
  await timers.advance(0)
  expect(state().starting).toBe(true)
  const news = (status: LocalVoiceModelStatus) =>
    emit('onProgress', { job_id: 'x', stage: 'localtts_download', percent: 0, detail: '', local_tts: { ...status } })
  news(model({ state: 'downloading', percent: 30 }))
  expect(state()).toMatchObject({ starting: false, decision: 'block' })
  news(model({ state: 'ready' }))
  expect(state().decision).toBe('pass')
  news(model({ state: 'error' }))
  expect(state().decision).toBe('pass')

  const asked = calls.length
  const reloaded = new LocalVoiceGate({ desktop, timers, memory })
  reloaded.follow()
  await timers.advance(60_000)
  expect([reloaded.state.get().decision, calls.length]).toEqual(['pass', asked])
})

it('lets the user in without the voice when nobody ever answers', async () => {
  const { gate, timers, state } = openGate()
  gate.follow()
  await timers.advance(999)
  expect(state()).toMatchObject({ decision: 'checking', slowCheck: false })
  await timers.advance(1_001)
  expect(state()).toMatchObject({ decision: 'block', slowCheck: true })
  gate.enter()
  expect(state().decision).toBe('pass')
})
