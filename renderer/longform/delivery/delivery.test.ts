import { beforeEach, expect, it } from 'vitest'
import { readLongformResult } from '../../../common/longform/longform-result.ts'
import { capcutButtonLabel, isBuildDraftPath } from './draft-place.ts'
import { recordInstalledDraft, withInstalledDraft } from './installed-drafts.ts'
import { type CapcutActions, installDraftOnce } from './open-draft.ts'
import { readableFailure } from './readable-failure.ts'

type Bridge = CapcutActions['bridge']
type Install = Awaited<ReturnType<Bridge['capcutInstallDraft']>>

let place = 0
let build = ''
beforeEach(() => {
  place += 1
  build = `D:\\work\\${place}\\_build\\초안`
})

const installed: Install = { status: 'installed', installedPath: 'C:\\CapCut\\초안', draftName: '초안 2' }
const running: Install = { status: 'capcut_running' }

/** CapCut as the test describes it: one answer for each time it is asked, the last one for all further times. */
function capcut({
  installs = [installed],
  launches = [{ ok: true }],
  quit = { ok: true, stillRunning: false },
  confirm = true,
}: {
  readonly installs?: readonly Install[]
  readonly launches?: readonly Awaited<ReturnType<Bridge['launchCapcut']>>[]
  readonly quit?: Awaited<ReturnType<Bridge['capcutForceQuit']>>
  readonly confirm?: boolean | null
} = {}) {
  const steps: string[] = []
  const next = <T>(answers: readonly T[], step: string): T => {
    const answer = answers[Math.min(steps.filter((done) => done === step).length, answers.length - 1)]
    steps.push(step)
    return answer ?? expect.fail()
  }
  const actions: CapcutActions = {
    bridge: {
      capcutInstallDraft: async () => next(installs, 'install'),
      launchCapcut: async () => next(launches, 'launch'),
      capcutForceQuit: async () => next([quit], 'quit'),
      shellOpenPath: async () => next([''], 'folder'),
    },
    ...(confirm !== null && { confirm: async () => confirm }),
    toast: ({ kind, text }) => void steps.push(`${kind}: ${text.split(' — ')[0]}`),
  }
  return { steps, actions }
}

const putting = 'info: 캡컷에 초안을 넣는 중이에요'

it.each([
  ['a new draft', {}, ['install', 'launch', 'success: 캡컷에 초안을 넣었어요'], 'opened'],
  [
    'CapCut is open and may be ended',
    { installs: [running, installed] },
    ['install', 'quit', 'install', 'launch', 'success: 캡컷에 초안을 넣었어요'],
    'opened',
  ],
  ['CapCut is open and stays so', { installs: [running], confirm: false }, ['install'], 'cancelled'],
  [
    'CapCut is open and nobody can be asked',
    { installs: [running], confirm: null },
    ['install', 'info: 캡컷이 아직 켜져 있어요'],
    'failed',
  ],
  [
    'CapCut can’t be ended',
    { installs: [running], quit: { ok: false, stillRunning: true, error: '권한이 없어요.' } },
    ['install', 'quit', 'error: 권한이 없어요.'],
    'failed',
  ],
  [
    'CapCut is open again after its end',
    { installs: [running] },
    ['install', 'quit', 'install', 'error: 캡컷이 아직 켜져 있어요'],
    'failed',
  ],
  [
    'CapCut takes the draft and doesn’t start',
    { launches: [{ ok: false, error: '없음' }] },
    ['install', 'launch', 'folder', 'info: 캡컷을 열지 못해 초안 폴더를 대신 열었어요'],
    'installed',
  ],
  [
    'a CapCut without a window is in the way',
    { launches: [{ ok: false, error: '', lingering: true }, { ok: true }] },
    ['install', 'launch', 'quit', 'launch', 'success: 캡컷에 초안을 넣었어요'],
    'opened',
  ],
  [
    'there is no CapCut',
    { installs: [{ status: 'no_capcut' }] },
    ['install', 'folder', 'error: 캡컷이 설치되어 있지 않아요'],
    'failed',
  ],
  [
    'the draft is gone',
    { installs: [{ status: 'missing' }] },
    ['install', 'error: 초안 폴더를 찾지 못했어요'],
    'failed',
  ],
] as const)('%s', async (_, world, expected, outcome) => {
  const { steps, actions } = capcut(world)
  expect(await installDraftOnce(build, actions, () => undefined)).toBe(outcome)
  expect(steps).toEqual([putting, ...expected])
})

it('starts CapCut once for a draft, so that it makes its folder', async () => {
  const { steps, actions } = capcut({ installs: [{ status: 'first_run' }] })
  expect(await installDraftOnce(build, actions, () => undefined)).toBe('first_run')
  expect(await installDraftOnce(build.toUpperCase(), actions, () => undefined)).toBe('failed')
  expect(steps.filter((step) => step === 'launch')).toHaveLength(1)
  expect(steps.at(-1)).toBe('error: 캡컷을 켜 봤는데도 캡컷 초안 폴더를 찾지 못했어요')
})

it('takes a draft in once, however often and in whatever spelling it is asked to', async () => {
  const { steps, actions } = capcut()
  const first = installDraftOnce(build, actions, () => undefined)
  expect(await installDraftOnce(`${build.replaceAll('\\', '/')}/`, actions, () => undefined)).toBe('cancelled')
  expect(await first).toBe('opened')
  expect(steps.filter((step) => step === 'install')).toHaveLength(1)
})

it('never installs from a share, and only opens what lies in CapCut already', async () => {
  const { steps, actions } = capcut()
  expect(await installDraftOnce('\\\\nas\\work\\_build\\초안', actions, () => undefined)).toBe('failed')
  expect(await installDraftOnce('C:\\CapCut\\초안', actions, () => undefined)).toBe('opened')
  expect(steps.filter((step) => !step.startsWith('error'))).toEqual(['folder', 'launch'])
  expect([isBuildDraftPath('/w/_BUILD/a'), isBuildDraftPath('_build/a'), isBuildDraftPath('')]).toEqual([
    true,
    false,
    false,
  ])
})

it.each([
  ['캡컷에 넣지 못했어요 — 넣은 자리를 받지 못했어요', '캡컷에 넣지 못했어요 — 넣은 자리를 받지 못했어요'],
  [
    "캡컷에 넣지 못했어요 — EPERM: operation not permitted, mkdir 'C:\\내 초안'",
    '캡컷에 넣지 못했어요 — 파일을 쓰지 못해',
  ],
  ['Failed to open: exit code 3', '알 수 없는 오류'],
  ['', ''],
])('says in Korean why nothing opened: %s', (failure, text) => {
  expect(readableFailure(failure)).toContain(text)
  expect(readableFailure(failure)).not.toMatch(/EPERM|Failed/)
})

it('shows where the draft went, without complaints that no longer hold', () => {
  const warnings = ['캡컷 설치 실패(잠김) — 초안은 _build 에 있어요', '화질이 낮아요']
  const result = readLongformResult({ draftName: '초안', draftPath: build, warnings })
  expect([withInstalledDraft(result), capcutButtonLabel(result, 'result')]).toEqual([result, '캡컷에 넣고 열기 →'])
  recordInstalledDraft(result, { installedPath: 'C:\\CapCut\\초안', draftName: '' })
  const now = withInstalledDraft(result)
  expect(now).toMatchObject({ draftName: '초안', draftPath: 'C:\\CapCut\\초안', warnings: ['화질이 낮아요'] })
  expect(capcutButtonLabel(now, 'result')).toBe('캡컷 열기 →')
})
