// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ReferenceExtract } from '../../../../common/production/remake-script.ts'
import { createStore, type Store } from '../../../../common/store.ts'
import { ConfirmProvider } from '../../../kit/confirm.tsx'
import { createDesktopDouble } from '../../../kit/desktop-double.ts'
import { findByText, type MountedForTest, mountForTest, press } from '../../../kit/mount-for-test.tsx'
import { useStore } from '../../../kit/use-store.ts'
import type { ExportPayload, ExportTargetProgress } from '../../../production/export/export-progress.ts'
import { proceedWithoutOriginal } from '../../../production/original-match.ts'
import { loadStyleProfile, saveStyleProfile } from '../../../style-editor/style-profile.ts'
import { service, voice } from '../../../voice/voices-for-tests.ts'
import { ScriptWorkspace } from '../script-workspace.tsx'
import type { ScriptWorkspaceProps, WorkspaceStage } from '../workspace-host.ts'

/**
 * One narration line and one without a kind, at 0 and 4 seconds; the export is expected to carry
 * these seconds as lineRefSecs.
 */
const segments = [
  { timecode: '00:00', text: '첫 줄', kind: 'na' },
  { timecode: '00:04', text: '둘째 줄', kind: '' },
]
/**
 * The writer's answer. Its marks must not reach the exported text: '[NA] 새 첫 줄' arrives as '새 첫
 * 줄', and the mark survives only as index 0 in naLineIndices.
 */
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

