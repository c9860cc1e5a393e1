// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ExportPayload, ExportTargetProgress } from '../../../common/production/export-progress.ts'
import type { ReferenceExtract } from '../../../common/production/remake-script.ts'
import { ConfirmProvider } from '../../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press } from '../../kit/mount-for-test.tsx'
import { pageTimers } from '../../kit/page-timers.ts'
import { loadStyleProfile, saveStyleProfile } from '../../style-editor/style-profile.ts'
import { service, voice } from '../../voice/voices-for-tests.ts'
import { proceedWithoutOriginal } from '../original/without-original.ts'
import { openScriptForTests } from '../script-for-tests.ts'
import { ScriptWorkspace } from '../script-workspace.tsx'
import type { WorkspaceStage } from '../workspace-host.ts'
import { carryOn } from './carry-on.ts'

const segments = [
  { timecode: '00:00', text: '첫 줄', kind: 'na' },
  { timecode: '00:04', text: '둘째 줄', kind: '' },
]
const scripts = {
  variants: [
    {
      index: 1,
      segments: [
        { timecode: '00:00', text: '[NA] 새 첫 줄' },
        { timecode: '00:04', text: '[영상] 새 둘째 줄' },
      ],
      screen_texts: [],
      top_text: '',
    },
  ],
  titles: [],
  raw: '',
}

let mounted: MountedForTest | null = null
let endWork = () => {}
beforeEach(() => {
  vi.useFakeTimers()
  // The frame's picture.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
})
afterEach(async () => {
  endWork()
  await mounted?.unmount()
  mounted = null
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** A reference on a desk. The test is the service process, the user and the editor that takes the export. */
async function openDesk(member: string, stage: WorkspaceStage, autoPilot: boolean, computer = {}) {
  const now = { capcutRuns: false, voicesAnswer: true, ...computer }
  const extract: ReferenceExtract = {
    style_id: '',
    title: '제목',
    top_text: '',
    screen_texts: [],
    raw: '',
    analysis: '',
    segments,
  }
  proceedWithoutOriginal.add(extract)
  const sent: ExportPayload[] = []
  const { session, desk, desktop, calls } = openScriptForTests({
    member,
    extract,
    timers: pageTimers,
    host: {
      stage,
      autoPilot,
      onTo: (next) => desk.update((work) => ({ ...work, stage: next })),
      onExport: (_target, payload) => {
        sent.push(payload)
        desk.update((work) => ({ ...work, exp: { install: { phase: 'exporting', pct: 0 } } }))
      },
    },
    answers: {
      modeCGenerateScripts: () => scripts,
      isCapcutRunning: () => now.capcutRuns,
      ttsVoices: () => {
        if (!now.voicesAnswer) throw new Error('no answer')
        return { providers: [service('local', 'free', [voice('clone:A')])], default_provider: 'local' }
      },
    },
  })
  endWork = carryOn(session)
  const look = async () => {
    const workspace = (
      <ConfirmProvider>
        <ScriptWorkspace session={session} />
      </ConfirmProvider>
    )
    mounted = await mountForTest(workspace, desktop)
    await pass(0)
  }
  const report = (install: ExportTargetProgress) =>
    act(async () => desk.update((work) => ({ ...work, exp: { install } })))
  return { computer: now, calls, sent, look, report }
}

const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1_000))
const shown = () => document.body.textContent ?? ''

it('makes a short by itself, and only one, whether or not anybody looks at it', async () => {
  const desk = await openDesk('zorrow', 'compose', true)
  await pass(0)
  expect(desk.sent).toMatchObject([
    {
      lines: ['새 첫 줄', '새 둘째 줄'],
      lineRefSecs: [0, 4],
      naLineIndices: [0],
      tts: { provider: 'local', voice: 'clone:A', speed: 1 },
    },
  ])
  await desk.look()
  expect(shown()).toContain('찾은 컷으로 시안 만드는 중이에요')
  expect(desk.calls.filter(([name]) => name === 'modeCGenerateScripts')).toHaveLength(1)
  expect(desk.sent).toHaveLength(1)
})

it('waits until CapCut is closed', async () => {
  const desk = await openDesk('zorrow', 'compose', true, { capcutRuns: true })
  await desk.look()
  expect(shown()).toContain('캡컷을 닫아 주세요.')
  expect(desk.sent).toHaveLength(0)
  desk.computer.capcutRuns = false
  await pass(4)
  await press(findByText('button', '닫았어요 — 계속'))
  await pass(0)
  expect(desk.sent).toHaveLength(1)
})

it('looks for a voice until somebody answers', async () => {
  const desk = await openDesk('zorrow', 'compose', true, { voicesAnswer: false })
  await pass(30)
  expect(desk.sent).toHaveLength(0)
  desk.computer.voicesAnswer = true
  await pass(10)
  expect(desk.sent).toHaveLength(1)
})

it.each([
  [{ phase: 'idle', pct: 0 }, '도중에 멈췄어요'],
  [{ phase: 'idle', pct: 0, error: '디스크가 꽉 찼어요', errorAt: 1 }, '내보내기 실패: 디스크가 꽉 찼어요'],
] as const)('leaves it to the user how to go on after %j', async (progress, text) => {
  const desk = await openDesk('zorrow', 'compose', true)
  await desk.look()
  await desk.report(progress)
  expect(shown()).toContain('잠깐 멈춰 있어요')
  expect(shown()).toContain(text)
  await press(findByText('button', '다시 시도'))
  await pass(0)
  expect(desk.sent).toHaveLength(2)
})

it('passes the stages of the variety desk, and sends each script that is confirmed there', async () => {
  const desk = await openDesk('vadivuv', 'compose', true)
  await desk.look()
  expect(desk.sent).toHaveLength(1)
  await desk.report({ phase: 'idle', pct: 0 })
  // Stopped by the user: it doesn't begin again, and says how it would.
  expect(shown()).toContain('캡컷로 보낼 준비가 됐어요')
  expect(desk.sent).toHaveLength(1)
  await press(findByText('button', '‹ 대본 확인으로'))
  expect(shown()).not.toContain('캡컷로 보낼')
})

it('asks before it exports into a running CapCut, and takes no for an answer', async () => {
  const desk = await openDesk('quenna', 'export', false, { capcutRuns: true })
  await desk.look()
  expect(shown()).toContain('⚡ 캡컷이 실행 중이에요')
  await press(findByText('button', '취소'))
  await pass(0)
  expect(shown()).not.toContain('⚡ 캡컷이 실행 중이에요')
  const style = loadStyleProfile('quenna')
  await act(async () => saveStyleProfile({ ...style, deliverTo: 'premiere' }, 'quenna'))
  expect(shown()).toContain('프리미어로 내보내기 →')
  await act(async () => saveStyleProfile(style, 'quenna'))
  await press(findByText('button', '캡컷로 내보내기 →'))
  await pass(0)
  expect(desk.sent).toHaveLength(0)
  await press(findByText('button', '캡컷으로 내보내기 →'))
  await pass(0)
  expect(desk.sent).toHaveLength(1)
})
