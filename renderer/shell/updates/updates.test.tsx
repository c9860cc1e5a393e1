// @vitest-environment happy-dom
import { act } from 'react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { AccountSession } from '../../../common/account/account-session.ts'
import type { UpdaterState } from '../../../common/updater/updater-state.ts'
import { ConfirmProvider } from '../../kit/dialogs/confirm.tsx'
import { findByText, type MountedForTest, mountForTest, press } from '../../kit/mount-for-test.tsx'
import { preferences } from '../../kit/saving/preferences.ts'
import { createDesktopDouble } from '../../kit/service/desktop-double.ts'
import { UpdateNotice } from './update-notice.tsx'
import { UpdateRequiredScreen } from './update-required-screen.tsx'
import { formatUpdateSize, formatUpdateSpeed, platformOs, updateNews, updateViewOf } from './update-view.ts'

const hint = { version: '2.0.1', download_url: 'https://example.com/new' }
const failed = (phase: 'check' | 'download' | 'install'): UpdaterState => ({
  status: 'error',
  phase,
  message: 'no',
  version: '2.0.0',
})
const offer: UpdaterState = { status: 'available', version: '2.0.0', sizeBytes: 157_286_400 }

it.each<[string, UpdaterState | null, string | null, object | null]>([
  ['an offer', offer, null, { kind: 'offer' }],
  ['a dismissed offer', offer, '2.0.0', null],
  [
    'a download',
    { status: 'downloading', version: '2', percent: 1, bytesPerSecond: 1, transferred: 1, total: 1 },
    '2',
    { kind: 'progress' },
  ],
  ['a failed download', failed('download'), null, { kind: 'failure', phase: 'download' }],
  ['a dismissed failure', failed('download'), 'error:2.0.0', { kind: 'hint' }],
  ['a failed check', failed('check'), null, { kind: 'hint' }],
  ['a check under way', { status: 'checking' }, null, null],
  ['a start', { status: 'idle', checked: false }, null, null],
  ['a build that can’t update itself', { status: 'unsupported' }, '2.0.0', { kind: 'hint' }],
  ['a dismissed hint', { status: 'idle', checked: true }, '2.0.1', null],
])('tells the right thing of %s', (_case, state, stored, expected) => {
  const news = updateNews(state, hint, { stored, installLater: null })
  if (expected) expect(news).toMatchObject(expected)
  else expect(news).toBeNull()
})

it('writes sizes, speeds and systems', () => {
  expect([
    formatUpdateSize(157_286_400),
    formatUpdateSize(0),
    formatUpdateSpeed(524_288),
    formatUpdateSpeed(3_145_728),
  ]).toEqual(['150MB', null, '512KB/s', '3.0MB/s'])
  expect(['MacIntel', 'darwin', 'Win32', 'Linux x86_64'].map(platformOs)).toEqual(['mac', 'mac', 'windows', 'other'])
  expect(updateViewOf(failed('install'))).toMatchObject({ kind: 'manual', reason: 'install-failed' })
})

let mounted: MountedForTest | undefined
let service: ReturnType<typeof createDesktopDouble>
const installer = Promise.withResolvers<void>()
beforeEach(() => {
  service = createDesktopDouble({
    getAppVersion: () => '1.0.0',
    updaterGetState: () => ({ status: 'idle', checked: false }),
    updaterCheck: () => undefined,
    updaterDownload: () => undefined,
    updaterInstall: () => installer.promise,
    searchOpenExternal: () => undefined,
    supportOpenWeb: () => undefined,
  })
})
afterEach(async () => {
  await mounted?.unmount()
  mounted = undefined
})
const tell = (state: UpdaterState) => act(async () => service.emit('onUpdaterState', state))
const text = () => document.body.textContent
const called = () => service.calls.map(([name]) => name)

it('downloads when asked, and installs only after a question', async () => {
  const session = { status: 'valid', update_available: hint } as AccountSession
  mounted = await mountForTest(
    <ConfirmProvider>
      <UpdateNotice session={session} />
    </ConfirmProvider>,
    service.desktop,
  )
  expect(text()).toBe('')
  await tell(offer)
  await press(findByText('button', '↑새 버전 2.0.0이 나왔어요 — 지금 받기 (150MB)'))
  expect(called()).toContain('updaterDownload')
  await tell({ status: 'downloaded', version: '2.0.0' })
  await press(findByText('button', '✓새 버전 2.0.0 준비 완료 — 지금 재시작해서 설치'))
  expect(text()).toContain('진행 중인 작업이 있으면 끊겨요.')
  await press(findByText('button', '나중에'))
  expect(called()).not.toContain('updaterInstall')
  await press(findByText('button', '이 알림 닫기'))
  expect(text()).toBe('')
  await tell(failed('download'))
  await press(findByText('button', '이 알림 닫기'))
  expect(preferences.read('kestrelby:update-notice-dismissed')).toBe('error:2.0.0')
  expect(text()).toContain('새 버전 2.0.1이 나왔어요 — 받으러 가기')
})

it('checks once by itself when an update is demanded, and always shows a way', async () => {
  mounted = await mountForTest(<UpdateRequiredScreen downloadUrl="https://example.com/new" />, service.desktop)
  expect(text()).toContain('이 버전 (v1.0.0)은 더 이상 사용할 수 없어요.')
  expect(called().filter((name) => name === 'updaterCheck')).toHaveLength(1)
  await tell(failed('check'))
  expect(text()).toContain('새 버전을 확인하지 못했어요. 인터넷 연결을 확인해 주세요.')
  expect(text()).toContain('https://example.com/new')
  await press(findByText('button', '다시 확인'))
  expect(called().filter((name) => name === 'updaterCheck')).toHaveLength(2)

  await tell({ status: 'downloaded', version: '2.0.0' })
  await press(findByText('button', '지금 재시작해서 설치'))
  expect(findByText('button', '설치 창을 여는 중…')).toHaveProperty('disabled', true)
  await act(async () => installer.reject(new Error('no')))
  expect(findByText('button', '지금 재시작해서 설치')).toHaveProperty('disabled', false)

  await tell({ status: 'unsupported' })
  expect(text()).not.toContain('다시 확인')
  await press(findByText('button', '다운로드 페이지 열기'))
  expect(service.calls).toContainEqual(['searchOpenExternal', 'https://example.com/new'])
})

it('says itself that no browser opened, for a demanded update stands alone', async () => {
  const { desktop } = createDesktopDouble({
    updaterGetState: () => ({ status: 'unsupported' }),
    searchOpenExternal: () => {
      throw new Error('xdg-open: 3')
    },
  })
  mounted = await mountForTest(<UpdateRequiredScreen downloadUrl="https://example.com/new" />, desktop)
  await press(findByText('button', '다운로드 페이지 열기'))
  expect(text()).toContain('브라우저를 열지 못했어요.')
})