let mounted: MountedForTest
beforeEach(() => {
  // Waiting and asking again run on faked time, which pass() moves on.
  vi.useFakeTimers()
  // The frame's picture.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  localStorage.clear()
})
afterEach(async () => {
  // Unmounted while the timers are still faked, so that the components clear the same kind of
  // timers that they set.
  await mounted.unmount()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** A desk with its workspace. The test is the service process, the user and the editor that takes the export. */
function openDesk(member: string, stage: WorkspaceStage, autoPilot: boolean) {
  // The desktop double reads this object at each call, so a test can close CapCut or bring the
  // voices back midway.
  const computer = { capcutRuns: false, voicesAnswer: true }
  const { desktop, calls } = createDesktopDouble({
    modeCGenerateScripts: () => scripts,
    isCapcutRunning: () => computer.capcutRuns,
    ttsVoices: () => {
      if (!computer.voicesAnswer) throw new Error('no answer')
      return { providers: [service('local', 'free', [voice('clone:A')])], default_provider: 'local' }
    },
  })
  const extract: ReferenceExtract = {
    ...{ style_id: '', title: '제목', top_text: '', screen_texts: [], raw: '', analysis: '' },
    segments,
  }
  // nextAction adopts nothing while the desk is held for a missing original. This desk has none,
  // so the user's consent is recorded beforehand, under the same extract record that the workspace
  // gets.
  proceedWithoutOriginal.add(extract)
  // Kept outside the component, so stage and export progress outlast an unmount and a second
  // open().
  const state = createStore<DeskState>({ stage, install: { phase: 'idle', pct: 0 } })
  const sent: ExportPayload[] = []
  const desk = {
    ...{ member, extract, autoPilot },
    onTo: (next: WorkspaceStage) => state.update((current) => ({ ...current, stage: next })),
    onReset: () => {},
    // Taking an export makes the desk busy at once, as a real one would. It stays busy until the
    // test reports other progress.
    onExport: (_target: unknown, payload: ExportPayload) => {
      sent.push(payload)
      state.update((current) => ({ ...current, install: { phase: 'exporting', pct: 0 } }))
    },
  }
  // Can be called again after an unmount; the extract stays the same record, so the work keyed by
  // it is found again.
  const open = async () => {
    const content = (
      <ConfirmProvider>
        <Desk desk={desk} state={state} />
      </ConfirmProvider>
    )
    mounted = await mountForTest(content, desktop)
    // No time passes, but promises and timers that are already due get their turn.
    await pass(0)
  }
  const report = (install: ExportTargetProgress) => act(async () => state.update((now) => ({ ...now, install })))
  return { computer, calls, sent, open, report }
}

interface DeskState {
  readonly stage: WorkspaceStage
  readonly install: ExportTargetProgress
}

function Desk({
  desk,
  state,
}: {
  readonly desk: Omit<ScriptWorkspaceProps, 'stage'>
  readonly state: Store<DeskState>
}) {
  const { stage, install } = useStore(state)
  return <ScriptWorkspace {...desk} stage={stage} exp={{ install }} busyExport={install.phase === 'exporting'} />
}

/**
 * Takes seconds: pass(4) moves the clock on by 4000 ms. The async variant also lets promises
 * settle between timers, and act applies the renders that follow.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1_000))
const shown = () => document.body.textContent ?? ''

// The second open() finds the reference among those already sent and its scripts in the draft, so
// neither the writer nor the editor is called again.
it('makes a short by itself, and only one, whatever desk the user looks at meanwhile', async () => {
  const desk = openDesk('zorrow', 'compose', true)
  await desk.open()
  expect(desk.sent).toMatchObject([
    {
      lines: ['새 첫 줄', '새 둘째 줄'],
      lineRefSecs: [0, 4],
      naLineIndices: [0],
      tts: { provider: 'local', voice: 'clone:A', speed: 1 },
    },
  ])
  expect(shown()).toContain('찾은 컷으로 시안 만드는 중이에요')
  await mounted.unmount()
  await desk.open()
  expect(desk.calls.filter(([name]) => name === 'modeCGenerateScripts')).toHaveLength(1)
  expect(desk.sent).toHaveLength(1)
})

// A running CapCut makes startExport set capcutInTheWay without marking the reference as sent.
// That flag alone holds the export back, so it can still follow once the user has closed CapCut.
it('waits until CapCut is closed', async () => {
  const desk = openDesk('zorrow', 'compose', true)
  desk.computer.capcutRuns = true
  await desk.open()
  expect(shown()).toContain('캡컷을 닫아 주세요.')
  expect(desk.sent).toHaveLength(0)
  desk.computer.capcutRuns = false
  await pass(4)
  await press(findByText('button', '닫았어요 — 계속'))
  await pass(0)
  expect(desk.sent).toHaveLength(1)
})

// The first line is narration, so without voices the next action stays 'load-voices' and never
// becomes 'export'. After 30 seconds of failures, another try has to come within the next 10.
it('looks for a voice until somebody answers', async () => {
  const desk = openDesk('zorrow', 'compose', true)
  desk.computer.voicesAnswer = false
  await desk.open()
  await pass(30)
  expect(desk.sent).toHaveLength(0)
  desk.computer.voicesAnswer = true
  await pass(10)
  expect(desk.sent).toHaveLength(1)
})

// Idle without an error stands for an export that was stopped, idle with one for an export that
// failed.
it.each([
  [{ phase: 'idle', pct: 0 }, '도중에 멈췄어요'],
  [{ phase: 'idle', pct: 0, error: '디스크가 꽉 찼어요', errorAt: 1 }, '내보내기 실패: 디스크가 꽉 찼어요'],
] as const)('leaves it to the user how to go on after %j', async (progress, text) => {
  const desk = openDesk('zorrow', 'compose', true)
  await desk.open()
  await desk.report(progress)
  expect(shown()).toContain('잠깐 멈춰 있어요')
  expect(shown()).toContain(text)
  await press(findByText('button', '다시 시도'))
  await pass(0)
  // The reference was marked as sent by the first export, so the second can only come from the
  // button.
  expect(desk.sent).toHaveLength(2)
})

// This desk shows its stages even on autopilot, so one open() has to run from writing through to
// the export stage.
it('passes the stages of the variety desk, and sends each script that is confirmed there', async () => {
  const desk = openDesk('vadivuv', 'compose', true)
  await desk.open()
  expect(desk.sent).toHaveLength(1)
  await desk.report({ phase: 'idle', pct: 0 })
  // Stopped by the user: it doesn't begin again, and says how it would.
  expect(shown()).toContain('캡컷로 보낼 준비가 됐어요')
  expect(desk.sent).toHaveLength(1)
  // Going back removes the sent mark on this desk and turns to the compose stage, so the export
  // text has to disappear.
  await press(findByText('button', '‹ 대본 확인으로'))
  expect(shown()).not.toContain('캡컷로 보낼')
})

// With the autopilot off, opening at the export stage still exports by itself, which is why the
// question appears without a press.
it('asks before it exports into a running CapCut, and takes no for an answer', async () => {
  const desk = openDesk('quenna', 'export', false)
  desk.computer.capcutRuns = true
  await desk.open()
  expect(shown()).toContain('⚡ 캡컷이 실행 중이에요')
  // Declining marks the reference as sent, though nothing was, and so keeps the automatic export
  // from asking again.
  await press(findByText('button', '취소'))
  await pass(0)
  expect(shown()).not.toContain('⚡ 캡컷이 실행 중이에요')
  const style = loadStyleProfile('quenna')
  // Switching to another editor and back must not revive the declined export.
  await act(async () => saveStyleProfile({ ...style, deliverTo: 'premiere' }, 'quenna'))
  expect(shown()).toContain('프리미어로 내보내기 →')
  await act(async () => saveStyleProfile(style, 'quenna'))
  // A press by the user asks anew, as CapCut still runs. Nothing is sent until the second button,
  // in the question itself, is pressed.
  await press(findByText('button', '캡컷로 내보내기 →'))
  await pass(0)
  expect(desk.sent).toHaveLength(0)
  await press(findByText('button', '캡컷으로 내보내기 →'))
  await pass(0)
  expect(desk.sent).toHaveLength(1)
})
